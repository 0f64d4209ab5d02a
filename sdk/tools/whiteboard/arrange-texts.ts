import { Point } from '../../shell/input/pointer-track';
import { getOverlap, keepInWindow, TextBox } from './text-box';

/** A text in a window that may be another than where it was written. */
export interface MovedText {
  /** In a window that has grown or shrunk as the text has. */
  from: Point;
  /** Where that is now, perhaps beyond the edges. */
  to: TextBox;
}

/** Those that are back where they were written stay there. The others follow in order, each as near as there is room. */
export function arrangeTexts(
  texts: MovedText[],
  windowWidth: number,
  windowHeight: number,
): TextBox[] {
  const boxes = new Map<MovedText, TextBox>();
  const isBack = ({ from, to }: MovedText) => getDistance(from, to) < 1;
  for (const text of [...texts].sort((one, other) => Number(isBack(other)) - Number(isBack(one)))) {
    boxes.set(text, isBack(text) ? text.to : findPlace(text, boxes, windowWidth, windowHeight));
  }
  return texts.map((text) => boxes.get(text)!);
}

/** Beside, below or above others, or where it covers least of them. */
function findPlace(
  { from, to }: MovedText,
  others: Map<MovedText, TextBox>,
  windowWidth: number,
  windowHeight: number,
): TextBox {
  const taken = [...others.values()];
  const xs = [to.x, ...taken.flatMap(({ x, width }) => [x + width, x - to.width])];
  const ys = [to.y, ...taken.flatMap(({ y, height }) => [y + height, y - to.height])];
  let [best, lowest] = [to, Infinity];
  for (const [x, y] of xs.flatMap((x) => ys.map((y) => [x, y]))) {
    const place = keepInWindow({ ...to, x, y }, windowWidth, windowHeight);
    let cost = getDistance(place, to);
    for (const [other, box] of others) {
      // Those that have moved alike lie on one another as they were written.
      const asWritten = { x: from.x + box.x - other.from.x, y: from.y + box.y - other.from.y };
      if (getDistance(place, asWritten) >= 1) cost += getOverlap(place, box);
    }
    if (cost < lowest) [best, lowest] = [place, cost];
  }
  return best;
}

function getDistance(one: Point, other: Point): number {
  return Math.hypot(one.x - other.x, one.y - other.y);
}
