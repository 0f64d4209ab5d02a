/*
 * Drives the label placer with engine events and store actions, and reads the outcome back from
 * real chapter and label states. `setUp` stubs what the engine picks, culls, compiles and emits,
 * so a test decides what one sees by changing what `pick` returns and then emitting on one of the
 * returned subjects; `settle` lets fake time pass and then sends a frame. World x from -1 to 1
 * spans the 1000 columns of the canvas and y from 1 to -1 its 400 rows, so the origin lies at
 * column 500, row 200. `Orvex` is global and outlives a test, so the model and any markers written
 * by hand are deleted again.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { mat4 } from 'gl-matrix';
import { EMPTY, Subject } from 'rxjs';
import { CameraService } from '../../engine-bridge/camera/camera.service';
import { EngineEvent } from '../../engine-bridge/engine-event';
import { SceneLeaf } from '../../engine-bridge/engine-types';
import { EngineService } from '../../engine-bridge/engine.service';
import { RestoreNodes } from '../../engine-bridge/nodes/engine-nodes.actions';
import { provideTestStore } from '../../shell/testing/test-store';
import { StoryChapter } from '../../story/chapters/story-chapter';
import * as ChapterActions from '../../story/chapters/story-chapters.actions';
import { getSelectedChapterModelReady } from '../../story/chapters/story-chapters.selectors';
import { StoryChaptersState } from '../../story/chapters/story-chapters.state';
import { AddLabel, SetLabelOffset, SetLabels } from '../../story/labels/labels.actions';
import { getChapterLabels, getLabels } from '../../story/labels/labels.selectors';
import { LabelsState } from '../../story/labels/labels.state';
import { StoryLabel } from '../../story/labels/story-label';
import { ImageType } from '../../story/pictures/snapshot-options';
import { TakePicture } from '../../story/pictures/story-thumbnails.actions';
import { PIN_RADIUS } from '../../view/labels/label-geometry';
import { layOutForPictures } from '../../view/labels/picture-labels';
import { TagBox, TagPlaces } from '../../view/labels/tag-places';
import { readCapture } from '../procedures/read-capture';
import { MODEL, showWorldFlat } from './canvas-for-tests';
import { createLabelPlacer } from './label-placer';

const TEXT = 'It carries blood from the body.';
/** The lines of a story's own labels, along both sides of the model: they run through whatever text is beside it. */
const LINES = [-1, 1].map((way) =>
  makeLabel(`story ${way}`, { pos: [way / 4, 0.9, 0], offset: [way * 5, 330] }),
);

/**
 * `fields` is spread last, so a test can override every default, the id included. The chapter has
 * to be the one that `setUp` selects, as labels are read back through `getChapterLabels`.
 */
function makeLabel(id: string, fields: Partial<StoryLabel> = {}): StoryLabel {
  return Object.assign(new StoryLabel('Name'), { id, chapterId: 'c1', offset: [32, 0], ...fields });
}

/** What else there is to a kept view. */
const VIEW = {
  ...{ storyId: 'heart', objects: [], background: [] },
  camera: { lookAt: { eye: [0, 0, 1], look: [0, 0, 0] } },
};

// `settle` advances fake time, so the timers have to be faked before a test calls `setUp`.
beforeEach(() => {
  showWorldFlat();
  vi.useFakeTimers();
});
afterEach(() => delete Orvex.scene.objects['model']);

/**
 * Story labels go straight into the store, before there is a placer. It therefore has no placement
 * for them and never moves them: they are only obstacles to the labels that a test adds through
 * `placer`. With `isReady` false the chapter's model counts as not loaded until the test calls
 * `setReady(true)`.
 */
function setUp(storyLabels: StoryLabel[] = [], isReady = true) {
  const { renderer, scene } = Orvex;
  document.body.innerHTML = `<div><canvas id="${Orvex.canvasId}"></canvas></div>`;
  Object.assign(renderer.canvas, { width: 1000, height: 400 });
  renderer.camera.rested = true;
  const model = {
    ...{ objectId: 'model', shown: true, center: [0, 0, 0], boundary: MODEL, renderables: [] },
    ...{ isSeen: () => true, isClippable: () => true },
    ...{ getBoundary: () => MODEL, getLeafObjects: () => [model] },
  };
  scene.objects['model'] = model as any;
  vi.spyOn(scene, 'getEnabledLeaves').mockReturnValue(['model']);
  vi.spyOn(scene, 'getLeaves').mockReturnValue(['model']);
  vi.spyOn(scene, 'cull').mockReturnValue();
  const { markers } = scene;
  vi.spyOn(markers, 'create').mockImplementation(
    ({ id }) => (markers.markers[id!] = { occluded: false } as never),
  );
  vi.spyOn(renderer, 'prepareFrame').mockReturnValue();
  const compile = vi.spyOn(renderer, 'compile').mockReturnValue();
  vi.spyOn(renderer.camera, 'onFrame').mockReturnValue();
  // Unless a test changes it, every pick meets the model at the origin, so a label with an
  // `objectId` and no wished position starts at [0, 0, 0].
  const hit = { objectId: 'model', worldPos: new Float32Array(3) };
  const pick = vi.spyOn(renderer.pick, 'corePick').mockReturnValue(hit);
  vi.spyOn(Orvex.math.intersections, 'rayObject').mockReturnValue(null);
  // The order of the five names matters only here; the map below ties each subject to its event.
  // Any other event gets `EMPTY`, which completes without a value.
  const [frames, switches, cuts, rests, xrayEnds] = Array.from({ length: 5 }, () => new Subject());
  const events = new Map([
    [EngineEvent.Tick as string, frames],
    [EngineEvent.SceneObjectsShown, switches],
    [EngineEvent.ClipUpdated, cuts],
    [EngineEvent.CameraRested, rests],
    [EngineEvent.SceneXrayDisabled, xrayEnds],
  ]);
  const getDirection = vi.fn(() => [0, 0, 1]);
  /** Asked whenever texts are placed. */
  const measureModel = vi.fn(() => MODEL);
  const engine = {
    getEvent: (name: string) => events.get(name) ?? EMPTY,
    ...{ getVisibleLeaves: () => ['model'], getBoundaryFromObjects: measureModel },
    // `store` is declared further down. That works because it is read when the function is called,
    // not when the object is built; a call before that declaration has run would throw.
    getObjectLoaded: () => store.selectSnapshot(getSelectedChapterModelReady),
  };
  TestBed.configureTestingModule({
    providers: [
      provideTestStore([StoryChaptersState, LabelsState]),
      { provide: EngineService, useValue: engine },
      { provide: CameraService, useValue: { getDirection } },
    ],
  });
  const store = TestBed.inject(Store);
  const setReady = (model: boolean) =>
    store.dispatch(new ChapterActions.SetReadyState('c1', { model }));
  // The chapter has to exist before it can be selected, and both come before the labels, which
  // belong to it by `chapterId`.
  store.dispatch(new ChapterActions.SetChapters([new StoryChapter({ id: 'c1' })]));
  store.dispatch(new ChapterActions.SelectChapterById('c1'));
  setReady(isReady);
  for (const label of storyLabels) store.dispatch(new AddLabel(label, false));
  // `createLabelPlacer` calls `inject` and `effect`, which need an injection context. Calling it
  // directly, not through `LABEL_PLACER`, gives each `setUp` a placer whose maps are empty.
  const placer = TestBed.runInInjectionContext(createLabelPlacer);
  // Time passes first and the frame comes second, so that work which waits for a delay and then
  // for a frame is done in one call. Tests that care about the delay itself use
  // `vi.advanceTimersByTime` and `frames` on their own.
  const settle = () => {
    vi.advanceTimersByTime(1000);
    frames.next({});
  };
  settle();
  const isFolded = (id: string) =>
    store.selectSnapshot(getChapterLabels).find((label) => label.id === id)!.collapseDescription;
  return {
    ...{ compile, cuts, frames, getDirection, isFolded, measureModel },
    ...{ pick, placer, rests, setReady, settle, switches, xrayEnds },
  };
}

it('places labels again once a page has taken some away, and not after each of them', () => {
  const { measureModel, placer, settle } = setUp();
  const labels = ['a', 'b', 'c', 'd'].map((id) =>
    placer.add(makeLabel(id), { position: [0, 0, 0] }),
  );
  settle();
  // `add` looks at the model too, so its calls have to be forgotten before those after the
  // removals are counted.
  measureModel.mockClear();
  // `remove` only drops the label from the placer's maps and from the store. The new placing comes
  // with the frame in `settle`, so two removals lead to one measurement.
  for (const label of labels.slice(2)) placer.remove(label);
  settle();
  expect(measureModel).toHaveBeenCalledOnce();
});

it('makes room for structures that appear while a page goes on adding and removing labels', () => {
  const { frames, measureModel, placer, settle, switches } = setUp();
  placer.add(makeLabel('a'), { position: [0, 0, 0] });
  settle();
  switches.next({});
  // Five rounds of 50 ms make 250 ms, and no `settle` follows. If each change started the wait
  // anew, a wait longer than 50 ms could not run out within this loop, and the single frame below
  // would find nothing to do.
  for (let count = 0; count < 5; count++) {
    placer.remove(placer.add(makeLabel('b'), { position: [0, 0, 0] }));
    vi.advanceTimersByTime(50);
  }
  measureModel.mockClear();
  frames.next({});
  expect(measureModel).toHaveBeenCalledTimes(1);
});

it('places labels for a picture that is taken before the view has come to rest', () => {
  const { measureModel, placer, settle } = setUp();
  placer.add(makeLabel('a'), { position: [0, 0, 0] });
  settle();
  measureModel.mockClear();
  const size = { width: 90, height: 60 };
  const request = new TakePicture('', null, ImageType.JPEG, 1, size, 'original', true, true);
  // Neither time nor a frame follows, so the dispatch itself has to lead to the placing.
  TestBed.inject(Store).dispatch(request);
  expect(measureModel).toHaveBeenCalledOnce();
});

it('has labels in a picture where they have just been placed for it', async () => {
  const { placer, settle } = setUp();
  const store = TestBed.inject(Store);
  const readOffset = () => store.selectSnapshot(getChapterLabels)[0].offset;
  const layer = document.createElement('div');
  // Resolves with the offset that the store holds at the very moment when the layer is copied.
  // Comparing it with the final offset shows that the label had moved before the copy was made and
  // not after it.
  const copied = new Promise((resolve) => {
    vi.spyOn(layer, 'cloneNode').mockImplementation(() => {
      resolve(readOffset());
      return document.createElement('div');
    });
  });
  TestBed.runInInjectionContext(() => layOutForPictures(layer));
  const label = placer.add(makeLabel('a'), { position: [0, 0, 0] });
  settle();
  // The copy goes into the store and not through `placer.add`, so the placer can't move it. It
  // lies exactly on the first label, which is the one that has to give way.
  store.dispatch(new AddLabel({ ...label, id: 'b' }, false));
  const size = { width: 90, height: 60 };
  store.dispatch(new TakePicture('', null, ImageType.JPEG, 1, size, 'original', true, true));
  expect(readOffset()).not.toEqual(label.offset);
  expect(await copied).toEqual(readOffset());
});

it('sets texts beside a model that has only just loaded', () => {
  const { compile, placer } = setUp();
  const model = Orvex.scene.objects['model'] as SceneLeaf;
  const mesh = { getIndices: () => [0, 1, 2, 3, 4, 5] };
  // The mesh exists only once `compile` has been called, as with a model that has just arrived.
  // Its corners lie at x = -0.1 and 0.1, that is 0.1 · 500 = 50 pixels to either side of the pin,
  // so an offset above 50 proves that the outline was read after compiling.
  compile.mockImplementation(() => {
    model.renderables = [{ getRenderObject: () => mesh }] as any;
    model.barycentricToWorldSpace = (_, corner) => new Float32Array([corner ? 0.1 : -0.1, 0, 0]);
  });
  const { offset } = placer.add(makeLabel('a'), { position: [0, 0, 0] });
  expect(Math.abs(offset![0])).toBeGreaterThan(50);
});

it('keeps the line to the first name off the pin of a label that is placed after it', () => {
  const { compile, measureModel, placer, settle } = setUp();
  measureModel.mockReturnValue({ ...MODEL, xmax: 1, ymin: -1, ymax: 1 });
  const model = Orvex.scene.objects['model'] as SceneLeaf;
  compile.mockImplementation(() => {
    // Gives 21 rows from y = 1 down to -1 in steps of 0.1, each with a corner at x = 0.2 and one
    // at 0.99. The outline so runs from column 600 to column 995, and the pin of `b`, at column
    // 675, lies within it beside that of `a` at column 800.
    const places = Array.from({ length: 21 }, (_, index) => [[0.2, 0.99], 1 - index / 10] as const);
    const corners = places.flatMap(([across, y]) => across.map((x) => new Float32Array([x, y, 0])));
    const mesh = { getIndices: () => corners.map((_, index) => index) };
    model.renderables = [{ getRenderObject: () => mesh }] as any;
    model.barycentricToWorldSpace = (_, corner) => corners[corner];
  });
  placer.add(makeLabel('a', { description: TEXT }), { position: [0.6, 0, 0] });
  placer.add(makeLabel('b'), { position: [0.35, 0, 0] });
  settle();
  const [a, b] = TestBed.inject(Store).selectSnapshot(getChapterLabels);
  const [x, y] = a.offset!;
  // Height of the first label's line where it passes the second pin; both pins are at y = 0. The
  // pins are 500 · (0.35 - 0.6) = -125 pixels apart, so an offset of [-250, 20] would give -125 ·
  // 20 / -250 = 10.
  const heightAtPin = (500 * (b.pos![0] - a.pos![0]) * y) / x;
  expect(Math.abs(heightAtPin)).toBeGreaterThan(PIN_RADIUS);
});

it('keeps texts folded that have no room when another label comes', () => {
  const { isFolded, placer, settle } = setUp(LINES);
  placer.add(makeLabel('a', { description: TEXT }), { position: [0, 0, 0] });
  settle();
  expect(isFolded('a')).toBe(true);
  // No `settle` follows: `add` writes only the new label to the store, so the text that was folded
  // before has to be so still at this point.
  placer.add(makeLabel('b'), { position: [0.9, 0, 0] });
  expect(isFolded('a')).toBe(true);
});

it('leaves no text in the order that it had from another side once the camera rests', () => {
  const { placer, rests, settle } = setUp();
  // Without a label of its own the placer returns before it calls `orderAnew`, and the order of
  // the boxes would never be renewed.
  placer.add(makeLabel('a'), { position: [0, 0, 0] });
  settle();
  const places = TestBed.inject(TagPlaces);
  const boxes = [new TagBox(), new TagBox()];
  // Puts both boxes at the given tops and compares where they end up, which is their top plus the
  // drop that `TagPlaces` finds for them.
  const isFirstAbove = (...tops: number[]) => {
    boxes.forEach((box, index) => {
      const top = tops[index];
      places.put(Object.assign(box, { top, calmTop: top, width: 100, height: 20, lowest: 400 }));
    });
    const [first, second] = boxes.map((box) => box.top + places.findDrop(box));
    return first < second;
  };
  // At 90 and 110 the first box is above. At 102 and 100 it would be below by its top alone, yet
  // it keeps its rank, as the boxes remember their order. After the camera has rested, the same
  // tops have to give the opposite answer.
  expect([isFirstAbove(90, 110), isFirstAbove(102, 100)]).toEqual([true, true]);
  rests.next({});
  settle();
  expect(isFirstAbove(102, 100)).toBe(false);
});

it('puts a label on its structure once that appears', () => {
  const { pick, placer, settle, switches } = setUp();
  const model = Orvex.scene.objects['model'] as SceneLeaf;
  // The three have to change together: whether the model is shown, what a pick meets, and the
  // event that tells of it. The result is undefined as long as there is no label, as in the first
  // call.
  const setSeen = (isSeen: boolean) => {
    model.isSeen = () => isSeen;
    const worldPos = new Float32Array([0.5, 0, 0]);
    pick.mockReturnValue(isSeen ? { objectId: 'model', worldPos } : null);
    switches.next({});
    settle();
    return TestBed.inject(Store).selectSnapshot(getChapterLabels)[0]?.pos;
  };
  setSeen(false);
  // With nothing to pick the label waits at [0, 0, 0], which is also the `center` of the model.
  // The later hit is at x = 0.5, so that value can only come from a new pick.
  const { occludable, pos } = placer.add(makeLabel('a', { objectId: 'model' }), {});
  expect({ occludable, pos }).toEqual({ occludable: true, pos: [0, 0, 0] });
  expect(setSeen(true)).toEqual([0.5, 0, 0]);
});

it('keeps labels on the same structure apart, and clear of those of the story', () => {
  const { pick, placer } = setUp([makeLabel('story', { objectId: 'model', pos: [0, 0, 0] })]);
  // Turns a canvas position back into a world position: (500, 200) gives [0, 0, 0] and (550, 200)
  // gives [0.1, 0, 0]. Each label thus lands where the placer has looked, and the distances below
  // are its own choice.
  pick.mockImplementation((x, y) => ({
    objectId: 'model',
    worldPos: new Float32Array([x / 500 - 1, 1 - y / 200, 0]),
  }));
  for (const id of ['a', 'b']) placer.add(makeLabel(id, { objectId: 'model' }), {});
  const labels = TestBed.inject(Store).selectSnapshot(getChapterLabels);
  const [story, a, b] = labels.map(({ pos }) => [500 * pos![0], 200 * pos![1]]);
  for (const [one, other] of [
    [story, a],
    [story, b],
    [a, b],
  ]) {
    expect(Math.hypot(one[0] - other[0], one[1] - other[1])).toBeGreaterThan(25);
  }
});

it.each([
  ['gives way to others again', false],
  ['stays where somebody had dragged it', true],
])('once a kept view is back, a text %s', (_, isDragged) => {
  const { placer, settle } = setUp();
  const store = TestBed.inject(Store);
  placer.add(makeLabel('a'), { position: [0, 0, 0] });
  // The drag goes to the store alone. `keepOffset` is not called, so for the placer this offset
  // comes from the viewer and not from the page.
  if (isDragged) store.dispatch(new SetLabelOffset('a', [50, 0]));
  const view = { labels: store.selectSnapshot(getLabels), placements: placer.capture() };
  // A kept view is stored as text, so the round trip makes sure that nothing in it depends on
  // class instances or shared references.
  const { labels, placements }: typeof view = JSON.parse(JSON.stringify(view));
  // The labels have to be back first: `restore` goes through those in the store and skips
  // placements whose label it doesn't find there.
  store.dispatch(new SetLabels(labels));
  placer.restore(placements);
  settle();
  const readOffset = () => store.selectSnapshot(getChapterLabels)[0].offset;
  expect(readOffset()).toEqual(labels[0].offset);
  // A copy on the very same place forces a decision. A text that is free to move leaves it, while
  // a dragged one keeps its offset, compared here as strings such as "50,0".
  store.dispatch(new AddLabel({ ...labels[0], id: 'b' }, false));
  settle();
  expect(`${readOffset()}` === `${labels[0].offset}`).toBe(isDragged);
});

it('puts labels of a view that was kept with a cut back on the whole model', () => {
  const { cuts, pick, placer, settle } = setUp();
  const store = TestBed.inject(Store);
  const { markers } = Orvex.scene.markers;
  // Only sets what will be seen; the caller emits the event. For the plane used below, x + 0.5 is
  // 0.5 at the old spot and -0.25 at the hit at x = -0.75, so the two lie on different sides of
  // it.
  const cut = (planes: object[], seen: number) => {
    vi.spyOn(Orvex.renderer.clip, 'getActiveClips').mockReturnValue(planes as any);
    pick.mockReturnValue({ objectId: 'model', worldPos: new Float32Array([seen, 0, 0]) });
  };
  // The marker has to say that it isn't occluded. Otherwise the placer takes the label for one
  // that nobody sees, and `capture` wouldn't mark its spot for an immediate check.
  const add = (id: string) => {
    placer.add(makeLabel(id, { objectId: 'model' }), {});
    markers[id] = { occluded: false } as (typeof markers)[string];
  };
  const readPlaces = () => store.selectSnapshot(getChapterLabels).map(({ pos }) => pos![0]);
  add('before');
  placer.add(makeLabel('fixed', { objectId: 'model' }), { position: [0.1, 0.3, 0] });
  cut([{ n: [1, 0, 0], d: 0.5 }], -0.75);
  cuts.next({});
  settle();
  add('since');
  expect(readPlaces()).toEqual([-0.75, 0.1, -0.75]);
  const view = { ...VIEW, labels: store.selectSnapshot(getLabels), placements: placer.capture() };
  const { labels, placements } = readCapture(JSON.parse(JSON.stringify(view)));
  cut([], 0.5);
  store.dispatch(new SetLabels(labels));
  placer.restore(placements!);
  settle();
  // The first label returns to the 0 it had before the cut, though picks now give 0.5. The second
  // has a position that the page has wished and never left it. The third was added during the cut,
  // has no earlier place to return to, and takes the new hit.
  expect(readPlaces()).toEqual([0, 0.1, 0.5]);
  for (const id of ['before', 'since']) delete markers[id];
});

describe('when its spot is covered or cut away, a label', () => {
  const readLabel = () => TestBed.inject(Store).selectSnapshot(getChapterLabels)[0];
  const drag = () => TestBed.inject(Store).dispatch(new SetLabelOffset('a', [200, 0]));
  // Makes the same offset a wish of the page: `keepOffset` records it in the placement, and that
  // is all that sets this case apart from a drag.
  const wish = ({ keepOffset }: ReturnType<typeof createLabelPlacer>) => {
    drag();
    keepOffset(readLabel(), readLabel().offset);
  };
  it.each([
    ['leaves its text where somebody has dragged that', drag, true, 0],
    ['takes along a text that the page has put beside it', wish, true, 1],
    ['takes its text along while the camera flies', drag, false, 1],
  ])('goes to what one still sees, and %s', (_, putText, isRested, share) => {
    const { cuts, pick, placer, settle, switches } = setUp();
    let covered = Infinity;
    // All columns to the right of `covered` show another structure. `Infinity` covers none and
    // `-Infinity` covers all. Rounding down makes hits fall on whole columns: 479.6 gives 479 /
    // 500 - 1 = -0.042, so a pin 21 pixels left of the centre.
    pick.mockImplementation((x, y) =>
      x > covered
        ? { objectId: 'other', worldPos: new Float32Array([0, 0, 5]) }
        : {
            objectId: 'model',
            worldPos: new Float32Array([Math.floor(x) / 500 - 1, 1 - y / 200, 0]),
          },
    );
    const readPlace = () => {
      const { offset, pos } = readLabel();
      return { pin: 500 * pos![0], text: 500 * pos![0] + offset![0] };
    };
    const { markers } = Orvex.scene.markers;
    placer.add(makeLabel('a', { objectId: 'model' }), {});
    markers['a'] = { occluded: false } as (typeof markers)[string];
    expect(readPlace().pin).toBeCloseTo(0);
    putText(placer);
    Orvex.renderer.camera.rested = isRested;
    const change = (changes: Subject<unknown>, end: number) => {
      covered = end;
      changes.next({});
      settle();
    };
    for (const end of [480, 460]) {
      change(cuts, end);
      const { pin, text } = readPlace();
      expect(pin).toBeLessThan(end - 500);
      // `share` says how much of the pin's way the text goes along. For a pin at -40, a text that
      // stays is still at 200, with its offset grown to 240, while one that is taken along is at
      // 160 and keeps its offset of 200.
      expect(text).toBeCloseTo(200 + share * pin);
    }
    // First nothing of the structure is left to see, then its part up to column 440 comes back
    // while the marker is still occluded. The pin has to end left of 440 - 500 = -60 all the same.
    change(switches, -Infinity);
    markers['a'].occluded = true;
    change(switches, 440);
    expect(readPlace().pin).toBeLessThan(-60);
    delete markers['a'];
  });
});

it.each([
  ['behind one’s back', true],
  ['while the page turns it', false],
])('puts a label back once the model is whole again, also %s', (_, occluded) => {
  const { cuts, getDirection, pick, placer, rests, settle } = setUp();
  const cut = (planes: object[], seen: number) => {
    vi.spyOn(Orvex.renderer.clip, 'getActiveClips').mockReturnValue(planes as any);
    pick.mockReturnValue({ objectId: 'model', worldPos: new Float32Array([seen, 0, 0]) });
    cuts.next({});
  };
  const readPlace = () => {
    settle();
    return TestBed.inject(Store).selectSnapshot(getChapterLabels)[0].pos![0];
  };
  placer.add(makeLabel('a', { objectId: 'model' }), {});
  const { markers } = Orvex.scene.markers;
  markers['a'] = { occluded: false } as (typeof markers)[string];
  cut([{ n: [1, 0, 0], d: 0.5 }], -0.75);
  expect(readPlace()).toBe(-0.75);
  markers['a'].occluded = occluded;
  cut([], 0.5);
  // The view turns after the event of the cut but before `settle`, so the label is placed while
  // one looks from behind. Picks give 0.5 all the time, hence a 0 can only be the place that was
  // remembered from before the cut.
  getDirection.mockReturnValue([0, 0, -1]);
  const fromBehind = mat4.fromYRotation(mat4.create(), Math.PI);
  vi.spyOn(Orvex.renderer, 'getViewMat').mockReturnValue(fromBehind);
  expect(readPlace()).toBe(0);
  rests.next({});
  expect(readPlace()).toBe(0);
  delete markers['a'];
});

it('leaves a label where one sees it while another structure lies over its old place', () => {
  const { cuts, pick, placer, settle, switches } = setUp();
  const readPlace = (changes: Subject<unknown>, isCovered: boolean) => {
    // Tells the old place by its exact column, 500. While it is covered, a pick there meets
    // another structure nearer to the viewer, and every other column leads to -0.75.
    pick.mockImplementation((column) => {
      const isHome = column === 500;
      const place = isHome && isCovered ? [0, 0, 5] : [isHome ? 0 : -0.75, 0, 0];
      const objectId = isHome && isCovered ? 'other' : 'model';
      return { objectId, worldPos: new Float32Array(place) };
    });
    changes.next({});
    settle();
    return TestBed.inject(Store).selectSnapshot(getChapterLabels)[0].pos![0];
  };
  placer.add(makeLabel('a', { objectId: 'model' }), {});
  const { markers } = Orvex.scene.markers;
  markers['a'] = { occluded: false } as (typeof markers)[string];
  const cut = vi.spyOn(Orvex.renderer.clip, 'getActiveClips');
  cut.mockReturnValue([{ n: [1, 0, 0], d: 0.5 }] as any);
  expect(readPlace(cuts, true)).toBe(-0.75);
  cut.mockReturnValue([]);
  // The cut has gone, but the old place is still hidden, so the label must not go back yet. It
  // does so only with the next event, once a pick at column 500 meets the model again.
  expect(readPlace(cuts, true)).toBe(-0.75);
  expect(readPlace(switches, false)).toBe(0);
  delete markers['a'];
});

it('leads a label off a sliver of its structure after a reset, but not from where the page has put it', () => {
  const { frames, pick, placer } = setUp();
  const store = TestBed.inject(Store);
  placer.add(makeLabel('a', { objectId: 'model' }), {});
  placer.add(makeLabel('b', { objectId: 'model' }), { position: [0.1, 0.3, 0] });
  // Leaves the model a sliver of one column at 500, with the neighbour for less than 15 pixels on
  // both sides. As 15 / 500 = 0.03, a label that has left the sliver and is still on its structure
  // must be more than 0.03 away.
  pick.mockImplementation((column) => ({
    objectId: column !== 500 && Math.abs(column - 500) < 15 ? 'neighbour' : 'model',
    worldPos: new Float32Array([(column - 500) / 500, 0, 0]),
  }));
  const readPlaces = () => store.selectSnapshot(getChapterLabels).map(({ pos }) => pos![0]);
  expect(readPlaces()).toEqual([0, 0.1]);
  store.dispatch(new RestoreNodes());
  frames.next({});
  const [free, fixed] = readPlaces();
  expect(Math.abs(free)).toBeGreaterThan(0.03);
  expect(fixed).toBe(0.1);
});

it.each([
  ['goes to the middle of its structure once what hid most of that has gone', 1, true],
  ['stays where it is while a little more of its structure appears', 0.05, false],
])('a label %s', (_, end, isLeaving) => {
  const { math, renderer, scene } = Orvex;
  const { pick, placer, settle, switches } = setUp();
  const places = [-0.1, 0, 0.1, 0.2];
  const mesh = { getIndices: () => places.flatMap(() => [0, 0, 0]) };
  const model = scene.objects['model'] as SceneLeaf;
  model.renderables = [{ getRenderObject: () => mesh }] as any;
  // Four triangles, each shrunk to one point. The corner is counted through the index list, three
  // to a triangle, so corner 6 belongs to `places[2]`, which is 0.1.
  model.barycentricToWorldSpace = (_, corner) => new Float32Array([places[corner / 3], 0, 0]);
  vi.spyOn(scene, 'getBoundary').mockReturnValue(MODEL);
  vi.spyOn(renderer.clip, 'findCut').mockReturnValue(0);
  // From so far away the rays to the four points are practically parallel, so each point is hidden
  // or seen by its own x alone.
  const pose = { eye: { x: 0, y: 0, z: 1e6 } } as ReturnType<typeof renderer.camera.getLookAt>;
  vi.spyOn(renderer.camera, 'getLookAt').mockReturnValue(pose);
  const neighbour = { objectId: 'neighbour', isSeen: () => true } as any;
  let seenEnd = -0.05;
  // Has to agree with the picks below, and both read `seenEnd`. At -0.05 just the point at -0.1 is
  // free, at 0.05 two of the four are, and at 1 all of them.
  vi.spyOn(math.intersections, 'findObstacle').mockImplementation(({ origin, objectFilter }) =>
    origin[0] > seenEnd && objectFilter!(neighbour) ? neighbour : null,
  );
  pick.mockImplementation((column) => {
    const x = column / 500 - 1;
    const objectId = x > seenEnd ? 'neighbour' : 'model';
    return { objectId, worldPos: new Float32Array([x, 0, 0]) };
  });
  const readPlace = () => TestBed.inject(Store).selectSnapshot(getChapterLabels)[0].pos![0];
  placer.add(makeLabel('a', { objectId: 'model' }), {});
  const first = readPlace();
  expect(first).toBeLessThan(-0.05);
  seenEnd = end;
  switches.next({});
  settle();
  expect(readPlace()).toBeCloseTo(isLeaving ? 0 : first);
});

it.each([
  ['the face of a cut', true],
  ['a wall behind a cut', false],
])('keeps a label on %s, which may go deeper and back, and then on the surface', (_, isOnFace) => {
  const { cuts, pick, placer, settle } = setUp();
  // Moves the cut to x, with the hit exactly on the plane, as x · 1 - x = 0. On a face the pick
  // reports the wall far behind as `worldPos`, at -9, and the face as `facePos`; a label that took
  // the wrong one would end up at -9.
  const look = (x: number) => {
    const [place, farWall] = [x, -9].map((across) => new Float32Array([across, 0, 0]));
    const places = isOnFace ? { worldPos: farWall, facePos: place } : { worldPos: place };
    pick.mockReturnValue({ objectId: 'model', ...places });
    vi.spyOn(Orvex.renderer.clip, 'getActiveClips').mockReturnValue([
      { n: [1, 0, 0], d: -x },
    ] as any);
    cuts.next({});
  };
  const readPlace = () => {
    settle();
    return TestBed.inject(Store).selectSnapshot(getChapterLabels)[0].pos![0];
  };
  const wholeModel = { t: 1 } as ReturnType<typeof Orvex.math.intersections.rayObject>;
  vi.spyOn(Orvex.math.intersections, 'rayObject').mockReturnValue(wholeModel);
  look(0);
  placer.add(makeLabel('a', { objectId: 'model' }), {});
  const places = [0, -0.5, 0.5].map((x) => {
    look(x);
    return readPlace();
  });
  expect(places).toEqual([0, -0.5, 0.5]);
  vi.spyOn(Orvex.renderer.clip, 'getActiveClips').mockReturnValue([]);
  // The label was added while there was a cut, so it has no place on the whole model to return to
  // and follows the pick to 0.9.
  pick.mockReturnValue({ objectId: 'model', worldPos: new Float32Array([0.9, 0, 0]) });
  cuts.next({});
  expect(readPlace()).toBeCloseTo(0.9);
});

it('puts labels back each on its own side of a structure', () => {
  const { cuts, pick, placer, settle } = setUp();
  const see = (x: number) =>
    pick.mockReturnValue({ objectId: 'model', worldPos: new Float32Array([x, 0, 0]) });
  const cut = (planes: object[]) => {
    vi.spyOn(Orvex.renderer.clip, 'getActiveClips').mockReturnValue(planes as any);
    cuts.next({});
    settle();
    const labels = TestBed.inject(Store).selectSnapshot(getChapterLabels);
    return labels.map(({ pos }) => pos![0]);
  };
  for (const x of [0.25, 0.5]) {
    see(x);
    placer.add(makeLabel(`at ${x}`, { objectId: 'model' }), {});
  }
  // Picks stay at -0.75 from here on, even after the cut has gone. Both labels meet there, and
  // 0.25 and 0.5 can come back only from what was remembered for each of them.
  see(-0.75);
  expect(cut([{ n: [1, 0, 0], d: 0 }])).toEqual([-0.75, -0.75]);
  expect(cut([])).toEqual([0.25, 0.5]);
});

it.each([
  ['its structure is closed in once more', 'switches'],
  ['an x-ray ends that has shown its structure', 'xrayEnds'],
] as const)('lets a label show through again when %s', (_, name) => {
  const { pick, placer, settle, [name]: changes } = setUp();
  // The model itself counts as shown here, but no pick meets it, so it is enclosed by something
  // else. The label then has to show through, unlike one whose structure is switched off.
  pick.mockReturnValue(null);
  placer.add(makeLabel('a', { objectId: 'model' }), {});
  const show = (isSeen: boolean) => {
    pick.mockReturnValue(isSeen ? { objectId: 'model', worldPos: new Float32Array(3) } : null);
    changes.next({});
    settle();
    return TestBed.inject(Store).selectSnapshot(getChapterLabels)[0].occludable;
  };
  expect([false, true, false, true].map(show)).toEqual([false, true, false, true]);
});

it('looks for a structure only once, whether or not its text has room', () => {
  // Each round needs a fresh module, as the store and `TagPlaces` would otherwise be shared. The
  // model isn't ready at first, so the label is added before its structure can be seen, and only
  // the picks after `setReady(true)` count.
  const [free, crowded] = [[], LINES].map((lines) => {
    TestBed.resetTestingModule();
    const { isFolded, pick, placer, setReady, settle } = setUp(lines, false);
    placer.add(makeLabel('a', { objectId: 'model', description: TEXT }), {});
    settle();
    pick.mockClear();
    setReady(true);
    settle();
    return { isFolded: isFolded('a'), picks: pick.mock.calls.length };
  });
  expect([free.isFolded, crowded.isFolded]).toEqual([false, true]);
  // Without room the texts are arranged a second time, now folded. The spots found in the first
  // pass have to be reused for it, or the crowded case would need more picks.
  expect(crowded.picks).toBe(free.picks);
});

it('opens texts on paper that have no room on the screen, as nobody could do so there', () => {
  const { isFolded, placer, settle } = setUp(LINES);
  placer.add(makeLabel('a', { description: TEXT }), { position: [0, 0, 0] });
  settle();
  const { paperPlaces, paperScale } = TestBed.inject(TagPlaces);
  // `paperPlaces` is filled by an effect, which runs only with `TestBed.tick`. The label in the
  // store stays folded; the open one exists only among the places on paper.
  paperScale.set(1);
  TestBed.tick();
  expect(isFolded('a')).toBe(true);
  expect(paperPlaces()!.labels.get('a')!.collapseDescription).toBe(false);
});

it('makes names smaller on paper where they have no room', () => {
  // The first set has one line on either side, the second has the left line twice under different
  // ids, with the same pin and offset.
  const areSmaller = [LINES, [LINES[0], { ...LINES[0], id: 'other' }]].map((labels) => {
    TestBed.resetTestingModule();
    setUp(labels).placer.add(makeLabel('a'), { position: [0, 0, 0] });
    const { paperPlaces, paperScale } = TestBed.inject(TagPlaces);
    paperScale.set(1);
    TestBed.tick();
    return paperPlaces()!.isCrowded;
  });
  expect(areSmaller).toEqual([false, true]);
});
