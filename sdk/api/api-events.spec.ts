import { TestBed } from '@angular/core/testing';
import { PendoService } from '../shell/analytics/pendo.service';
import { provideTestStore } from '../shell/testing/test-store';
import { createApiEvents } from './api-events';

it('tells of clicks in pixels of the page, however sharp the model is drawn', () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([], {})] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const scene = { engine: { canvas: { resolutionScaling: 2 } } };
  vi.spyOn(Orvex.renderer, 'getScene').mockReturnValue(scene as never);
  const events = TestBed.runInInjectionContext(createApiEvents);
  const { mapFn } = events.find(({ eventName }) => eventName === 'scene.picked')!;
  expect(mapFn!({ objectId: 'heart', canvasPos: [200, 100] })).toMatchObject({
    canvasPosition: { x: 100, y: 50 },
  });
});
