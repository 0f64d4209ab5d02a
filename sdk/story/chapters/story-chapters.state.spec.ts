/*
 * Runs the chapters' state in a test store, with the slices for the quiz and the pictures given as
 * plain data and the engine's calls stubbed where needed. `open` builds a story whose chapter ids
 * are single letters and starts to collect the foreign actions that the state sends out. The tests
 * then dispatch chapter actions and compare the stored chapters, the selection and that
 * collection. Since ids are letters, an order of chapters can be written as a word such as 'bca'.
 * `open` has to come first in each test, because it sets up the variables that the others use.
 */
import { TestBed } from '@angular/core/testing';
import { Actions, ActionStatus, Store } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { EngineService } from '../../engine-bridge/engine.service';
import { SetVisible } from '../../engine-bridge/engine/engine.actions';
import {
  UpdateNodesChecked,
  UpdateNodeSelected,
} from '../../engine-bridge/nodes/engine-nodes.actions';
import { DefaultBackground, GradientBackground } from '../../shell/colors/gradient-background';
import { provideTestStore } from '../../shell/testing/test-store';
import { SavePatches } from '../../shell/undo/undo.actions';
import { AnimationService } from '../animation/animation.service';
import { CopyLabels, RemoveAllChapterLabels } from '../labels/labels.actions';
import { RegisterThumbnails, TakePicture } from '../pictures/story-thumbnails.actions';
import { CopyQuestions, RemoveQuestions, ReorderQuestions } from '../quiz/quiz.actions';
import { ChapterService } from './chapter.service';
import { ContentBlockType } from './content-block';
import { StoryChapter } from './story-chapter';
import * as ChaptersActions from './story-chapters.actions';
import * as ChaptersSelectors from './story-chapters.selectors';
import { StoryChaptersState } from './story-chapters.state';

/**
 * The scene's box as the stubbed engine reports it. One test later reports a larger box.
 */
const boundary = { xmin: 0, ymin: 0, zmin: 0, xmax: 1, ymax: 1, zmax: 1 };
/**
 * One question each for a and b. Removing b must therefore name 'q2' and leave 'q1' alone.
 */
const questions = [
  { id: 'q1', chapterId: 'a' },
  { id: 'q2', chapterId: 'b' },
];

describe('StoryChaptersState', () => {
  let store: Store;
  let chapterService: ChapterService;
  /** What was dispatched, in the order in which it was handled. */
  let dispatched: object[];

  // Each letter of `ids` becomes a chapter: 'ab' gives a and b, and an empty string gives a story
  // without chapters.
  function open(ids: string, thumbnails = new Map()): void {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([StoryChaptersState], {
          quiz: { questions },
          storyThumbnails: { thumbnails },
        }),
      ],
    });
    store = TestBed.inject(Store);
    chapterService = TestBed.inject(ChapterService);
    vi.spyOn(TestBed.inject(EngineService), 'getSceneBoundary').mockReturnValue(boundary);
    // Keeps removals away from the engine and lets the tests check which chapter was to be
    // removed, or that none was.
    vi.spyOn(chapterService, 'removeChapterFromEngine').mockReturnValue();
    // Index 0 and position 0 are the starting point to which undoing the drag has to return.
    const visibilityLayers = { src: {}, current: { index: 0, position: 0 } };
    const chapters = [...ids].map((id) => new StoryChapter({ id, visibilityLayers }));
    store.dispatch(new ChaptersActions.SetChapters(chapters));
    // Starts the collection after the story has been opened, so that the tests see just what their
    // own actions cause.
    dispatched = [];
    // The chapters' own actions are left out of the collection. What remains is what the state
    // asks of others: the engine, the quiz, the labels, the pictures and undo.
    const ownTypes = Object.values(ChaptersActions).map(({ type }) => type as string);
    TestBed.inject(Actions).subscribe(({ action, status }) => {
      // The stream reports an action again when it has finished. Taking just the first report
      // keeps it from being counted twice.
      const isNew = status === ActionStatus.Dispatched;
      if (isNew && !ownTypes.includes(action.constructor.type)) dispatched.push(action);
    });
  }

  const state = () => store.snapshot().storyChapters;
  const get = (id: string) => store.selectSnapshot(ChaptersSelectors.getChapter(id))!;
  // Joins the ids to one word, so that a list can be compared with 'abc'.
  const getIds = () =>
    state()
      .chapters.map(({ id }: StoryChapter) => id)
      .join('');

  it('selects a chapter once the last one has been left', () => {
    open('ab');
    store.dispatch(new ChaptersActions.SelectChapter(get('b')));
    store.dispatch(new ChaptersActions.SelectChapter(get('a')));
    // The first selection accounts for these three. The later ones send them again, hence the
    // slice.
    expect(dispatched.slice(0, 3)).toEqual([
      new UpdateNodesChecked(false),
      new UpdateNodeSelected(),
      new SetVisible(true),
    ]);
    store.dispatch(new ChaptersActions.SelectChapter(get('b')));
    // Null leaves b selected. The viewed ids stay at b and a although b was selected twice, as a
    // repeated id keeps its first place.
    store.dispatch(new ChaptersActions.SelectChapter(null));
    expect(state()).toMatchObject({ selectedChapter: 'b', chaptersViewed: ['b', 'a'] });
  });

  it('shows a chapter by its id without counting it as viewed', () => {
    open('ab');
    const animated = get('b');
    // Just the stored object of b counts as animated, so the state has to look the chapter up by
    // its id and ask about that very object.
    vi.spyOn(TestBed.inject(AnimationService), 'isChapterAnimated').mockImplementation(
      (chapter) => chapter === animated,
    );
    const isAnimated = ['b', 'a'].map((id) => {
      store.dispatch(new ChaptersActions.SelectChapterById(id));
      return state().isChapterAnimated;
    });
    expect(isAnimated).toEqual([true, false]);
    expect(state()).toMatchObject({ selectedChapter: 'a', chaptersViewed: [] });
    // One `SetVisible` for each of the two selections and no action for the nodes: that is how the
    // selected objects stay.
    expect(dispatched).toEqual([new SetVisible(true), new SetVisible(true)]);
  });

  // The columns are the engine's chapter, then the one expected after going on, then after going
  // back. In the last row the engine's chapter isn't in the list, so its index is -1: going back
  // selects nothing, and going on gives 0, which is a.
  it.each([
    ['a', 'b', 'a'],
    ['b', 'c', 'a'],
    ['c', 'c', 'b'],
    ['gone', 'a', null],
  ])('goes on and back from %s, the chapter that the engine shows', (current, next, previous) => {
    open('abc');
    vi.spyOn(chapterService, 'getCurrentChapterId').mockReturnValue(current);
    // Going on starts again from the stubbed chapter and not from the one just selected. From b,
    // back gives a, and on then gives c rather than b.
    store.dispatch(new ChaptersActions.PreviousChapter());
    expect(state().selectedChapter).toBe(previous);
    store.dispatch(new ChaptersActions.NextChapter());
    expect(state().selectedChapter).toBe(next);
  });

  // The columns are the removed chapter, the selected one and the one selected afterwards. Without
  // c, index 2 becomes 1, which is b. Without b, index 1 now holds c. If another chapter is
  // removed, a stays selected.
  it.each([
    ['c', 'c', 'b'],
    ['b', 'b', 'c'],
    ['b', 'a', 'a'],
  ])('removes %s while %s shows', (removed, selected, expected) => {
    open('abc');
    store.dispatch(new ChaptersActions.SelectChapterById(selected));
    store.dispatch(new ChaptersActions.RemoveChapter(get(removed)));
    expect(getIds()).not.toContain(removed);
    expect(state().selectedChapter).toBe(expected);
  });

  it('removes what belongs to a chapter with it, but never the last chapter', () => {
    open('ab');
    const [a, b] = state().chapters;
    store.dispatch(new ChaptersActions.RemoveChapter(b));
    expect(chapterService.removeChapterFromEngine).toHaveBeenCalledWith(b);
    // There is no selecting action among these because no chapter was selected.
    expect(dispatched).toEqual([new RemoveQuestions(['q2']), new RemoveAllChapterLabels(b)]);
    // Now a is the last chapter, so the request has no effect and raises no error.
    store.dispatch(new ChaptersActions.RemoveChapter(a));
    expect(getIds()).toBe('a');
  });

  // The target counts after the chapter has been taken out: a from 0 to 2 leaves 'bc' and is put
  // behind it. Index 9 is clamped to 2, which gives 'acb'. In the last row nothing moves, so the
  // questions aren't told either.
  it.each([
    [0, 2, 'bca'],
    [2, 0, 'cab'],
    [1, 9, 'acb'],
    [1, 1, 'abc'],
  ])('moves chapter %i to %i, and its questions', (from, to, expected) => {
    open('abc');
    store.dispatch(new ChaptersActions.ReorderChapters(from, to));
    expect(getIds()).toBe(expected);
    // Spreading the word gives the ids in their new order, which is what the quiz expects.
    expect(dispatched).toEqual(from === to ? [] : [new ReorderQuestions([...expected])]);
  });

  // With a picture the copy shares the source's; without one, a new picture has to be taken.
  it.each([[true], [false]])('copies a chapter (with a picture: %s)', (hasPicture) => {
    const urls = { small: 'small.jpg', large: 'large.jpg' };
    const picture = { urls };
    open('ab', new Map(hasPicture ? [['a', picture]] : []));
    const source = new StoryChapter({ ...get('a'), ...(hasPicture && { thumbnails: urls }) });
    // What the engine would return for the copy. The id of `leafTimeline` has to turn up as the
    // `timeline` in the stored map's data.
    const maps = { 7: { id: '7', leafTimeline: { id: 'beat' } } };
    const add = vi
      .spyOn(chapterService, 'addChapterToEngine')
      .mockReturnValue({ maps } as unknown as ReturnType<ChapterService['addChapterToEngine']>);
    store.dispatch(new ChaptersActions.DuplicateChapter(source, 'c'));
    expect(getIds()).toBe('abc');
    // 2 is the number of chapters before the copy was added, and so the copy's own index.
    expect(add).toHaveBeenCalledWith(expect.objectContaining({ id: 'c' }), 2);
    expect(get('c').timelineMap).toMatchObject([{ id: '7', data: { timeline: 'beat' } }]);
    // The picture comes before the questions and the labels.
    const [pictures, ...others] = dispatched;
    expect(pictures).toBeInstanceOf(hasPicture ? RegisterThumbnails : TakePicture);
    // The same object as the source's, not an equal one.
    if (hasPicture)
      expect(new Map((pictures as RegisterThumbnails).thumbnails).get('c')).toBe(picture);
    expect(others).toEqual([new CopyQuestions('a', 'c'), new CopyLabels(source, get('c'))]);
  });

  // Covers the whole way of a drag: steps are gathered, one undo step is sent, and it is replayed
  // after the list has changed.
  it('makes one undo step of a drag, which finds its chapter wherever it is by then', () => {
    open('ab');
    const drag = (index: number, position: number, record: boolean) =>
      store.dispatch(new ChaptersActions.SetVisibilityLayersPosition('b', index, position, record));
    // Nine moves that aren't recorded, with the index going to and fro between 1 and 0. The
    // patches pile up in the state, and nothing may be sent yet.
    for (let step = 1; step < 10; step++) drag(step % 2, step / 10, false);
    expect(dispatched).toEqual([]);
    // The tenth move is recorded and takes the nine before it along, so exactly one action is
    // sent.
    drag(1, 1, true);
    expect(dispatched).toHaveLength(1);
    const [{ forward, inverse, patchAction }] = (dispatched[0] as SavePatches).patches;
    // Sends the patches as a plain object, with the type that the undo step itself names.
    const replay = (patches: object[]) => store.dispatch({ type: patchAction, patches });

    // Moves b from index 1 to 0. Patches that went by index would now change a instead.
    store.dispatch(new ChaptersActions.ReorderChapters(1, 0));
    replay(inverse);
    // Back to where the drag began and not just to the step before its end, which shows that the
    // inverse patches run from the last to the first.
    expect(get('b').visibilityLayers.current).toEqual({ index: 0, position: 0 });
    replay(forward);
    expect(get('b').visibilityLayers.current).toEqual({ index: 1, position: 1 });
    expect(get('a').visibilityLayers.current).toEqual({ index: 0, position: 0 });
    // With b gone its patches find no chapter. They must neither fail nor bring it back.
    store.dispatch(new ChaptersActions.RemoveChapter(get('b')));
    replay(inverse);
    expect(getIds()).toBe('a');
  });

  it('cuts across the box that the scene had at the first cut', () => {
    open('a');
    const clips = { left: { clipId: 0, progress: 0.5 } };
    store.dispatch(new ChaptersActions.SetClippingPlanes('a', clips, true, true));
    // The scene grows after the first cut. The second cut switches the planes off but has to keep
    // the box whose `xmax` is 1.
    vi.spyOn(TestBed.inject(EngineService), 'getSceneBoundary').mockReturnValue({
      ...boundary,
      xmax: 2,
    });
    store.dispatch(new ChaptersActions.SetClippingPlanes('a', clips, false, true));
    expect(get('a').clippingPlanes).toEqual({ clips, enabled: false, boundary });
  });

  it('changes members of a chapter and leaves the others as they are', () => {
    open('ab');
    const untouched = get('b');
    const data = { timeline: 'beat', start: 0, end: 1 };
    const map = { id: '1', name: 'Beat', start: 0, end: 1, data };
    const { Markdown, Images, Ticker } = ContentBlockType;
    // Tickers stand second and fourth here. They have to come first, with Markdown still before
    // Images.
    const blocks = [Markdown, Ticker, Images, Ticker].map((type) => ({ type }) as any);
    // One batch, handled in order: the maps '1' and '2' are added, '1' is updated and '2' removed.
    // The id 'x' belongs to no map and must do no harm in the update or the removal.
    store.dispatch([
      new ChaptersActions.SetReadyState('a', { model: true }),
      new ChaptersActions.SetContentBlocks('a', blocks),
      new ChaptersActions.SetTransition('a', { duration: 1, onNext: true }, 'post'),
      new ChaptersActions.SetPostProcessing('a', ['blur'], { fog: 1 }),
      new ChaptersActions.AddTimelineMaps('a', [map, { ...map, id: '2' }]),
      new ChaptersActions.UpdateTimelineMaps('a', [
        { id: '1', end: 4, data: { end: 3 } },
        { id: 'x', end: 9 },
      ]),
      new ChaptersActions.RemoveTimelineMaps('a', ['2', 'x']),
    ]);
    // The map's own end becomes 4 and the end in its data 3, while the timeline and the start in
    // the data stay as they were.
    expect(get('a')).toMatchObject({
      readyState: { model: true, animation: false },
      contentBlocks: [Ticker, Ticker, Markdown, Images].map((type) => ({ type })),
      transitions: { post: { duration: 1, onNext: true } },
      customData: { postprocess: ['blur'] },
      properties: { fog: 1 },
      timelineMap: [{ ...map, end: 4, data: { ...data, end: 3 } }],
    });
    // Compares identity: an unchanged chapter has to stay the same object, or whoever watches it
    // would be told of a change.
    expect(get('b')).toBe(untouched);
  });

  it('refuses a change of a chapter that is not there, and makes none', async () => {
    open('ab');
    const before = state();
    const setLights = vi.spyOn(TestBed.inject(EngineService), 'setBranchLights');
    const background = new GradientBackground([], 'radial', []);
    // The second action names a, which exists, together with x, which doesn't. Neither may change,
    // so a must not receive the fog.
    for (const action of [
      new ChaptersActions.SetChapterBackground('x', background),
      new ChaptersActions.SetChapterProperties(['a', 'x'], { fog: 1 }),
      new ChaptersActions.SetLights('x', 'studio'),
      new ChaptersActions.SetClippingPlanes('x', {}, true, true),
      new ChaptersActions.RemoveChapter(new StoryChapter({ id: 'x' })),
    ]) {
      // An error thrown in a handler comes out of the observable that `dispatch` returns, so it is
      // awaited there.
      await expect(firstValueFrom(store.dispatch(action))).rejects.toThrow('no chapter x');
    }
    // The exception among these actions: an unknown chapter is passed over without an error.
    store.dispatch(new ChaptersActions.SetReadyState('x', { model: true }));
    // The state has to be the same object as before, not just an equal one.
    expect(state()).toBe(before);
    // The engine must not be told about lights or a removal that the state has refused.
    expect(setLights).not.toHaveBeenCalled();
    expect(chapterService.removeChapterFromEngine).not.toHaveBeenCalled();
  });

  it('tells what there is while nothing is selected, and when all is loaded', () => {
    open('');
    const select = store.selectSnapshot.bind(store);
    expect(select(ChaptersSelectors.getAllChaptersModelsReady)).toBe(false);
    expect(select(ChaptersSelectors.getSelectedChapterBackground)).toBe(DefaultBackground);
    expect(select(ChaptersSelectors.getSelectedChapterIndex)).toBe(-1);

    const chapters = ['a', 'b'].map((id) => new StoryChapter({ id }));
    store.dispatch(new ChaptersActions.SetChapters(chapters));
    // Nothing is selected, so the index is -1 and the next chapter is the first.
    expect(select(ChaptersSelectors.getNextChapter)).toBe(get('a'));
    store.dispatch(new ChaptersActions.SetReadyState('a', { model: true }));
    expect(select(ChaptersSelectors.getAllChaptersModelsReady)).toBe(false);
    // With b all models are ready, but a still lacks its animation: two chapters count for models
    // and one for animations.
    store.dispatch(new ChaptersActions.SetReadyState('b', { model: true, animation: true }));
    expect(select(ChaptersSelectors.getAllChaptersModelsReady)).toBe(true);
    expect(select(ChaptersSelectors.getChaptersLoaded)).toEqual({
      count: 2,
      modelChapters: 2,
      animationChapters: 1,
    });
  });
});
