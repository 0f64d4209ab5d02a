/*
 * Creates the master component for a given address configuration and checks what follows: windows
 * and layout, scrolling, the quiz, the turning model, and the events for the embedding page.
 * open() builds a store whose one chapter is already loaded and records the actions dispatched
 * from then on. The tests then look at the state, at the recorded actions or at spies. Timers are
 * fake, so time passes only when a test advances it.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, provideRouter } from '@angular/router';
import { Actions, ActionStatus, Store } from '@ngxs/store';
import { filter, map } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import * as NodeActions from '../../engine-bridge/nodes/engine-nodes.actions';
import { BookmarksStateDefaults } from '../../library/bookmarks/bookmarks.model';
import { PendoService } from '../../shell/analytics/pendo.service';
import { ContentViewMode } from '../../shell/content-items/content-item';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { ErrorService } from '../../shell/errors/error.service';
import { StorageKey } from '../../shell/storage/storage-keys';
import { provideTestStore } from '../../shell/testing/test-store';
import { WidgetUrlConfig } from '../../shell/url/widget-url-config';
import * as ViewActions from '../../shell/view/view.actions';
import { ViewState } from '../../shell/view/view.state';
import { widgetDefaults } from '../../shell/widget/widget.model';
import { StoryChaptersStateDefaults } from '../../story/chapters/story-chapters.model';
import * as StoryActions from '../../story/load/story.actions';
import * as QuizActions from '../../story/quiz/quiz.actions';
import { getAllQuestions } from '../../story/quiz/quiz.selectors';
import { QuizState } from '../../story/quiz/quiz.state';
import { WidgetMasterComponent } from './widget-master.component';

const camera = { location: { eye: { x: 0, y: 0, z: 9 } } };
/**
 * The model is ready from the outset, since interactions with one that isn't are ignored.
 */
const chapter = { id: 'c', camera, readyState: { model: true, animation: true } };
const questions = ['1', '2', '3', '4', '5'].map((id) => ({ id, chapterId: 'c' }));

describe('the viewer that an address asks for', () => {
  // The environment object is shared by all tests and one of them changes the platform, so the
  // initial value is kept here and put back after each test.
  const { platform } = environment;
  let store: Store;
  let actions: Record<string, any>[];

  /** The library may know nothing of the story. */
  function open(widgetUrlConfig: WidgetUrlConfig, viewMode?: ContentViewMode): void {
    document.body.innerHTML = `<canvas id="${Orvex.canvasId}"></canvas>`;
    // The configuration is supplied twice, in the store's widget slice and in the route's data,
    // because the viewer reads it from both places.
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideRouter([]),
        provideTestStore([ViewState, QuizState], {
          bookmarks: {
            ...BookmarksStateDefaults,
            selectedBookmark: viewMode ? { viewMode } : null,
          },
          storyChapters: {
            ...StoryChaptersStateDefaults,
            chapters: [chapter],
            selectedChapter: 'c',
          },
          widget: { ...widgetDefaults, widgetUrlConfig },
        }),
        { provide: PendoService, useValue: {} },
        { provide: ActivatedRoute, useValue: { snapshot: { data: { widgetUrlConfig } } } },
      ],
    });
    store = TestBed.inject(Store);
    actions = [];
    // Subscribed before the component exists, so that what it dispatches while starting is
    // recorded too. Without the filter on the status, each action would appear again when it
    // completes. The copy keeps an action's fields and adds its type as text.
    TestBed.inject(Actions)
      .pipe(
        filter(({ status }) => status === ActionStatus.Dispatched),
        map(({ action }) => action),
      )
      .subscribe((action) => actions.push({ ...action, action: action.constructor.type }));
    TestBed.createComponent(WidgetMasterComponent).detectChanges();
  }
  // Gives the latest action of a type, or undefined if there was none.
  const find = (type: string) => actions.findLast(({ action }) => action === type);

  beforeEach(() => {
    // Has to come before open(), so that the timers started there are already fake.
    vi.useFakeTimers();
    // What an earlier run has stored about the tutorial must not decide which windows open.
    localStorage.removeItem(StorageKey.GettingStartedTutorial);
  });
  afterEach(() => {
    environment.platform = platform;
  });

  // Each row names just the parts of the view that matter, and openWindows holds ViewWindow values
  // in order. Near misses are included: 1 covers the model like true, but an auto-load of 0
  // doesn't mean "on demand" as false does. For the labels, ui-collapse-label beats
  // annotation-collapse even when it is 0, and "narrow" becomes 480.
  it.each<[WidgetUrlConfig, object]>([
    [{}, { openWindows: [2], interactType: 'play', onDemand: false, usePrintImage: false }],
    [{ initial: 1 }, { openWindows: [1, 2], interactType: 'play' }],
    [
      { initial: true, 'initial.hand': true },
      { openWindows: [1, 2], interactType: 'button' },
    ],
    [{ 'initial.hand': true, 'initial.play': true }, { interactType: 'hand' }],
    [{ 'auto-load': false }, { openWindows: [0, 2], onDemand: true }],
    [{ 'auto-load': 0 }, { openWindows: [2], onDemand: false }],
    [{ 'ui-tutorial': true }, { openWindows: [3, 2] }],
    [{ 'ui-collapse-label': 0, 'annotation-collapse': 320 }, { labelsBreakpoint: 0 }],
    [{ 'annotation-collapse': 320 }, { labelsBreakpoint: 320 }],
    [{ 'ui-collapse-label': 'narrow' }, { labelsBreakpoint: 480 }],
    [
      { 'ui-layout': 'drawer', 'ui-print-image': true },
      { layout: 'drawer', usePrintImage: true },
    ],
  ])('is covered and arranged as %j says', (config, view) => {
    open(config);
    expect(store.snapshot()['view']).toMatchObject(view);
  });

  // The alert has an effect without disable-scroll itself, and the overlay setting leads to
  // silence instead of a message.
  it.each([
    [{}, 'capture'],
    [{ 'disable-scroll.alert': true }, 'do_not_capture_show_message'],
    [{ 'disable-scroll': 1, 'disable-scroll.overlay': true }, 'do_not_capture'],
  ])('treats the wheel, by %j, with "%s"', (config, scrollMode) => {
    open(config);
    expect(find('[Engine] Set Zoom via scroll Allowed')).toMatchObject({ scrollMode });
  });

  // The text of digits lists the ids of the questions that remain. Start 4 of five gives "45", and
  // the locked quiz begins with question 4. Start 9 leaves nothing, and then the quiz doesn't
  // become active, although the address locks it.
  it.each<[WidgetUrlConfig, ContentViewMode | undefined, string, object]>([
    [{}, ContentViewMode.Content, '12345', { quizModeLocked: false, quizQuestionsMode: 'all' }],
    [{ 'ui-quiz': false }, undefined, '12345', { quizSettings: { enabled: false } }],
    [{ 'ui-quiz-start': 2, 'ui-quiz-end': 3 }, undefined, '23', {}],
    [{ 'ui-quiz-start': 1 }, undefined, '12345', { quizQuestionsMode: 'restricted' }],
    [
      { 'ui-quiz-locked': true, 'ui-quiz-start': 4 },
      undefined,
      '45',
      {
        quizModeLocked: true,
        enableQuizRetake: false,
        quizModeActive: true,
        activeQuestionId: '4',
      },
    ],
    [
      {},
      ContentViewMode.Quiz,
      '12345',
      { quizModeLocked: true, enableQuizRetake: true, quizModeActive: true },
    ],
    [{ 'ui-quiz-locked': true, 'ui-quiz-start': 9 }, undefined, '', { quizModeActive: false }],
  ])('has the quiz of %j, in the view "%s": %s, in each story', (config, viewMode, ids, quiz) => {
    open(config, viewMode);
    // Two stories follow each other, the first without question 1. Only the state after the second
    // is checked, so settings that were applied just once, or limits carried over from the first
    // story, would show.
    for (const story of [questions.slice(1), questions]) {
      store.dispatch(new QuizActions.ResetQuizState());
      store.dispatch(new QuizActions.SetQuestions(story as never));
      // Lets the delayed start of a locked quiz happen before the next story arrives.
      vi.runOnlyPendingTimers();
    }
    expect(
      store
        .selectSnapshot(getAllQuestions)
        .map(({ id }) => id)
        .join(''),
    ).toBe(ids);
    expect(store.snapshot()['quiz']).toMatchObject(quiz);
  });

  it('turns the model until somebody touches it, and goes back to the chapter’s view', () => {
    const rotate = vi.spyOn(CameraService.prototype, 'rotateCameraStatic').mockReturnValue();
    open({ 'load-rotate': 30 });
    // Adds up both arguments of every call, so the sum is the whole turn so far, whichever axis it
    // went along.
    const getAngle = () => rotate.mock.calls.reduce((sum, [x, y]) => sum + x + y, 0);
    vi.advanceTimersByTime(2000);
    // A precision of -0.5 allows a difference of about 1.6, which leaves room for single frames.
    // At 30 per second, two seconds make 60.
    expect(getAngle()).toBeCloseTo(60, -0.5);

    // Names no structure, so it isn't an interaction and the turn goes on to 90.
    store.dispatch(new NodeActions.UpdateNodesShown(false));
    vi.advanceTimersByTime(1000);
    expect(getAngle()).toBeCloseTo(90, -0.5);
    // Names one and stops the turn, but only after the quiet time of 125 ms, in which about 3.75
    // more are added. That stays below 95.
    store.dispatch(new NodeActions.UpdateNodesShown(false, ['aorta']));
    vi.advanceTimersByTime(1000);
    expect(getAngle()).toBeLessThan(95);
    // After the interaction the camera flies back to where the chapter put it.
    const flight = { camera: camera.location, animate: true, animationDuration: 2 };
    expect(find('[Engine Camera] Set Camera')).toMatchObject(flight);
  });

  it.each(['pointerdown', 'keydown', 'wheel'])(
    'stops turning the model for a %s on a control, which has the camera to itself, and for no cover or scrolling',
    (type) => {
      const rotate = vi.spyOn(CameraService.prototype, 'rotateCameraStatic').mockReturnValue();
      // Sent to the body, the event has a target other than the canvas and bubbles up to the
      // window. Preventing its default makes a wheel event count as zooming.
      const use = () => {
        const event = new Event(type, { bubbles: true, cancelable: true });
        event.preventDefault(); // as whoever zooms does
        document.body.dispatchEvent(event);
      };
      // "initial" opens the cover, so the first use merely leads to the model and must not stop it
      // from turning.
      open({ 'load-rotate': 30, initial: true });
      use();
      store.dispatch(new ViewActions.CloseWindow(ViewWindow.Interact));
      // Nobody prevented this wheel event, so it just scrolls the page and the model keeps
      // turning.
      document.body.dispatchEvent(new Event('wheel', { bubbles: true }));
      vi.advanceTimersByTime(100);
      expect(rotate).toHaveBeenCalled();
      // With the cover closed, the same event does stop the model, without any quiet time.
      use();
      rotate.mockClear();
      // An interaction that comes after a control was used must neither turn the model nor fly the
      // camera back, because the visitor may have moved it with that control.
      store.dispatch(new NodeActions.UpdateNodesShown(false, ['aorta']));
      vi.advanceTimersByTime(1000);
      expect(rotate).not.toHaveBeenCalled();
      expect(find('[Engine Camera] Set Camera')).toBeUndefined();
    },
  );

  // The same two events are expected on both platforms, but in opposite order.
  it.each([
    [Platform.Web, ['started', 'timeline.chapters.activated']],
    [Platform.SDK, ['timeline.chapters.activated', 'started']],
  ])('tells on "%s" when the story can be used', (current, events) => {
    environment.platform = current;
    open({});
    const ready = store.snapshot();
    // The story was ready before the spy existed. Taking the chapters away and putting them back
    // makes readiness turn from false to true once more, this time with the spy listening.
    store.reset({ ...ready, storyChapters: StoryChaptersStateDefaults });
    const fire = vi.spyOn(Orvex.events, 'fire');
    store.reset(ready);
    // On the web this must add no second start event, while in the SDK it is what fires the first
    // one.
    store.dispatch(new StoryActions.OrvexReadySDK());
    expect(fire.mock.calls.map(([name]) => name)).toEqual(events);
  });

  // The id is the one in the address, and the story that fails is x in both rows. It is named in
  // the redirect only when the two differ.
  it.each([
    ['x', undefined],
    ['y', 'x'], // asked for by the page around the viewer
  ])('gives a story up that can’t be loaded, and says so first', (id, errorStory) => {
    open({ id });
    const hear = vi.fn();
    // Registered before the failure, as the event isn't repeated for late listeners.
    Orvex.events.once('error', hear);
    const redirect = vi
      .spyOn(TestBed.inject(ErrorService), 'redirectToErrorPage')
      .mockReturnValue();
    store.dispatch(new StoryActions.LoadFail('x', 'bookmark' as never, true));
    // The order matters: after the redirect the page that raises the event would be gone.
    expect(hear).toHaveBeenCalledBefore(redirect);
    expect(find('[Story] Set Incoming Story Id')).toMatchObject({ id: null, type: null });
    expect(redirect).toHaveBeenCalledExactlyOnceWith('content', 'out-of-reach', undefined, {
      errorStory,
    });
  });
});
