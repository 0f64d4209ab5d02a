import { Injectable, signal } from '@angular/core';
import { StoryLabel } from '../../story/labels/story-label';
import { getOverlap, isCrossing, keepBetween, Offset, Size, Surroundings } from './label-geometry';

/** A tag and its pin on the canvas, in pixels. */
export class TagBox {
  label?: StoryLabel;
  /** People have unfolded its text. */
  isOpened = false;
  /** Of its own place. */
  top = 0;
  width = 0;
  height = 0;
  pinY = 0;
  /** 0 if it has none. */
  pinRadius = 0;
  /** It gives way between these. */
  highest = 0;
  lowest = 0;
  drop = 0;
  /** From its pin to the end of its line. */
  line: Offset = [0, 0];
  /** Where tag and pin would be if nothing beat. */
  left = 0;
  calmTop = 0;
  pinX = 0;
  calmPinY = 0;
  /** The same, but for small moves to and fro. They tell the order. */
  steadyTop = 0;
  steadyPinY = 0;
  /** Tags stand below those that come before them. */
  order = 0;

  /** Where it is now tells its order, and not where it came from. */
  settle(): void {
    this.steadyTop = this.calmTop;
    this.steadyPinY = this.calmPinY;
  }
}

export interface PaperPlaces {
  /** As they are printed, by their ids. */
  labels: ReadonlyMap<string, StoryLabel>;
  isCrowded: boolean;
}

/** Two tags by their places in the order. */
interface Pair {
  above: number;
  below: number;
  /** How much lower the second one has to stand. */
  distance: number;
}

/** The highest and the lowest place of a tag's upper edge. */
type Range = [highest: number, lowest: number];

const GAP = 4;
/** So far beside one another, tags may stand at the same height. Nearer ones go apart step by step, or they would jump. */
const ASIDE = 8;
/** Tags change their order only once their places are so far past one another. */
const SLACK = 8;
const POINT: Size = { width: 0, height: 0 };
const NONE: ReadonlySet<string> = new Set();

/**
 * Keeps tags from covering one another's text. They stay in the order of their own places, half-way between where those
 * above would push them and those below: so they glide with the model, and never jump to and fro. Hot: taking pairs apart by
 * pattern costs memory for each label in each frame.
 */
@Injectable({ providedIn: 'root' })
export class TagPlaces {
  private readonly boxes = new Set<TagBox>();
  /** Of labels without a tag. */
  private readonly barePins = new Set<TagBox>();
  private isArranged = false;
  private opened?: TagBox;
  /** How much the card that holds the chapter's title alone takes of its corner, in pixels. */
  readonly titleCard = signal<Size | undefined>(undefined);
  readonly hasUndoBar = signal(false);
  /** How many times as large as on the screen the canvas is on paper, while labels are laid out for it. */
  readonly paperScale = signal<number | undefined>(undefined);
  /** Below labels and beside them, while they are laid out for a picture. */
  readonly pictureRoom = signal<Pick<Surroundings, 'logoRoom' | 'sideRoom'>>({});
  /** Whether the viewer may fold a label's text: not those of the story. */
  mayFold: (label: StoryLabel) => boolean = () => false;
  /** Ids of labels whose texts are folded because one that people have opened would cover them. */
  readonly coveredLabels = signal(NONE);
  /** Of labels whose places on the screen were chosen for that. */
  readonly paperPlaces = signal<PaperPlaces | undefined>(undefined);
  /** Ids of the story's labels that the view shows: neither hidden, nor on the far side, nor beside the canvas. */
  readonly shownLabels = new Set<string>();
  /** Those of them that are on paper. */
  readonly printedLabels = signal<ReadonlySet<string>>(new Set());

  /** All say where they belong before anybody asks where they stand. */
  put(box: TagBox): void {
    if (!this.boxes.has(box)) box.settle();
    this.barePins.delete(box);
    this.boxes.add(box);
    this.isArranged = false;
  }

  /** Of its label, only the pin shows. */
  putPin(box: TagBox): void {
    this.remove(box);
    this.barePins.add(box);
  }

  remove(box: TagBox): void {
    box.drop = 0;
    if (box === this.opened) this.opened = undefined;
    this.barePins.delete(box);
    if (this.boxes.delete(box)) this.isArranged = false;
  }

  /** Tags take the order that they would have in a view that has only just opened. */
  orderAnew(): void {
    for (const box of this.boxes) box.settle();
    this.isArranged = false;
  }

  /** How far down a tag goes from its own place, or up, so as to give way. */
  findDrop(box: TagBox): number {
    if (!this.isArranged) this.arrange();
    this.isArranged = true;
    return box.drop;
  }

  /** How far a tag there would cover the pins and the texts of other labels, in pixels. A line counts as one. */
  measureHidden(place: Offset, size: Size, own: TagBox): number {
    const left = place[0];
    const top = place[1];
    const right = left + size.width;
    const bottom = top + size.height;
    const measure = (box: TagBox) => {
      const pin: Offset = [box.pinX, box.calmPinY];
      const reach = box.pinRadius + GAP;
      const around = {
        left: left - reach,
        top: top - reach,
        right: right + reach,
        bottom: bottom + reach,
      };
      const hidden = isCrossing(pin, box.line, around) ? 1 + getOverlap(pin, POINT, around) : 0;
      if (!this.boxes.has(box)) return hidden;
      const textTop = box.calmTop + box.drop;
      const text = {
        left: box.left,
        top: textTop,
        right: box.left + box.width,
        bottom: textTop + box.height,
      };
      return hidden + getOverlap(place, size, text);
    };
    let hidden = 0;
    const add = (box: TagBox) => {
      if (box !== own) hidden += measure(box);
    };
    this.boxes.forEach(add);
    this.barePins.forEach(add);
    return hidden;
  }

  private arrange(): void {
    for (const box of this.boxes) {
      box.steadyTop = keepBetween(box.calmTop - SLACK, box.steadyTop, box.calmTop + SLACK);
      box.steadyPinY = keepBetween(box.calmPinY - SLACK, box.steadyPinY, box.calmPinY + SLACK);
    }
    const boxes = [...this.boxes];
    const firm = boxes.filter(
      ({ isOpened, highest, lowest, height }) => isOpened || lowest - highest < height + 1,
    );
    for (const box of boxes) box.order = findOrder(box, firm);
    boxes.sort((one, other) => one.order - other.order || one.steadyPinY - other.steadyPinY);
    const pairs = findPairs(boxes);
    const room = findRoom(
      pairs,
      boxes.map(({ highest, lowest, height }) => [highest, lowest - height]),
    );
    const pins = boxes.filter(({ pinRadius }) => pinRadius);
    pins.sort((one, other) => one.steadyPinY - other.steadyPinY);
    const free = findRoom(
      pairs,
      boxes.map((box, index) => clearPins(box, pins, room[index])),
    );
    const own = boxes.map(({ top }, index) => keepIn(free[index], top));
    const down = pushDown(pairs, own);
    const up = pushUp(pairs, own);
    boxes.forEach((box, index) => {
      const first = keepIn(room[index], down[index]);
      const last = keepIn(room[index], up[index]);
      box.drop = (first + last) / 2 - box.top;
    });
    this.foldCovered(boxes);
  }

  /** They stay folded until people close the other one, or the view has another size: that may leave room for them. */
  private foldCovered(boxes: TagBox[]): void {
    const opened = boxes.find(({ isOpened }) => isOpened);
    const known = opened && opened === this.opened ? this.coveredLabels() : NONE;
    this.opened = opened;
    const covered = boxes
      .filter((box) => opened && box !== opened && isCovering(opened, box))
      .flatMap(({ label }) => (label && this.mayFold(label) ? label.id : []))
      .filter((id) => !known.has(id));
    this.coveredLabels.set(covered.length ? new Set([...known, ...covered]) : known);
  }
}

function keepIn(range: Range, top: number): number {
  return keepBetween(range[0], top, range[1]);
}

/** Its own place tells it, unless a tag that can't give way, or an opened text, leaves it more room on the other side. */
function findOrder(box: TagBox, firm: TagBox[]): number {
  const { steadyTop, height } = box;
  for (const other of firm) {
    if (other === box || getAside(box, other) > 2 * ASIDE) continue;
    const above = getEnd(other) - getStart(box);
    const below = getEnd(box) - getStart(other);
    const hasRoom = Math.min(above, below) >= height + GAP + other.height;
    if (hasRoom || above === below) continue;
    if (below > above) return Math.max(steadyTop, other.steadyTop + 1);
    return Math.min(steadyTop, other.steadyTop - 1);
  }
  return steadyTop;
}

/** Room that ends at its own pin beats with that. */
function getStart({ highest, pinY, pinRadius, steadyPinY }: TagBox): number {
  return highest === pinY + pinRadius ? steadyPinY + pinRadius : highest;
}

function getEnd({ lowest, pinY, pinRadius, steadyPinY }: TagBox): number {
  return lowest === pinY - pinRadius ? steadyPinY - pinRadius : lowest;
}

/** They may come as near as the gap between them. */
function isCovering(box: TagBox, other: TagBox): boolean {
  const distance = other.top + other.drop - box.top - box.drop;
  const isApart = distance > box.height - GAP || -distance > other.height - GAP;
  return !isApart && !getAside(box, other);
}

function getAside(box: TagBox, other: TagBox): number {
  return Math.max(box.left - other.left - other.width, other.left - box.left - box.width, 0);
}

/** What the others leave of each range. Without room for all, they cover one another evenly. */
function findRoom(pairs: Pair[], ranges: Range[]): Range[] {
  const first = pushDown(
    pairs,
    ranges.map((range) => range[0]),
  );
  const last = pushUp(
    pairs,
    ranges.map((range) => range[1]),
  );
  return ranges.map((range, index) => {
    const excess = first[index] - last[index];
    if (excess <= 0) return [first[index], last[index]];
    const above = first[index] - range[0];
    const below = range[1] - last[index];
    const top = first[index] - (excess * above) / (above + below || 1);
    return [top, top];
  });
}

/** What the pins of other labels leave of a tag's room. The further beside the tag they are, the less they count. */
function clearPins(box: TagBox, pins: TagBox[], room: Range): Range {
  const half = box.width / 2;
  const middle = box.left + half;
  const near: TagBox[] = [];
  const asides: number[] = [];
  const steps = [ASIDE];
  for (const pin of pins) {
    const aside = Math.abs(pin.pinX - middle) - half - pin.pinRadius;
    if (aside >= ASIDE || pin === box) continue;
    near.push(pin);
    asides.push(aside);
    if (aside > 0) steps.push(aside);
  }
  if (!near.length) return room;
  const free: Range = [0, 0];
  let from = 0;
  for (const to of steps.sort((a, b) => a - b)) {
    const share = (to - from) / ASIDE;
    if (!share) continue;
    const counting = near.filter((_, index) => asides[index] <= from);
    const gap = findGap(box, counting, room);
    free[0] += share * gap[0];
    free[1] += share * gap[1];
    from = to;
  }
  return free;
}

/** What is free around the nearest place off all pins. They come from the highest to the lowest. */
function findGap({ steadyTop, height }: TagBox, pins: TagBox[], room: Range): Range {
  const half = height / 2;
  const middle = keepIn(room, steadyTop) + half;
  let above = middle;
  let below = middle;
  for (let index = pins.length - 1; index >= 0; index--) {
    const { steadyPinY, pinRadius } = pins[index];
    const reach = pinRadius + GAP + half;
    if (Math.abs(above - steadyPinY) < reach) above = steadyPinY - reach;
  }
  for (const { steadyPinY, pinRadius } of pins) {
    const reach = pinRadius + GAP + half;
    if (Math.abs(below - steadyPinY) < reach) below = steadyPinY + reach;
  }
  const isFree = (place: number) => keepIn(room, place - half) === place - half;
  let place = isFree(below) ? below : middle;
  if (isFree(above) && (place === middle || middle - above <= below - middle)) place = above;
  let highest = room[0];
  let lowest = room[1];
  for (const { steadyPinY, pinY, pinRadius } of pins) {
    const reach = pinRadius + GAP;
    if (place > steadyPinY) highest = Math.max(highest, pinY + reach);
    else lowest = Math.min(lowest, pinY - reach - height);
  }
  return [highest, lowest];
}

/** Of all tags that are near enough sideways to meet. */
function findPairs(boxes: TagBox[]): Pair[] {
  const pairs: Pair[] = [];
  for (let below = 1; below < boxes.length; below++) {
    for (let above = 0; above < below; above++) {
      const other = boxes[above];
      const aside = getAside(boxes[below], other);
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
