/*
 * Checks the merging of two stories from end to end, then the renaming of ids by prefix. Most
 * merges take a story and a copy of it, so that ids clash wherever they can, and a test changes
 * the copy where the versions should differ. `createStory` builds a new record at each call, which
 * lets tests write to it freely. Generated ids come from a counter, so they are matched by their
 * beginnings or read back from the result.
 */
import { ExportType } from '../../shell/environment/enums';
import { ModuleRecord } from '../load/module-record';
import { mergeStories } from './merge-stories';
import { Renamespace } from './renamespace';
import { renamespaceStory } from './renamespace-records';

const particles = (...ids: string[]) => ids.map((id) => ({ id, numParticles: 1 }));

const createStory = (): ModuleRecord => ({
  displayName: 'Heart',
  tags: ['heart'],
  stateId: 'm',
  sceneGraph: [
    { objectId: 'm-root', objects: [{ objectId: 'm-a', objects: [{ objectId: 'm-a1' }] }] },
  ],
  assetLibraries: { lights: ['m/studio'], tweens: ['m/beat'], reflections: [] },
  reflections: { sky: 'm.sky', 'm/sea': 'm.sea' },
  colorRecipes: { red: { channels: 16 } },
  customData: { particleSystems: particles('blood-1', 'blood-2') },
  showObjects: { 'm-root': true },
  chapters: [
    {
      id: 'c1',
      customData: { particleSystems: ['blood-1', 'blood-2'] },
      colorRecipeObjects: { red: { 'm-a': true }, lost: {} },
      hotspots: [{ actions: ['flyToAsync:chapters[0].flyTo'] }],
      quizQuestions: [{ id: 'q' }],
    },
  ],
  tweenParticleLookup: { c1: { blood: 'blood-1' } },
});

/** Numbers the new ids. */
function createIds() {
  // One count for all prefixes, so no two ids from the same generator are equal.
  let count = 0;
  return (prefix: string) => `${prefix}-new${(count += 1)}`;
}

describe('mergeStories', () => {
  const merge = (imported: ModuleRecord, type?: ExportType) =>
    mergeStories(createStory(), 'x/heart', imported, 'Ab12', type, createIds());

  it('puts the chapters of a copy behind those of the story, and keeps all else of both apart', () => {
    // No type is passed, so the default applies and the tags are dropped. `sky` gets a story's
    // name in front, once for each story, while `m/sea` already has a slash and stays one entry.
    const merged = merge(createStory());
    expect(merged).toMatchObject({
      displayName: 'Heart',
      tags: [],
      stateId: ['m'],
      sceneGraph: createStory().sceneGraph,
      assetLibraries: { lights: ['m/studio'], tweens: ['m/beat'], reflections: [] },
      reflections: { 'heart/sky': 'm.sky', 'Ab12/sky': 'm.sky', 'm/sea': 'm.sea' },
    });
    const ids = merged.customData!.particleSystems!.map(({ id }) => id!);
    expect(ids).toEqual(['blood-1', 'blood-2', expect.any(String), expect.any(String)]);
    expect(new Set(ids).size).toBe(4);
    // The current recipes are spread first, so `red` is the first key and the renamed one the
    // second.
    const [recipe] = Object.keys(merged.colorRecipes!).slice(1);
    const [own, guest] = merged.chapters!;
    // The chapters have no lights of their own, so `completeChapters` gives them the story's light
    // libraries.
    const lights = { libraries: ['m/studio'], lights: [] };
    expect(own).toMatchObject({ ...createStory().chapters![0], lights });
    expect(guest).toMatchObject({
      id: expect.stringMatching(/^chapter-/),
      lights,
      showObjects: { 'm-root': true },
      customData: { particleSystems: ids.slice(2) },
      colorRecipeObjects: { [recipe]: { 'm-a': true } },
      hotspots: [{ actions: ['flyToAsync:chapters[1].flyTo'] }],
      quizQuestions: [{ id: expect.stringMatching(/^question-/) }],
    });
    // `toMatchObject` would let a leftover `lost` pass. The story has no such recipe, so it must
    // be gone.
    expect(Object.keys(guest.colorRecipeObjects!)).toHaveLength(1);
    expect(merged.tweenParticleLookup).toEqual({
      c1: { blood: 'blood-1' },
      [guest.id!]: { blood: ids[2] },
    });
  });

  it('dresses the objects of the guests in their own recipes only, also where a written story names these twice', () => {
    const imported = createStory();
    // Three cases in one entry: `backfaces` is no recipe and stays, `red` gets its new id, and
    // `lost` is dropped because the chapter lists it but the story has no recipe for it.
    const entry = { backfaces: true, red: true, lost: true };
    imported.chapters![0].synchronization = { 'm-a': entry };
    const { chapters, colorRecipes } = merge(imported);
    const [, recipe] = Object.keys(colorRecipes!);
    expect(chapters![1].synchronization).toEqual({ 'm-a': { backfaces: true, [recipe]: true } });
  });

  it('keeps the animations that stand in the records of both', () => {
    const [own, other] = ['fade', 'turn'].map((id) => ({ tweens: { [id]: {} as never } }));
    const tell = (tweenId: string, tweens: object): ModuleRecord => {
      const story = createStory();
      return { ...story, customData: { ...story.customData, tweenId, tweens } };
    };
    const mergeWith = (imported: ModuleRecord) =>
      mergeStories(tell('m/own', own), 'x/heart', imported, 'Ab12', undefined, createIds())
        .customData!;
    expect(mergeWith(tell('m/other', other))).toMatchObject({
      ...{ tweenId: 'm/own', tweens: own },
      importedTweens: { 'm/other': other },
    });
    // The same id with equal tweens adds nothing, so the member is absent, not empty.
    expect(mergeWith(tell('m/own', own)).importedTweens).toBeUndefined();
    // The same id with other tweens: the guest's library comes in under a new id that begins with
    // the old one.
    const [[id, library]] = Object.entries(mergeWith(tell('m/own', other)).importedTweens!);
    expect([id, library]).toEqual([expect.stringMatching(/^m\/own-/), other]);
  });

  it('brings what only one version of the scene has, and hides it from the chapters of the other', () => {
    // The imported `m-a` has a layer but no parts, so `m-a1` exists in the current story alone and
    // `m-b` in the imported one. The layer is lost, as the current `m-a` stays.
    const imported = createStory();
    imported.sceneGraph![0].objects = [
      { objectId: 'm-a', layer: 5 },
      { objectId: 'm-b', objects: [{ objectId: 'm-b1' }] },
    ];
    imported.sceneGraph!.push({ objectId: 'n-root' });
    const { chapters, sceneGraph, tags } = merge(imported, ExportType.Module);
    expect(tags).toEqual(['heart']);
    expect(sceneGraph).toEqual([
      {
        objectId: 'm-root',
        objects: [
          { objectId: 'm-a', objects: [{ objectId: 'm-a1' }] },
          { objectId: 'm-b', objects: [{ objectId: 'm-b1' }] },
        ],
      },
      { objectId: 'n-root' },
    ]);
    // `m-b1` is not listed, since hiding is noted for the top of a branch. Nor is `n-root`: a root
    // that one story lacks is not a merged one.
    expect(chapters!.map(({ showObjects }) => showObjects)).toEqual([
      { 'm-root': true, 'm-b': false },
      { 'm-root': true, 'm-a1': false },
    ]);
  });
});

// In the second row `m-heart-1` becomes `n-a-1`, which the shorter `n-` then turns into `o-a-1`.
// The third shows that `$&` goes in as plain text and not as a replacement pattern.
it.each([
  ['m-heart-1', { 'm-': 'n-', 'm-heart': 'x' }, 'x-1'],
  ['m-heart-1', { 'm-heart': 'n-a', 'n-': 'o-' }, 'o-a-1'],
  ['a.b', { 'a.': '$&' }, '$&b'],
  ['heart', { lung: 'x' }, 'heart'],
  [undefined, { m: 'n' }, ''],
])('gives %s another beginning', (id, prefixes, expected) => {
  expect(Renamespace.renamespaceValue(id, prefixes as Record<string, string>)).toBe(expected);
});

it('renames the objects of a whole story', () => {
  // `renamespaceStory` leaves the story's own `showObjects` as it is, so it is taken out here; its
  // `m-root` would fail the check below.
  const story = { ...createStory(), showObjects: undefined };
  const [chapter] = story.chapters!;
  Object.assign(chapter, {
    showObjects: { 'm-a': true },
    hotspots: [{ objectId: 'm-a' }],
    customData: { errand_1: 'm-a1' },
    visibilityLayers: { layers: [{ name: 'A', objectIds: ['m-a'] }] },
  });
  const text = JSON.stringify(renamespaceStory(story, { 'm-': 'n-' }));
  expect(text).not.toContain('"m-');
  // Three nodes of the scene, and one id each in `showObjects`, the recipe `red`, the hotspot, the
  // errand and the layer.
  expect(text.match(/"n-/g)).toHaveLength(8);
});
