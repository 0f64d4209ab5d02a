import { vec3 } from 'gl-matrix';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { getCanvasPos, projectBox } from '../../engine-bridge/camera/canvas-projection';
import { Boundary, PickResult, SceneLeaf } from '../../engine-bridge/engine-types';
import { StoryLabel } from '../../story/labels/story-label';
import { anchorOnHit } from '../../view/labels/label-anchor';
import { Layer, PIN_RADIUS } from '../../view/labels/label-geometry';
import { findSeenPlaces } from '../../engine-bridge/camera/surface-spot';

/** Between a spot and what one sees in its place, if that is the spot itself. In the world. */
const NEAR = 0.3;
/** Nearer to the edge of a structure, its neighbour would soon hide a spot. In pixels. */
const EDGE = 2;
/** What lies as near to a spot as this, people see together with its pin, unless it lies under that. In pixels. */
const SURROUNDINGS = 2 * PIN_RADIUS;
/** Where one sees less of a structure around a spot, as a share of the most, it only peeps out between others. */
const PEEPING = 0.3;
/** So far from a surface, a ray doesn't meet that itself. In the world. */
const OFF_SURFACE = 0.01;
/**
 * Between two pins, in pixels of the labels' layer. One can press all of both, then the middle of both, and on the smallest
 * structures at least part of both until one zooms in.
 */
const DISTANCES = [26, 18, 10, 2];
/** What turns a way by some ten degrees. */
const TILTS: vec3[] = [-0.2, 0.2].flatMap((way): vec3[] => [
  [way, 0, 0],
  [0, way, 0],
  [0, 0, way],
]);
/** Places in a box, from one side to the other. */
const STEPS = [0.2, 0.35, 0.5, 0.65, 0.8];
/** Those nearest to the middle come first. */
const PLACES = STEPS.flatMap((across) => STEPS.map((down) => [across, down])).sort(
  (one, other) => distanceToMiddle(one) - distanceToMiddle(other),
);

/**
 * Where one sees the structure now, clear of other pins, as near to its middle as can be, and all around the pin if it is
 * wide enough: at its edge, a pin would point at the neighbour as well, and vanish whenever that moves. Undefined where
 * something hides it.
 */
export function findVisibleSpot(
  objectId: string,
  cameraService: CameraService,
  layer: Layer,
  pins: number[][],
) {
  const parts = getPartIds(objectId);
  return lookThroughGhosts(parts, () => findSpot(objectId, parts, cameraService, layer, pins));
}

/** Looks as if there were nothing that one sees through: people mean what lies behind that. */
function lookThroughGhosts<T>(parts: Set<string>, look: () => T): T {
  const { scene } = Orvex;
  // Of those that presses go through already, the leaf itself doesn't know.
  const ghosts = scene
    .getEnabledLeaves()
    .filter((id) => !parts.has(id))
    .map((id) => scene.objects[id] as SceneLeaf)
    .filter(({ propertiesNode, renderables }) => {
      return propertiesNode?.getPicking() && !renderables.some((one) => one.occludesMarkers());
    });
  for (const { propertiesNode } of ghosts) propertiesNode!.setPicking(false);
  try {
    return look();
  } finally {
    for (const { propertiesNode } of ghosts) propertiesNode!.setPicking(true);
  }
}

function findSpot(
  objectId: string,
  parts: Set<string>,
  cameraService: CameraService,
  layer: Layer,
  pins: number[][],
): Partial<StoryLabel> | undefined {
  if (!parts.size) return undefined;
  let inHollow: Partial<StoryLabel> | undefined;
  for (const [x, y] of findBestPixels(objectId, parts, layer, pins)) {
    // The exact place takes longer to find, so only where it is wanted. Beside the middle of a pixel, a neighbour may hide it.
    const [column, row] = [x, y].map((place) => Math.floor(place) + 0.5);
    const hit = Orvex.renderer.pick.corePick(column, row, { rayPick: true });
    if (!hit?.objectId || !parts.has(hit.objectId)) continue;
    const direction = cameraService.getDirection(hit);
    const anchor = anchorOnHit(hit, direction);
    // Only a single structure has triangles to ride on.
    const spot =
      hit.objectId === objectId ? anchor : { objectId, pos: anchor.pos, dir: anchor.dir };
    // People look on purpose into what is cut open.
    const isCutOpen = (Orvex.scene.objects[hit.objectId] as SceneLeaf).visiblyClipped;
    if (isCutOpen || !isInHollow(hit, direction)) return spot;
    inHollow ??= spot;
  }
  return inHollow;
}

type Look = (spot: number[]) => boolean;

/** On the canvas, clear of other pins and of buttons as far as can be, where one sees enough of the structure. */
function findBestPixels(
  objectId: string,
  parts: Set<string>,
  layer: Layer,
  pins: number[][],
): number[][] {
  const looks = new Map<string, boolean>();
  /** Takes long, so each place is looked at only once. */
  const isSeenAt: Look = ([x, y]) => {
    const key = `${x},${y}`;
    if (!looks.has(key)) {
      const seenId = Orvex.renderer.pick.corePick(x, y)?.objectId;
      looks.set(key, !!seenId && parts.has(seenId));
    }
    return looks.get(key)!;
  };
  const isClear = ([x, y]: number[], distance: number) =>
    pins.every((pin) => Math.hypot(x - pin[0], y - pin[1]) >= distance * layer.scale);
  let onSurface: number[][] | undefined;
  // What is thin or bent, or lies apart as hands do, may pass by all places in its box.
  const getOnSurface = () =>
    (onSurface ??= findSeenPlaces(objectId, findMiddle(objectId)).map((place) =>
      getCanvasPos([...place]),
    ));
  const measureAround = ([x, y]: number[]) =>
    getOnSurface().filter((place) => {
      const distance = Math.hypot(x - place[0], y - place[1]);
      return distance > PIN_RADIUS && distance < SURROUNDINGS;
    }).length;
  const findPixels = (areCovered: boolean, isGood: Look = () => true) => {
    const find = (distance: number) =>
      findSeenPixels(
        objectId,
        (spot) =>
          isUnderButtons(spot, layer) === areCovered &&
          isClear(spot, distance) &&
          isSeenAt(spot) &&
          isGood(spot),
        getOnSurface,
      );
    const seen = find(0);
    if (!seen.length || isClear(seen[0], DISTANCES[0])) return seen;
    for (const distance of DISTANCES) {
      const clear = find(distance);
      if (clear.length) return clear;
    }
    return seen;
  };
  const free = findPixels(false);
  if (free.length && isSeenAround(free[0], PIN_RADIUS, isSeenAt)) return free;
  const most = Math.max(...getOnSurface().map(measureAround));
  const isPlain = (spot: number[]) => measureAround(spot) >= PEEPING * most;
  if (free.length && isPlain(free[0])) return free;
  // Buttons are less in the way than a neighbour that one takes for the structure.
  for (const areCovered of [false, true]) {
    const plain = findPixels(areCovered, isPlain);
    if (plain.length) return plain;
  }
  return free.length ? free : findPixels(true);
}

/** On the canvas. The best ones come first, and some of the last ones may miss the structure. */
function findSeenPixels(
  objectId: string,
  isSeenAt: Look,
  getOnSurface: () => number[][],
): number[][] {
  const box = projectBox(Orvex.scene.objects[objectId].getBoundary());
  const { width, height } = Orvex.renderer.canvas;
  const [left, right] = [Math.max(box.left, 0), Math.min(box.right, width)];
  const [top, bottom] = [Math.max(box.top, 0), Math.min(box.bottom, height)];
  const seen: number[][] = [];
  const find = (spots: number[][], radius: number) =>
    spots.find((spot) => {
      if (!isSeenAt(spot)) return false;
      seen.push(spot);
      return isSeenAround(spot, radius, isSeenAt);
    });
  const inBox = PLACES.map(([across, down]) => [
    left + across * (right - left),
    top + down * (bottom - top),
  ]);
  const best =
    find(inBox, PIN_RADIUS) ??
    seen.find((spot) => isSeenAround(spot, EDGE, isSeenAt)) ??
    find(getOnSurface(), EDGE) ??
    seen[0];
  if (!best) return [];
  const isWide = isSeenAround(best, PIN_RADIUS, isSeenAt);
  const [dx, dy] = isWide ? [(right - left) / 10, (bottom - top) / 10] : [EDGE, EDGE];
  /** Half-way between the ends of what one sees to both sides of a spot. */
  const center = ([x, y]: number[], dx: number, dy: number) => {
    const follow = (steps: number) => [x + steps * dx, y + steps * dy];
    const look = (way: number) =>
      isSeenAt(follow(way)) ? 1 + Number(isSeenAt(follow(2 * way))) : 0;
    return follow((look(1) - look(-1)) / 2);
  };
  const middle = center(center(best, dx, 0), 0, dy);
  const isMiddleSeen = isWide ? isSeenAround(middle, PIN_RADIUS, isSeenAt) : isSeenAt(middle);
  const spot = isMiddleSeen ? middle : best;
  const [x, y] = spot;
  const around = [
    [x, y - dy],
    [x, y + dy],
    [x - dx, y],
    [x + dx, y],
  ];
  return [...new Set([spot, best, ...seen, ...around])];
}

function isSeenAround([x, y]: number[], radius: number, isSeenAt: Look): boolean {
  return [-radius, radius].every((way) => isSeenAt([x + way, y]) && isSeenAt([x, y + way]));
}

function isUnderButtons([x, y]: number[], layer: Layer): boolean {
  const [right, bottom] = [layer.width - x / layer.scale, layer.height - y / layer.scale];
  return bottom < layer.bars || (right < layer.bars && bottom < layer.cameraBar);
}

/** As on the far wall of an open vein: as soon as the model moves a little, the near wall hides it. */
function isInHollow({ objectId, worldPos }: PickResult, direction: vec3): boolean {
  return TILTS.some((tilt) => {
    const way = vec3.add(vec3.create(), direction, tilt);
    const start = vec3.scaleAndAdd(vec3.create(), worldPos as vec3, way, OFF_SURFACE);
    return !!Orvex.math.intersections.rayObject(start, way, objectId!);
  });
}

/** Whether one sees where the label is now, and no other side of its structure before it. */
export function isSpotSeen({ id, objectId, pos }: StoryLabel): boolean {
  const spot = Orvex.scene.markers.markers[id]?.pos ?? pos;
  if (!spot || !objectId) return false;
  const hit = pickAt(spot, getPartIds(objectId));
  const seen = hit?.facePos ?? hit?.worldPos;
  return !!seen && vec3.distance(seen, spot as vec3) < NEAR;
}

/** Whether its whole structure hides it: it lies on the face of a cut, or on a wall that one sees only through that. */
export function isWithin({ objectId, pos, dir }: Partial<StoryLabel>): boolean {
  const before = vec3.scaleAndAdd(vec3.create(), pos as vec3, dir as vec3, OFF_SURFACE);
  return [...getPartIds(objectId!)].some(
    (id) => !!Orvex.math.intersections.rayObject(before, dir!, id),
  );
}

/** Whether one sees another structure there. The structure itself may have moved a little. */
export function isSpotBuried(objectId: string, pos: number[]): boolean {
  const parts = getPartIds(objectId);
  const seenId = pickAt(pos, parts)?.objectId;
  return !!seenId && !parts.has(seenId);
}

function pickAt(pos: Iterable<number>, parts: Set<string>): PickResult | null {
  const [x, y] = getCanvasPos([...pos]);
  return lookThroughGhosts(parts, () => Orvex.renderer.pick.corePick(x, y, { rayPick: true }));
}

/** Of the structure, or of the largest shown one in a group, whose own middle may be in another structure. */
export function findMiddle(objectId: string): number[] {
  return [...(getShownParts(objectId)[0] ?? Orvex.scene.objects[objectId]).center];
}

function getPartIds(objectId: string): Set<string> {
  return new Set(getShownParts(objectId).map((leaf) => leaf.objectId));
}

/** The largest first. */
function getShownParts(objectId: string) {
  const getSize = ({ boundary }: { boundary: Boundary }) => Orvex.math.getBoundaryDiag(boundary);
  return Orvex.scene.objects[objectId]
    .getLeafObjects()
    .filter(({ shown }) => shown)
    .sort((one, other) => getSize(other) - getSize(one));
}

function distanceToMiddle([across, down]: number[]): number {
  return Math.hypot(across - 0.5, down - 0.5);
}
