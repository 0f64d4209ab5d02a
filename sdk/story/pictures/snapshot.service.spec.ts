/*
 * Checks two things about composing a picture that are hard to see on the page: that labels are
 * drawn at the end of their moves, and that a temporary canvas size is not announced. Services are
 * replaced by the few members that the tested path uses, while the engine's renderer is shared and
 * has to be put back.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import { DefaultBackground } from '../../shell/colors/gradient-background';
import { FrameService } from '../../shell/frames/frame.service';
import { LabelService } from '../labels/label.service';
import { DefaultSnapshotOptions, ImageType } from './snapshot-options';
import { SnapshotService } from './snapshot.service';

it('shows labels where they come to rest, also while no frame moves them', async () => {
  const layer = document.createElement('div');
  layer.style.cssText = 'width: 40px; height: 40px';
  layer.innerHTML = '<div style="width: 40px; height: 40px; background: rgb(255 0 0)"></div>';
  document.body.append(layer);
  // Paused at its start, the move holds the red square 40 pixels to the right, wholly outside the
  // layer. The pixel at 20, 20 is red only if the move is finished before drawing.
  layer.firstElementChild!.animate({ translate: ['40px', '0'] }, 1000).pause();
  TestBed.configureTestingModule({
    providers: [
      { provide: EngineService, useValue: {} },
      { provide: FrameService, useValue: {} },
      { provide: LabelService, useValue: { getLabelContainer: () => layer } },
    ],
  });
  // The same size as the picture, so the scene takes the path through `canvasToImage`, which is
  // replaced below, and no resize is needed.
  Object.assign(Orvex.renderer.canvas, { width: 40, height: 40 });
  const service = TestBed.inject(SnapshotService);
  vi.spyOn(service, 'canvasToImage').mockImplementation((picture) => of(picture));
  const options = { ...DefaultSnapshotOptions, imageType: ImageType.PNG };
  const blob = await firstValueFrom(
    service.takeSnapshot(40, 40, DefaultBackground, [], true, options),
  );
  layer.remove();
  const context = new OffscreenCanvas(40, 40).getContext('2d')!;
  context.drawImage(await createImageBitmap(blob), 0, 0);
  expect([...context.getImageData(20, 20, 1, 1).data]).toEqual([255, 0, 0, 255]);
});

it('tells nobody of the size that the canvas has for a picture: the camera would be fitted to it', () => {
  const canvas = document.createElement('canvas');
  // `localResize` sets the size on the canvas's parent, so there has to be one.
  document.createElement('div').append(canvas);
  TestBed.configureTestingModule({
    providers: [{ provide: EngineService, useValue: { getCanvas: () => canvas } }],
  });
  const { renderer } = Orvex;
  for (const step of ['prepareFrame', 'forceRenderFrame'] as const) {
    vi.spyOn(renderer, step).mockReturnValue(undefined as never);
  }
  const ownCanvas = renderer.canvas.canvas;
  renderer.canvas.canvas = canvas;
  const onResized = vi.fn();
  Orvex.events.on('canvas.resized', onResized);
  onTestFinished(() => {
    Orvex.events.off('canvas.resized', onResized);
    renderer.canvas.canvas = ownCanvas;
    vi.restoreAllMocks();
  });
  // A plain resize proves that the listener hears the event; the count must then stay at one
  // through `localResize`.
  renderer.resize();
  expect(onResized).toHaveBeenCalledOnce();
  TestBed.inject(SnapshotService).localResize(30, 20);
  expect(onResized).toHaveBeenCalledOnce();
});
