/*
 * Checks in a real page that a picture of an element shows its transforms, canvas pixels, vector
 * shapes and text, and that a picture that doesn't come ends in an error. The first test reads
 * single pixels at points worked out from the layout in `LAYER`.
 */
import { firstValueFrom } from 'rxjs';
import { elementToCanvas, LONGEST_WAIT } from './element-to-canvas';

const LAYER = `
  <div style="position: absolute; left: 40px; top: 30px; width: 200px; height: 120px; overflow: hidden; pointer-events: none">
    <div style="position: absolute; width: 20px; height: 20px; background: rgb(255 0 0); transform: translate(100px, 50px) scale(2); transform-origin: 0 0"></div>
    <canvas width="20" height="20" style="position: absolute; left: 0; top: 0"></canvas>
    <svg style="position: absolute; left: 30px; top: 0" width="20" height="20"><path d="M0 0h20v20H0z" fill="#00f"/></svg>
    <div contenteditable style="position: absolute; left: 0; top: 60px; font: 60px/60px sans-serif; color: #000">█</div>
  </div>`;

describe('elementToCanvas', () => {
  const page = document.createElement('div');

  beforeEach(() => {
    page.innerHTML = LAYER;
    document.body.append(page);
    // Pixels of a canvas are not part of the markup, so they are painted anew after `innerHTML` is
    // set.
    const context = page.querySelector('canvas')!.getContext('2d')!;
    context.fillStyle = '#0f0';
    context.fillRect(0, 0, 20, 20);
  });
  afterEach(() => page.remove());

  it('draws what was moved, drawn and written', async () => {
    const layer = page.firstElementChild as HTMLElement;
    const canvas = await firstValueFrom(elementToCanvas(layer, true));
    expect([canvas.width, canvas.height]).toEqual([200, 120]);
    const context = canvas.getContext('2d')!;
    const colorAt = (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data];
    // Points count from the layer's corner, not the page's. The red box of 20 pixels is doubled
    // from (100, 50) and so ends at (140, 90): 135 lies inside, 145 outside.
    expect({
      moved: colorAt(135, 85),
      beside: colorAt(145, 85),
      canvas: colorAt(10, 10),
      svg: colorAt(40, 10),
      text: colorAt(15, 90),
    }).toEqual({
      moved: [255, 0, 0, 255],
      beside: [0, 0, 0, 0],
      canvas: [0, 255, 0, 255],
      svg: [0, 0, 255, 255],
      text: [0, 0, 0, 255],
    });

    const opaque = await firstValueFrom(elementToCanvas(layer));
    expect([...opaque.getContext('2d')!.getImageData(145, 85, 1, 1).data]).toEqual([
      255, 255, 255, 255,
    ]);

    // At scale 2 the point (275, 175) stands for (137.5, 87.5) on the page, still within the red
    // box.
    const large = await firstValueFrom(elementToCanvas(layer, true, 2));
    expect([large.width, large.height]).toEqual([400, 240]);
    expect([...large.getContext('2d')!.getImageData(275, 175, 1, 1).data]).toEqual([
      255, 0, 0, 255,
    ]);
  });

  it('gives up when the picture takes too long', () => {
    // The clock must be replaced before subscribing, since that starts the timeout. No promise can
    // settle during the synchronous advance, so the timeout comes first.
    vi.useFakeTimers();
    const onError = vi.fn();
    elementToCanvas(page).subscribe({ error: onError });
    vi.advanceTimersByTime(LONGEST_WAIT);
    expect(onError).toHaveBeenCalledOnce();
  });
});
