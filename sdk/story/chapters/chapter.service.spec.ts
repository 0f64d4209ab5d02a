/*
 * Runs ChapterService against the global Orvex engine. Chapter records become branches of a root
 * timeline, the root is built, and the service reads each branch back together with the record at
 * the same index. Most cases compare the resulting chapter with the record that went in; the last
 * two add, remove and copy chapters. The active root and the scene's objects are global state, so
 * what a case puts there has to be gone before the next one.
 */
import { TestBed } from '@angular/core/testing';
import { ExportType } from '../../shell/environment/enums';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineHotspot } from '../labels/engine-hotspot';
import { LabelTheme } from '../labels/story-label';
import { ChapterRecord } from '../load/module-record';
import { DefaultClipping } from './chapter-clipping';
import { ChapterService } from './chapter.service';
import { StoryChapter } from './story-chapter';

/**
 * The service reaches the same two objects through `Orvex`, so what is set on them here is what it
 * sees.
 */
const { scene, timeline } = Orvex;

/** What a back end may keep in a chapter's record. */
type StoredChapter = ChapterRecord & { [member: string]: any };

describe('ChapterService', () => {
  let service: ChapterService;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideTestStore([])] });
    service = TestBed.inject(ChapterService);
  });
  afterEach(() => {
    timeline.activeRoot = null;
    vi.restoreAllMocks();
  });

  /** Has the engine play these chapters, and reads them back. */
  function open(chapters: StoredChapter[], type = ExportType.Module): StoryChapter[] {
    const root = new timeline.RootTimeline('story');
    // The engine gets clones, while the service reads the list that was passed in. Themes or
    // languages written to the engine's records therefore don't turn up in the expected values.
    for (const record of structuredClone(chapters)) {
      // Nothing is built until all chapters are in; one build after the loop does for the whole
      // list.
      root.addChapter(new timeline.BranchTimeline(record), { rebuild: false });
    }
    root.build();
    timeline.activeRoot = root;
    return root._chapters.map((chapter, index) =>
      service.fromOrvexChapter({ chapters }, type, chapter, index),
    );
  }

  it('reads a record that holds next to nothing', () => {
    const [chapter] = open([{ id: 'c1' }]);
    expect(chapter).toMatchObject({
      id: 'c1',
      info: { displayName: '', description: '' },
      labels: [],
      hotspots: [],
      customData: {},
      background: null,
      clippingPlanes: DefaultClipping,
      ui: { play: { count: 0 } },
      visibilityLayers: { src: {}, current: {} },
      quizQuestions: [],
      readyState: { model: false, animation: false },
    });
    expect(service.getChapterLightLibraries(chapter)).toEqual([]);
    expect(service.getChapterReflectionLibraries(chapter)).toEqual([]);
  });

  // `loop` counts only for an animated chapter without a ui of its own. The last row sets `loop`
  // as well, but its ui comes back unchanged and without a `play` member.
  it.each<[string, StoredChapter, StoryChapter['ui']]>([
    ['rests with a placeholder', { timelineMap: [createMap('dummy')] }, { play: { count: 0 } }],
    ['plays once', { timelineMap: [createMap('beat')] }, { play: { count: 1 } }],
    ['loops', { timelineMap: [createMap('beat')], loop: true }, { play: { count: -1 } }],
    ['has its own way', { loop: true, ui: { config: { nav: false } } }, { config: { nav: false } }],
  ])('knows when a chapter %s', (_name, record, ui) => {
    expect(open([{ id: 'c1', ...record }])[0].ui).toEqual(ui);
  });

  it('takes the centre of rotation out of the camera', () => {
    const camera = { eye: point(0, 0, 9), look: point(0, 0, 0), up: point(0, 1, 0) };
    // The centre can stand beside the camera as a list, or inside it. Either way it has to come
    // out as a point next to the location.
    const [listed, inside] = open([
      { id: 'c1', jumpTo: camera, cameraRotationCenter: [1, 2, 3] },
      { id: 'c2', flyTo: { ...camera, rotationCenter: [4, 5, 6] } },
    ]);
    expect(listed.camera).toEqual({
      action: 'jumpTo',
      location: camera,
      rotationCenter: point(1, 2, 3),
    });
    // Comparing with the bare `camera` also shows that the centre has been taken out of the
    // location and not just copied.
    expect(inside.camera).toEqual({
      action: 'flyTo',
      location: camera,
      rotationCenter: point(4, 5, 6),
    });
  });

  it('makes labels of hotspots, and keeps those that are none', () => {
    // All five records share this triangle, so the place alone can't tell Apex from Base. The
    // change from hidden back to shown does.
    const place = { objectId: 'heart', primitiveIndex: 3 };
    const hotspots: EngineHotspot[] = [
      { ...place, title: 'Apex', shown: true, theme: 'studio-light' },
      { ...place, title: 'Apex', shown: false, theme: 'studio-light' },
      { ...place, title: 'Base', shown: true },
      { ...place, title: 'Base', shown: false },
      { ...place, title: 'Door', actions: ['openWindow:x'] },
    ];
    const annotations = [{ title: 'Old', pos: [0, 0, 0] }];
    // The type matters for Base, which has no theme: a bookmark makes it classic, a module would
    // make it `studioNext`.
    const [chapter] = open([{ id: 'c1', hotspots, annotations }], ExportType.Bookmark);
    expect(chapter.labels.map(({ title, theme, chapterId }) => [title, theme, chapterId])).toEqual([
      ['Old', LabelTheme.Annotation, 'c1'],
      ['Apex', LabelTheme.StudioNext, 'c1'],
      ['Base', LabelTheme.Classic, 'c1'],
    ]);
    // The door record comes back without a theme, since only records that become labels are given
    // one.
    expect(chapter.hotspots).toEqual([hotspots[4]]);
  });

  it('names numbered clipping planes, which cut once one has moved', () => {
    const clips = (progress: number) => ({
      clips: { 0: { clipId: 0, progress }, 5: { clipId: 5, progress: 0 } },
    });
    const [open1, still] = open([
      { id: 'c1', clippingPlanes: clips(0.4) },
      { id: 'c2', clippingPlanes: clips(0) },
    ]);
    // Neither record says whether it is enabled. One clip at 0.4 switches the planes on, while two
    // clips at 0 leave them off.
    expect(open1.clippingPlanes).toMatchObject({
      enabled: true,
      clips: { left: { progress: 0.4 }, back: { progress: 0 } },
    });
    expect(still.clippingPlanes.enabled).toBe(false);
  });

  it('cuts the visibility layers to what the chapter shows', () => {
    const leaves = ['skin', 'rib', 'heart'].map((objectId) => ({ objectId, objects: [] }));
    const chest = { objectId: 'chest', objects: leaves.slice(0, 2) };
    vi.spyOn(scene, 'rootObjects', 'get').mockReturnValue([chest, leaves[2]] as any);
    for (const item of [chest, ...leaves]) {
      const getLeafObjects = () => (item === chest ? chest.objects : [item]);
      scene.objects[item.objectId] = { ...item, getLeafObjects } as any;
    }
    const layers = [
      { name: 'Outside', objectIds: ['chest', 'gone'] },
      { name: 'Inside', objectIds: ['heart'] },
    ];
    // The chest is shown without its skin, which leaves the rib. "Outside" shrinks to that one
    // leaf and loses the unknown "gone"; "Inside" drops out because the heart isn't shown. The
    // stored layers stay whole, but the index 2 comes back as 1.
    const [chapter] = open([
      {
        id: 'c1',
        showObjects: { chest: true, skin: false },
        visibilityLayers: { layers, initIndex: 2 },
      },
    ]);
    // Restoring the mocks brings back `rootObjects` only. These entries were written by hand, and
    // they go before the check so that a failing one can't leave them behind.
    for (const { objectId } of [chest, ...leaves]) delete scene.objects[objectId];
    expect(chapter.visibilityLayers).toEqual({
      src: { layers, initIndex: 1 },
      current: { layers: [{ name: 'Outside', objectIds: ['rib'] }], index: 1, position: 0 },
    });
  });

  it('keeps narration without a language as English, for the engine as well', () => {
    const clip = { clipId: 'a', streamType: 'audio' as const, time1: 0, time2: 1 };
    const [{ media }] = open([{ id: 'c1', media: { a: clip, b: { ...clip, lang: 'de' } } }]);
    expect(Object.values(media).map(({ data }) => data.lang)).toEqual(['en', 'de']);
    // It must be the same object and not an equal one: that is how the added language reaches the
    // engine.
    expect(media).toBe(timeline.activeRoot!._chapters[0].media);
  });

  it('adds chapters to the engine where they belong, and removes them', () => {
    const chapters = open([{ id: 'c1' }, { id: 'c2' }]);
    // Reads the queue and not `_chapters`, so the case also covers the rebuild that has to follow
    // a change.
    const ids = () => timeline.activeRoot!._theQueue.map(({ id }) => id);
    service.addChapterToEngine(service.copyChapter(chapters[0], 'first'), 0);
    // Three chapters are there by now, so position 3 is the end.
    service.addChapterToEngine(service.copyChapter(chapters[0], 'last'), 3);
    expect(ids()).toEqual(['first', 'c1', 'c2', 'last']);
    service.removeChapterFromEngine(chapters[0]);
    expect(ids()).toEqual(['first', 'c2', 'last']);
  });

  it('copies a chapter with labels of its own', () => {
    const hotspots = [{ title: 'Apex', pos: [0, 0, 0] }];
    const [chapter] = open([{ id: 'c1', hotspots, quizQuestions: [{ id: 'q1' }] }]);
    const copy = service.copyChapter(chapter, 'c2');
    const [label] = copy.labels;
    expect(copy).toMatchObject({ id: 'c2', readyState: { model: true, animation: true } });
    expect(label).toMatchObject({ title: 'Apex', chapterId: 'c2' });
    expect(label.id).not.toBe(chapter.labels[0].id);
    expect(copy.quizQuestions[0].chapterId).toBe('c2');
    // Changes the copy's position in place. If both labels shared the array, the check below would
    // find 1 in the first chapter too.
    label.pos![0] = 1;
    expect(chapter.labels[0]).toMatchObject({ chapterId: 'c1', pos: [0, 0, 0] });
  });
});

/**
 * A stretch of two seconds. The leaf is the library's id, and "dummy" stands for no animation.
 */
function createMap(leaf: string) {
  return { start: 0, end: 2, data: { timeline: leaf, start: 0, end: 2, fit: true } };
}

function point(x: number, y: number, z: number) {
  return { x, y, z };
}
