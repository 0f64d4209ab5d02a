import { vec3 } from 'gl-matrix';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { PickResult } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import { StoryLabel } from '../../story/labels/story-label';
import { anchorOnHit } from '../../view/labels/label-anchor';
import {
  createLayer,
  getReach,
  isInside,
  keepInSight,
  Layer,
  PIN_RADIUS,
  Size,
} from '../../view/labels/label-geometry';
import { findSeenPlaces, findShownPlaces } from '../../view/labels/surface-spot';
import { getCanvasPos } from './canvas-projection';

type Box = ReturnType<EngineService['getBoundaryFromObjects']>;

/** Between the model and a text beside it, in pixels of the labels' layer, as all that follow. */
const GAP = 8;
/** What makes a place worse, in pixels between a text and its spot: each pixel of the text that lies on the model. */
const COVER = 3;
/** And each label whose name or line is in the way. */
const RIVAL = 200;
/** How far above or below its spot a text may stand. */
const HEIGHTS = Array.from({ length: 11 }, (_, index) => 10 * (index - 5));
/** So far above and below its spot, the model takes room from a text. */
const AROUND = 40;
/** Enough to tell how far the model reaches. */
const MODEL_PLACES = 2048;
/** Between a pin and an enlarged text that leaves its surroundings free. */
const NEAREST = 40;
/** More texts on a side of the view would leave gaps between them that none fits into. As a share of its height. */
const FULLEST = 0.6;
/** Of a text. */
const LINE_HEIGHT = 20;
const LETTER_WIDTH = 7;
const LETTERS_IN_LINE = 24;
/** Between a spot and what one sees in its place, if that is the spot itself. In the world. */
const NEAR = 0.3;
/** Nearer to the edge of a structure, its neighbour would soon hide a spot. In pixels. */
const EDGE = 2;
/** So far from a surface, a ray doesn't meet that itself. In the world. */
const OFF_SURFACE = 0.01;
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
 * Where one sees the structure now, as near to its middle as can be, and all around the pin if it is wide enough: at its
 * edge, a pin would point at the neighbour as well, and vanish whenever that moves. Undefined where something hides it.
 */
export function findVisibleSpot(objectId: string, cameraService: CameraService, layer: Layer) {
  const parts = new Set(getShownParts(objectId).map((leaf) => leaf.objectId));
  const findPixels = (areCovered: boolean) =>
    findSeenPixels(objectId, parts, (spot) => isUnderButtons(spot, layer) === areCovered);
  const free = findPixels(false);
  let inHollow: Partial<StoryLabel> | undefined;
  for (const [x, y] of free.length ? free : findPixels(true)) {
    // The exact place takes longer to find, so only where it is wanted.
    const hit = Orvex.renderer.pick.corePick(x, y, { rayPick: true });
    if (!hit?.objectId || !parts.has(hit.objectId)) continue;
    const direction = cameraService.getDirection(hit);
    const anchor = anchorOnHit(hit, direction);
    // Only a single structure has triangles to ride on.
    const spot =
      hit.objectId === objectId ? anchor : { objectId, pos: anchor.pos, dir: anchor.dir };
    if (!isInHollow(hit, direction)) return spot;
    inHollow ??= spot;
  }
  return inHollow;
}

/** On the canvas. The best ones come first, and some of the last ones may miss the structure. */
function findSeenPixels(
  objectId: string,
  parts: Set<string>,
  isWanted: (spot: number[]) => boolean,
): number[][] {
  if (!parts.size) return [];
  const box = project(Orvex.scene.objects[objectId].getBoundary());
  const { width, height } = Orvex.renderer.canvas;
  const [left, right] = [Math.max(box.left, 0), Math.min(box.right, width)];
  const [top, bottom] = [Math.max(box.top, 0), Math.min(box.bottom, height)];
  const isSeenAt = (spot: number[]) => {
    if (!isWanted(spot)) return false;
    const seenId = Orvex.renderer.pick.corePick(spot[0], spot[1])?.objectId;
    return !!seenId && parts.has(seenId);
  };
  const isSeenAround = ([x, y]: number[], radius: number) =>
    [-radius, radius].every((way) => isSeenAt([x + way, y]) && isSeenAt([x, y + way]));
  const seen: number[][] = [];
  const find = (spots: number[][], radius: number) =>
    spots.find((spot) => {
      if (!isSeenAt(spot)) return false;
      seen.push(spot);
      return isSeenAround(spot, radius);
    });
  const inBox = PLACES.map(([across, down]) => [
    left + across * (right - left),
    top + down * (bottom - top),
  ]);
  // What is thin or bent, or lies apart as hands do, may pass by all of these.
  const findOnSurface = () => {
    const places = findSeenPlaces(objectId, findMiddle(objectId));
    return find(
      places.map((place) => getCanvasPos([...place])),
      EDGE,
    );
  };
  const best =
    find(inBox, PIN_RADIUS) ??
    seen.find((spot) => isSeenAround(spot, EDGE)) ??
    findOnSurface() ??
    seen[0];
  if (!best) return [];
  const isWide = isSeenAround(best, PIN_RADIUS);
  const [dx, dy] = isWide ? [(right - left) / 10, (bottom - top) / 10] : [EDGE, EDGE];
  /** Half-way between the ends of what one sees to both sides of a spot. */
  const center = ([x, y]: number[], dx: number, dy: number) => {
    const follow = (steps: number) => [x + steps * dx, y + steps * dy];
    const look = (way: number) =>
      isSeenAt(follow(way)) ? 1 + Number(isSeenAt(follow(2 * way))) : 0;
    return follow((look(1) - look(-1)) / 2);
  };
  const middle = center(center(best, dx, 0), 0, dy);
  const spot = isSeenAt(middle) ? middle : best;
  const [x, y] = spot;
  const around = [
    [x, y - dy],
    [x, y + dy],
    [x - dx, y],
    [x + dx, y],
  ];
  return [...new Set([spot, best, ...seen, ...around])];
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
export function isSpotSeen({ id, pos }: StoryLabel): boolean {
  const spot = Orvex.scene.markers.markers[id]?.pos ?? pos;
  if (!spot) return false;
  const [x, y] = getCanvasPos([...spot]);
  const hit = Orvex.renderer.pick.corePick(x, y, { rayPick: true });
  return !!hit?.worldPos && vec3.distance(hit.worldPos, spot as vec3) < NEAR;
}

/** Of the structure, or of the largest shown one in a group, whose own middle may be in another structure. */
export function findMiddle(objectId: string): number[] {
  return [...(getShownParts(objectId)[0] ?? Orvex.scene.objects[objectId]).center];
}

/** The largest first. */
function getShownParts(objectId: string) {
  const getSize = ({ boundary }: { boundary: Box }) => Orvex.math.getBoundaryDiag(boundary);
  return Orvex.scene.objects[objectId]
    .getLeafObjects()
    .filter(({ shown }) => shown)
    .sort((one, other) => getSize(other) - getSize(one));
}

/**
 * The way from a spot on the model, where nobody could read a text, to the best place beside what one sees of the model:
 * a near one between the texts of other labels, where none of their lines runs.
 */
export function findWayBeside(
  spot: number[],
  label: StoryLabel,
  others: StoryLabel[],
  engineService: EngineService,
  layer: Layer,
): [number, number] | undefined {
  const box = engineService.getBoundaryFromObjects(engineService.getVisibleLeaves());
  const model = project(box);
  const [x, y] = getCanvasPos(spot);
  if (x < model.left || x > model.right) return undefined;
  const seen = [[x, y], ...findModelPixels(box)];
  const [left, right] = findEnds(seen);
  const around = findEnds(seen.filter((pixel) => Math.abs(pixel[1] - y) < AROUND * layer.scale));
  const [nearLeft, nearRight] = around.map((edge) => edge / layer.scale);
  const tags = others.flatMap((other) => {
    // Those that still wait for their structure choose their side later.
    const pos = other.pos ?? (other.barycentric && Orvex.scene.markers.markers[other.id]?.pos);
    return pos && other.shown !== false ? findTag({ ...other, pos: [...pos] }, layer) : [];
  });
  const rate = (way: number, height: number) => {
    const isOnRight = way > 0;
    const offset: [number, number] = [way, height - GAP];
    const tag = findTag({ ...label, pos: spot, offset }, layer);
    const labels = [tag, ...tags].map((one) => one.label);
    const covered = isOnRight ? nearRight - tag.left : tag.left + tag.width - nearLeft;
    const rivals = tags.filter((other) => isInWay(tag, other) || isInWay(other, tag));
    return {
      offset,
      excess: Math.max(measureColumn(labels, isOnRight) - FULLEST * layer.height, 0),
      cost: tag.reach + Math.abs(height) + COVER * Math.max(covered, 0) + RIVAL * rivals.length,
    };
  };
  const [best] = [(left - x) / layer.scale - GAP, (right - x) / layer.scale + GAP]
    .flatMap((way) => HEIGHTS.map((height) => rate(way, height)))
    .sort((one, other) => one.excess - other.excess || one.cost - other.cost);
  return best.offset;
}

function findEnds(pixels: number[][]): [left: number, right: number] {
  const across = pixels.map(([x]) => x);
  return [Math.min(...across), Math.max(...across)];
}

/** Where one sees the model. What lies beyond the edges of the canvas, as hands may, takes no room from texts. */
function findModelPixels({ xmin, xmax, ymin, ymax, zmin, zmax }: Box): number[][] {
  const { width, height } = Orvex.renderer.canvas;
  return findShownPlaces(MODEL_PLACES)
    .filter(
      ([x, y, z]) => x >= xmin && x <= xmax && y >= ymin && y <= ymax && z >= zmin && z <= zmax,
    )
    .map((place) => getCanvasPos([...place]))
    .filter(([x, y]) => isInside(x, y, width, height));
}

/**
 * Whether all that labels say finds room on their sides of the view, between the buttons above and below. Texts may lie on
 * the model, though not on its pins. Enlarged ones would hide too much of it.
 */
export function canTellAll(labels: StoryLabel[], layer: Layer): boolean {
  const room = layer.height - 2 * layer.bars;
  if ([false, true].some((isOnRight) => measureColumn(labels, isOnRight) > room)) return false;
  const texts = labels
    .filter(
      ({ pos, description, collapseDescription }) => pos && description && !collapseDescription,
    )
    .map((label) => findTag(label, layer))
    .filter(({ x, y }) => isInside(x, y, layer.width, layer.height));
  const isEnlarged = layer.scale > createLayer(layer.canvas).scale;
  if (isEnlarged && texts.some(isSqueezed)) return false;
  return !texts.some((text) => labels.some((label) => coversPin(text, label, layer)));
}

/** How high the texts are that belong on a side of the view. */
function measureColumn(labels: StoryLabel[], isOnRight: boolean): number {
  return labels
    .filter(({ offset = [0, 0] }) => offset[0] > 0 === isOnRight)
    .reduce((sum, label) => sum + guessSize(label).height, 0);
}

interface Tag extends Size {
  label: StoryLabel;
  /** Of its pin. */
  x: number;
  y: number;
  left: number;
  top: number;
  /** Of its name, where the line from the pin ends. */
  underline: number;
  /** How far it stands from its pin. */
  reach: number;
}

/** Where what a label says will lie. */
function findTag(label: StoryLabel, layer: Layer): Tag {
  const { offset = [0, 0], pos } = label;
  const [x, y] = getCanvasPos(pos!).map((n) => n / layer.scale);
  const size = guessSize(label);
  const [left, top] = keepInSight(offset, [x, y], size, layer);
  const underline = y + top + countLines(label.title) * LINE_HEIGHT;
  const reach = getReach(offset, left, size);
  return { ...size, label, x, y, left: x + left, top: y + top, underline, reach };
}

/** Whether a name lies on another one, or on the line to that. */
function isInWay({ left, top, width, underline }: Tag, other: Tag): boolean {
  const findShares = (from: number, to: number, low: number, high: number) =>
    [low, high].map((edge) => (edge - from) / (to - from)).sort((a, b) => a - b);
  const meets = (from: number[], to: number[]) => {
    const across = findShares(from[0], to[0], left, left + width);
    const down = findShares(from[1], to[1], top, underline);
    return Math.max(across[0], down[0], 0) < Math.min(across[1], down[1], 1);
  };
  const ends = [other.left, other.left + other.width];
  const [near, far] = other.left < other.x ? ends.reverse() : ends;
  const lineEnd = [near, other.underline];
  return meets([other.x, other.y], lineEnd) || meets(lineEnd, [far, other.top]);
}

/** Whether it has so little room beside its pin that it hides what lies around that. */
function isSqueezed({ label: { offset = [0, 0] }, reach }: Tag): boolean {
  return reach < Math.min(Math.abs(offset[0]), NEAREST);
}

function coversPin({ left, top, width, height, label }: Tag, other: StoryLabel, layer: Layer) {
  if (other === label || !other.pos) return false;
  const [x, y] = getCanvasPos(other.pos).map((n) => n / layer.scale);
  return isInside(
    x - left + PIN_RADIUS,
    y - top + PIN_RADIUS,
    width + 2 * PIN_RADIUS,
    height + 2 * PIN_RADIUS,
  );
}

/** Of its text, which may not have been drawn yet, and the gap to the next one. */
function guessSize({ title, description = '', collapseDescription }: StoryLabel): Size {
  const text = collapseDescription ? '' : description;
  return {
    width: Math.min(Math.max(title.length, text.length), LETTERS_IN_LINE) * LETTER_WIDTH,
    height: (countLines(title) + countLines(text)) * LINE_HEIGHT + GAP / 2,
  };
}

function countLines(text: string): number {
  return Math.ceil(text.length / LETTERS_IN_LINE);
}

function project({ xmin, xmax, ymin, ymax, zmin, zmax }: Box) {
  const corners = [xmin, xmax].flatMap((x) =>
    [ymin, ymax].flatMap((y) => [zmin, zmax].map((z) => getCanvasPos([x, y, z]))),
  );
  const [across, down] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
  return {
    left: Math.min(...across),
    right: Math.max(...across),
    top: Math.min(...down),
    bottom: Math.max(...down),
  };
}

function distanceToMiddle([across, down]: number[]): number {
  return Math.hypot(across - 0.5, down - 0.5);
}
