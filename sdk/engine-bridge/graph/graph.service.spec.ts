/*
 * Tests the building and reading of tree graphs, the voting by which groups get their flags, and
 * the service that applies both to a graph. Small records are turned into real graphs, with
 * nothing mocked, and most cases use one body with seven nodes. Since the service changes graphs
 * in place, cases build their own, and the expected lists also pin down the order of ids.
 */
import { Election } from './election';
import { GraphUtils } from './graph-utils';
import { GraphService } from './graph.service';
import { NodeStateDefaults } from './node-state-defaults';

/**
 * Without children the length is 0, and spreading 0 adds nothing, so a leaf has no "objects" key
 * at all.
 */
const item = (objectId: string, objects: object[] = [], rest = {}) => ({
  objectId,
  ...(objects.length && { objects }),
  ...rest,
});

/** body > [arm > [hand > [thumb, palm], elbow], head] */
const createBody = (shown: string[] = []) =>
  GraphUtils.createGraphFromSrc(
    [
      item('body', [
        item('arm', [item('hand', [item('thumb'), item('palm')]), item('elbow')]),
        item('head'),
      ]),
    ],
    undefined,
    undefined,
    { shown: (id) => shown.includes(id) },
  );

describe('GraphUtils', () => {
  it('builds a graph and stores values by their type', () => {
    // Covers both kinds of accessor: label and layer name a source field, while pickable is
    // computed from the id. The id "constructor" is there because plain objects inherit a property
    // of that name, which a lookup or an "in" check would find by mistake.
    const graph = GraphUtils.createGraphFromSrc(
      [item('a', [item('b', [], { name: 'B', layer: 3 }), item('constructor')])],
      'objectId',
      'objects',
      { label: 'name', layer: 'layer', pickable: (id) => id === 'b' },
    );
    expect(graph.nodes['b']).toEqual({
      id: 'b',
      depth: 1,
      label: 'B',
      boolState: { pickable: true },
      numState: { layer: 3 },
    });
    expect(graph.successors).toEqual({ a: ['b', 'constructor'] });
    expect(graph.predecessors).toEqual({ b: 'a', constructor: 'a' });
    // Both tables must hold the same object, or a change through one would be missed in the other.
    expect(graph.roots['a']).toBe(graph.nodes['a']);
    // An id that isn't in the graph is no leaf, though it has no children either.
    expect(['a', 'b', 'constructor', 'c'].map((id) => GraphUtils.isLeaf(graph, id))).toEqual([
      false,
      true,
      true,
      false,
    ]);
  });

  it('prunes hidden objects and lifts what stays below them', () => {
    const source = [item('a', [item('b', [item('d')]), item('c')])];
    const prune = (map: Record<string, boolean>, inherited?: boolean) =>
      GraphUtils.pruneHiddenObjects(source, map, inherited);
    // With a hidden, b moves up into its place. Unnamed nodes follow what is above: d stays
    // because of b, and c goes because of a.
    expect(prune({ a: false, b: true })).toEqual([
      { objectId: 'b', objects: [{ objectId: 'd', objects: [] }] },
    ]);
    // Here a and b stay through the inherited true, so one child is left once c is gone.
    expect(prune({ c: false }, true)).toMatchObject([{ objectId: 'a', objects: [{}] }]);
    // Pruning works on copies; the source still has both children.
    expect(source[0].objects).toHaveLength(2);
  });

  it('walks up and down', () => {
    const graph = createBody();
    const visited: string[] = [];
    GraphUtils.depthFirst(graph, (id) => visited.push(id));
    expect(visited).toEqual(['body', 'arm', 'hand', 'thumb', 'palm', 'elbow', 'head']);
    expect(GraphUtils.getAncestors(graph, 'thumb')).toEqual(['hand', 'arm', 'body']);
    expect(GraphUtils.getAncestors(graph, 'hand', true, 'descending')).toEqual([
      'body',
      'arm',
      'hand',
    ]);
    // The hand is the parent of two of them but comes once, and body adds nothing, being a root.
    // The order is that of first meeting.
    expect(GraphUtils.getAllAncestorsFromList(graph, ['palm', 'body', 'thumb', 'head'])).toEqual([
      'hand',
      'body',
    ]);
  });

  it('begins the nodes of a chapter with its flags', () => {
    const accessors = NodeStateDefaults(['glow']);
    const graph = GraphUtils.createGraphFromSrc([item('a')], 'objectId', 'objects', accessors);
    // Comparing entries rather than objects checks the order of the flags too. Extra ones follow
    // the fixed ones and begin as false.
    expect(Object.entries(graph.nodes['a'].boolState)).toEqual([
      ['shown', false],
      ['selected', false],
      ['pickable', true],
      ['glow', false],
    ]);
  });
});

describe('Election', () => {
  // Dissenters are the children that voted against the outcome, whichever it is. In a tie of 1 to
  // 1 the majority rule gives false, so the one that voted true dissents.
  it.each([
    ['trueWins', { a: false, b: false, c: true }, true, ['a', 'b']],
    ['trueWins', { a: false }, false, []],
    ['falseWins', { a: true, b: false }, false, ['a']],
    ['falseWins', { a: true, b: true }, true, []],
    ['majorityWins', { a: true, b: false }, false, ['a']],
    ['majorityWins', { a: true, b: false, c: true }, true, ['b']],
  ] as const)('%s of %j: %s, against %j', (rule, votes, result, dissenters) => {
    const ids = Object.entries(votes);
    const votesFor = ids.filter(([, vote]) => vote).map(([id]) => id);
    const votesAgainst = ids.filter(([, vote]) => !vote).map(([id]) => id);
    const tally = { shown: { votesFor, votesAgainst } };
    // Those in favour come first, as in the result, whatever order the votes were given in.
    const voters = [...votesFor, ...votesAgainst];
    expect(Election.buildElectionResult('p', tally, { shown: rule })).toEqual({
      shown: { id: 'p', result, dissenters, voters },
    });
  });
});

describe('GraphService', () => {
  // One instance serves the cases below, as what they change lies in the graphs.
  const service = new GraphService();
  const getShown = (graph: ReturnType<typeof createBody>) =>
    Object.values(graph.nodes)
      .filter(({ boolState }) => boolState['shown'])
      .map(({ id }) => id);

  it('lets groups follow a changed leaf, and records only what changes', () => {
    const graph = createBody();
    const states = { thumb: { shown: true } };
    // The palm isn't named, so it votes with its own false. One true is enough, and the result
    // climbs level by level to the root.
    expect(service.synchronize(graph, { shown: 'trueWins' }, states)).toEqual({
      thumb: { shown: true },
      hand: { shown: true },
      arm: { shown: true },
      body: { shown: true },
    });
    expect(getShown(graph)).toEqual(['body', 'arm', 'hand', 'thumb']);
    // The given states come back even if nothing changed; the groups, already right, don't.
    expect(service.synchronize(graph, { shown: 'trueWins' }, states)).toEqual(states);
    // An empty map means no voters and so no elections, unlike a missing map, which calls on the
    // leaves.
    expect(service.synchronize(graph, { shown: 'trueWins' }, {})).toEqual({});
  });

  it('waits with voters until the level of their parent has come', () => {
    const graph = createBody(['body', 'arm', 'hand', 'thumb', 'palm', 'elbow', 'head']);
    // These lie at depths 3, 1 and 2. Voting starts with the parents at depth 2, so elbow must
    // wait for arm at depth 1, and head for body at depth 0.
    const hidden = { thumb: { shown: false }, head: { shown: false }, elbow: { shown: false } };
    service.synchronize(graph, { shown: 'falseWins' }, hidden);
    expect(getShown(graph)).toEqual(['palm']);
  });

  it('lets all leaves vote when none are given', () => {
    // Arm starts as shown although it is a group, so the vote has to turn it off.
    const graph = createBody(['palm', 'head', 'arm']);
    // Hand ties 1 to 1 and becomes false; arm then has two against; body ties again, with head for
    // and arm against.
    expect(service.synchronize(graph, { shown: 'majorityWins' })).toEqual({
      thumb: { shown: false },
      palm: { shown: true },
      elbow: { shown: false },
      head: { shown: true },
      hand: { shown: false },
      arm: { shown: false },
      body: { shown: false },
    });
    expect(getShown(graph)).toEqual(['palm', 'head']);

    const settled = createBody(['palm', 'head', 'arm']);
    service.settleGroups(settled, { shown: 'majorityWins' });
    // Settling the groups must end in the same graph as a vote of the leaves from the same start.
    expect(settled).toEqual(graph);
  });

  it('finds leaves, siblings and the topmost', () => {
    const graph = createBody();
    // An empty list still counts as having an entry, so head is no longer a leaf, yet has none
    // below it.
    graph.successors['head'] = [];
    expect(service.getDescendants(graph, 'arm', true)).toEqual([
      'hand',
      'thumb',
      'palm',
      'elbow',
      'arm',
    ]);
    expect(service.getLeafDescendants(graph, 'thumb')).toEqual(['thumb']);
    expect(service.getLeafDescendants(graph, 'head')).toEqual([]);
    // The thumb is given itself and also lies below arm, but may come only once.
    expect(service.getAllLeafDescendants(graph, ['thumb', 'arm'])).toEqual([
      'elbow',
      'palm',
      'thumb',
    ]);
    expect(service.getInverseSelection(graph, ['hand'])).toEqual(['elbow']);
    expect(service.getSiblings(graph, 'body')).toEqual([]);
    expect(service.getAllSiblingsFromList(graph, ['palm', 'hand'], true)).toEqual([
      'thumb',
      'palm',
      'hand',
      'elbow',
    ]);
    // Thumb drops out because hand, above it, is in the list, and "gone" because the graph lacks
    // it.
    expect(service.filterGraphAccessors(graph, ['thumb', 'head', 'gone', 'hand'])).toEqual([
      'head',
      'hand',
    ]);
  });

  it('writes out a node with the wanted flags', () => {
    const graph = createBody(['palm']);
    const keys = { shown: '' };
    // The filter leaves out thumb. Palm, a leaf, is written without a list of children.
    expect(service.serializeNode(graph, graph.nodes['hand'], keys, (id) => id !== 'thumb')).toEqual(
      { id: 'hand', shown: false, children: [{ id: 'palm', shown: true }] },
    );
  });

  it('stores flags and numbers that differ', () => {
    const graph = createBody(['palm']);
    const values = { shown: true, layer: 2, label: 'x' };
    // Shown is true already and the label is neither flag nor number, so just the layer is stored
    // and reported.
    expect(service.setState(graph, 'palm', values)).toEqual({ layer: 2 });
    expect(graph.nodes['palm'].numState).toEqual({ layer: 2 });
    expect(service.setState(graph, 'gone', values)).toEqual({});
  });

  it('removes nodes', () => {
    const graph = createBody();
    service.deleteNode(graph, 'hand');
    // What lies below the hand goes with it, so thumb and palm are missing too.
    expect(Object.keys(graph.nodes)).toEqual(['body', 'arm', 'elbow', 'head']);
    expect(graph.successors['arm']).toEqual(['elbow']);
    expect(service.resetAsLeaf(graph, 'elbow')).toEqual([]);
    expect(service.resetAsLeaf(graph, 'body')).toEqual(['arm', 'elbow', 'head']);
    // The entries themselves must be gone: an empty list left behind would keep body from being a
    // leaf.
    expect([graph.successors, graph.predecessors]).toEqual([{}, {}]);
    expect(service.getLeaves(graph)).toEqual(['body']);
  });

  it('counts anew how deep nodes lie', () => {
    const graph = createBody();
    // Moves head from body to below hand by editing the tables, which leaves its stored depth at 1
    // until the recount makes it 3.
    graph.successors['body'] = ['arm'];
    graph.successors['hand'].push('head');
    graph.predecessors['head'] = 'hand';
    service.resetDepth(graph);
    expect(Object.values(graph.nodes).map(({ depth }) => depth)).toEqual([0, 1, 2, 3, 3, 2, 3]);
  });

  it('makes ids fit for attributes', () => {
    // Only the pair "|:" becomes an underscore; a single bar or colon stays.
    expect(service.sanitizeNodeID('a|:b|:c|d:e')).toBe('a_b_c|d:e');
  });
});
