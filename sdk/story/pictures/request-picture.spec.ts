/*
 * Sends picture requests through a started engine, a test store and a label layer, then decodes
 * the resulting blobs and compares their size and single pixels with worked-out values. The
 * engine, its canvas and the label layer are shared by the tests, whereas the store is set up anew
 * for each, so thumbnails start empty. Where the number of renders or the state during one
 * matters, the engine's render call is replaced by a recorder. After each test the canvas must be
 * back at its own size, since the next one reckons with 64 pixels.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, Store } from '@ngxs/store';
import { firstValueFrom, map, switchMap } from 'rxjs';
import { PaintService } from '../../engine-bridge/paint/paint.service';
import { bindFieldOfView } from '../../engine-host/field-of-view';
import { GradientBackground } from '../../shell/colors/gradient-background';
import { FrameService } from '../../shell/frames/frame.service';
import { startEngine } from '../../shell/testing/start-engine';
import { provideTestStore } from '../../shell/testing/test-store';
import { LabelService } from '../labels/label.service';
import { createCanvas, ImageUtils, loadImage } from './image-utils';
import { requestPicture } from './request-picture';
import { ImageType, PictureSize } from './snapshot-options';
import { TakePicture } from './story-thumbnails.actions';
import { getRegisteredThumbnails } from './story-thumbnails.selectors';
import { StoryThumbnailsState } from './story-thumbnails.state';

/**
 * Both colours have an alpha of 0, so in a PNG a place without scene or label reads as four zeros.
 */
const CLEAR = new GradientBackground([0, 0, 0, 0, 0, 0, 0, 0], 'radial', [0, 100]);
/** Lies at the left edge of the canvas, which is a square of 64 pixels. */
const LABELS = `<div style="position: absolute; width: 64px; height: 64px">
  <div style="width: 16px; height: 100%; background: #f00"></div>
</div>`;

describe('requestPicture', () => {
  let store: Store;
  let container: HTMLElement;

  beforeAll(() => {
    startEngine();
    container = document.getElementById('theCanvas')!.parentElement!;
    container.insertAdjacentHTML('afterend', LABELS);
  });
  // Chapters "small" and "large" exist here; a request for another id still yields a picture, but
  // leaves no thumbnail.
  beforeEach(() => {
    const storyChapters = { chapters: [{ id: 'small' }, { id: 'large' }] };
    TestBed.configureTestingModule({
      providers: [provideTestStore([StoryThumbnailsState], { storyChapters })],
    });
    store = TestBed.inject(Store);
    const labels = container.nextElementSibling as HTMLElement;
    TestBed.inject(LabelService).setLabelContainer(labels);
  });
  // Pictures may resize the shared canvas while they render, so this holds for failed ones too.
  afterEach(() => {
    const { width, height } = Orvex.renderer.canvas;
    expect([width, height, container.style.width]).toEqual([64, 64, '64px']);
    vi.restoreAllMocks();
  });

  const request = (chapterId: string, type: ImageType, size: PictureSize) =>
    new TakePicture(chapterId, CLEAR, type, 1, size, 'original', true);
  /** Its size, and what it shows in the middle row at these places. */
  const take = (picture: TakePicture, ...places: number[]) => {
    // Nothing is dispatched until `firstValueFrom` subscribes below.
    const blobs = requestPicture(store, TestBed.inject(Actions), picture);
    const images = blobs.pipe(
      switchMap((blob) => ImageUtils.blobToBase64(blob)),
      switchMap((address) => loadImage(address)),
    );
    const readings = images.pipe(
      map((image) => {
        const context = createCanvas(image.width, image.height).getContext('2d')!;
        context.drawImage(image, 0, 0);
        // A fractional row is cut to a whole one: a height of 255 gives 127.5, thus row 127, whose
        // centre is exactly half way down.
        const colorAt = (x: number) => [...context.getImageData(x, image.height / 2, 1, 1).data];
        return [image.width, image.height, ...places.map(colorAt)];
      }),
    );
    return firstValueFrom(readings);
  };

  // The red strip covers a quarter of the view. At 32 pixels it ends at 8, so 4 is red and 20 is
  // empty. The picture of 256 by 128 is twice as broad as the view, which fills its middle from 64
  // to 192; the strip then runs from 64 to 96, with grey at 40 and 140.
  it('takes pictures at once, smaller and larger than the canvas, with the labels in their places', async () => {
    const small = request('small', ImageType.PNG, { width: 32, height: 32 });
    const large = request('large', ImageType.JPEG, { width: 256, height: 128 });
    const [red, grey, nothing] = [
      [255, 0, 0, 255],
      [245, 245, 245, 255],
      [0, 0, 0, 0],
    ];
    // Both requests are under way together, so this also shows that neither receives the other's
    // blob.
    const pictures = await Promise.all([take(small, 4, 20), take(large, 40, 80, 140)]);
    expect(pictures).toEqual([
      [32, 32, red, nothing],
      [256, 128, grey, expect.toSatisfy(([r, g]) => r > 240 && g < 15), grey],
    ]);
    const thumbnails = store.selectSnapshot(getRegisteredThumbnails);
    expect([...thumbnails.keys()].sort()).toEqual(['large', 'small']);
    expect(thumbnails.get('large')!.snapshot).toMatch(/^blob:/);
  });

  // Unreadable colours must end in an opaque grey, not in a transparent picture.
  it('lies on the usual grey where nobody could read the colours of the chapter', async () => {
    const damaged = GradientBackground.deserialize({ colors: 'grey' });
    const size = { width: 32, height: 32 };
    const picture = new TakePicture('small', damaged, ImageType.PNG, 1, size);
    expect(await take(picture, 20)).toEqual([32, 32, [245, 245, 245, 255]]);
  });

  // Stops are clamped to the edges, so -40 and 140 act as 0 and 100 and the middle is an even mix.
  // With 60 and 40 the second stop moves up to 60, which leaves everything above that line, the
  // middle included, in the first colour.
  it.each([
    { stops: [0, 100], middle: [128, 0, 128, 255] },
    { stops: [-40, 140], middle: [128, 0, 128, 255] },
    { stops: [60, 40], middle: [255, 0, 0, 255] },
  ])('lies on a ground that runs from $stops as on the page', async ({ stops, middle }) => {
    const ground = new GradientBackground([255, 0, 0, 1, 0, 0, 255, 1], 'linear', stops);
    const size = { width: 32, height: 255 };
    expect(await take(new TakePicture('small', ground, ImageType.PNG, 1, size), 20)).toEqual([
      ...[32, 255],
      middle,
    ]);
  });

  it('keeps no picture of a chapter that has gone meanwhile', async () => {
    await take(request('gone', ImageType.PNG, { width: 32, height: 32 }));
    expect(store.selectSnapshot(getRegisteredThumbnails).size).toBe(0);
  });

  // At 128 by 256 the full view height would show half of the view's width, from 16 to 48, and cut
  // off the strip. A name there brings the view down to half the height, so the strip covers 0 to
  // 32 and 28 is red. At a height of 2560 the slope would have to grow twentyfold, but the widest
  // angle stops it at about 3.33.
  it.each([
    { name: '', height: 256, scales: [2, 1], left: [0, 0, 0, 0] },
    { name: 'Aorta', height: 256, scales: [2, 2], left: [255, 0, 0, 255] },
    { name: 'Aorta', height: 2560, scales: [3.33, 3.33], left: [255, 0, 0, 255] },
  ])(
    'sees the scene in an upright picture as the labels lie over it, with room for the name "$name"',
    async ({ name, height, scales: [measured, drawn], left }) => {
      TestBed.runInInjectionContext(bindFieldOfView);
      const { camera } = Orvex.renderer;
      const getSlope = () => Math.tan((camera.fovy * Math.PI) / 360);
      const slope = getSlope();
      const scales: number[] = [];
      // Records how much wider than usual the camera sees at each render, without drawing.
      vi.spyOn(Orvex.renderer, 'forceRenderFrame').mockImplementation(() =>
        scales.push(getSlope() / slope),
      );
      const label = container.nextElementSibling!.firstElementChild!;
      label.textContent = name;
      const picture = request('upright', ImageType.PNG, { width: 128, height });
      expect(await take(picture, 28, 100)).toEqual([128, height, left, [0, 0, 0, 0]]);
      label.textContent = '';
      // The scene is rendered to measure the model, put back, rendered for the picture, and put
      // back again.
      expect(scales).toEqual([measured, 1, drawn, 1].map((each) => expect.closeTo(each, 1)));
    },
  );

  // At 48 by 16 the picture needs a width of 3 * 64 = 192 from a canvas of 64, so cutting from the
  // canvas is not enough although both sides are smaller.
  it('draws anew for a small broad picture, which shows more than the view', async () => {
    const widths: number[] = [];
    const followed = new Set<number>();
    const { canvas } = Orvex.renderer;
    vi.spyOn(Orvex.renderer, 'forceRenderFrame').mockImplementation(() => {
      widths.push(canvas.width);
      Orvex.events.fire('scene.markers.updated');
    });
    // Writes that follow the frames must not run while the canvas is 48 wide, or the page's labels
    // would be placed for the picture.
    const write = () => followed.add(canvas.width);
    onTestFinished(TestBed.inject(FrameService).follow({ write }));
    await take(request('small', ImageType.PNG, { width: 48, height: 16 }));
    expect(widths).toEqual([48, 64]);
    // The names on the page stay where they are.
    expect([...followed]).toEqual([64]);
  });

  it.each([
    { chapterId: 'small', isMarked: false },
    { chapterId: '', isMarked: true },
  ])('marks what is selected, but not for the picture of chapter $chapterId', async (expected) => {
    const aorta = Orvex.scene.createObject({ objectId: 'aorta', geometryId: 'aorta/tube' }) as any;
    onTestFinished(() => Orvex.scene.destroyObject('aorta'));
    TestBed.inject(PaintService).highlight('aorta', true);
    const marks: boolean[] = [];
    // Notes the highlight at the moment of drawing; the last value in the expectation shows that
    // the selection is marked again afterwards.
    vi.spyOn(Orvex.renderer, 'forceRenderFrame').mockImplementation(() =>
      marks.push(aorta.highlight),
    );
    await take(request(expected.chapterId, ImageType.PNG, { width: 32, height: 32 }));
    expect([...marks, aorta.highlight]).toEqual([expected.isMarked, true]);
  });

  it('tells of a picture that fails half way', async () => {
    const render = vi.spyOn(Orvex.renderer, 'forceRenderFrame');
    // Fails the first render, when the canvas already has the picture's size. The second one,
    // which restores the canvas, goes through to the engine.
    render.mockImplementationOnce(() => {
      throw new Error('The context is lost');
    });
    const large = request('large', ImageType.PNG, { width: 256, height: 128 });
    await expect(take(large)).rejects.toThrow('The context is lost');
    expect(store.selectSnapshot(getRegisteredThumbnails).size).toBe(0);
  });
});
