import { GraphUtils } from './graph-utils';
import { createTable, TreeGraph } from './tree-graph';

/** How the flags of the children decide that of their parent. */
export type ElectionRule = 'trueWins' | 'falseWins' | 'majorityWins';
/** By flag. Without a rule, the majority wins. */
export type RuleMap = Record<string, ElectionRule>;

/** The flags that a node votes with. */
export type Voter = Record<string, boolean>;
export type Voters = Record<string, Voter>;

/** Ids of children, by flag. */
export type Tally = Record<string, { votesFor: string[]; votesAgainst: string[] }>;

export interface ElectionResult {
  /** The parent's. */
  id: string;
  result: boolean;
  dissenters: string[];
  voters: string[];
}

/** One parent's results, by flag. */
export type ElectionResults = Record<string, ElectionResult>;

const RULES: Record<ElectionRule, (votesFor: number, votesAgainst: number) => boolean> = {
  trueWins: (votesFor) => votesFor > 0,
  falseWins: (_, votesAgainst) => votesAgainst === 0,
  majorityWins: (votesFor, votesAgainst) => votesFor > votesAgainst,
};

/** Lets groups follow their children, from the deepest level up. */
export const Election = {
  createVoter(keys: readonly string[], state: Record<string, unknown> = {}): Voter {
    const voter: Voter = {};
    for (const key of keys) voter[key] = !!state[key];
    return voter;
  },

  getInitialVoterState(
    states: Record<string, Record<string, unknown>>,
    keys: readonly string[],
  ): Voters {
    const voters = createTable<Voter>();
    for (const id in states) voters[id] = Election.createVoter(keys, states[id]);
    return voters;
  },

  /** That of the deepest parents. */
  getInitialElectionDepth(voters: Voters, graph: TreeGraph): number {
    let depth = 0;
    for (const id in voters) depth = Math.max(depth, graph.nodes[id].depth);
    return depth - 1;
  },

  /** The parents at this depth that have a voter among their children. */
  getEligibleElections(graph: TreeGraph, voterIds: readonly string[], depth: number): string[] {
    const parents = GraphUtils.getAllAncestorsFromList(graph, voterIds);
    return parents.filter((id) => graph.nodes[id].depth === depth);
  },

  decide(votesFor: number, votesAgainst: number, rule: ElectionRule = 'majorityWins'): boolean {
    return RULES[rule](votesFor, votesAgainst);
  },

  buildElectionResult(id: string, tally: Tally, rules: RuleMap): ElectionResults {
    const results: ElectionResults = {};
    for (const [key, { votesFor, votesAgainst }] of Object.entries(tally)) {
      const result = Election.decide(votesFor.length, votesAgainst.length, rules[key]);
      const dissenters = result ? votesAgainst : votesFor;
      results[key] = { id, result, dissenters, voters: [...votesFor, ...votesAgainst] };
    }
    return results;
  },

  /** Holds the elections. In the list of voters, which it changes, each parent takes the place of its children. */
  getElectionResults(
    graph: TreeGraph,
    remainingVoters: Voters,
    electionIds: readonly string[],
    rules: RuleMap,
  ): { results: ElectionResults[]; remainingVoters: Voters } {
    const keys = Object.keys(rules);
    const results = electionIds.map((id) => {
      const tally = takeVotes(graph, id, remainingVoters, keys);
      const elected = Election.buildElectionResult(id, tally, rules);
      remainingVoters[id] = Object.fromEntries(keys.map((key) => [key, elected[key].result]));
      return elected;
    });
    return { results, remainingVoters };
  },
};

/** Who isn't among the voters votes with the flags of its node. */
function takeVotes(graph: TreeGraph, id: string, voters: Voters, keys: readonly string[]): Tally {
  const tally: Tally = {};
  for (const key of keys) tally[key] = { votesFor: [], votesAgainst: [] };
  for (const child of graph.successors[id]) {
    const voter = voters[child] ?? Election.createVoter(keys, graph.nodes[child].boolState);
    delete voters[child];
    for (const key of keys) tally[key][voter[key] ? 'votesFor' : 'votesAgainst'].push(child);
  }
  return tally;
}
