/*
 * Checks on small trees that groups speak for their parts and only exceptions are named, first for
 * flags such as shown, then for paint. The trees are written as nested objects and turned into
 * graphs with the default node state.
 */
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { NodeStateDefaults } from '../../engine-bridge/graph/node-state-defaults';
import { calcMinimumGraphSync } from './minimum-graph-sync';
import { calcMinimumPaintState } from './minimum-paint';

type Tree = { [id: string]: Tree };

const toNodes = (tree: Tree): object[] =>
  Object.entries(tree).map(([objectId, parts]) => ({ objectId, objects: toNodes(parts) }));
const createGraph = (tree: Tree) =>
  GraphUtils.createGraphFromSrc(toNodes(tree), 'objectId', 'objects', NodeStateDefaults([]));
const TREE = { body: { left: { l1: {}, l2: {} }, right: { r1: {}, r2: {}, r3: {} } } };

// With r1 and r2 of three shown, right says true and r3 dissents. With l1 alone, left is split one
// to one: it isn't named, but l1 is.
it.each([
  ['most of the parts', { r1: true, r2: true }, { body: false, right: true, r3: false }],
  ['nobody in a tie', { l1: true }, { body: false, l1: true }],
  [
    'groups before their parts',
    { l1: true, l2: true, r1: true, r2: true, r3: true },
    { body: true },
  ],
])('lets groups show what %s show', (_, shown, expected) => {
  const states = Object.fromEntries(Object.keys(shown).map((id) => [id, { shown: true }]));
  const entries = Object.entries(calcMinimumGraphSync(createGraph(TREE), states, []));
  const named = entries.filter(([, entry]) => 'shown' in entry);
  expect(Object.fromEntries(named.map(([id, entry]) => [id, entry['shown']]))).toEqual(expected);
});

it('names a root without parts only where it is no plain object', () => {
  const graph = createGraph({ sky: {}, floor: {} });
  // The floor is hidden, as is an object that isn't named, so it needs no entry.
  const sync = calcMinimumGraphSync(graph, { sky: { shown: true }, floor: { shown: false } }, []);
  expect(sync).toEqual({ sky: { shown: true } });
});

it('names the paint of those that differ from what lies above them', () => {
  const [plain, faded] = [{ opacity: false as const }, { opacity: 0.4, tintColor: undefined }];
  const paints = { body: plain, left: faded, l1: faded, l2: plain, right: plain, r1: plain };
  // l1 has the paint of left, and right and r1 have that of body, so none of them is named.
  // toStrictEqual also makes sure that the undefined tintColor is gone.
  const written = calcMinimumPaintState(createGraph(TREE), paints);
  expect(written).toStrictEqual({ body: plain, left: { opacity: 0.4 }, l2: plain });
});
