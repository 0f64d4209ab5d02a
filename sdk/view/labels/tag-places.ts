import { Injectable, signal } from '@angular/core';
import { keepBetween, Size } from './label-geometry';

/** A tag and its pin on the canvas, in pixels. */
export class TagBox {
  left = 0;
  /** Of its own place. */
  top = 0;
  width = 0;
  height = 0;
  pinX = 0;
  pinY = 0;
  /** 0 if it has none. */
  pinRadius = 0;
  /** It gives way between these. */
  highest = 0;
  lowest = 0;
  drop = 0;
  /** Where tag and pin would be if nothing beat. */
  calmTop = 0;
  calmPinY = 0;
  /** The same, but for small moves to and fro. They tell the order. */
  steadyTop = 0;
  steadyPinY = 0;
}

/** Two tags by their places in the order. */
interface Pair {
  above: number;
  below: number;
  /** How much lower the second one has to stand. */
  distance: number;
}

const GAP = 4;
/** So far beside one another, tags may stand at the same height. Nearer ones go apart step by step, or they would jump. */
const ASIDE = 8;
/** Tags change their order only once their places are so far past one another. */
const SLACK = 8;

/**
 * Keeps tags from covering one another's text. They stay in the order of their own places, half-way between where those
 * above would push them and those below: so they glide with the model, and never jump to and fro. Hot.
 */
@Injectable({ providedIn: 'root' })
export class TagPlaces {
  private readonly boxes = new Set<TagBox>();
  private isArranged = false;
  /** How much the card that holds the chapter's title alone takes of its corner, in pixels. */
  readonly titleCard = signal<Size | undefined>(undefined);

  /** All say where they belong before anybody asks where they stand. */
  put(box: TagBox): void {
    if (!this.boxes.has(box)) [box.steadyTop, box.steadyPinY] = [box.calmTop, box.calmPinY];
    this.boxes.add(box);
    this.isArranged = false;
  }

  remove(box: TagBox): void {
    box.drop = 0;
    if (this.boxes.delete(box)) this.isArranged = false;
  }

  /** How far down a tag goes from its own place, or up, so as to give way. */
  findDrop(box: TagBox): number {
    if (!this.isArranged) this.arrange();
    this.isArranged = true;
    return box.drop;
  }

  private arrange(): void {
    for (const box of this.boxes) {
      box.steadyTop = keepBetween(box.calmTop - SLACK, box.steadyTop, box.calmTop + SLACK);
      box.steadyPinY = keepBetween(box.calmPinY - SLACK, box.steadyPinY, box.calmPinY + SLACK);
    }
    const boxes = [...this.boxes].sort(
      (one, other) => one.steadyTop - other.steadyTop || one.steadyPinY - other.steadyPinY,
    );
    const pairs = findPairs(boxes);
    const highest = boxes.map((box) => box.highest);
    const lowest = boxes.map((box) => box.lowest - box.height);
    const first = pushDown(pairs, highest);
    const last = pushUp(pairs, lowest);
    for (let index = 0; index < boxes.length; index++) {
      const excess = first[index] - last[index];
      if (excess <= 0) continue;
      // Without room for all, they cover one another evenly.
      const above = first[index] - highest[index];
      const below = lowest[index] - last[index];
      first[index] -= (excess * above) / (above + below || 1);
      last[index] = first[index];
    }
    const keep = (top: number, index: number) => keepBetween(first[index], top, last[index]);
    const own = boxes.map((box, index) => keep(this.clearPins(box), index));
    const down = pushDown(pairs, own).map(keep);
    const up = pushUp(pairs, own).map(keep);
    boxes.forEach((box, index) => (box.drop = (down[index] + up[index]) / 2 - box.top));
  }

  /** Its own place, off the pins of other labels. */
  private clearPins(box: TagBox): number {
    const { left, top, width, height } = box;
    const middle = box.steadyTop + height / 2;
    let highest = -Infinity;
    let lowest = Infinity;
    for (const other of this.boxes) {
      const { pinX, pinY, pinRadius } = other;
      if (!pinRadius || other === box) continue;
      const aside = Math.max(left - pinX, pinX - left - width, pinRadius) - pinRadius;
      if (aside >= ASIDE) continue;
      const reach = pinRadius + GAP;
      const way = ((2 * reach + height) * aside) / ASIDE;
      if (middle > other.steadyPinY) highest = Math.max(highest, pinY + reach - way);
      else lowest = Math.min(lowest, pinY - reach - height + way);
    }
    return highest > lowest ? (highest + lowest) / 2 : keepBetween(highest, top, lowest);
  }
}

/** Of all tags that are near enough sideways to meet. */
function findPairs(boxes: TagBox[]): Pair[] {
  const pairs: Pair[] = [];
  for (let below = 1; below < boxes.length; below++) {
    const { left, width } = boxes[below];
    for (let above = 0; above < below; above++) {
      const other = boxes[above];
      const aside = Math.max(left - other.left - other.width, other.left - left - width, 0);
      if (aside > 2 * ASIDE) continue;
      pairs.push({ above, below, distance: (other.height + GAP) * (1 - aside / ASIDE) });
    }
  }
  return pairs;
}

/** From the first tag to the last. */
function pushDown(pairs: Pair[], places: number[]): number[] {
  const tops = [...places];
  for (const { above, below, distance } of pairs) {
    tops[below] = Math.max(tops[below], tops[above] + distance);
  }
  return tops;
}

/** From the last tag to the first. */
function pushUp(pairs: Pair[], places: number[]): number[] {
  const tops = [...places];
  for (let index = pairs.length - 1; index >= 0; index--) {
    const { above, below, distance } = pairs[index];
    tops[above] = Math.min(tops[above], tops[below] - distance);
  }
  return tops;
}
