/*
 * Answers questions about a tree graph and edits it in place; the graph comes in with each call.
 * Flags travel upwards: from the leaves, or from states that the caller gives, elections decide
 * each group by the votes below it, deepest level first. `calculateGraphStateMap` gathers the
 * decisions in a map and `synchronize` writes them into the nodes, while `settleGroups` decides
 * and writes in a single walk. Edits to the structure have to keep the graph's maps in step with
 * each other.
 */
import { Injectable } from '@angular/core';
import { Election, ElectionResults, RuleMap, Voter, Voters } from './election';
import { GraphUtils } from './graph-utils';
import { copyTable, createTable, TreeGraph, TreeGraphNode } from './tree-graph';

type NodeFlags = Record<string, unknown>;

export interface SerializedNode {
  id: string;
  children?: SerializedNode[];
  [flag: string]: unknown;
}

/** Searches and changes tree graphs. Keeps nothing. */
@Injectable({ providedIn: 'root' })
export class GraphService {
  /** The flags are those that `keys` has members for. */
  serializeNode(
    graph: TreeGraph,
    node: TreeGraphNode,
    keys: object = {},
    filter: (id: string) => boolean = () => true,
  ): SerializedNode {
    const flags = GraphUtils.getState(graph, node.id, Object.keys(keys));
    const serialized: SerializedNode = { id: node.id, ...flags };
    if (node.id in graph.successors) {
      // A child that the filter turns down takes its whole subtree with it. A group that loses all
      // its children this way still gets an empty list, whereas a leaf gets no `children` at all.
      const children = graph.successors[node.id].filter(filter);
      serialized.children = children.map((id) =>
        this.serializeNode(graph, graph.nodes[id], keys, filter),
      );
    }
    return serialized;
  }

  /**
   * Given nodes still turn up when they are siblings of each other: with a, b and c under one
   * parent, [a, b] gives b, c and a.
   */
  getAllSiblingsFromList(graph: TreeGraph, ids: readonly string[], includeSelf = false): string[] {
    return [...new Set(ids.flatMap((id) => this.getSiblings(graph, id, includeSelf)))];
  }

  getElectionResults(
    graph: TreeGraph,
    voters: Voters,
    electionIds: readonly string[],
    rules: RuleMap,
  ): ElectionResults[] {
    return Election.getElectionResults(graph, voters, electionIds, rules).results;
  }

  /** Notes in the record what the elections have changed, or all that they have decided. */
  updateGraphStateRecord(
    graph: TreeGraph,
    record: Record<string, NodeFlags>,
    elections: readonly ElectionResults[],
    keys: readonly string[],
    recordAll = true,
  ): void {
    if (!keys.length) return;
    for (const election of elections) {
      // The results of one election are taken to be for the same node, so the first key is enough
      // to find the id. This needs at least one key, hence the early return above.
      const { id } = election[keys[0]];
      const stored = GraphUtils.getState(graph, id, keys);
      const news = keys.filter((key) => recordAll || election[key].result !== stored[key]);
      if (!news.length) continue;
      record[id] = Object.fromEntries(news.map((key) => [key, election[key].result]));
    }
  }

  nodeExists(graph: TreeGraph, id: string): boolean {
    return id in graph.nodes;
  }

  getLeaves(graph: TreeGraph): string[] {
    return Object.keys(graph.nodes).filter((id) => GraphUtils.isLeaf(graph, id));
  }

  /** The node itself comes last. */
  getDescendants(graph: TreeGraph, id: string, includeSelf = false): string[] {
    const ids: string[] = [];
    GraphUtils.depthFirst(graph, (visited) => ids.push(visited), id);
    // The walk reports the start node first, so dropping the first entry leaves only what is below
    // it.
    ids.shift();
    return includeSelf ? [...ids, id] : ids;
  }

  getLeafDescendants(graph: TreeGraph, id: string): string[] {
    const ids = this.getDescendants(graph, id, true);
    return ids.filter((descendant) => GraphUtils.isLeaf(graph, descendant));
  }

  getAllLeafDescendants(graph: TreeGraph, ids: readonly string[]): string[] {
    // Given nodes can lie inside one another, so the set drops leaves found twice. Sorting goes by
    // plain text order ("a10" before "a2") and makes the result independent of the order of `ids`.
    return [...new Set(ids.flatMap((id) => this.getLeafDescendants(graph, id)))].sort();
  }

  /** The leaves that are neither given nor below what is given. */
  getInverseSelection(graph: TreeGraph, ids: readonly string[]): string[] {
    const selection = new Set(this.getAllLeafDescendants(graph, ids));
    return this.getLeaves(graph).filter((id) => !selection.has(id));
  }

  getSiblings(graph: TreeGraph, id: string, includeSelf = false): string[] {
    const parent = GraphUtils.getAncestor(graph, id);
    const ids =
      parent === null ? GraphUtils.getRoots(graph) : GraphUtils.getSuccessors(graph, parent);
    return includeSelf ? ids : ids.filter((sibling) => sibling !== id);
  }

  getNodes(graph: TreeGraph, ids: readonly string[]): TreeGraphNode[] {
    return GraphUtils.getNodes(graph, ids);
  }

  /** Returns what has changed. */
  setState(graph: TreeGraph, id: string, values: NodeFlags): Record<string, boolean | number> {
    const changed: Record<string, boolean | number> = {};
    const node = graph.nodes[id];
    if (!node) return changed;
    for (const [key, value] of Object.entries(values)) {
      // Booleans and numbers live in separate maps, and values of other types are passed over. A
      // value that the node already holds is not reported as changed.
      if (typeof value === 'boolean' && node.boolState[key] !== value) {
        changed[key] = node.boolState[key] = value;
      } else if (typeof value === 'number' && node.numState[key] !== value) {
        changed[key] = node.numState[key] = value;
      }
    }
    return changed;
  }

  /** Lets groups follow the given nodes, or all leaves. Returns the flags that it has set. */
  synchronize(
    graph: TreeGraph,
    rules: RuleMap,
    leafStates?: Record<string, NodeFlags>,
  ): Record<string, NodeFlags> {
    const states = this.calculateGraphStateMap(graph, rules, leafStates);
    for (const [id, state] of Object.entries(states)) this.setState(graph, id, state);
    return states;
  }

  /** Lets all groups follow what is in them. Keeps no record, which would take several times as long. */
  settleGroups(graph: TreeGraph, rules: RuleMap): void {
    const flags = Object.entries(rules);
    const settle = (id: string): Voter => {
      const { boolState } = graph.nodes[id];
      // Children are settled before their group votes, and each call returns the live `boolState`,
      // so a parent counts the flags just decided. A leaf has no list and votes with its flags as
      // they are.
      const voters = graph.successors[id]?.map(settle);
      if (!voters) return boolState;
      for (const [flag, rule] of flags) {
        let votesFor = 0;
        // A flag that a voter lacks counts as a vote against. With three children of which one is
        // shown, `decide` gets 1 and 2.
        for (const voter of voters) if (voter[flag]) votesFor++;
        boolState[flag] = Election.decide(votesFor, voters.length - votesFor, rule);
      }
      return boolState;
    };
    GraphUtils.getRoots(graph).forEach(settle);
  }

  /**
   * Without `leafStates` every decision is recorded; with them, even an empty map, only those that
   * differ from what the graph holds, unless `recordAll` says otherwise.
   */
  calculateGraphStateMap(
    graph: TreeGraph,
    rules: RuleMap,
    leafStates?: Record<string, NodeFlags>,
    recordAll = !leafStates,
  ): Record<string, NodeFlags> {
    const keys = Object.keys(rules);
    const voters = Election.getInitialVoterState(leafStates ?? this.getLeafStates(graph), keys);
    // The copy is shallow: adding groups to the record leaves `voters` alone, and
    // `updateGraphStateRecord` replaces entries instead of writing into the shared ones.
    const record: Record<string, NodeFlags> = copyTable(voters);
    for (let depth = Election.getInitialElectionDepth(voters, graph); depth >= 0; depth--) {
      const elections = Election.getEligibleElections(graph, Object.keys(voters), depth);
      const results = this.getElectionResults(graph, voters, elections, rules);
      this.updateGraphStateRecord(graph, record, results, keys, recordAll);
    }
    return record;
  }

  /** Those of the given nodes that lie below no other. */
  filterGraphAccessors(graph: TreeGraph, ids: readonly string[]): string[] {
    // With the shallowest first, a node's ancestors are judged before the node itself, so it is
    // enough to look among those already kept. This relies on `depth` being up to date.
    const nodes = this.getNodes(graph, ids).sort((a, b) => a.depth - b.depth);
    const kept = new Set<string>();
    for (const { id } of nodes) {
      if (!GraphUtils.getAncestors(graph, id, true).some((above) => kept.has(above))) kept.add(id);
    }
    return [...kept];
  }

  resetDepth(graph: TreeGraph): void {
    GraphUtils.depthFirst(graph, (id) => {
      // Works because the walk reaches a parent before its children. A root has no predecessor, so
      // it finds no parent and gets 0.
      const parent = graph.nodes[graph.predecessors[id]];
      graph.nodes[id].depth = parent ? parent.depth + 1 : 0;
    });
  }

  deleteNode(graph: TreeGraph, id: string, withDescendants = true): void {
    if (!this.nodeExists(graph, id)) return;
    const children = GraphUtils.getSuccessors(graph, id);
    const parent = graph.predecessors[id];
    // Has to come before the deletions, since `getSiblings` looks up the parent through the node.
    // A parent that loses its last child keeps its entry, now an empty list.
    if (parent in graph.successors) graph.successors[parent] = this.getSiblings(graph, id);
    delete graph.nodes[id];
    delete graph.predecessors[id];
    delete graph.successors[id];
    delete graph.roots[id];
    if (withDescendants) for (const child of children) this.deleteNode(graph, child);
  }

  /** For use in attributes of elements. */
  sanitizeNodeID(id: string): string {
    // Turns "a|:b" into "a_b". An id that already reads "a_b" gives the same text, so the result
    // can't be turned back into an id.
    return id.replaceAll('|:', '_');
  }

  /** Returns what has gone. */
  resetAsLeaf(graph: TreeGraph, id: string): string[] {
    // The descendants are collected before anything is deleted, because the walk needs the links.
    // The node itself stays, along with its place under its parent.
    const ids = this.nodeExists(graph, id) ? this.getDescendants(graph, id) : [];
    for (const descendant of ids) {
      delete graph.nodes[descendant];
      delete graph.successors[descendant];
      delete graph.predecessors[descendant];
    }
    delete graph.successors[id];
    return ids;
  }

  private getLeafStates(graph: TreeGraph): Record<string, NodeFlags> {
    const states = createTable<NodeFlags>();
    for (const id of this.getLeaves(graph)) states[id] = graph.nodes[id].boolState;
    return states;
  }
}
