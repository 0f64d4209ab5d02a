/*
 * Runs the `ui.*` procedures against a test store and checks what they leave behind: shown
 * elements, open windows, dispatched actions and answers. A store test builds the procedures in
 * the injection context, finds one by `procName` and calls its `actionFn` directly. Frames and
 * held calls go through the global `Orvex`, so the snapshot tests fire ticks themselves. The two
 * tables at the end call `readDisplay` without a store.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { firstValueFrom, Observable } from 'rxjs';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { PendoService } from '../../shell/analytics/pendo.service';
import { UIElement, UIStatus, ViewWindow } from '../../shell/elements/ui-elements';
import { provideTestStore } from '../../shell/testing/test-store';
import { SetUI } from '../../shell/view/view.actions';
import { getOnDemand, shouldWindowOpen } from '../../shell/view/view.selectors';
import { ViewState } from '../../shell/view/view.state';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import { LoadFail } from '../../story/load/story.actions';
import { storyDefaults } from '../../story/load/story.model';
import { TakePicture } from '../../story/pictures/story-thumbnails.actions';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { readDisplay } from './display';
import { createUiProcedures } from './ui';

it('shows the elements of the start again, though nothing could be seen then', () => {
  const slices = { engineProgress: { storyLoadProgress: 1 } };
  TestBed.configureTestingModule({ providers: [provideTestStore([ViewState], slices)] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const procedures = TestBed.runInInjectionContext(createUiProcedures);
  const isShown = () => TestBed.inject(LayoutService).isVisible(UIElement.Description);
  // Hidden first, so that only the reset can bring the element back.
  TestBed.inject(Store).dispatch(
    new SetUI({ description: { status: UIStatus.Hide, enable: false } }),
  );
  expect(isShown()).toBe(false);
  procedures.find(({ procName }) => procName === 'ui.resetDisplay')!.actionFn({}, vi.fn());
  expect(isShown()).toBe(true);
});

// The empty call names no `enabled`, yet it must close the window just as `false` does.
it.each([{ enabled: false }, {}])('loads the story once a page uncovers it: %j', (params) => {
  TestBed.configureTestingModule({ providers: [provideTestStore([ViewState])] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const procedures = TestBed.runInInjectionContext(createUiProcedures);
  const store = TestBed.inject(Store);
  // The cover has to be up before the call, or the checks below could pass without the procedure
  // doing a thing.
  TestBed.inject(ViewService).toggleOnDemand(true);
  procedures.find(({ procName }) => procName === 'ui.setOndemand')!.actionFn(params, vi.fn());
  expect(store.selectSnapshot(shouldWindowOpen(ViewWindow.OnDemand))).toBe(false);
  // The procedure clears this flag only after it has read from the store that the window is
  // closed.
  expect(store.selectSnapshot(getOnDemand)).toBe(false);
});

it('takes the picture of the story that was asked for, once its chapter is there', () => {
  // An incoming id keeps the view from counting as whole, even while the selected chapter is
  // ready.
  const story = { ...storyDefaults, incoming: { id: 'heart' } };
  TestBed.configureTestingModule({
    providers: [provideTestStore([StoryChaptersState], { story })],
  });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const procedures = TestBed.runInInjectionContext(createUiProcedures);
  const store = TestBed.inject(Store);
  const taken = vi.fn();
  TestBed.inject(Actions).pipe(ofActionDispatched(TakePicture)).subscribe(taken);
  const passFrames = () => {
    // The reader skips four ticks, so the fifth is the first that can let a picture through.
    for (let frame = 0; frame < 5; frame++) Orvex.events.fire(EngineEvent.Tick);
  };
  const openChapter = (id: string) => {
    store.dispatch(new ChapterActions.SetChapters([new StoryChapter({ id })]));
    store.dispatch(new ChapterActions.SelectChapterById(id));
  };
  openChapter('old');
  // With the old chapter ready, nothing but the incoming id holds the picture back.
  store.dispatch(new ChapterActions.SetReadyState('old', { model: true }));
  const { actionFn } = procedures.find(({ procName }) => procName === 'ui.snapshot')!;
  (actionFn({}, vi.fn()) as Observable<unknown>).subscribe();
  passFrames();
  // For a moment the old chapter is ready and nothing is incoming, so the wait for frames begins.
  // Opening `new`, which isn't ready, makes `switchMap` drop that wait before a tick passes.
  store.reset({ ...store.snapshot(), story: storyDefaults });
  openChapter('new');
  passFrames();
  expect(taken).not.toHaveBeenCalled();
  store.dispatch(new ChapterActions.SetReadyState('new', { model: true }));
  passFrames();
  expect(taken).toHaveBeenCalledOnce();
});

it('goes on without a picture where the chapter cannot be loaded', async () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([StoryChaptersState])] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const procedures = TestBed.runInInjectionContext(createUiProcedures);
  // `Orvex.rpc` is shared between tests: a hold left from an earlier one could keep `next`
  // waiting.
  Orvex.rpc.releaseCalls();
  const { actionFn } = procedures.find(({ procName }) => procName === 'ui.snapshot')!;
  const answer = firstValueFrom(actionFn({}, vi.fn()) as Observable<unknown>);
  const next = new Promise((resolve) => Orvex.rpc.define('next', resolve));
  // Called while the snapshot still holds calls, so it gets through only when that hold ends.
  Orvex.rpc.call(null, 'next', 'called');
  // The failure ends the wait without a value, which becomes null. That also settles the promise
  // given to `holdCalls`, and `next` may run.
  TestBed.inject(Store).dispatch(new LoadFail('heart', 'module' as never));
  expect(await Promise.all([answer, next])).toEqual([null, 'called']);
});

// A part brings along what it sits in, but not its neighbours: `tour` turns the toolbar on and
// leaves `tools` off. An explicit `menu: false` wins over the need of `help`.
it.each([
  [{ help: true }, { menu: true, search: false, toolbar: false }],
  [{ tour: true }, { toolbar: true, tools: false, menu: false }],
  [{ visibilityLayers: true }, { toolbar: true, menu: true }],
  [
    { visibilityLayers: true, toolbar: true },
    { tools: true, pagination: true, menu: true },
  ],
  [{ playPause: true }, { toolbar: true, tools: false, menu: false }],
  [{ menu: true }, { help: true, search: true, toolbar: false }],
  [{ help: true, menu: false }, { menu: false }],
])('shows %j alone with what it needs', (display, config) => {
  // Only the keys in the row are compared; others in the config may have any value.
  expect(readDisplay({ all: false, ...display }, vi.fn())).toMatchObject(config);
});

// Null and the text for `loader` pass silently. Names are matched by case, so `Help` is unknown,
// and `'no'` is not read as a flag.
it.each([
  [{ help: false, tour: null, loader: 'bar', share: false }, 0],
  [{ Help: false }, 1],
  [{ help: 'no' }, 1],
])('tells of parts that it does not know, or cannot read: %j', (display, times) => {
  const warn = vi.fn();
  readDisplay(display, warn);
  expect(warn).toHaveBeenCalledTimes(times);
});
