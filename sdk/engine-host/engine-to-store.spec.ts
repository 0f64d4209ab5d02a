/*
 * Fires events at the engine's event bus and checks which actions reach the store and what the
 * host element shows. The setup creates the host with the node and progress states, then records
 * dispatched actions in one list that the tests compare as a whole, so an extra or missing action
 * fails them. Time is faked, because the listeners debounce and buffer, and a test advances the
 * clock past the window it is about.
 */
import { ComponentFixture, TestBed } from '@angular/core/testing';
import { Actions, ActionStatus, Store } from '@ngxs/store';
import { filter } from 'rxjs';
import { EngineEventName } from '../engine-bridge/engine-event';
import * as EngineActions from '../engine-bridge/engine/engine.actions';
import * as EngineNodesActions from '../engine-bridge/nodes/engine-nodes.actions';
import { EngineNodesState } from '../engine-bridge/nodes/engine-nodes.state';
import { StoryChaptersStateDefaults } from '../story/chapters/story-chapters.model';
import * as StoryActions from '../story/load/story.actions';
import { LoadChunk, storyDefaults } from '../story/load/story.model';
import * as EngineProgressActions from '../story/progress/engine-progress.actions';
import { getChunkLoadProgress } from '../story/progress/engine-progress.selectors';
import { EngineProgressState } from '../story/progress/engine-progress.state';
import { EngineComponent } from './engine.component';
import { createHost } from './host-for-tests';

const chunk = (chapterId: string) => ({ chapterId }) as LoadChunk;

describe('the store hears of the engine', () => {
  let fixture: ComponentFixture<EngineComponent>;
  let actions: any[];

  beforeEach(() => {
    // Comes before the host is created, so that timers started by its listeners are fake too. The
    // spy on the renderer is also in place early and counts calls made during creation.
    vi.useFakeTimers();
    vi.spyOn(Orvex.renderer, 'enableRender');
    // A selected chapter is needed, since play states are ignored without one.
    fixture = createHost([EngineNodesState, EngineProgressState], {
      story: storyDefaults,
      storyChapters: { ...StoryChaptersStateDefaults, selectedChapter: 'first' },
    });
    actions = [];
    // An action passes through this stream again when it completes. Keeping the dispatched status
    // records it once.
    TestBed.inject(Actions)
      .pipe(filter(({ status }) => status === ActionStatus.Dispatched))
      .subscribe(({ action }) => actions.push(action));
  });

  const fire = (event: EngineEventName, payload: any) => Orvex.events.fire(event, payload);

  it('how far the story has loaded', async () => {
    const store = TestBed.inject(Store);
    // A reset replaces the state without dispatching, so it leaves no trace in the recorded
    // actions.
    const setStory = (loadChunksRemaining: LoadChunk[]) =>
      store.reset({
        ...store.snapshot(),
        story: { ...storyDefaults, loadChunks: [chunk('1'), chunk('2')], loadChunksRemaining },
      });
    const load = (receivedAssets: number, requestedAssets: number) =>
      fire('assets.load.progress', { receivedAssets, requestedAssets });
    // Progress reaches the element only after a short delay and a round of change detection, so
    // both are run before reading.
    const shown = async () => {
      vi.advanceTimersByTime(33);
      fixture.detectChanges();
      return fixture.nativeElement.querySelector('#container').dataset.progress;
    };
    expect(await shown()).toBe('0');

    setStory([chunk('2')]);
    load(1, 4);
    load(2, 4);
    load(0, 0);
    // One of two chunks is done, which makes 0.5, and 2 of 4 assets of the other add half of its
    // share, 0.25. The event with 0 of 0 does not disturb the result, and three events in quick
    // succession give a single action.
    expect(await shown()).toBe('0.75');
    expect(actions).toEqual([new EngineProgressActions.SetProgress(0.75, 0.5)]);
    load(4, 4);
    store.dispatch(new StoryActions.LoadStoryChunkSuccess(chunk('1')));
    expect(Orvex.renderer.enableRender).not.toHaveBeenCalled();
    // The finished chunk counts as one of two, and its asset progress starts again at 0. Had the 4
    // of 4 before it been kept, this would read 1.00.
    expect(await shown()).toBe('0.50');
    expect(store.selectSnapshot(getChunkLoadProgress)).toBe(0);

    setStory([]);
    store.dispatch(new StoryActions.LoadStoryChunkSuccess(chunk('2')));
    // Rendering is enabled when no chunk remains, and not after the first one, as checked above.
    expect(Orvex.renderer.enableRender).toHaveBeenCalledOnce();
    expect(await shown()).toBe('1.00');
  });

  it('what the timeline shows and hides, once for each chapter', () => {
    const update = () => fire('TweenVisibilityUpdate', { hand: false, arm: true, head: true });
    const expected = [
      new EngineNodesActions.UpdateNodesShown(true, ['arm', 'head'], undefined, false, true),
      new EngineNodesActions.UpdateNodesShown(false, ['hand'], undefined, false, true),
    ];
    update();
    // An identical update in the same chapter adds no actions.
    update();
    expect(actions).toEqual(expected);
    const change = new EngineNodesActions.SetActiveChapter('next');
    TestBed.inject(Store).dispatch(change);
    // The same update counts as new here because the active chapter has changed. The chapter
    // action itself is recorded between the two groups.
    update();
    expect(actions).toEqual([...expected, change, ...expected]);
  });

  it('that a jump to a moment has ended the play', () => {
    // No pause event is fired: the scrub alone must lead to the action, after the 50 ms of quiet.
    fire('timeline.scrubbed', { time: 1 });
    vi.advanceTimersByTime(50);
    expect(actions).toEqual([new EngineActions.SetAnimationPlaying(false)]);
  });

  it('which objects have arrived, once a second', () => {
    for (const objectId of ['hand', 'arm']) fire('scene.objectRenderable', { objectId });
    // Three windows of a second pass. Both objects fall into the first and share one action, and
    // the two empty windows add none.
    vi.advanceTimersByTime(3000);
    const renderable = { renderable: true };
    expect(actions).toEqual([
      new EngineActions.SynchronizeRenderableNodes({ hand: renderable, arm: renderable }),
    ]);
  });
});
