import { Point } from '../../shell/input/pointer-track';

export interface TextBox {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type Corner = 'nw' | 'ne' | 'se' | 'sw';

/** How far above the box its handle floats. */
const HANDLE_DISTANCE = 10; // px
const HANDLE_RADIUS = 12; // px
/** Of the window's height, as much as the tools take up. */
const TOOLS = 64; // px
/** How near its text may come to the window's upper edge. */
const TOP = HANDLE_DISTANCE + HANDLE_RADIUS;
/** Of one that nothing is written in yet. */
const HEIGHT = 40; // px

export function createTextBox(begin: Point, windowWidth: number, windowHeight: number): TextBox {
  return keepInWindow({ ...begin, width: 110, height: HEIGHT }, windowWidth, windowHeight);
}

/**
 * In the middle, or beside and below the texts that are there, or else where the window has room for one more. It covers
 * as little of the model and its labels as it can.
 */
export function findFreePlace(
  texts: TextBox[],
  model: TextBox[],
  windowWidth: number,
  windowHeight: number,
): Point {
  const center = { x: windowWidth / 2, y: windowHeight / 2 };
  const middle = createTextBox(center, windowWidth, windowHeight);
  // It may grow as high as the one before.
  const height = Math.max(middle.height, texts.at(-1)?.height ?? 0);
  // Beside a text rather than beside the model.
  const findEdges = (getEdge: (box: TextBox) => number) =>
    [texts, model].flatMap((boxes) => boxes.map(getEdge).sort((one, other) => one - other));
  const rights = findEdges(({ x, width }) => x + width);
  const bottoms = findEdges((box) => box.y + box.height);
  const places = [middle.x, 0].flatMap((begin) =>
    [middle.y, ...bottoms, TOP].flatMap((y) =>
      [begin, ...rights].map((x) => ({ ...middle, x, y, height })),
    ),
  );
  const isFree = (place: TextBox) => {
    const { x, y } = keepInWindow(place, windowWidth, windowHeight);
    return x === place.x && y === place.y && !texts.some((text) => getOverlap(text, place));
  };
  const measureHidden = (place: TextBox) =>
    model.reduce((sum, area) => sum + getOverlap(area, place), 0);
  const free = places.filter(isFree);
  const hidden = free.map(measureHidden);
  return free[hidden.indexOf(Math.min(...hidden))] ?? middle;
}

/** The area that both cover. */
export function getOverlap(one: TextBox, other: TextBox): number {
  const right = Math.min(one.x + one.width, other.x + other.width);
  const bottom = Math.min(one.y + one.height, other.y + other.height);
  const width = right - Math.max(one.x, other.x);
  const height = bottom - Math.max(one.y, other.y);
  return Math.max(0, width) * Math.max(0, height);
}

/** As near to its place as leaves the text and its handles in the window, above the tools, and no higher than that. */
export function keepInWindow(box: TextBox, windowWidth: number, windowHeight: number): TextBox {
  const height = Math.min(box.height, getRoom(windowHeight));
  const right = windowWidth - HANDLE_RADIUS - box.width;
  const bottom = windowHeight - TOOLS - HANDLE_RADIUS - height;
  return {
    x: Math.max(0, Math.min(box.x, right)),
    y: Math.max(TOP, Math.min(box.y, bottom)),
    width: box.width,
    height,
  };
}

/** What is wider reaches out of the picture that people take along. */
export function getWidest(windowWidth: number): number {
  return windowWidth - HANDLE_RADIUS;
}

/** Between the window's upper edge and the tools. */
function getRoom(windowHeight: number): number {
  return Math.max(HEIGHT, windowHeight - TOOLS - HANDLE_RADIUS - TOP);
}

/**
 * Grows as wide as its longest word, then higher, also upwards, as far as there is room above the tools, and then wider
 * again: one reads what one writes.
 */
export function growTextBox(
  box: TextBox,
  text: { wordWidth: number; height: number },
  windowWidth: number,
  windowHeight: number,
): TextBox {
  const widest = Math.max(box.width, getWidest(windowWidth));
  const excess = Math.max(0, text.height / getRoom(windowHeight) - 1);
  const needed = box.width + Math.ceil(box.width * excess);
  const width = Math.min(Math.max(text.wordWidth, needed), widest);
  // A wider one has other lines.
  const height = width > box.width ? box.height : text.height;
  return keepInWindow({ ...box, width, height }, windowWidth, windowHeight);
}

export function getHandles({ x, y, width, height }: TextBox): Record<Corner | 'move', Point> {
  const [right, bottom] = [x + width, y + height];
  return {
    nw: { x, y },
    ne: { x: right, y },
    se: { x: right, y: bottom },
    sw: { x, y: bottom },
    move: { x: x + width / 2, y: y - HANDLE_DISTANCE },
  };
}

/** The opposite corner stays, and can't be passed. */
export function dragCorner(box: TextBox, corner: Corner, to: Point): TextBox {
  const { nw, se } = getHandles(box);
  const isLeft = corner === 'nw' || corner === 'sw';
  const isTop = corner === 'nw' || corner === 'ne';
  const left = isLeft ? Math.min(to.x, se.x) : nw.x;
  const top = isTop ? Math.min(to.y, se.y) : nw.y;
  const right = isLeft ? se.x : Math.max(to.x, nw.x);
  const bottom = isTop ? se.y : Math.max(to.y, nw.y);
  return { x: left, y: top, width: right - left, height: bottom - top };
}
