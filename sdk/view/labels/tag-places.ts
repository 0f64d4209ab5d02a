import { Injectable } from '@angular/core';

/** Where a tag lies on the canvas, in pixels. */
export interface TagBox {
  left: number;
  top: number;
  width: number;
  height: number;
  /** Where it last gave way to: 1 is down, -1 up. */
  side: number;
}

const GAP = 4;
/** A tag that would have to go further stays where it is. */
const FARTHEST = 96;

/** Keeps tags from covering one another's text. In each frame they take their places one after the other. Hot. */
@Injectable({ providedIn: 'root' })
export class TagPlaces {
  private readonly taken = new Set<TagBox>();

  leave(box: TagBox): void {
    this.taken.delete(box);
  }

  /** Moves it up or down to where it covers none of the others, if there is room between the two edges. */
  take(box: TagBox, highest: number, lowest: number): void {
    if (this.findCovered(box, box.top)) {
      const up = this.look(box, -1, highest, lowest);
      const down = this.look(box, 1, highest, lowest);
      // It keeps to its side, or it would jump with each heartbeat.
      const isDownNearer = box.side ? box.side > 0 : down - box.top <= box.top - up;
      const isDown = isNaN(up) || (isDownNearer && !isNaN(down));
      const top = isDown ? down : up;
      box.side = isDown ? 1 : -1;
      if (!isNaN(top)) box.top = top;
    } else {
      box.side = 0;
    }
    this.taken.add(box);
  }

  /** NaN if there is no room on this side. */
  private look(box: TagBox, side: number, highest: number, lowest: number): number {
    let { top } = box;
    for (let other = this.findCovered(box, top); other; other = this.findCovered(box, top)) {
      top = side > 0 ? other.top + other.height + GAP : other.top - box.height - GAP;
      const hasRoom = top >= highest && top + box.height <= lowest;
      if (!hasRoom || Math.abs(top - box.top) > FARTHEST) return NaN;
    }
    return top;
  }

  private findCovered({ left, width, height }: TagBox, top: number): TagBox | undefined {
    for (const other of this.taken) {
      const isBeside = left >= other.left + other.width || other.left >= left + width;
      const isClear = top >= other.top + other.height || other.top >= top + height;
      if (!isBeside && !isClear) return other;
    }
    return undefined;
  }
}
