import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { StoryLabel } from '../../story/labels/story-label';
import {
  getFreeHeight,
  getReach,
  isInside,
  keepBetween,
  keepInSight,
  Layer,
  Offset,
  PIN_RADIUS,
  Size,
} from '../../view/labels/label-geometry';

/** Between the model and a text beside it, in pixels of the labels' layer, as all that follow. */
export const GAP = 8;
/** Of a name, and of what a label says of it. */
const NAME_HEIGHT = 21;
const TEXT_HEIGHT = 19;
const LETTER_WIDTH = 7;
const LETTERS_IN_LINE = 24;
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

/** Where what a label says will lie. */
export function findTag(label: StoryLabel, layer: Layer): Tag {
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
export function hasText({ label: { description, collapseDescription } }: Tag): boolean {
  return !!description && !collapseDescription;
}

export function doTextsMeet({ left, top, width, height }: Tag, other: Tag): boolean {
  const isBeside = left > other.left + other.width || left + width < other.left;
  const isApart = top >= other.top + other.height || top + height <= other.top;
  return !(isBeside || isApart);
}

/** Whether no line runs through the texts once they have given way to one another, if they can. */
export function areReadable(tag: Tag, other: Tag, layer: Layer): boolean {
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
  const isApart = Math.hypot(x - line.x, y - line.y) > 3 * PIN_RADIUS;
  return isApart && isOnLine(around(x), around(y), line);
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
  const [x, y] = getCanvasPos(other.pos).map((n) => n / layer.scale);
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
