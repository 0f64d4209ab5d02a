/*
 * Checks the switch on real scene nodes: which cube maps take on the core id of the chosen entry,
 * which are left alone, and what a mesh does with its cube map afterwards. Both tests share one
 * engine and run in order, since the second needs the engine and the `lib.chosen` entry that the
 * first sets up.
 */
import { Orvex } from '../orvex';
import type { Node } from '../../render/types';
import { createCube } from '../scene/cube-for-tests';
import { startEngine } from '../start-for-tests';

const { assets, log, renderer } = Orvex;

describe('cube maps', () => {
  it('are all switched to one, but for those of the libraries', () => {
    startEngine();
    vi.spyOn(log, 'error').mockReturnValue();
    const scene = renderer.getScene();
    const library = renderer.graph.libraryRootNode!;
    const [chosen, other] = ['chosen', 'other'].map((coreId) => {
      return library.addNode({ type: 'cubemap', coreId })!;
    });
    assets.reflections.reflections['lib.chosen'] = { node: chosen } as any;
    const child = { type: 'properties', properties: { name: 'below' } };
    // A cube map within a cube map, with a child of another type below it: both levels have to be
    // replaced and the child carried along.
    const nested = { type: 'cubemap', coreId: 'other', nodes: [child] };
    const root = scene.addNode({
      nodes: [
        { type: 'cubemap', coreId: 'chosen' },
        { type: 'cubemap', coreId: 'other', nodes: [nested] },
      ],
    })!;
    const describeNode = (node: Node): unknown =>
      node.type === 'cubemap' ? [node.getCoreId(), ...node.nodes.map(describeNode)] : node.type;

    renderer.reflections.setEnabled('lib.missing');
    expect(log.error).toHaveBeenCalledExactlyOnceWith(
      'Orvex.renderer.reflections.setEnabled',
      'reflection not found: lib.missing',
    );
    renderer.reflections.setEnabled('lib.chosen');
    expect(root.nodes.map(describeNode)).toEqual([
      ['chosen'],
      ['chosen', ['chosen', 'properties']],
    ]);
    // `other` differs from the chosen one too, yet has to stay in its library.
    expect(library.nodes).toEqual([chosen, other]);
    const nodes = [...root.nodes];
    // By now the cube maps below `root` have the chosen core id, so this switch finds none of them
    // to replace.
    renderer.lightmaps.setEnabled('lib.chosen');
    renderer.lightmaps.clearEnabled();
    expect(root.nodes).toEqual(nodes);
    renderer.compile();
  });

  it('go with the material that brought them, also once they have been switched', () => {
    const [mesh] = createCube('cube').renderables;
    const wear = (materialId: string, reflection?: Node) => {
      assets.materials.createMaterial(materialId, { reflection }, () => {});
      mesh.setMaterial(materialId);
    };
    const countCubemaps = () => {
      let count = 0;
      mesh.rootNode.eachNode((node) => void (count += +(node.type === 'cubemap')));
      return count;
    };
    wear('mirror', renderer.graph.libraryRootNode!.addNode({ type: 'cubemap' })!);
    renderer.reflections.setEnabled('lib.chosen');
    expect(countCubemaps()).toBe(1);
    // The mesh has to take away the substitute here, not the node that came with the material.
    wear('matt');
    expect(countCubemaps()).toBe(0);
  });
});
