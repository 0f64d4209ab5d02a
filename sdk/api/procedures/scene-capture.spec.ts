/*
 * Checks `createCapture` against a test store, with the loading of stories played by hand: the
 * tests dispatch the load actions and fire the engine events that `restore` and `captureWhole`
 * wait for. The order of these steps is what most cases are about, so a view has to be asked for
 * or put back before them. `Orvex` is shared by the tests, so flights begun in one are cancelled
 * when it finishes.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ofActionDispatched, Store } from '@ngxs/store';
import { firstValueFrom, Observable } from 'rxjs';
import * as CameraActions from '../../engine-bridge/camera/engine-camera.actions';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { EngineNodesState } from '../../engine-bridge/nodes/engine-nodes.state';
import { PendoService } from '../../shell/analytics/pendo.service';
import { provideTestStore } from '../../shell/testing/test-store';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { StoryChaptersStateDefaults } from '../../story/chapters/story-chapters.model';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import * as StoryActions from '../../story/load/story.actions';
import { StoryState } from '../../story/load/story.state';
import { ApiSceneCapture } from './read-capture';
import { createCapture } from './scene-capture';

const point = { x: 0, y: 0, z: 0 };
/**
 * About the least that `readCapture` takes: the lists may be empty but must be there. The chapter
 * is the second of the two in the store, so selecting it can't be mistaken for beginning with the
 * first.
 */
const VIEW = {
  ...{ storyId: 'heart', activeChapterId: 'c2', labels: [], objects: [], background: [] },
  camera: { lookAt: { eye: point, look: point, up: point } },
};
const load = (id: string) => new StoryActions.LoadCurrentStory(id, 'module' as never);
const arrive = (id: string) => new StoryActions.LoadSuccess({} as never, id, 'module' as never);
/**
 * Marks the place of an engine event among the store actions. The loop below tells it from them by
 * its being a string.
 */
const START = 'start';

// Each row has a name, the `storyId` of the view, the steps, and what must come of them in order.
// In the third, the engine starts before the story has arrived, so nothing is put back and no
// answer comes yet. In the fourth, a load of 'brain' comes first, and the answer is null.
it.each([
  [
    'once its story has started',
    'heart',
    [load('heart'), arrive('heart'), START],
    ['c2', 'view', true],
  ],
  [
    'also where it names a file',
    'heart.json',
    [load('heart'), arrive('heart'), START],
    ['c2', 'view', true],
  ],
  ['but not on an earlier story', 'heart', [START, arrive('heart')], []],
  ['but not on a later one', 'heart', [load('brain'), arrive('brain'), START], [null]],
])('puts a view back and answers, %s', async (_, storyId, steps, expected) => {
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([], {
        storyChapters: { ...StoryChaptersStateDefaults, chapters: [{ id: 'c1' }, { id: 'c2' }] },
      }),
    ],
  });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const store = TestBed.inject(Store);
  const changes: unknown[] = [];
  // Chapter, camera and answer go into one list, so the test also sees their order: the camera has
  // to be set after the chapter is selected, and the answer comes last.
  TestBed.inject(Actions)
    .pipe(ofActionDispatched(ChapterActions.SelectChapterById, CameraActions.SetCamera))
    .subscribe((action) => changes.push('chapterId' in action ? action.chapterId : 'view'));
  const { restore } = TestBed.runInInjectionContext(createCapture);
  // Nothing happens before this subscription, and actions dispatched earlier would be missed.
  restore({ ...VIEW, storyId }).subscribe((answer) => changes.push(answer));
  for (const step of steps) {
    if (typeof step === 'string') Orvex.events.fire(EngineEvent.Started);
    else store.dispatch(step);
  }
  // `restore` goes on in a timer after the engine has started, so the result isn't there yet when
  // the loop ends. The wait also gives a change that must not happen the time to show up.
  await new Promise((resolve) => setTimeout(resolve, 5));
  expect(changes).toEqual(expected);
});

it('answers what was asked after a view whose story is gone', async () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([])] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const { restore } = TestBed.runInInjectionContext(createCapture);
  // From here on, calls are held back. The load never succeeds, so only the failure below can let
  // 'next' through.
  restore(VIEW).subscribe();
  const next = new Promise((resolve) => Orvex.rpc.define('next', resolve));
  Orvex.rpc.call(null, 'next', 'called');
  TestBed.inject(Store).dispatch(new StoryActions.LoadFail('heart', 'module' as never));
  expect(await next).toBe('called');
});

it('keeps where a flight leads that waits for its chapter', async () => {
  const states = [EngineNodesState, StoryChaptersState];
  TestBed.configureTestingModule({ providers: [provideTestStore(states)] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const { captureWhole } = TestBed.runInInjectionContext(createCapture);
  const { fly } = Orvex.renderer.camera;
  onTestFinished(() => fly.cancel());
  const store = TestBed.inject(Store);
  store.dispatch(new ChapterActions.SetChapters([new StoryChapter({ id: 'c1' })]));
  store.dispatch(new ChapterActions.SelectChapterById('c1'));
  // `firstValueFrom` subscribes at once, so the wait begins while the chapter isn't ready. Asked
  // after `SetReadyState`, `captureWhole` would return a plain view and no Observable.
  const view = firstValueFrom(captureWhole() as Observable<ApiSceneCapture>);
  store.dispatch(new ChapterActions.SetReadyState('c1', { model: true }));
  const target = { eye: { x: 0, y: 6, z: -9 }, look: point, up: { x: 0, y: 1, z: 0 } };
  fly.jumpTo(target);
  for (let frame = 0; frame < 3; frame++) Orvex.events.fire(EngineEvent.Tick);
  expect((await view).camera.lookAt).toEqual(target);
});

it('keeps no view of a story that the page has just left for another one', async () => {
  const states = [EngineNodesState, StoryState];
  TestBed.configureTestingModule({ providers: [provideTestStore(states)] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const store = TestBed.inject(Store);
  const { captureWhole } = TestBed.runInInjectionContext(createCapture);
  // Has to come before `captureWhole`, which looks for an incoming story at the moment it is
  // called.
  store.dispatch(new StoryActions.SetIncomingStoryId('brain', 'module' as never));
  const view = firstValueFrom(captureWhole() as Observable<ApiSceneCapture>);
  store.dispatch(new StoryActions.LoadFail('brain', 'module' as never));
  expect(await view).toBeNull();
});

it('keeps where a flight leads, not where the camera is on its way', () => {
  TestBed.configureTestingModule({ providers: [provideTestStore([EngineNodesState])] });
  TestBed.overrideProvider(PendoService, { useValue: {} });
  const { capture } = TestBed.runInInjectionContext(createCapture);
  const { fly } = Orvex.renderer.camera;
  onTestFinished(() => fly.cancel());
  const target = { eye: { x: 0, y: 6, z: -9 }, look: point, up: { x: 0, y: 1, z: 0 } };
  fly.flyTo(target);
  const { camera } = capture();
  expect(camera.lookAt).toEqual(target);
  fly.jumpTo(target);
  // The first check covers only `lookAt`. This one compares the whole camera, so the zoom, too,
  // must be the one that belongs to the target.
  expect(capture().camera).toEqual(camera);
});
