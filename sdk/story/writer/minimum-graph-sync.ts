import { Election, ElectionResults, Voter, Voters } from '../../engine-bridge/graph/election';
import { GraphUtils } from '../../engine-bridge/graph/graph-utils';
import { createTable, TreeGraph } from '../../engine-bridge/graph/tree-graph';
import { ChapterSyncRules } from '../chapters/chapter-sync-rules';

/** What is said of each object, by its id. */
export type GraphSync = Record<string, Record<string, unknown>>;

/**
 * Finds the fewest entries that give each structure its flags when groups hand them down: a group has the flags of most
 * of its parts, and only those that differ are named.
 */
export function calcMinimumGraphSync(
  graph: TreeGraph,
  states: GraphSync,
  colorRecipeNames: readonly string[],
): GraphSync {
  const rules = ChapterSyncRules(colorRecipeNames);
  const keys = Object.keys(rules);
  const voters = getLeafStates(graph, states, keys);
  const entries = createTable<Record<string, unknown>>();
  for (const id of Object.keys(voters)) {
    if (GraphUtils.isRoot(graph, id)) entries[id] = getExceptions(graph, id, voters[id]);
  }

  for (let depth = Election.getInitialElectionDepth(voters, graph); depth >= 0; depth--) {
    const parents = Election.getEligibleElections(graph, Object.keys(voters), depth);
    const { results } = Election.getElectionResults(graph, voters, parents, rules);
    for (const elected of results) Object.assign(entries, readElection(elected));
  }
  const written = removeRepetitions(graph, entries);
  for (const [id, state] of Object.entries(states)) {
    const others = Object.entries(state).filter(([key]) => !(key in rules));
    if (others.length) written[id] = { ...written[id], ...Object.fromEntries(others) };
  }
  return written;
}

/** An object without a state of its own has that of its parent. */
function getLeafStates(graph: TreeGraph, states: GraphSync, keys: string[]): Voters {
  const effective = createTable<Voter>();
  const leaves = createTable<Voter>();
  GraphUtils.depthFirst(graph, (id) => {
    const inherited = effective[graph.predecessors[id]] ?? graph.nodes[id].boolState;
    effective[id] = Election.createVoter(keys, { ...inherited, ...states[id] });
    if (GraphUtils.isLeaf(graph, id)) leaves[id] = effective[id];
  });
  return leaves;
}

/** Nobody elects a root without parts: it says itself where it differs from an object that isn't named. */
function getExceptions(graph: TreeGraph, id: string, voter: Voter): Voter {
  const { boolState } = graph.nodes[id];
  return Object.fromEntries(
    Object.entries(voter).filter(([key, value]) => value !== boolState[key]),
  );
}

/** All results for the parent, and for each dissenter where it differs. */
function readElection(elected: ElectionResults): GraphSync {
  const entries = createTable<Record<string, unknown>>();
  for (const [key, { id, result, dissenters }] of Object.entries(elected)) {
    (entries[id] ??= {})[key] = result;
    for (const dissenter of dissenters) (entries[dissenter] ??= {})[key] = !result;
  }
  return entries;
}

/** Groups in groups needn't say what the one above them says. */
function removeRepetitions(graph: TreeGraph, entries: GraphSync): GraphSync {
  const written = createTable<Record<string, unknown>>();
  for (const [id, entry] of Object.entries(entries)) {
    const isGroup = !GraphUtils.isRoot(graph, id) && !GraphUtils.isLeaf(graph, id);
    const above = isGroup ? entries[graph.predecessors[id]] : undefined;
    const news = Object.entries(entry).filter(([key, value]) => value !== above?.[key]);
    if (news.length) written[id] = Object.fromEntries(news);
  }
  return written;
}
