/*
 * Packs sixty blocks and checks that each lies inside the area, that no two overlap, and that the
 * area is well filled and roughly square.
 */
import '../orvex';
import { RectanglePacker, type Block } from './rectangle-packer';

it('packs blocks side by side into an area that they fill well', () => {
  // Heights fall from 100 to 41, so the tallest come first; widths jump about between 5 and 54.
  const blocks: Block[] = Array.from({ length: 60 }, (_, i) => ({
    w: 5 + ((i * 37) % 50),
    h: 100 - i,
  }));
  const { w, h } = new RectanglePacker().pack(blocks);
  const places = blocks.map((block) => ({ ...block, ...block.fit! }));
  for (const [index, a] of places.entries()) {
    expect(a.x >= 0 && a.y >= 0 && a.x + a.w <= w && a.y + a.h <= h).toBe(true);
    for (const b of places.slice(0, index)) {
      const isApart = a.x >= b.x + b.w || b.x >= a.x + a.w || a.y >= b.y + b.h || b.y >= a.y + a.h;
      expect(isApart).toBe(true);
    }
  }
  const filled = blocks.reduce((sum, block) => sum + block.w * block.h, 0);
  expect(filled / (w * h)).toBeGreaterThan(0.7);
  expect(w / h).toBeGreaterThan(0.5);
  expect(w / h).toBeLessThan(2);
});
