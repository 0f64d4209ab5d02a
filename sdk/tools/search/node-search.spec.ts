/*
 * Checks on one small scene that names match whatever their capitals, accents or special letters,
 * that results come sorted by name, and that found nodes form a tree again with all that they lie
 * in.
 */
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { createNodeIndex, createSearchGraph, searchNodes } from './node-search';

const SCENE = [
  {
    objectId: 'Heart',
    objects: [
      { objectId: 'Vessels', objects: [{ objectId: 'Vena cava' }, { objectId: 'Artère' }] },
      { objectId: 'artery' },
      { objectId: 'Ductus Bøtalli' },
    ],
  },
  { objectId: 'Lung' },
];
const graph = GraphUtils.createGraphFromSrc(SCENE, 'objectId', 'objects', { label: 'objectId' });
const index = createNodeIndex(graph);

it.each([
  ['ARTE', ['Artère', 'artery']],
  ['artère', ['Artère']],
  ['botalli', ['Ductus Bøtalli']],
  ['artery ', ['artery']],
  [' artery', []],
  ['', ['Artère', 'artery', 'Ductus Bøtalli', 'Heart', 'Lung', 'Vena cava', 'Vessels']],
])('finds %j by name', (query, labels) => {
  expect(searchNodes(index, query).map(({ label }) => label)).toEqual(labels);
});

// Artère comes first and brings Vessels under Heart, so artery is added to Heart's parts after
// Vessels.
it('keeps what the found nodes lie in, in the order of the nodes found', () => {
  const found = createSearchGraph(graph, searchNodes(index, 'art'));
  expect(found.successors).toEqual({ Vessels: ['Artère'], Heart: ['Vessels', 'artery'] });
  expect(Object.keys(found.roots)).toEqual(['Heart']);
  expect(found.nodes['Vessels']).toBe(graph.nodes['Vessels']);
});
