import { Injectable, signal } from '@angular/core';
import { Size } from './label-geometry';

/** Where a label lies on the canvas, in pixels. */
export class TagBox {
  left = 0;
  top = 0;
  width = 0;
  height = 0;
  pinX = 0;
  pinY = 0;
  /** 0 where there is no pin to be seen. */
  pinRadius = 0;
  hasWire = false;
  /** How far below the upper edge the wire ends. */
  line = 0;
  /** It gives way between these. */
  highest = 0;
  lowest = 0;
  /** Its upper edge on its own place. */
  own = 0;
  /** How far it has gone down from there, or up, so as to give way. */
  drop = 0;
  /** For how many frames nothing has been on its own place. */
  freeFrames = 0;
  /** It hides pins and wires, as long as it is there. */
  isCard = false;
  /** Others give way to it. */
  isSelected = false;
  /** Whether a press on its pin brings it back. */
  canFold = false;
  /** For want of room. */
  isFolded = false;
  /** For how many frames there has been room for it. */
  roomyFrames = 0;
}

const GAP = 4;
/** A tag that would have to go further from its own place stays where it is. In its own heights: texts need more room. */
const FARTHEST = 4;
/** More tags would push one another about in every frame. */
const CROWD = 20;
/** Names that others pass by, or that beat with the heart, would jump to and fro if they went back sooner. */
const FRAMES_BEFORE_RETURN = 60;

/** Keeps tags clear of one another, of pins and of wires. In each frame they take their places one after the other. Hot. */
@Injectable({ providedIn: 'root' })
export class TagPlaces {
  /** Those whose pins are there. */
  private readonly shown = new Set<TagBox>();
  private readonly taken = new Set<TagBox>();
  /** How much the card that holds the chapter's title alone takes of its corner, in pixels. */
  readonly titleCard = signal<Size | undefined>(undefined);

  remove(box: TagBox): void {
    this.taken.delete(box);
    this.shown.delete(box);
  }

  leave(box: TagBox): void {
    if (box.isSelected) return;
    this.taken.delete(box);
    // Whoever takes a place later may have it only because this one gave way.
    const wantsBack = box.drop && box.freeFrames >= FRAMES_BEFORE_RETURN;
    if (wantsBack && this.findNeighbour(box, box.own)) box.freeFrames = 0;
  }

  /**
   * Moves it from its own place up or down to where it covers none of the others, if there is room. Once there, it stays
   * for as long as it can. Where there is none, it folds.
   */
  take(box: TagBox): void {
    this.shown.add(box);
    this.taken.delete(box);
    if (!box.width) return;
    box.own = box.top;
    const { own, highest, lowest } = box;
    const isFree = !this.findNeighbour(box, own);
    box.freeFrames = isFree ? box.freeFrames + 1 : 0;
    if (box.freeFrames > FRAMES_BEFORE_RETURN) box.drop = 0;
    if (box.drop) box.top = Math.max(highest, Math.min(own + box.drop, lowest - box.height));
    const hasRoom =
      (box.top === own ? isFree : !this.findNeighbour(box, box.top)) ||
      this.findRoom(box) ||
      // Rather a wire through the text than no text
      (!this.isCrowded() && this.findRoom(box, false));
    if (!hasRoom) box.top = this.findLesserEvil(box);
    box.drop = box.top - own;
    this.fold(box, hasRoom || this.isCrowded());
    if (!box.isFolded) this.taken.add(box);
  }

  /** Names would come and go with each heartbeat if they came back sooner. */
  private fold(box: TagBox, hasRoom: boolean): void {
    box.roomyFrames = hasRoom ? box.roomyFrames + 1 : 0;
    const waits = box.isFolded && box.roomyFrames <= FRAMES_BEFORE_RETURN;
    box.isFolded = box.canFold && (!hasRoom || waits);
  }

  private isCrowded(): boolean {
    return this.shown.size > CROWD;
  }

  private findRoom(box: TagBox, heedsWires = true): boolean {
    return this.giveWay(box, heedsWires) || (!box.isFolded && this.pushApart(box, heedsWires));
  }

  /** False if there is no room on either side. */
  private giveWay(box: TagBox, heedsWires: boolean): boolean {
    const neighbour = this.findNeighbour(box, box.own, heedsWires);
    const up = this.look(box, -1, heedsWires);
    const down = this.look(box, 1, heedsWires);
    // On the side of its own pin: on the other one, their wires would cross.
    const side = neighbour ? box.pinY - neighbour.pinY : 0;
    const isDown = isNaN(up) || (side ? side > 0 : down - box.top <= box.top - up);
    const top = isDown && !isNaN(down) ? down : up;
    if (isNaN(top)) return false;
    box.top = top;
    return true;
  }

  /** NaN if there is no room on this side. */
  private look(box: TagBox, side: number, heedsWires: boolean): number {
    let { top } = box;
    for (;;) {
      const other = this.findCovered(box, top);
      if (!other && !this.findCrossed(box, top, heedsWires)) return top;
      if (!other) top += side * GAP;
      else top = side > 0 ? other.top + other.height + GAP : other.top - box.height - GAP;
      const hasRoom = top >= box.highest && top + box.height <= box.lowest;
      if (!hasRoom || Math.abs(top - box.own) > FARTHEST * box.height) return NaN;
    }
  }

  /** Where the gaps between the others are too small, those above and below make room. False if they can't. */
  private pushApart(box: TagBox, heedsWires: boolean): boolean {
    if (this.isCrowded()) return false;
    const column = [...this.taken].filter((other) => !isBeside(box, other));
    const tops = column.map(({ top }) => top);
    const isAbove = (other: TagBox) =>
      (other.pinY - box.pinY || other.top + other.height / 2 - box.top - box.height / 2) < 0;
    const above = column.filter(isAbove).sort((one, two) => two.top - one.top);
    const below = column.filter((other) => !isAbove(other)).sort((one, two) => one.top - two.top);
    const highest = above.reduceRight(
      (top, other) => Math.max(top, other.highest) + other.height + GAP,
      -Infinity,
    );
    const lowest = below.reduceRight(
      (bottom, other) => Math.min(bottom, other.lowest) - other.height - GAP,
      Infinity,
    );
    const first = Math.max(highest, box.highest);
    const last = Math.min(lowest, box.lowest) - box.height;
    const top = Math.max(first, Math.min(box.top, last));
    if (first > last || Math.abs(top - box.own) > FARTHEST * box.height) return false;
    let next = top - GAP;
    for (const other of above) {
      moveTo(other, Math.min(other.top, next - other.height));
      next = other.top - GAP;
    }
    next = top + box.height + GAP;
    for (const other of below) {
      moveTo(other, Math.max(other.top, next));
      next = other.top + other.height + GAP;
    }
    const isClear =
      !this.findNeighbour(box, top, heedsWires) &&
      column.every((other) => !this.findNeighbour(other, other.top));
    if (isClear) box.top = top;
    else column.forEach((other, index) => moveTo(other, tops[index]));
    return isClear;
  }

  /** A long text for which there is no room may still cover less of the others at the farther edge. */
  private findLesserEvil(box: TagBox): number {
    const { own } = box;
    const bottom = box.lowest - box.height;
    const edge = own - box.highest > bottom - own ? box.highest : bottom;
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

  /** A label that a tag there would not be clear of. */
  private findNeighbour(box: TagBox, top: number, heedsWires = true): TagBox | undefined {
    return this.findCovered(box, top) ?? this.findCrossed(box, top, heedsWires);
  }

  /** One whose pin it would cover, or with which it would have a wire run through a text. */
  private findCrossed(box: TagBox, top: number, heedsWires: boolean): TagBox | undefined {
    if (box.isCard || this.isCrowded()) return undefined;
    for (const other of this.shown) {
      // It may be meant to lie on its own one.
      const isMeant = other === box && coversPin(box, box.own, box);
      if (!isMeant && coversPin(box, top, other)) return other;
    }
    if (!heedsWires) return undefined;
    for (const other of this.taken) {
      if (other === box) continue;
      if (runsThrough(box, top, other, other.top) || runsThrough(other, other.top, box, top))
        return other;
    }
    return undefined;
  }

  private findCovered(box: TagBox, top: number): TagBox | undefined {
    for (const other of this.taken) {
      if (other === box) continue;
      const isClear = top >= other.top + other.height || other.top >= top + box.height;
      if (!isClear && !isBeside(box, other)) return other;
    }
    return undefined;
  }
}

function isBeside(box: TagBox, other: TagBox): boolean {
  return box.left >= other.left + other.width || other.left >= box.left + box.width;
}

function coversPin(box: TagBox, top: number, { pinX, pinY, pinRadius }: TagBox): boolean {
  return (
    !!pinRadius &&
    pinX + pinRadius > box.left &&
    pinX - pinRadius < box.left + box.width &&
    pinY + pinRadius > top &&
    pinY - pinRadius < top + box.height
  );
}

/** Whether the wire of a tag there runs through another one. */
function runsThrough(box: TagBox, top: number, other: TagBox, otherTop: number): boolean {
  if (!box.hasWire || other.isCard) return false;
  const { pinX, pinY } = box;
  const endX = Math.max(box.left, Math.min(pinX, box.left + box.width));
  const start = Math.max(other.left, Math.min(pinX, endX));
  const end = Math.min(other.left + other.width, Math.max(pinX, endX));
  if (start > end) return false;
  const rise = (top + box.line - pinY) / (endX - pinX || 1);
  const [one, two] = [pinY + (start - pinX) * rise, pinY + (end - pinX) * rise];
  return Math.max(one, two) > otherTop && Math.min(one, two) < otherTop + other.height;
}

function moveTo(box: TagBox, top: number): void {
  box.drop += top - box.top;
  box.top = top;
}
