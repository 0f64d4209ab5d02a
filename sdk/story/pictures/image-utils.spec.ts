/*
 * Checks the picture helpers on small canvases with known colours: fitting and stacking, the
 * resolution written into a file, and the fallback for unreadable data. Stripes of ten pixels let
 * one pixel tell which part of the source ended up there.
 */
import { firstValueFrom } from 'rxjs';
import { createCanvas, ImageUtils, loadImage } from './image-utils';
import { reencodeAsJpeg } from './reencode-as-jpeg';
import { setResolution } from './set-resolution';
import { ImageType } from './snapshot-options';

/** Stripes of ten pixels: red, green, blue, and so on. */
function createStripes(width: number, height: number): HTMLCanvasElement {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d')!;
  for (let x = 0; x < width; x += 10) {
    // The colours repeat after three stripes, so a width of 50 gives red, green, blue, red, green,
    // with blue in the middle.
    context.fillStyle = ['#f00', '#0f0', '#00f'][(x / 10) % 3];
    context.fillRect(x, 0, 10, height);
  }
  return canvas;
}

const colorAt = (canvas: HTMLCanvasElement, x: number, y = 0) =>
  Array.from(canvas.getContext('2d')!.getImageData(x, y, 1, 1).data);

it('cuts the middle out of a wide canvas, and lays canvases upon each other', async () => {
  const fit = (width: number, height: number) =>
    firstValueFrom(ImageUtils.fitCanvas(createStripes(50, 10), { width, height }));
  const broad = await fit(70, 10);
  // Index 3 is the alpha value. A source of 50 pixels centred in 70 leaves 10 clear on either
  // side, so 5 and 65 are empty.
  expect([5, 15, 55, 65].map((x) => colorAt(broad, x)[3])).toEqual([0, 255, 255, 0]);
  const fitted = await fit(30, 30);
  expect([fitted.width, fitted.height]).toEqual([30, 30]);
  expect(colorAt(fitted, 15, 15)).toEqual([0, 0, 255, 255]);

  // `drawImage` throws for a canvas without pixels, so an empty one among the others tests that
  // case.
  const empty = createCanvas(0, 0);
  const combined = ImageUtils.combineCanvasElements([fitted, createStripes(10, 80), empty]);
  expect([combined.width, combined.height]).toEqual([30, 80]);
  expect(colorAt(combined, 5, 5)).toEqual([255, 0, 0, 255]);
  // The fitted canvas is 30 high and the stripe 10 wide, so neither covers this point.
  expect(colorAt(combined, 15, 40)).toEqual([0, 0, 0, 0]);
});

it.each([ImageType.PNG, ImageType.JPEG])('notes the resolution in %s', async (type) => {
  const blob = await firstValueFrom(ImageUtils.canvasToBlob(createStripes(30, 10), type));
  const marked = await setResolution(blob, 300);
  const bytes = new DataView(await marked.arrayBuffer());
  // In a PNG, 8 bytes of signature and 25 of header chunk come first; the length and name of the
  // next chunk put its data at 41. It counts pixels per metre: 300 / 0.0254 is about 11811. JPEG
  // has the unit at 13, where 1 means per inch, and the density at 14.
  if (type === ImageType.PNG) expect(bytes.getUint32(41)).toBe(11811);
  else expect([bytes.getUint8(13), bytes.getUint16(14)]).toEqual([1, 300]);
  // Browsers refuse pictures with a wrong checksum.
  const address = await firstValueFrom(ImageUtils.blobToBase64(marked));
  const image = await firstValueFrom(loadImage(address));
  expect(image.naturalWidth).toBe(30);
  expect(ImageUtils.base64ToBlob(address, type).size).toBe(marked.size);
});

it('makes a blank picture of one that cannot be had', async () => {
  // Three bytes can't make a PNG, so the picture fails to load, and a JPEG must come out
  // nevertheless.
  const blob = await firstValueFrom(reencodeAsJpeg('data:image/png;base64,AAAA'));
  expect(blob.type).toBe('image/jpeg');
});
