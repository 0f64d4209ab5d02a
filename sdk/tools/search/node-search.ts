import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { createTreeGraph, TreeGraph, TreeGraphNode } from '../../engine-bridge/graph/tree-graph';

/** A node, and its name as it is compared. */
interface Entry {
  node: TreeGraphNode;
  text: string;
}

/** The nodes of a graph by name. It is sorted once and searched with every key. */
export type NodeIndex = readonly Entry[];

const MARKS = /[\u0300-\u036f]/g;
/** Letters that Unicode doesn't take apart. */
const BASE_LETTERS: Record<string, string> = {
  æ: 'ae',
  œ: 'oe',
  ß: 'ss',
  ø: 'o',
  ł: 'l',
  đ: 'd',
  ð: 'd',
  ħ: 'h',
  ŧ: 't',
  ı: 'i',
};
const SPECIAL_LETTERS = new RegExp(`[${Object.keys(BASE_LETTERS).join('')}]`, 'g');
const { compare } = new Intl.Collator();

/** Takes away what one may leave out when typing: capitals, accents and the like. */
function foldText(text: string): string {
  return text
    .toLowerCase()
    .normalize('NFD')
    .replace(MARKS, '')
    .replace(SPECIAL_LETTERS, (letter) => BASE_LETTERS[letter]);
}

export function createNodeIndex({ nodes }: TreeGraph): NodeIndex {
  return Object.values(nodes)
    .map((node) => ({ node, text: foldText(node.label ?? '') }))
    .sort((a, b) => compare(a.node.label ?? '', b.node.label ?? ''));
}

/** The nodes whose name contains the text. Spaces count, but for those that keyboards add to a word. */
export function searchNodes(index: NodeIndex, query: string): TreeGraphNode[] {
  const text = foldText(query.trimEnd());
  return index.filter((entry) => entry.text.includes(text)).map(({ node }) => node);
}

/** The found nodes with all that they lie in. They are the graph's own, and so open and close with it. */
export function createSearchGraph(graph: TreeGraph, found: readonly TreeGraphNode[]): TreeGraph {
  const searchGraph = createTreeGraph();
  const { successors, predecessors } = searchGraph;
  for (const node of found) {
    GraphUtils.addNode(searchGraph, node);
    let { id } = node;
    // Above a node that has its place already, all others have theirs.
    while (!(id in predecessors) && !(id in searchGraph.roots)) {
      const parentId = GraphUtils.getAncestor(graph, id);
      if (parentId === null) {
        GraphUtils.addRootNode(searchGraph, graph.nodes[id]);
        break;
      }
      (successors[parentId] ??= []).push(id);
      predecessors[id] = parentId;
      GraphUtils.addNode(searchGraph, graph.nodes[parentId]);
      id = parentId;
    }
  }
  return searchGraph;
}
