/*
 * Checks two of the descriptors that `createApiEvents` returns. For the click it calls `mapFn`
 * directly. For chapters it defines the events on the global Orvex, runs a small timeline and
 * records what a listening page would get. The descriptors inject their services, so they are
 * created inside TestBed's injection context.
 */
import { TestBed } from '@angular/core/testing';
import { PendoService } from '../shell/analytics/pendo.service';
import { provideTestStore } from '../shell/testing/test-store';
import { createApiEvents, defineApiEvent } from './api-events';

beforeEach(() => {
  TestBed.configureTestingModule({ providers: [provideTestStore([], {})] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
});

it('tells of clicks in pixels of the page, however sharp the model is drawn', () => {
  // With a scaling of 2, the canvas position 200, 100 is 100, 50 on the page.
  const scene = { engine: { canvas: { resolutionScaling: 2 } } };
  vi.spyOn(Orvex.renderer, 'getScene').mockReturnValue(scene as never);
  const events = TestBed.runInInjectionContext(createApiEvents);
  const { mapFn } = events.find(({ eventName }) => eventName === 'scene.picked')!;
  expect(mapFn!({ objectId: 'heart', canvasPos: [200, 100] })).toMatchObject({
    canvasPosition: { x: 100, y: 50 },
  });
});

it('tells of a chapter first, and then of what it shows in the end', async () => {
  const names = ['timeline.chapterTransition', 'scene.objectsShown'];
  const events = TestBed.runInInjectionContext(createApiEvents);
  const told: [name: string, value: unknown][] = [];
  for (const event of events.filter(({ eventName }) => names.includes(eventName))) {
    defineApiEvent(event);
    const setResult = (value: unknown) => told.push([event.eventName, value]);
    Orvex.rpc.enableEvent({ setResult } as never, event.eventName);
  }
  const { scene, timeline } = Orvex;
  for (const drawing of ['initProperties', 'initTransparencyMode'] as const) {
    vi.spyOn(timeline.BranchTimeline.prototype, drawing).mockReturnValue();
  }
  scene.createObject({ objectId: 'heart' });
  const hide = () => scene.setEnabledObjects({ objects: { heart: false } });
  // Hides the heart in the midst of the activation, after the chapter has shown it.
  Orvex.events.once('timeline.chapters.activated', hide);
  const story = new timeline.RootTimeline('story');
  const synchronization = { heart: { shown: true } };
  story.addChapter(new timeline.BranchTimeline({ id: 'chapter', synchronization }));
  story.activate(0, {});
  // There are two updates, one for showing and one for hiding, yet both say false: late events
  // read what is shown by then, not what the update said. Being late also puts them after the
  // transition, and `poll` waits for them.
  await expect
    .poll(() => told)
    .toEqual([
      ['timeline.chapterTransition', expect.anything()],
      ['scene.objectsShown', { heart: false }],
      ['scene.objectsShown', { heart: false }],
    ]);
});
