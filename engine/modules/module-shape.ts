/*
 * Puts together the shape of a module's record from smaller shapes for nodes, timelines and
 * chapters. The module and its chapters share the same lists of objects, while particle systems
 * are records in the module and plain ids in a chapter.
 */
import { list, map, record, text, type Shape } from '../core/shapes';

const objectLists = {
  showObjects: record(),
  selectObjects: record(),
  pickThroughObjects: record(),
  labelOccludingObjects: record(),
  opacityObjects: record(),
};

const nodeMembers: Record<string, Shape> = {
  objectId: text,
  renderables: list(record()),
  tags: list(text),
};
// Added afterwards because the shape of a node refers to itself, and the initializer couldn't name
// the constant yet.
nodeMembers['objects'] = list(record(nodeMembers));

const timelineMap = record({ data: record({ timeline: text }, ['timeline']) }, ['data']);
/** By their ids, or one after the other. */
const lights: Shape = (value, place) =>
  (Array.isArray(value) ? list(record()) : map(record()))(value, place);

const chapter = record({
  ...objectLists,
  // Content may number its chapters as well as name them.
  id: (value) => typeof value === 'string' || typeof value === 'number',
  timelineMap: list(timelineMap),
  media: map(record()),
  synchronization: map(record()),
  colorRecipeObjects: map(record()),
  lights: record({ libraries: list(text) }),
  clippingPlanes: record({ clips: map(record()) }),
  customData: record({ particleSystems: list(text), postprocess: list(record()) }),
});

/** What of a module's record the engine couldn't do without, were it something else. */
export const moduleShape = record({
  ...objectLists,
  chapters: list(chapter),
  sceneGraph: list(record(nodeMembers)),
  assetLibraries: record({ tweens: list(text), reflections: list(text), lights: list(text) }),
  colorRecipes: map(record()),
  lights,
  customData: record({
    particleSystems: list(record()),
    tweens: record(),
    importedTweens: map(record()),
  }),
});
