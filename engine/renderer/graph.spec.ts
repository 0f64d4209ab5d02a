/*
 * Checks how `graph` edits chains of nodes, on real nodes of a started engine. Each test builds a
 * straight chain with `createChain`, changes it through `graph`, and compares the string that
 * `read` makes of the result. The string holds types only, so tests that care which node it is
 * compare nodes or core ids as well.
 */
import { Orvex } from '../orvex';
import type { Node, NodeConfig } from '../../render/types';
import { startEngine } from '../start-for-tests';

const { renderer } = Orvex;
const { graph } = renderer;

/** The types of a chain, from the top. */
function read(node: Node): string {
  return [node.type, ...node.nodes.map(read)].join(' ');
}

function createChain(...types: string[]): Node[] {
  // The first node hangs under the scene, since `insertNode` puts something above a node only if
  // that node has a parent.
  const nodes = [graph.createSubtree({ type: types[0] })];
  for (const type of types.slice(1)) nodes.push(nodes.at(-1)!.addNode({ type })!);
  return nodes;
}

beforeAll(startEngine);

// An item sinks past nodes of equal rank: texture and material are both 3, so the texture stops
// only above geometry, which is 5. A library has no rank, counts as infinite and ends at the
// bottom.
it.each<{ chain: string; item: NodeConfig; result: string }>([
  {
    chain: 'xform properties material geometry',
    item: { type: 'texture' },
    result: 'xform properties material texture geometry',
  },
  {
    chain: 'xform properties geometry',
    item: { type: 'morphGeometry' },
    result: 'xform properties morphGeometry geometry',
  },
  {
    chain: 'xform geometry',
    item: { type: 'properties' },
    result: 'xform properties geometry',
  },
  { chain: 'xform', item: { type: 'geometry' }, result: 'xform geometry' },
  { chain: 'xform geometry', item: { type: 'library' }, result: 'xform geometry library' },
])('inserts $item.type into $chain', ({ chain, item, result }) => {
  const [root] = createChain(...chain.split(' '));
  const inserted = graph.insertNode(root, item);
  expect(inserted.type).toBe(item.type);
  expect(read(root)).toBe(result);
});

it('inserts above the node that it starts from', () => {
  const [root, geometry] = createChain('xform', 'geometry');
  const inserted = graph.insertNode(geometry, { type: 'properties' });
  expect(read(root)).toBe('xform properties geometry');
  expect(inserted.parent).toBe(root);
});

it('moves the nodes of a library, and shares all others', () => {
  const library = renderer.getLibraryRoot().addNode({ type: 'library' })!;
  const stored = library.addNode({ type: 'material' })!;
  const [first] = createChain('xform', 'geometry');
  expect(graph.insertNode(first, stored)).toBe(stored);
  expect([read(library), read(first)]).toEqual(['library', 'xform material geometry']);

  // By now the parent of `stored` is an xform and not a library, so this chain gets a new node
  // with the same core id, and the first chain keeps its own.
  const [second] = createChain('xform', 'geometry');
  const shared = graph.insertNode(second, stored);
  expect(shared).not.toBe(stored);
  expect(shared.getCoreId()).toBe(stored.getCoreId());
  expect(read(first)).toBe('xform material geometry');
});

it('closes the gap that a node leaves', () => {
  const [root, properties] = createChain('xform', 'properties', 'geometry');
  graph.disconnectNode(properties);
  expect(read(root)).toBe('xform geometry');
  expect(properties.nodes).toEqual([]);
});
