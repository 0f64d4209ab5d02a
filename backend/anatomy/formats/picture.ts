/** A square picture with four bytes a pixel, from the top left. */
export interface Picture {
  size: number;
  pixels: Uint8Array;
}

export type Color = readonly [r: number, g: number, b: number, a?: number];

/** Asks for the colour at each place, from 0 to 1. */
export function paint(size: number, colorAt: (u: number, v: number) => Color): Picture {
  const pixels = new Uint8Array(4 * size * size);
  for (let row = 0; row < size; row++) {
    for (let column = 0; column < size; column++) {
      const [r, g, b, a = 1] = colorAt((column + 0.5) / size, (row + 0.5) / size);
      pixels.set(
        [r, g, b, a].map((value) => Math.round(Math.min(Math.max(value, 0), 1) * 255)),
        4 * (row * size + column),
      );
    }
  }
  return { size, pixels };
}

/** The picture at half its size. */
export function halve({ size, pixels }: Picture): Picture {
  const half = size / 2;
  const smaller = new Uint8Array(4 * half * half);
  for (let i = 0; i < smaller.length; i++) {
    const [channel, pixel] = [i % 4, i >> 2];
    const first = 8 * (pixel % half) + 8 * size * Math.floor(pixel / half) + channel;
    const next = first + 4 * size;
    smaller[i] = (pixels[first] + pixels[first + 4] + pixels[next] + pixels[next + 4] + 2) / 4;
  }
  return { size: half, pixels: smaller };
}
