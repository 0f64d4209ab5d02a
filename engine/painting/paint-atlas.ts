import { RectanglePacker, type Block } from './rectangle-packer';

/** A piece that was cut out of the picture. */
export interface Patch extends Block {
  imageData: ImageData;
}

const LARGEST_SIDE = 4096;

const packer = new RectanglePacker();

/** Puts all patches side by side, and notes in them where they lie. Null when there are none. */
export function buildAtlas(patches: Patch[]): ImageData | null {
  if (!patches.length) return null;
  const { w, h } = packer.pack([...patches].sort((a, b) => b.h - a.h));
  const atlas = new ImageData(Math.min(w, LARGEST_SIDE), Math.min(h, LARGEST_SIDE));
  const pixels = new Uint32Array(atlas.data.buffer);
  for (const { imageData, fit } of patches) {
    const source = new Uint32Array(imageData.data.buffer);
    const width = Math.min(imageData.width, atlas.width - fit!.x);
    const height = Math.min(imageData.height, atlas.height - fit!.y);
    for (let y = 0; y < height && width > 0; y++) {
      const row = source.subarray(y * imageData.width, y * imageData.width + width);
      pixels.set(row, (y + fit!.y) * atlas.width + fit!.x);
    }
  }
  colorEdges(atlas);
  return atlas;
}

/** Clear pixels are black. Between them and the paint the GPU mixes colours, so they take that of the paint beside. */
function colorEdges({ data, width }: ImageData): void {
  const neighbours = [-1, 1, -width, width, -width - 1, -width + 1, width - 1, width + 1];
  for (let pixel = 0; pixel < data.length / 4; pixel++) {
    if (data[4 * pixel + 3]) continue;
    const painted = neighbours.find((offset) => data[4 * (pixel + offset) + 3]);
    if (painted === undefined) continue;
    for (let i = 0; i < 3; i++) data[4 * pixel + i] = data[4 * (pixel + painted) + i];
  }
}
