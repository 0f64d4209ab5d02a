import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { StoryLabel } from '../../story/labels/story-label';
import {
  getFreeHeight,
  getReach,
  isInside,
  keepInSight,
  Layer,
  PIN_RADIUS,
  Size,
} from '../../view/labels/label-geometry';
import { findPlaceOnCut } from '../../view/labels/spot-on-cut';
import { TagBox, TagPlaces } from '../../view/labels/tag-places';

/** Between the model and a text beside it, in pixels of the labels' layer, as all that follow. */
export const GAP = 8;
/** Of a name, and of what a label says of it. */
const NAME_HEIGHT = 21;
const TEXT_HEIGHT = 19;
const LETTER_WIDTH = 7;
const LETTERS_IN_LINE = 24;
/** A name that stands so near to another label's pin seems to belong to that. */
const BESIDE = 70;
/** The styles say the same. */
const WIDEST = 160;
/** A text that takes as much room as most pictures of that width. */
const PICTURE = ' '.repeat(6 * LETTERS_IN_LINE);

export interface Tag extends Size {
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

/** Where its pin is drawn: on the face of a cut, if that has taken its spot away. */
export function findPin({ objectId, pos }: StoryLabel, layer: Layer): number[] {
  const object = Orvex.scene.objects[objectId!] ?? null;
  return getCanvasPos(findPlaceOnCut({ pos: pos!, object })).map((n) => n / layer.scale);
}

/** Where what a label says will lie. */
export function findTag(label: StoryLabel, layer: Layer): Tag {
  const { offset = [0, 0] } = label;
  const [x, y] = findPin(label, layer);
  const size = guessSize(label);
  const text = { ...size, height: size.height - GAP / 2 };
  const [left, top] = keepInSight(offset, [x, y], text, layer);
  const underline = y + top + countLines(label.title) * NAME_HEIGHT;
  const lineEnd = x + (left < 0 ? left + size.width : left);
  const reach = getReach(offset, left, size);
  return { ...size, label, x, y, left: x + left, top: y + top, lineEnd, underline, reach };
}

/** Whether it says more than a name. */
export function hasText({ label: { description, collapseDescription } }: Tag): boolean {
  return !!description && !collapseDescription;
}

export function doTextsMeet({ left, top, width, height }: Tag, other: Tag): boolean {
  const isBeside = left > other.left + other.width || left + width < other.left;
  const isApart = top >= other.top + other.height || top + height <= other.top;
  return !(isBeside || isApart);
}

/** Where texts stand once all have given way to one another, as the view has them do. */
export function giveWay(tags: Tag[], layer: Layer): Tag[] {
  const places = new TagPlaces();
  const boxes = tags.map((tag) => {
    const { left, top, width, x: pinX, y: pinY } = tag;
    // The view keeps them apart itself.
    const height = tag.height - GAP / 2;
    const [highest, lowest] = getFreeHeight([left, top], { width, height }, layer);
    const calm = { left, calmTop: top, pinX, calmPinY: pinY };
    const box = { ...calm, top, width, height, pinY, pinRadius: PIN_RADIUS, highest, lowest };
    return Object.assign(new TagBox(), box);
  });
  for (const box of boxes) places.put(box);
  return tags.map((tag, index) => {
    const drop = places.findDrop(boxes[index]);
    return { ...tag, top: tag.top + drop, underline: tag.underline + drop };
  });
}

/**
 * How often a label lies on the text of another one, its line runs through that or the pin, or its name seems to belong to
 * that pin.
 */
export function countUnreadable(tags: Tag[]): number {
  const isHidden = (tag: Tag, other: Tag) =>
    tag !== other &&
    (isPinOnLine(tag, other) ||
      seemsToName(other, tag) ||
      doTextsMeet(withoutEnds(tag), other) ||
      isLineInText(withoutEnds(tag), other));
  return tags.flatMap((tag) => tags.filter((other) => isHidden(tag, other))).length;
}

/** Whether a line touches those hangs on the heartbeat. */
function withoutEnds(tag: Tag): Tag {
  return { ...tag, left: tag.left + GAP, width: tag.width - 2 * GAP };
}

export function isTextCrossed(tag: Tag, other: Tag): boolean {
  return isLineInText(tag, other) || isLineInText(other, tag);
}

/** Whether a text lies on the line to another one. */
function isLineInText({ left, top, width, height }: Tag, other: Tag): boolean {
  return isOnLine([left, left + width], [top, top + height], other);
}

/** Whether the line to a name runs over a pin, and not only because that lies where it begins. */
export function isPinOnLine({ x, y }: Tag, line: Tag): boolean {
  const around = (middle: number) => [middle - PIN_RADIUS, middle + PIN_RADIUS];
  const isApart = Math.hypot(x - line.x, y - line.y) > 2 * PIN_RADIUS;
  return isApart && isOnLine(around(x), around(y), line);
}

/** Whether a name stands beside the pin of another label, and much farther from its own. */
export function seemsToName({ x, y, lineEnd, underline }: Tag, other: Tag): boolean {
  const distance = Math.hypot(lineEnd - other.x, underline - other.y);
  return distance < Math.min(BESIDE, Math.hypot(lineEnd - x, underline - y) / 2);
}

export function doLinesCross(one: Tag, other: Tag): boolean {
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
export function isSqueezed({ label: { offset = [0, 0] }, reach }: Tag, nearest: number): boolean {
  return reach < Math.min(Math.abs(offset[0]), nearest);
}

export function coversPin(
  { left, top, width, height, label }: Tag,
  other: StoryLabel,
  layer: Layer,
) {
  if (other === label || !other.pos) return false;
  const [x, y] = findPin(other, layer);
  return isInside(
    x - left + PIN_RADIUS,
    y - top + PIN_RADIUS,
    width + 2 * PIN_RADIUS,
    height + 2 * PIN_RADIUS,
  );
}

/** Of its text, which may not have been drawn yet, and the gap to the next one. */
export function guessSize({ title, description = '', collapseDescription }: StoryLabel): Size {
  const text = collapseDescription ? '' : readText(description);
  return {
    width: Math.min(Math.max(title.length, text.length) * LETTER_WIDTH, WIDEST),
    height: countLines(title) * NAME_HEIGHT + countLines(text) * TEXT_HEIGHT + GAP / 2,
  };
}

/** What one sees of it. Tags may hold whole pictures: splitting passes over those much faster than a pattern. */
function readText(description: string): string {
  const [start, ...pieces] = description.split('<');
  const seen = pieces.map((piece) => {
    if (!/^\/?[a-z]/i.test(piece)) return piece;
    return (/^img/i.test(piece) ? PICTURE : '') + piece.slice(piece.indexOf('>') + 1);
  });
  return [start, ...seen].join('').replace(/\]\([^)]*\)/g, ''); // addresses of links
}

function countLines(text: string): number {
  return Math.ceil(text.length / LETTERS_IN_LINE);
}
