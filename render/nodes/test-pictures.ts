import type { TestScene } from '../display/test-scene';

/** A picture of flat-coloured cells, row by row from the top. */
export function paint(width: number, height: number, ...rows: string[][]): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d')!;
  const cellHeight = height / rows.length;
  rows.forEach((cells, row) => {
    const cellWidth = width / cells.length;
    cells.forEach((color, column) => {
      context.fillStyle = color;
      context.fillRect(column * cellWidth, row * cellHeight, cellWidth, cellHeight);
    });
  });
  return canvas;
}

export const paintURL = (...args: Parameters<typeof paint>) => paint(...args).toDataURL();

/** Pictures arrive only when the test says so, by their address. */
export function holdPictures(): (src: string) => Promise<void> {
  const images: HTMLImageElement[] = [];
  vi.stubGlobal('Image', function () {
    const image = document.createElement('img');
    // The browser doesn't see a handler of this kind.
    Object.defineProperty(image, 'onload', { value: null, writable: true });
    images.push(image);
    return image;
  });
  return async (src) => {
    const image = images.find((candidate) => candidate.src === src)!;
    await image.decode();
    image.onload!(new Event('load'));
  };
}

/** Loses the scene's context and brings it back, which must not touch anything of the old one. */
export async function loseContext(scene: TestScene, whileLost?: () => void): Promise<void> {
  const canvas = scene.getCanvas()!;
  const gl = scene.getGL()!;
  const extension = gl.getExtension('WEBGL_lose_context')!;
  const happens = (type: string) =>
    new Promise((resolve) => canvas.addEventListener(type, resolve, { once: true }));
  extension.loseContext();
  await happens('webglcontextlost');
  whileLost?.();
  expect(gl.getError()).toBe(gl.CONTEXT_LOST_WEBGL);
  // The browser allows it once the event is over.
  await new Promise((resolve) => setTimeout(resolve));
  extension.restoreContext();
  await happens('webglcontextrestored');
  expect(gl.getError()).toBe(gl.NO_ERROR);
}
