/*
 * Tests the node tree through a real scene: editing, destruction, refused edits, reuse of ids,
 * walking and unknown types. One scene serves all tests, while each gets a fresh root with the
 * same ids, so the root has to be destroyed after each. Most checks compare the ids of a node's
 * direct children, joined in order.
 */
import { createTestScene } from '../display/test-scene';
import { spyOnErrors } from '../gl/test-context';
import type { Node } from './node';

describe('node tree', () => {
  const scene = createTestScene();
  let root: Node;
  const ids = (node: Node | null = root) =>
    node!
      .getNodes()
      .map(({ id }) => id)
      .join(' ');
  const get = (id: string) => scene.engine.findNode(id)!;

  /** x, parent (with a and b) and y. */
  beforeEach(() => {
    root = scene.addNode({
      nodes: [{ id: 'x' }, { id: 'parent', nodes: [{ id: 'a' }, { id: 'b' }] }, { id: 'y' }],
    })!;
  });
  afterEach(() => {
    root.destroy();
    vi.restoreAllMocks();
  });

  it('is edited in place', () => {
    // `addNodes` starts from the end of its list, hence the reversed order.
    get('x').addNodes([{ id: '1' }, { id: '2' }, { id: '3' }]);
    expect(ids(get('x'))).toBe('3 2 1');
    get('x').insertNode({ id: 'in' }, 1);
    expect(ids(get('x'))).toBe('3 in 2 1');

    // Without an index the new node goes between the parent and its children, which `addNodes`
    // reverses from a b to b a.
    get('parent').insertNode({ id: 'between' });
    expect([ids(get('parent')), ids(get('between'))]).toEqual(['between', 'b a']);
    get('between').splice();
    expect(ids(get('parent'))).toBe('b a');
    get('parent').splice();
    expect(ids()).toBe('x b a y');

    // From x b a y, taking out a leaves x b y; then b goes by id and x by index.
    const a = get('a').disconnect()!;
    get('y').addNode(a);
    expect([ids(), a.parent]).toEqual(['x b y', get('y')]);
    root.removeNode('b');
    root.removeNodeAt(0);
    expect(ids()).toBe('y');
  });

  it('leaves its siblings alone once it is destroyed', () => {
    const x = get('x').destroy();
    // The destroyed node still has its parent set, but `splice` has to leave y where it is.
    expect(x.splice()).toBeNull();
    expect(ids()).toBe('parent y');
  });

  it('refuses what would tear it, and says so', () => {
    const onError = spyOnErrors();
    const a = get('a');
    expect(root.addNode(a)).toBeNull();
    expect(root.insertNode(null)).toBeNull();
    expect(root.addNode('nobody')).toBeNull();
    root.removeNode('a');
    root.removeNode('nobody');
    // One for each of the five calls above; the last check shows that the tree is unchanged.
    expect(onError).toHaveBeenCalledTimes(5);
    expect(onError).toHaveBeenCalledWith(expect.anything(), expect.stringContaining(': a'));
    expect([ids(), ids(get('parent'))]).toEqual(['x parent y', 'a b']);
  });

  it('frees an id for the next node of that name', () => {
    const onError = spyOnErrors();
    get('parent').destroy();
    const next = root.addNode({ id: 'parent', nodes: [{ id: 'a' }] })!;
    expect([get('parent'), ids(next)]).toEqual([next, 'a']);
    // This id is also the name of a member that plain objects inherit, and must not count as
    // taken.
    root.addNode({ id: 'constructor' });
    expect(onError).not.toHaveBeenCalled();
  });

  it('is walked in each direction until someone says stop', () => {
    const walk = (options: object, last = '') => {
      const seen: unknown[] = [];
      // `push` returns the new length, which is at least 1, so the visitor's answer is the
      // comparison of ids.
      root.eachNode(({ id }) => seen.push(id) && id === last, options);
      return seen.join(' ');
    };
    expect(walk({})).toBe('x parent y');
    expect(walk({ breadthFirst: true })).toBe('x parent y a b');
    expect(walk({ depthFirst: true })).toBe('x parent a b y');
    expect(walk({ depthFirst: true }, 'a')).toBe('x parent a');
    expect(get('a').getParentOfType('scene')).toBe(scene);
    // x, parent and y, then a and b from below.
    expect(root.findNodesByType('node', true)).toHaveLength(5);
    expect(root.hasNode('parent')).toBe(true);
    expect(() => root.node('a')).toThrow("Plexora.Node.node - node not found: 'a'");
  });

  it('makes a plain node of an unknown type, and draws nothing below a library', () => {
    const error = vi.spyOn(console, 'error').mockReturnValue();
    expect(root.addNode({ type: 'foo' })).toBeNull();
    // The node is attached even though `addNode` returned null.
    expect(root.getLastNode()!.type).toBe('foo');
    expect(error).toHaveBeenCalledOnce();
    expect(root.addNode({ type: 'toString' })).toBeNull();

    root.addNode({ type: 'library', nodes: [{ type: 'geometry/box' }] });
    scene.render();
    expect(scene.engine.display._objects).toEqual({});
  });
});
