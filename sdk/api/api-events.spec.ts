import { TestBed } from '@angular/core/testing';
import { PendoService } from '../shell/analytics/pendo.service';
import { provideTestStore } from '../shell/testing/test-store';
import { createApiEvents, defineApiEvent } from './api-events';

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideTestStore([], {})] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
});

it('tells of clicks in pixels of the page, however sharp the model is drawn', () => {
  const scene = { engine: { canvas: { resolutionScaling: 2 } } };
  vi.spyOn(Orvex.renderer, 'getScene').mockReturnValue(scene as never);
  const events = TestBed.runInInjectionContext(createApiEvents);
  const { mapFn } = events.find(({ eventName }) => eventName === 'scene.picked')!;
  expect(mapFn!({ objectId: 'heart', canvasPos: [200, 100] })).toMatchObject({
    canvasPosition: { x: 100, y: 50 },
  });
});

it('tells what a chapter shows once it has told of the chapter', async () => {
  const names = ['timeline.chapterTransition', 'scene.objectsShown'];
  const events = TestBed.runInInjectionContext(createApiEvents);
  const told: string[] = [];
  for (const event of events.filter(({ eventName }) => names.includes(eventName))) {
    defineApiEvent(event);
    const hear = () => told.push(event.eventName);
    Orvex.rpc.enableEvent({ setResult: hear } as never, event.eventName);
  }
  const { BranchTimeline, RootTimeline } = Orvex.timeline;
  for (const drawing of ['initProperties', 'initTransparencyMode'] as const) {
    vi.spyOn(BranchTimeline.prototype, drawing).mockReturnValue();
  }
  const story = new RootTimeline('story');
  story.addChapter(new BranchTimeline({ id: 'chapter' }));
  story.activate(0, {});
  await expect.poll(() => told).toEqual(names);
});
