import { Injectable, signal } from '@angular/core';
import { Size } from './label-geometry';

/** Where a tag lies on the canvas, in pixels. */
export interface TagBox {
  left: number;
  top: number;
  width: number;
  height: number;
  /** How far it has gone down from its own place, or up, so as to give way. */
  drop: number;
  /** For how many frames nothing has been on its own place. */
  freeFrames: number;
}

const GAP = 4;
/** A tag that would have to go further from its own place stays where it is. In its own heights: texts need more room. */
const FARTHEST = 4;
/** Lower ones are names. A crowd of them would push one another about in every frame. In pixels. */
const LOWEST_TEXT = 50;
/** Names that others pass by, or that beat with the heart, would jump to and fro if they went back sooner. */
const FRAMES_BEFORE_RETURN = 60;

/** Keeps tags from covering one another's text. In each frame they take their places one after the other. Hot. */
@Injectable({ providedIn: 'root' })
export class TagPlaces {
  private readonly taken = new Set<TagBox>();
  /** How much the card that holds the chapter's title alone takes of its corner, in pixels. */
  readonly titleCard = signal<Size | undefined>(undefined);

  leave(box: TagBox): void {
    this.taken.delete(box);
    if (!box.drop || box.freeFrames < FRAMES_BEFORE_RETURN) return;
    // Whoever takes a place later may have it only because this one gave way. If it covers this one, that was no use.
    const successor = this.findCovered(box, box.top - box.drop);
    if (successor && !doOverlap(box, box.top, successor)) box.freeFrames = 0;
  }

  /**
   * Moves it from its own place up or down to where it covers none of the others, if there is room between the two edges.
   * Once there, it stays for as long as it can.
   */
  take(box: TagBox, highest: number, lowest: number): void {
    const own = box.top;
    const isFree = !this.findCovered(box, own);
    box.freeFrames = isFree ? box.freeFrames + 1 : 0;
    if (box.freeFrames > FRAMES_BEFORE_RETURN) box.drop = 0;
    if (box.drop) box.top = Math.max(highest, Math.min(own + box.drop, lowest - box.height));
    if (box.top === own ? !isFree : this.findCovered(box, box.top)) {
      const up = this.look(box, own, -1, highest, lowest);
      const down = this.look(box, own, 1, highest, lowest);
      const isDown = isNaN(up) || down - box.top <= box.top - up;
      const top = isDown ? down : up;
      if (!isNaN(top)) box.top = top;
      else if (!this.pushApart(box, own, highest, lowest)) {
        box.top = this.findLesserEvil(box, own, highest, lowest);
      }
    }
    box.drop = box.top - own;
    this.taken.add(box);
  }

  /** NaN if there is no room on this side. */
  private look(box: TagBox, own: number, side: number, highest: number, lowest: number): number {
    let { top } = box;
    for (let other = this.findCovered(box, top); other; other = this.findCovered(box, top)) {
      top = side > 0 ? other.top + other.height + GAP : other.top - box.height - GAP;
      const hasRoom = top >= highest && top + box.height <= lowest;
      if (!hasRoom || Math.abs(top - own) > FARTHEST * box.height) return NaN;
    }
    return top;
  }

  /** Where the gaps between the others are too small for a text, those above and below make room. False if they can't. */
  private pushApart(box: TagBox, own: number, highest: number, lowest: number): boolean {
    if (box.height < LOWEST_TEXT) return false;
    const above: TagBox[] = [];
    const below: TagBox[] = [];
    let [first, last] = [highest, lowest - box.height];
    for (const other of this.taken) {
      if (isBeside(box, other)) continue;
      const isAbove = other.top + other.height / 2 < box.top + box.height / 2;
      (isAbove ? above : below).push(other);
      if (isAbove) first += other.height + GAP;
      else last -= other.height + GAP;
      if (first > last) return false;
    }
    const top = Math.max(first, Math.min(box.top, last));
    if (Math.abs(top - own) > FARTHEST * box.height) return false;
    box.top = top;
    let next = top - GAP;
    for (const other of above.sort((one, two) => two.top - one.top)) {
      moveTo(other, Math.min(other.top, next - other.height));
      next = other.top - GAP;
    }
    next = top + box.height + GAP;
    for (const other of below.sort((one, two) => one.top - two.top)) {
      moveTo(other, Math.max(other.top, next));
      next = other.top + other.height + GAP;
    }
    return true;
  }

  /** A long text for which there is no room may still cover less of the others at the farther edge. */
  private findLesserEvil(box: TagBox, own: number, highest: number, lowest: number): number {
    const bottom = lowest - box.height;
    const edge = own - highest > bottom - own ? highest : bottom;
    const isNear = Math.abs(edge - own) <= FARTHEST * box.height;
    return isNear && this.measureCovered(box, edge) < this.measureCovered(box, box.top)
      ? edge
      : box.top;
  }

  /** In pixels from top to bottom. */
  private measureCovered(box: TagBox, top: number): number {
    let covered = 0;
    for (const other of this.taken) {
      if (isBeside(box, other)) continue;
      const bottom = Math.min(top + box.height, other.top + other.height);
      covered += Math.max(bottom - Math.max(top, other.top), 0);
    }
    return covered;
  }

  private findCovered(box: TagBox, top: number): TagBox | undefined {
    for (const other of this.taken) {
      if (doOverlap(box, top, other)) return other;
    }
    return undefined;
  }
}

function doOverlap(box: TagBox, top: number, other: TagBox): boolean {
  const isClear = top >= other.top + other.height || other.top >= top + box.height;
  return !isClear && !isBeside(box, other);
}

function isBeside(box: TagBox, other: TagBox): boolean {
  return box.left >= other.left + other.width || other.left >= box.left + box.width;
}

function moveTo(box: TagBox, top: number): void {
  box.drop += top - box.top;
  box.top = top;
}
