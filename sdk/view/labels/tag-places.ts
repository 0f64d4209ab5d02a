import { Injectable, signal } from '@angular/core';
import { Size } from './label-geometry';

/** Where a tag lies on the canvas, in pixels. */
export interface TagBox {
  left: number;
  top: number;
  width: number;
  height: number;
  /** Where its pin lies. */
  pinX: number;
  pinY: number;
  /** 0 if it has none. */
  pinRadius: number;
  /** It gives way between these. */
  highest: number;
  lowest: number;
  /** How far it has gone down from its own place, or up, so as to give way. */
  drop: number;
  /** For how many frames nothing has been on its own place. */
  freeFrames: number;
}

const GAP = 4;
/** A tag that would have to go further from its own place stays where it is. In its own heights: texts need more room. */
const FARTHEST = 4;
/** One that lies on a pin gives way by less. In radii of the pin. */
const FARTHEST_FROM_PIN = 3;
/** More tags would push one another about in every frame. */
const CROWD = 20;
/** Names that others pass by, or that beat with the heart, would jump to and fro if they went back sooner. */
const FRAMES_BEFORE_RETURN = 60;

/** Keeps tags from covering one another's text. In each frame they take their places one after the other. Hot. */
@Injectable({ providedIn: 'root' })
export class TagPlaces {
  private readonly taken = new Set<TagBox>();
  /** Of all labels that are shown, also before they take their places. */
  private readonly pins = new Set<TagBox>();
  /** How much the card that holds the chapter's title alone takes of its corner, in pixels. */
  readonly titleCard = signal<Size | undefined>(undefined);

  remove(box: TagBox): void {
    this.leave(box);
    this.pins.delete(box);
  }

  leave(box: TagBox): void {
    this.taken.delete(box);
    // Whoever takes a place later may have it only because this one gave way.
    const wantsBack = box.drop && box.freeFrames >= FRAMES_BEFORE_RETURN;
    if (wantsBack && this.findCovered(box, box.top - box.drop)) box.freeFrames = 0;
  }

  /**
   * Moves it from its own place up or down to where it covers none of the others, if there is room. Once there, it stays
   * for as long as it can.
   */
  take(box: TagBox): void {
    const { top: own, highest, lowest } = box;
    if (box.pinRadius) this.pins.add(box);
    const isCovered = !!this.findCovered(box, own);
    const isFree = !isCovered && !this.findPin(box, own);
    box.freeFrames = isFree ? box.freeFrames + 1 : 0;
    if (box.freeFrames > FRAMES_BEFORE_RETURN) box.drop = 0;
    if (box.drop) box.top = Math.max(highest, Math.min(own + box.drop, lowest - box.height));
    if (box.top === own ? isCovered : this.findCovered(box, box.top)) {
      const hasRoom =
        this.giveWay(box, own) || this.pushApart(box, own) || this.giveWay(box, own, true);
      if (!hasRoom) box.top = this.findLesserEvil(box, own);
    } else this.clearPin(box, own);
    box.drop = box.top - own;
    this.taken.add(box);
  }

  /** If there is room nearby. Never back again, or it would jump between pins that beat with the heart. */
  private clearPin(box: TagBox, own: number): void {
    const pin = this.findPin(box, box.top);
    if (!pin) return;
    const { pinY, pinRadius } = pin;
    const up = pinY - pinRadius - GAP - box.height;
    const down = pinY + pinRadius + GAP;
    const isFree = (top: number) =>
      (top - own) * box.drop >= 0 &&
      Math.abs(top - own) <= FARTHEST_FROM_PIN * pinRadius &&
      top >= box.highest &&
      top + box.height <= box.lowest &&
      !this.findCovered(box, top) &&
      !this.findPin(box, top);
    const ways = down - box.top < box.top - up ? [down, up] : [up, down];
    box.top = ways.find(isFree) ?? box.top;
  }

  /** False if there is no room on either side. */
  private giveWay(box: TagBox, own: number, mayCross = false): boolean {
    const up = this.look(box, own, -1, mayCross);
    const down = this.look(box, own, 1, mayCross);
    const top = isNaN(up) || down - box.top <= box.top - up ? down : up;
    if (isNaN(top)) return false;
    box.top = top;
    return true;
  }

  /** NaN if there is no room on this side, or only where its wire would cross another one. */
  private look(box: TagBox, own: number, side: number, mayCross: boolean): number {
    let { top } = box;
    for (let other = this.findCovered(box, top); other; other = this.findCovered(box, top)) {
      if (!mayCross && side * (other.pinY - box.pinY) > 0) return NaN;
      top = side > 0 ? other.top + other.height + GAP : other.top - box.height - GAP;
      const hasRoom = top >= box.highest && top + box.height <= box.lowest;
      if (!hasRoom || Math.abs(top - own) > FARTHEST * box.height) return NaN;
    }
    return top;
  }

  /** Where the gaps between the others are too small, those above and below make room. False if they can't. */
  private pushApart(box: TagBox, own: number): boolean {
    if (this.taken.size > CROWD) return false;
    const column = [...this.taken].filter((other) => !isBeside(box, other));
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
    if (first > last || Math.abs(top - own) > FARTHEST * box.height) return false;
    box.top = top;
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
    return true;
  }

  /** A long text for which there is no room may still cover less of the others at the farther edge. */
  private findLesserEvil(box: TagBox, own: number): number {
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

  /** One of another label that it would lie on. */
  private findPin(box: TagBox, top: number): TagBox | undefined {
    if (this.pins.size > CROWD) return undefined;
    for (const other of this.pins) {
      const { pinX, pinY, pinRadius } = other;
      const isOnPin =
        pinY + pinRadius > top &&
        pinY - pinRadius < top + box.height &&
        pinX + pinRadius > box.left &&
        pinX - pinRadius < box.left + box.width;
      if (isOnPin && other !== box) return other;
    }
    return undefined;
  }

  private findCovered(box: TagBox, top: number): TagBox | undefined {
    for (const other of this.taken) {
      const isClear = top >= other.top + other.height || other.top >= top + box.height;
      if (!isClear && !isBeside(box, other)) return other;
    }
    return undefined;
  }
}

function isBeside(box: TagBox, other: TagBox): boolean {
  return box.left >= other.left + other.width || other.left >= box.left + box.width;
}

function moveTo(box: TagBox, top: number): void {
  box.drop += top - box.top;
  box.top = top;
}
