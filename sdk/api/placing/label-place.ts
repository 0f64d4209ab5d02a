import { getCanvasPos } from '../../engine-bridge/camera/canvas-projection';
import { StoryLabel } from '../../story/labels/story-label';
import {
  createLayer,
  getTagOffset,
  isInside,
  Layer,
  PIN_RADIUS,
  SHORTEST_REACH,
} from '../../view/labels/label-geometry';
import {
  countUnreadable,
  coversPin,
  doLinesCross,
  doTextsMeet,
  findPin,
  findTag,
  GAP,
  giveWay,
  guessSize,
  hasText,
  isPinOnLine,
  isSqueezed,
  isTextCrossed,
  seemsToName,
} from './label-tag';
import { ModelOutline } from './model-outline';

/** What makes a place worse, in pixels between a text and its spot: each pixel of the text that lies on the model. */
const COVER = 2;
/** And each label whose text, line or pin is in the way. As much again for each text or pin that a line would hide. */
const RIVAL = 120;
/** And each line that its own will cross: one can read both names, but may take one for the other. */
const CROSSING = 20;
/** A text is rather folded than sent across the model: it would seem to tell of the other side. */
const FAR = 1.5;
/** A text leaves a free place only for one that is so much better. */
const MOVE = 100;
/** How far above or below its spot a text may stand. */
const HEIGHTS = Array.from({ length: 31 }, (_, index) => 10 * (index - 15));
/** Between a pin and an enlarged text that leaves its surroundings free. */
const NEAREST = 40;
/** More texts on a side of the view would leave gaps between them that none fits into. As a share of its height. */
const FULLEST = 0.6;

export interface Way {
  offset: [number, number];
  /** Whether no line will run through a text or over a pin there, and no name seem to belong to another pin. */
  isClear: boolean;
  isOnModel: boolean;
}

/**
 * The way from a spot to the best place beside what one sees of the model, where nobody could read a text: a near one
 * between the texts of other labels, where none of their lines runs.
 */
export function findWayBeside(
  label: StoryLabel,
  others: StoryLabel[],
  model: ModelOutline,
  layer: Layer,
  latest?: [number, number],
): Way {
  const [x] = findPin(label, layer);
  const seen = model.map((pixel) => pixel.map((n) => n / layer.scale));
  const [left, right] = findEnds([[x], ...seen]);
  const tags = others.filter(isShown).flatMap((other) => {
    // Those that still wait for their structure choose their side later.
    const pos = getSpot(other);
    return pos ? findTag({ ...other, pos }, layer) : [];
  });
  const inAnyCase = countUnreadable(giveWay(tags, layer));
  const rate = (way: number, height: number) => {
    const isOnRight = way > 0;
    const offset: [number, number] = [way, height - GAP];
    const tag = findTag({ ...label, offset }, layer);
    const labels = [tag, ...tags].map((one) => one.label);
    const [top, bottom] = [tag.top - GAP, tag.top + tag.height + GAP];
    const [start, end] = findEnds(seen.filter((pixel) => pixel[1] > top && pixel[1] < bottom));
    const covered = Math.min(end - tag.left, tag.left + tag.width - start);
    const rivals = tags.filter(
      (other) =>
        doTextsMeet(tag, other) ||
        isTextCrossed(tag, other) ||
        isPinOnLine(other, tag) ||
        seemsToName(tag, other) ||
        seemsToName(other, tag) ||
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
      isFree,
      isClear: !rivals.length,
      isOnModel: covered >= GAP,
      excess: Math.max(measureColumn(labels, isOnRight) - room, 0),
      cost:
        (hasText(tag) ? FAR : 1) * Math.abs(tag.reach - SHORTEST_REACH) +
        Math.abs(height) / 2 +
        COVER * Math.max(covered, 0) +
        RIVAL * (rivals.length + Number(isFolded)),
    };
  };
  type Rating = ReturnType<typeof rate>;
  /** Texts that give way may push others on to lines, or past them. That takes long to tell. */
  const settle = (way: Rating): Rating => {
    if (way.isClear) return way;
    const [tag, ...settled] = giveWay([way.tag, ...tags], layer);
    const unreadable = Math.max(countUnreadable([tag, ...settled]) - inAnyCase, 0);
    const crossings = settled.filter((other) => doLinesCross(tag, other)).length;
    const cost = way.cost + RIVAL * unreadable + CROSSING * crossings;
    return { ...way, isClear: !unreadable, cost };
  };
  const ways = [
    Math.min(left - x - GAP, -SHORTEST_REACH),
    Math.max(right - x + GAP, SHORTEST_REACH),
  ];
  // There may also be room between a spot in free space and the model.
  if (x === left) ways.push(SHORTEST_REACH);
  if (x === right) ways.push(-SHORTEST_REACH);
  const compare = (one: Rating, other: Rating) =>
    one.excess - other.excess || one.cost - other.cost;
  const [first, ...next] = ways
    .flatMap((way) => HEIGHTS.map((height) => rate(way, height)))
    .sort(compare);
  let best = settle(first);
  for (const way of next) {
    if (compare(best, way) <= 0) break;
    const settled = settle(way);
    if (compare(settled, best) < 0) best = settled;
  }
  const now = latest && rate(latest[0], latest[1] + GAP);
  const mayStay = now?.isFree && now.tag.reach > PIN_RADIUS && now.cost < best.cost + MOVE;
  const { offset, isClear, isOnModel } = mayStay ? { ...now, offset: latest! } : best;
  return { offset, isClear, isOnModel };
}

/** Labels from the middle of the view come last: their texts go to whichever side the others leave. */
export function sortFromEdges(
  labels: StoryLabel[],
  getPos = ({ pos }: StoryLabel): StoryLabel['pos'] => pos,
): StoryLabel[] {
  const getDistanceToMiddle = (label: StoryLabel) => {
    const pos = getPos(label);
    return pos ? Math.abs(getCanvasPos(pos)[0] - Orvex.renderer.canvas.width / 2) : 0;
  };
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

/** Undefined while it waits for its structure. */
export function getSpot({ barycentric, id, pos }: StoryLabel): number[] | undefined {
  const marker = barycentric && Orvex.scene.markers.markers[id];
  return pos ?? (marker && [...marker.pos]);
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
