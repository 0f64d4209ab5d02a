import { vec3 } from 'gl-matrix';
import { CameraRecord, SceneLeaf } from '../engine-types';
import { getCanvasPos } from './canvas-projection';
import { lookFromOutside } from './measure-cover';
import { getPoseAhead } from './pose-ahead';
import { Vec3Converter } from './vec3-converter';
import { getSlope } from './view-angle';

/** As many places of a structure are looked at. */
const PLACES = 256;
/** How far before a place something else must lie to hide it, as a share of the way from outside. */
const TOLERANCE = 0.001;
/** Across a view and up, from -1 to 1, lie the spots where a wall is looked for. */
const WALL_SPOTS = [-0.75, -0.25, 0.25, 0.75];

/** The place on a structure that is nearest to its middle, which bent ones pass by. If it can, it is one that is seen. */
export function findSurfaceSpot(objectId: string, middle: vec3): vec3 {
  const places = findPlaces(objectId, middle);
  return places.find(createLook()) ?? places[0] ?? middle;
}

/** The nearest to its middle first. If the camera sees any of a structure from its side of the model, there are some. */
export function findSeenPlaces(objectId: string, middle: vec3): vec3[] {
  return findPlaces(objectId, middle).filter(createLook());
}

/** The place on a structure that is nearest to the canvas's middle, if that shows any. If it can, it is one that is seen. */
export function findSpotInView(objectId: string): vec3 | undefined {
  const { width, height } = Orvex.renderer.canvas;
  const getDistance = (place: vec3) => {
    const [x, y] = getCanvasPos([...place]);
    return Math.hypot(x - width / 2, y - height / 2);
  };
  const places = findShownPlaces(PLACES, objectId, (leaf) => !leaf.culledByFrustum)
    .filter(isInView)
    .sort((one, other) => getDistance(one) - getDistance(other));
  return places.find(createLook()) ?? places[0];
}

export function isInView(place: vec3): boolean {
  const frustum = Orvex.renderer.camera.getFrustum();
  return frustum.every(({ n, d }) => vec3.dot(n, place) + d < 0);
}

/** Whether other structures hide most of what the camera would see of one from there. Then they are among the covers. */
export function isCovered(objectId: string, view: CameraRecord, covers?: Set<string>): boolean {
  const obstacles = new Set<string>();
  const isHidden = measureSeen(objectId, view, obstacles) < 0.5;
  if (isHidden) obstacles.forEach((id) => covers?.add(id));
  return isHidden;
}

/** The share that others leave to be seen of what the camera would see of a structure from there. NaN if that is nothing. */
export function measureSeen(objectId: string, view: CameraRecord, obstacles?: Set<string>): number {
  const own = new Set(Orvex.scene.getLeaves(objectId));
  const isOwn = (leaf: SceneLeaf) => own.has(leaf.objectId);
  const front = findShownPlaces(PLACES, objectId).filter(createLook(view, isOwn));
  return front.filter(createLook(view, undefined, obstacles)).length / front.length;
}

/** Whether people would face a wall there: most of the view ends before half the way to what the camera looks at. */
export function isWall({ eye, look, up }: CameraRecord): boolean {
  const { math, renderer } = Orvex;
  const { aspect, fovy } = renderer.camera;
  const [start, middle] = [eye, look].map(Vec3Converter.toArray);
  const backwards = vec3.subtract(vec3.create(), start, middle);
  const height = getSlope(fovy) * vec3.length(backwards);
  const sideways = vec3.cross(vec3.create(), Vec3Converter.toArray(up), backwards);
  const upwards = vec3.cross(vec3.create(), backwards, sideways);
  vec3.scale(sideways, vec3.normalize(sideways, sideways), aspect * height);
  vec3.scale(upwards, vec3.normalize(upwards, upwards), height);
  const endsSoon = (x: number, y: number) => {
    const spot = vec3.scaleAndAdd(vec3.create(), middle, sideways, x);
    vec3.scaleAndAdd(spot, spot, upwards, y);
    const halfway = vec3.lerp(vec3.create(), spot, start, 0.5);
    const outwards = vec3.subtract(spot, start, spot);
    const sight = lookFromOutside(halfway, vec3.normalize(outwards, outwards));
    return !!sight && !!math.intersections.findObstacle(sight);
  };
  const ends = WALL_SPOTS.flatMap((x) => WALL_SPOTS.filter((y) => endsSoon(x, y)));
  return ends.length > WALL_SPOTS.length ** 2 / 2;
}

/** Tells whether the camera sees a place from its side of the model, and notes what hides it. */
function createLook(
  pose = getPoseAhead(),
  mayHide?: (leaf: SceneLeaf) => boolean,
  obstacles?: Set<string>,
): (place: vec3) => boolean {
  const eye = Vec3Converter.toArray(pose.eye);
  const outwards = vec3.create();
  let obstacle: SceneLeaf | null = null;
  return (place) => {
    vec3.normalize(outwards, vec3.subtract(outwards, eye, place));
    const sight = lookFromOutside(place, outwards);
    if (!sight || sight.reach < 0) return false;
    sight.reach *= 1 - TOLERANCE;
    if (mayHide) sight.objectFilter = mayHide;
    // What hides one place mostly hides the next one, too.
    obstacle = Orvex.math.intersections.findObstacle(sight, obstacle);
    if (obstacle) obstacles?.add(obstacle.objectId);
    return !obstacle;
  };
}

function findPlaces(objectId: string, middle: vec3): vec3[] {
  return findShownPlaces(PLACES, objectId).sort(
    (one, other) => vec3.sqrDist(one, middle) - vec3.sqrDist(other, middle),
  );
}

/**
 * All over what is shown of a structure. Without an id, of the whole model. Hot: a click on one of thousands of structures
 * asks for them.
 */
export function findShownPlaces(
  count: number,
  objectId?: string,
  isMeant: (leaf: SceneLeaf) => boolean = () => true,
): vec3[] {
  const { scene } = Orvex;
  const leaves = scene
    .getEnabledLeaves(objectId)
    .map((id) => scene.objects[id] as SceneLeaf)
    .filter(isMeant);
  const sizes = leaves.map(measureSize);
  const whole = sizes.reduce((sum, size) => sum + size, 0);
  const places: vec3[] = [];
  leaves.forEach((leaf, index) => addPlaces(places, leaf, (count * sizes[index]) / whole));
  return places;
}

/** Larger structures need more places, and those without a shape none. */
function measureSize({ boundary }: SceneLeaf): number {
  const { xmin, ymin, zmin, xmax, ymax, zmax } = boundary;
  return xmin > xmax ? 0 : (xmax - xmin) ** 2 + (ymax - ymin) ** 2 + (zmax - zmin) ** 2;
}

/** In triangles from all over its meshes, or at least in one of each. */
function addPlaces(places: vec3[], leaf: SceneLeaf, count: number): void {
  leaf.renderables.forEach((renderable, index) => {
    const mesh = renderable.getRenderObject();
    const corners = mesh?.getIndices()?.length ?? 0;
    const step = 3 * Math.ceil(corners / 3 / Math.max(1, Math.floor(count)));
    for (let corner = 0; corner < corners; corner += step) {
      // The browser makes many plain lists sooner than typed ones.
      places.push(leaf.barycentricToWorldSpace(index, corner, null, [0, 0, 0]));
    }
  });
}
