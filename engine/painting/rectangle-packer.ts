export interface Block {
  w: number;
  h: number;
  /** Where the packer has put it. */
  fit?: { x: number; y: number } | null;
}

/** A free place, or one that is taken and leaves room to its right and below it. */
interface Place {
  x: number;
  y: number;
  w: number;
  h: number;
  right?: Place;
  down?: Place;
}

/** Puts blocks, the tallest first, on an area that grows with them and stays about square. */
export class RectanglePacker {
  private root: Place = { x: 0, y: 0, w: 0, h: 0 };

  /** Returns the size of the area. */
  pack(blocks: Block[]): { w: number; h: number } {
    const [first = { w: 0, h: 0 }] = blocks;
    this.root = { x: 0, y: 0, w: first.w, h: first.h };
    for (const block of blocks) {
      const place = find(this.root, block) ?? this.grow(block);
      block.fit = { x: place.x, y: place.y };
      take(place, block);
    }
    return { w: this.root.w, h: this.root.h };
  }

  private grow({ w, h }: Block): Place {
    const { root } = this;
    const canGrowRight = h <= root.h;
    const canGrowDown = w <= root.w;
    const shouldGrowRight = canGrowRight && root.h >= root.w + w;
    const growsRight = shouldGrowRight || !canGrowDown;
    const added = growsRight
      ? { x: root.w, y: 0, w, h: Math.max(root.h, h) }
      : { x: 0, y: root.h, w: root.w, h };
    const width = growsRight ? root.w + w : root.w;
    const height = growsRight ? added.h : root.h + h;
    this.root = { x: 0, y: 0, w: width, h: height, right: added, down: root };
    return added;
  }
}

function find(place: Place, block: Block): Place | null {
  if (place.right) return find(place.right, block) ?? find(place.down!, block);
  return block.w <= place.w && block.h <= place.h ? place : null;
}

function take(place: Place, { w, h }: Block): void {
  place.right = { x: place.x + w, y: place.y, w: place.w - w, h };
  place.down = { x: place.x, y: place.y + h, w: place.w, h: place.h - h };
}
