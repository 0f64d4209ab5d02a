import { LabelTheme } from '../../story/labels/story-label';
import { getPixelTextScale, getTextScale } from '../../ui/layout/text-scale';

export type Offset = readonly [x: number, y: number];

export interface Size {
  width: number;
  height: number;
}

/** Around a structure, from the canvas's upper left corner. */
export interface Frame {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** What stands around labels. */
export interface Surroundings {
  /** On a page that reads from right to left, bars stand on the left, and the column on the right. */
  isReversed?: boolean;
  /** The button that folds the column away juts out of the edge where lines begin. */
  hasColumnToggle?: boolean;
  /** In the upper corner where lines begin. */
  hasAudioButton?: boolean;
  /** In the middle of the upper edge. */
  hasUndoBar?: boolean;
  /** Above the slider that fades the model's layers, the name of one of them. */
  hasLayerName?: boolean;
  /** Takes as much of the upper corner where lines begin. The sound's button stands beside it then. */
  titleCard?: Size;
  /** How many times as large as on the screen the canvas is on paper. */
  paperScale?: number;
  /** On paper, names are as small as one can read them then. */
  isCrowded?: boolean;
  /** In a picture, the maker's mark takes up as much of the lower edge. */
  logoRoom?: number;
  /** A wider picture has as much room on either side of the canvas. */
  sideRoom?: number;
}

/** What labels lie on. The larger they are drawn, the smaller it is to them, and so are its buttons. */
export interface Layer extends Size, Surroundings {
  canvas: Size;
  scale: number;
  bars: number;
  /** Above what stands along the lower edge. */
  lowest: number;
  sideRoom: number;
  cameraBar: number;
  columnToggle: number;
  audioButton: number;
  audioEnd: number;
  undoBar: number;
  undoEnd: number;
}

/** What the label of a structure has for an offset until somebody drags its box, which keeps as far from its spot. */
export const CONTEXT_OFFSET: Offset = [32, 0];
/** Of all that a box names, where it stands. */
export const BOX_SIDES = ['right', 'left', 'above', 'below'] as const;
export type BoxSide = (typeof BOX_SIDES)[number];
/** Buttons take up as much of the lower edge, and of the one where lines end. */
const BARS = 68;
/** And the name of a layer as much above them. */
const LAYER_NAME = 34;
/** So far up they stand along that one. */
const CAMERA_BAR = 244;
/** The column's toggle takes up as much of the edge where lines begin. */
const COLUMN_TOGGLE = 32;
/** The sound's button takes up as much of both edges of its corner. */
const AUDIO_BUTTON = 48;
/** Beside a title, it stands as much further in. The styles say the same. */
const TITLE = 312;
/** The undo bar reaches as far to both sides of the middle. */
const UNDO_BAR = 100;
/** Bars are smaller on canvases lower than this, down to that share. The styles say the same. */
const ROOM_FOR_BARS = 248;
const SMALLEST_BARS = 0.65;
/** The keyboard's aim and the ring around it reach as far from the middle. */
const AIM = 26;
/** From where no buttons are. */
export const MARGIN = 8;
/** How far a tag beside the pin keeps from its spot. */
export const SHORTEST_REACH = 24;

/** The pin's box. Its centre lies on the marked spot. */
const PIN_SIZE = 32;
export const PIN_CENTER = PIN_SIZE / 2;
/** As much of it is drawn around its middle. */
export const PIN_RADIUS = 10;
/** Labels grow with canvases wider than this, in pixels. */
const WIDEST_UNSCALED = 1440;
/** And with the browser's text, as long as a canvas is wider than this to them, and larger. */
const ROOM_FOR_TEXT = { width: 320, area: 480 * 200 };
/** On paper, they shrink with canvases narrower than this, in pixels. */
const ROOM_ON_PAPER = 560;
/** Of a name, that is 7.5 pt. */
const SMALLEST_PRINTED = 10 / 14;
/** Pages can have them this many times as large. */
const LARGEST = 3;
/** How far above the bottom of the title its underline lies. */
const UNDERLINE = 2;
/** A steep wire that ends no further beside its spot runs into the letters above the underline. */
const WIRE_DISTANCE = 3;
/** Of a wire that isn't stretched. The styles say the same. */
const WIRE_LENGTH = 100;

/** Without a fixed scale, labels grow with the canvas. */
export function createLayer(
  canvas: Size,
  fixedScale?: number | null,
  surroundings?: Surroundings,
): Layer {
  const {
    titleCard,
    paperScale,
    isCrowded,
    hasLayerName,
    logoRoom = 0,
    sideRoom = 0,
  } = surroundings ?? {};
  const scale = getLabelScale(fixedScale, canvas, paperScale, isCrowded);
  const barScale = keepBetween(SMALLEST_BARS, canvas.height / ROOM_FOR_BARS, 1) / scale;
  const height = canvas.height / scale;
  const bars = paperScale ? MARGIN : BARS * barScale;
  return {
    ...surroundings,
    titleCard: titleCard && { width: titleCard.width / scale, height: titleCard.height / scale },
    canvas,
    scale,
    width: canvas.width / scale,
    height,
    bars,
    lowest: height - Math.max(bars + (hasLayerName ? LAYER_NAME * barScale : 0), logoRoom / scale),
    sideRoom: sideRoom / scale,
    cameraBar: CAMERA_BAR * barScale,
    columnToggle: COLUMN_TOGGLE / scale,
    audioButton: AUDIO_BUTTON / scale,
    audioEnd: (AUDIO_BUTTON + (titleCard ? TITLE : 0)) / scale,
    undoBar: UNDO_BAR * barScale,
    undoEnd: BARS * barScale,
  };
}

/** Labels that were any larger would cover the model, and any smaller ones on paper couldn't be read. */
function getLabelScale(
  fixedScale: number | null | undefined,
  canvas: Size,
  paperScale?: number,
  isCrowded?: boolean,
): number {
  const ownScale = paperScale
    ? getPrintedScale(isCrowded ? 0 : canvas.width * paperScale) / paperScale
    : getScreenScale(canvas);
  if (!fixedScale || fixedScale < 0) return ownScale;
  return keepBetween(paperScale ? ownScale : 0, fixedScale, LARGEST * ownScale);
}

function getScreenScale({ width, height }: Size): number {
  const widthScale = width / ROOM_FOR_TEXT.width;
  const areaScale = Math.sqrt((width * height) / ROOM_FOR_TEXT.area);
  const textScale = Math.min(getTextScale() / getPixelTextScale(), widthScale, areaScale);
  return Math.max(1, width / WIDEST_UNSCALED, textScale);
}

function getPrintedScale(printedWidth: number): number {
  return Math.max(SMALLEST_PRINTED, Math.min(getTextScale(), printedWidth / ROOM_ON_PAPER));
}

/** Scales a label about its pin's centre. */
export function getScaleTransform(scale: number): string {
  if (scale === 1) return 'none';
  const shift = -(PIN_SIZE * scale - PIN_SIZE) / 2;
  return `translate(${shift}px, ${shift}px) scale(${scale})`;
}

/** The offset for a tag that was put there. One that lies on its spot goes to the nearer side. */
export function getTagOffset([left, top]: Offset, tagWidth: number): [number, number] {
  const isOnRight = left + tagWidth / 2 > 0;
  return [isOnRight ? Math.max(left, 1) : Math.min(left + tagWidth, 0), top + PIN_CENTER];
}

export function getTagTransform([left, top]: Offset): string {
  return `translate(${PIN_CENTER + left}px, ${PIN_CENTER + top}px)`;
}

/**
 * The left upper corner of a tag, seen from its spot. Where the canvas would cut it off, it is drawn nearer, and may lie
 * right above or below its pin.
 */
export function keepInSight(offset: Offset, spot: Offset, tag: Size, layer: Layer): Offset {
  // Hot: taking them apart by pattern costs memory for each label in each frame.
  const dx = offset[0];
  const dy = offset[1];
  const x = spot[0];
  const y = spot[1];
  const ownTop = y + dy - PIN_CENTER;
  const top = keepBetween(MARGIN, ownTop, layer.lowest - tag.height);
  // Where it would come on to its pin from above or below, it goes beside that, step by step.
  const reach = Math.max(Math.abs(dx), Math.min(Math.abs(top - ownTop), PIN_CENTER));
  // Above the buttons it may go further out, step by step as well, or it would jump when the model turns.
  const heightAboveButtons = layer.height - layer.cameraBar - top - tag.height;
  const bars = keepBetween(MARGIN, layer.bars - heightAboveButtons, layer.bars);
  const edges = getEdges(layer, bars);
  // It stands beyond the offset, on the side to which that points.
  const ownLeft = dx > 0 ? reach : -reach - tag.width;
  const left = keepBetween(edges[0] - x, ownLeft, edges[1] - x - tag.width);
  const highest = getHighest(x + left, tag.width, layer);
  // Where it comes on to its pin from beside, it goes above or below that, and is there before they touch.
  const above = y - PIN_CENTER - tag.height;
  const below = y + PIN_CENTER;
  const isBelow = top >= below || (above < highest && below + tag.height <= layer.lowest);
  const end = isBelow ? Math.max(top, below) : Math.min(top, above);
  const missing = Math.min(reach, SHORTEST_REACH) - getReach(offset, left, tag);
  const share = keepBetween(0, missing / (SHORTEST_REACH - PIN_RADIUS), 1);
  return [left, Math.max(top + share * (end - top), highest) - y];
}

/** How far a tag stands from its spot, on the side that it is meant for. */
export function getReach([dx]: Offset, left: number, { width }: Size): number {
  return dx > 0 ? left : -left - width;
}

/** How far a box would have to move to leave a frame free. */
export function getOverlap(place: Offset, { width, height }: Size, frame: Frame): number {
  const left = place[0];
  const top = place[1];
  const across = Math.min(left + width - frame.left, frame.right - left);
  return Math.max(0, Math.min(across, top + height - frame.top, frame.bottom - top));
}

/** How far a box reaches over the middle of the view, where the keyboard aims. */
export function getOverlapWithAim(place: Offset, box: Size, layer: Layer): number {
  const reach = AIM / layer.scale;
  const x = layer.width / 2 - place[0];
  const y = layer.height / 2 - place[1];
  return Math.max(0, reach + Math.min(x, y, box.width - x, box.height - y));
}

/** Where a box that names a structure stands right beside that, on one of its sides, at the height of its spot or above it. */
export function getPlaceBeside(side: BoxSide, spot: Offset, box: Size, structure: Frame): Offset {
  const [x, y] = [spot[0] - box.width / 2, spot[1] - PIN_CENTER];
  if (side === 'left') return [structure.left - MARGIN - box.width, y];
  if (side === 'right') return [structure.right + MARGIN, y];
  return [x, side === 'above' ? structure.top - MARGIN - box.height : structure.bottom + MARGIN];
}

/** The nearest place where a box is in sight and clear of the buttons. */
export function keepBoxInSight(place: Offset, box: Size, layer: Layer): Offset {
  const edges = getEdges(layer);
  const left = keepBetween(edges[0], place[0], edges[1] - box.width);
  const aboveName = Math.min(place[1], layer.lowest - box.height);
  // In a low view, one that is too wide to stand beside the sound's button may hide that rather than the model.
  const hasRoomBeside = edges[1] - edges[0] - box.width > layer.audioEnd - MARGIN;
  const keepsOffAudio = hasRoomBeside || layer.canvas.height > ROOM_FOR_BARS;
  const top = Math.max(getHighest(left, box.width, layer, keepsOffAudio), aboveName);
  // Where there is no room between them, the buttons below count more, but not the name above them.
  return [left, keepBetween(MARGIN, top, layer.height - layer.bars - box.height)];
}

/** Whether a tag takes more than a third of the room beside the buttons and above them. */
export function isLarge(tag: Size, { width, bars, lowest }: Layer): boolean {
  return 3 * tag.width * tag.height > (width - bars) * lowest;
}

/** In a low view, a box may have no room but where the sound's button is. */
export function isOnAudioButton([left, top]: Offset, { width }: Size, layer: Layer): boolean {
  const start = layer.isReversed ? layer.width - left - width : left;
  // What stands right beside it may be off by the last digit.
  return !!layer.hasAudioButton && top < layer.audioButton - 1 && start < layer.audioEnd - 1;
}

/** Whether it has too little room for buttons of full size. */
export function isLow({ canvas }: Layer): boolean {
  return canvas.height < ROOM_FOR_BARS;
}

/** Or where the undo bar is. */
export function isOnUndoBar([left, top]: Offset, { width }: Size, layer: Layer): boolean {
  const isBeside = getDistanceToUndo(left, width, layer) >= 0;
  return !!layer.hasUndoBar && isLow(layer) && !isBeside && top < layer.undoEnd - 1;
}

/** Below what stands along the upper edge. */
function getHighest(left: number, width: number, layer: Layer, keepsOffAudio = true): number {
  const { hasAudioButton, hasUndoBar, titleCard } = layer;
  const right = layer.width - left - width;
  const start = (layer.isReversed ? right : left) + layer.sideRoom;
  const besideUndo = getDistanceToUndo(left, width, layer);
  let highest = MARGIN;
  if (hasAudioButton && keepsOffAudio)
    highest = stayBelow(highest, layer.audioButton, start - layer.audioEnd);
  if (hasUndoBar) highest = stayBelow(highest, layer.undoEnd, besideUndo);
  if (titleCard) highest = stayBelow(highest, titleCard.height, start - titleCard.width);
  return highest;
}

/** To either side. Below 0, what stands there reaches over or under it. */
function getDistanceToUndo(left: number, width: number, layer: Layer): number {
  return Math.abs(left + width / 2 - layer.width / 2) - width / 2 - layer.undoBar;
}

/** Below what ends at `bottom`. Beside that it may go up, step by step. */
function stayBelow(highest: number, bottom: number, distance: number): number {
  return Math.max(highest, bottom - Math.max(0, distance));
}

/** How far up and down a tag may give way to others: what stands above the camera's buttons stays there. */
export function getFreeHeight([left, top]: Offset, tag: Size, layer: Layer): Offset {
  const end = (layer.isReversed ? left : layer.width - left - tag.width) + layer.sideRoom;
  const aboveCamera = layer.height - layer.cameraBar;
  // Who keeps clear of them may be off by the last digit.
  const isAboveCamera = end < layer.bars - 1 && top + tag.height < aboveCamera + 1;
  const lowest = isAboveCamera ? aboveCamera : layer.lowest;
  return [getHighest(left, tag.width, layer), lowest];
}

/** Between what stands along the left edge and along the right one. */
function getEdges(layer: Layer, bars = layer.bars): Offset {
  const { width, isReversed, hasColumnToggle, columnToggle, sideRoom } = layer;
  const start = (hasColumnToggle ? columnToggle : MARGIN) - sideRoom;
  const end = bars - sideRoom;
  return isReversed ? [end, width - start] : [start, width - end];
}

export function keepBetween(low: number, value: number, high: number): number {
  return Math.max(low, Math.min(value, high));
}

/** Whether a tag lies right above or below its spot, or so little beside that that the wire would touch its text. */
export function isInLine(
  [left, top]: Offset,
  { width, height }: Size,
  distance = WIRE_DISTANCE,
): boolean {
  const reach = top > 0 || top + height < 0 ? distance : 0;
  return left < reach && left + width > -reach;
}

/**
 * Seen from its spot, the near end of the tag, or of the line under its title: the wire never runs through its text. To a
 * tag that says nothing, there is none.
 */
export function getWireEnd(
  corner: Offset,
  tag: Size,
  theme: LabelTheme,
  titleHeight: number,
): Offset {
  if (!tag.width) return [0, 0];
  const [left, top] = corner;
  if (isInLine(corner, tag)) {
    return [keepBetween(left, 0, left + tag.width), top > 0 ? top : top + tag.height];
  }
  const isUnderlined = theme === LabelTheme.Annotation || theme === LabelTheme.Classic;
  const y = top + (isUnderlined ? titleHeight - UNDERLINE : PIN_CENTER);
  return [left < 0 ? left + tag.width : left, y];
}

export function getWireTransform([x, y]: Offset): string {
  // Another width would have the page laid out anew.
  return `rotate(${Math.atan2(y, x)}rad) scaleX(${Math.hypot(x, y) / WIRE_LENGTH})`;
}

/** Whether a line that begins there and leads so far runs through a frame. */
export function isCrossing(from: Offset, way: Offset, frame: Frame): boolean {
  const toLow = [(frame.left - from[0]) / way[0], (frame.top - from[1]) / way[1]];
  const toHigh = [(frame.right - from[0]) / way[0], (frame.bottom - from[1]) / way[1]];
  const [enter, leave] = [Math.min, Math.max].map((choose) =>
    toLow.map((share, axis) => choose(share, toHigh[axis])),
  );
  return Math.max(0, ...enter) <= Math.min(1, ...leave);
}

/** Edges count as outside. */
export function isInside(x: number, y: number, width: number, height: number): boolean {
  return x > 0 && x < width && y > 0 && y < height;
}
