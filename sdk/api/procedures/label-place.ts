import { Boundary } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import { StoryLabel } from '../../story/labels/story-label';
import {
  createLayer,
  getFreeHeight,
  getReach,
  getTagOffset,
  isInside,
  keepBetween,
  keepInSight,
  Layer,
  Offset,
  PIN_RADIUS,
  Size,
} from '../../view/labels/label-geometry';
import { findShownPlaces } from '../../view/labels/surface-spot';
import { getCanvasPos, projectBox } from './canvas-projection';

/** Between the model and a text beside it, in pixels of the labels' layer, as all that follow. */
const GAP = 8;
/** What makes a place worse, in pixels between a text and its spot: each pixel of the text that lies on the model. */
const COVER = 2;
/** And each label whose text, line or pin is in the way. */
const RIVAL = 120;
/** A text leaves a free place only for one that is so much better. */
const MOVE = 100;
/** How far above or below its spot a text may stand. */
const HEIGHTS = Array.from({ length: 31 }, (_, index) => 10 * (index - 15));
/** Enough to tell how far the model reaches, also where half of it is cut away. */
const MODEL_PLACES = 32768;
/** Between a pin and an enlarged text that leaves its surroundings free. */
const NEAREST = 40;
/** More texts on a side of the view would leave gaps between them that none fits into. As a share of its height. */
const FULLEST = 0.6;
/** Of a name, and of what a label says of it. */
const NAME_HEIGHT = 21;
const TEXT_HEIGHT = 19;
const LETTER_WIDTH = 7;
const LETTERS_IN_LINE = 24;
/** The styles say the same. */
const WIDEST = 160;

export interface Way {
  offset: [number, number];
  /** Whether no line will run through a text there. */
  isClear: boolean;
  isOnModel: boolean;
}

/** Where the canvas shows the model. Takes long to find. */
export function findModel(engineService: EngineService) {
  const box = engineService.getBoundaryFromObjects(engineService.getVisibleLeaves());
  return { ...projectBox(box), pixels: findModelPixels(box) };
}

/**
 * The way from a spot on the model, where nobody could read a text, to the best place beside what one sees of the model:
 * a near one between the texts of other labels, where none of their lines runs.
 */
export function findWayBeside(
  spot: number[],
  label: StoryLabel,
  others: StoryLabel[],
  model: ReturnType<typeof findModel>,
  layer: Layer,
  latest?: [number, number],
): Way | undefined {
  const spotPixel = getCanvasPos(spot);
  if (spotPixel[0] < model.left || spotPixel[0] > model.right) return undefined;
  const seen = [spotPixel, ...model.pixels].map((pixel) => pixel.map((n) => n / layer.scale));
  const [[x]] = seen;
  const [left, right] = findEnds(seen);
  const tags = others.filter(isShown).flatMap((other) => {
    // Those that still wait for their structure choose their side later.
    const pos = other.pos ?? (other.barycentric && Orvex.scene.markers.markers[other.id]?.pos);
    return pos ? findTag({ ...other, pos: [...pos] }, layer) : [];
  });
  const rate = (way: number, height: number) => {
    const isOnRight = way > 0;
    const offset: [number, number] = [way, height - GAP];
    const tag = findTag({ ...label, pos: spot, offset }, layer);
    const labels = [tag, ...tags].map((one) => one.label);
    const [top, bottom] = [tag.top - GAP, tag.top + tag.height + GAP];
    const [start, end] = findEnds(seen.filter((pixel) => pixel[1] > top && pixel[1] < bottom));
    const covered = isOnRight ? end - tag.left : tag.left + tag.width - start;
    const rivals = tags.filter(
      (other) =>
        doTextsMeet(tag, other) ||
        isTextCrossed(tag, other) ||
        isPinOnLine(other, tag) ||
        doLinesCross(tag, other),
    );
    const isFree = covered < GAP && !rivals.length;
    // A text that fits into a gap leaves none.
    const room = isFree ? getColumnRoom(layer) : FULLEST * layer.height;
    // Where it lies on its own pin, a text is folded.
    const isFolded = hasText(tag) && isSqueezed(tag, 0);
    return {
      offset,
      tag,
      rivals,
      isFree,
      isOnModel: covered >= GAP,
      excess: Math.max(measureColumn(labels, isOnRight) - room, 0),
      cost:
        tag.reach +
        Math.abs(height) / 2 +
        COVER * Math.max(covered, 0) +
        RIVAL * (rivals.length + Number(isFolded)),
    };
  };
  const [best] = [left - x - GAP, right - x + GAP]
    .flatMap((way) => HEIGHTS.map((height) => rate(way, height)))
    .sort((one, other) => one.excess - other.excess || one.cost - other.cost);
  const now = latest && rate(latest[0], latest[1] + GAP);
  const mayStay = now?.isFree && now.tag.reach > PIN_RADIUS && now.cost < best.cost + MOVE;
  const { offset, tag, rivals, isOnModel } = mayStay ? { ...now, offset: latest! } : best;
  return { offset, isOnModel, isClear: rivals.every((other) => areReadable(tag, other, layer)) };
}

/** Labels from the middle of the view come last: their texts go to whichever side the others leave. */
export function sortFromEdges(labels: StoryLabel[]): StoryLabel[] {
  const getDistanceToMiddle = ({ pos }: StoryLabel) =>
    pos ? Math.abs(getCanvasPos(pos)[0] - Orvex.renderer.canvas.width / 2) : 0;
  return [...labels].sort((one, other) => getDistanceToMiddle(other) - getDistanceToMiddle(one));
}

/** The offset that leaves a text where one sees it while its pin goes to another spot. */
export function holdText(
  label: StoryLabel,
  { pos }: StoryLabel,
  layer: Layer,
): StoryLabel['offset'] {
  const { offset } = label;
  const { camera, canvas } = Orvex.renderer;
  if (!offset || !label.pos || !pos || !camera.rested) return offset;
  const [from, to] = [label.pos, pos].map((place) => getCanvasPos(place));
  if (!isInside(from[0], from[1], canvas.width, canvas.height)) return offset;
  const [dx, dy] = offset.map((way, axis) => way + (from[axis] - to[axis]) / layer.scale);
  // An offset leads to the end of the text that is nearer to the pin.
  const { width } = guessSize(label);
  const [x] = getTagOffset([offset[0] > 0 ? dx : dx - width, dy], width);
  return [x, dy];
}

/** Where a structure is hidden, so is what one says of it. */
export function isShown({ objectId, shown }: StoryLabel): boolean {
  const structure = objectId && Orvex.scene.objects[objectId];
  return shown !== false && (!structure || structure.isSeen());
}

function findEnds(pixels: number[][]): [left: number, right: number] {
  const across = pixels.map(([x]) => x);
  return [Math.min(...across), Math.max(...across)];
}

/** The ends of what one sees of the model, row by row. What lies beyond the canvas, as hands may, takes no room from texts. */
function findModelPixels({ xmin, xmax, ymin, ymax, zmin, zmax }: Boundary): number[][] {
  const { width, height } = Orvex.renderer.canvas;
  const rows: number[][][] = [];
  for (const [x, y, z] of findShownPlaces(MODEL_PLACES)) {
    if (x < xmin || x > xmax || y < ymin || y > ymax || z < zmin || z > zmax) continue;
    const pixel = getCanvasPos([x, y, z]);
    if (!isInside(...pixel, width, height)) continue;
    const row = (rows[pixel[1] >> 2] ??= [pixel, pixel]);
    if (pixel[0] < row[0][0]) row[0] = pixel;
    if (pixel[0] > row[1][0]) row[1] = pixel;
  }
  return rows.flat();
}

/**
 * Whether all that labels say finds room on their sides of the view, between the buttons above and below. Texts may lie on
 * the model, though not on its pins. Enlarged ones would hide too much of it.
 */
export function canTellAll(labels: StoryLabel[], layer: Layer): boolean {
  const room = getColumnRoom(layer);
  if ([false, true].some((isOnRight) => measureColumn(labels, isOnRight) > room)) return false;
  const texts = labels
    .filter(({ pos }) => pos)
    .map((label) => findTag(label, layer))
    .filter(hasText)
    .filter(({ x, y }) => isInside(x, y, layer.width, layer.height));
  const isEnlarged = layer.scale > createLayer(layer.canvas).scale;
  const nearest = isEnlarged ? NEAREST : 0;
  if (texts.some((text) => isSqueezed(text, nearest))) return false;
  return !texts.some((text) => labels.some((label) => coversPin(text, label, layer)));
}

/** Whether texts lie on one another, or on the lines to others. */
export function areTextsCrossed(labels: StoryLabel[], layer: Layer): boolean {
  const tags = labels.filter(({ pos }) => pos).map((label) => findTag(label, layer));
  return tags.some((tag, index) =>
    tags.slice(index + 1).some((other) => doTextsMeet(tag, other) || isTextCrossed(tag, other)),
  );
}

/** Whether there is room for all that labels say, if only they share the sides of the view well. */
export function couldTellAll(labels: StoryLabel[], layer: Layer): boolean {
  return measureHeight(labels) <= 2 * getColumnRoom(layer);
}

function getColumnRoom({ height, bars }: Layer): number {
  return height - 2 * bars;
}

/** How high the texts are that belong on a side of the view. */
function measureColumn(labels: StoryLabel[], isOnRight: boolean): number {
  return measureHeight(labels.filter(({ offset = [0, 0] }) => offset[0] > 0 === isOnRight));
}

function measureHeight(labels: StoryLabel[]): number {
  return labels.reduce((sum, label) => sum + guessSize(label).height, 0);
}

interface Tag extends Size {
  label: StoryLabel;
  /** Of its pin. */
  x: number;
  y: number;
  left: number;
  top: number;
  /** Where the line from the pin ends, under its name. */
  lineEnd: number;
  underline: number;
  /** How far it stands from its pin. */
  reach: number;
}

/** Where what a label says will lie. */
function findTag(label: StoryLabel, layer: Layer): Tag {
  const { offset = [0, 0], pos } = label;
  const [x, y] = getCanvasPos(pos!).map((n) => n / layer.scale);
  const size = guessSize(label);
  const text = { ...size, height: size.height - GAP / 2 };
  const [left, top] = keepInSight(offset, [x, y], text, layer);
  const underline = y + top + countLines(label.title) * NAME_HEIGHT;
  const lineEnd = x + (left < 0 ? left + size.width : left);
  const reach = getReach(offset, left, size);
  return { ...size, label, x, y, left: x + left, top: y + top, lineEnd, underline, reach };
}

/** Whether it says more than a name. */
function hasText({ label: { description, collapseDescription } }: Tag): boolean {
  return !!description && !collapseDescription;
}

function doTextsMeet({ left, top, width, height }: Tag, other: Tag): boolean {
  const isBeside = left > other.left + other.width || left + width < other.left;
  const isApart = top >= other.top + other.height || top + height <= other.top;
  return !(isBeside || isApart);
}

/** Whether no line runs through the texts once they have given way to one another, if they can. */
function areReadable(tag: Tag, other: Tag, layer: Layer): boolean {
  if (!doTextsMeet(tag, other)) return !isTextCrossed(tag, other);
  // The heartbeat may exchange texts at the same height.
  const orders = [
    [tag, other],
    [other, tag],
  ].filter(([above, below]) => above.top < below.top + GAP);
  return orders.every(([above, below]) => {
    const highest = findRoom(above, layer)[0];
    const lowest = findRoom(below, layer)[1] - below.height - above.height;
    const top = keepBetween(highest, (above.top + below.top - above.height) / 2, lowest);
    return (
      highest <= lowest && !isTextCrossed(moveTo(top, above), moveTo(top + above.height, below))
    );
  });
}

/** How far up and down it may go. Real texts are somewhat lower than guessed. */
function findRoom({ left, top, width }: Tag, layer: Layer): Offset {
  return getFreeHeight([left, top], { width, height: 0 }, layer);
}

/** Without its ends: whether a line touches those hangs on the heartbeat. */
function moveTo(top: number, tag: Tag): Tag {
  const [left, width] = [tag.left + GAP, tag.width - 2 * GAP];
  return { ...tag, left, width, top, underline: tag.underline + top - tag.top };
}

function isTextCrossed(tag: Tag, other: Tag): boolean {
  return isLineInText(tag, other) || isLineInText(other, tag);
}

/** Whether a text lies on the line to another one. */
function isLineInText({ left, top, width, height }: Tag, other: Tag): boolean {
  return isOnLine([left, left + width], [top, top + height], other);
}

/** Whether the line to a name runs over a pin, and not only because that lies where it begins. */
function isPinOnLine({ x, y }: Tag, line: Tag): boolean {
  const around = (middle: number) => [middle - PIN_RADIUS, middle + PIN_RADIUS];
  const isApart = Math.hypot(x - line.x, y - line.y) > 3 * PIN_RADIUS;
  return isApart && isOnLine(around(x), around(y), line);
}

function doLinesCross(one: Tag, other: Tag): boolean {
  return isLineBetween(one, other) && isLineBetween(other, one);
}

/** Whether the pin lies on one side of another label's line, and the end at its name on the other. */
function isLineBetween(line: Tag, { x, y, lineEnd, underline }: Tag): boolean {
  const getSide = (toX: number, toY: number) =>
    (line.lineEnd - line.x) * (toY - line.y) - (line.underline - line.y) * (toX - line.x);
  return getSide(x, y) * getSide(lineEnd, underline) < 0;
}

/** Whether the line to a name runs through what reaches so far across and down. */
function isOnLine(across: number[], down: number[], { x, y, lineEnd, underline }: Tag) {
  const findShares = (from: number, to: number, edges: number[]) =>
    edges.map((edge) => (edge - from) / (to - from)).sort((a, b) => a - b);
  const [start, end] = findShares(x, lineEnd, across);
  const [first, last] = findShares(y, underline, down);
  return Math.max(start, first, 0) < Math.min(end, last, 1);
}

/** Whether it has so little room beside its pin that it hides what lies around that. */
function isSqueezed({ label: { offset = [0, 0] }, reach }: Tag, nearest: number): boolean {
  return reach < Math.min(Math.abs(offset[0]), nearest);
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
    width: Math.min(Math.max(title.length, text.length) * LETTER_WIDTH, WIDEST),
    height: countLines(title) * NAME_HEIGHT + countLines(text) * TEXT_HEIGHT + GAP / 2,
  };
}

function countLines(text: string): number {
  return Math.ceil(text.length / LETTERS_IN_LINE);
}
