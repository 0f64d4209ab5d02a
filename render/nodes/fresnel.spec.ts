/*
 * Tests the fresnel node through the state that an object below it is compiled with, through
 * pixels and through its setters. A helper nests the given configs around a quad, renders and
 * returns that object's state. The shared scene keeps the nodes of earlier tests, so each object
 * is found by an id of its own.
 */
import { Plexora_error } from '../core/errors';
import { createTestScene, expectPixel, material, quad } from '../display/test-scene';
import { Plexora } from '../plexora';
import type { NodeConfig } from '../types';
import type { Fresnel } from './fresnel';

const grey = (value: number) => ({ r: value, g: value, b: value });

const scene = createTestScene();

/** The fresnels that an object below the nodes is drawn with. */
function getState(...configs: NodeConfig[]) {
  const id = `object-${Math.random()}`;
  const shape = quad({}, { id });
  // Built from the inside out: the last config lands right around the shape, the first one
  // outermost.
  scene.addNode(
    configs.reduceRight((below, config) => ({ type: 'fresnel', ...config, nodes: [below] }), shape),
  );
  scene.render();
  return scene.engine.display._objects[id].fresnel;
}

describe('fresnel node', () => {
  it('adds its channel to those around it, or replaces it', () => {
    const color = { applyTo: 'color' };
    const specular = { applyTo: 'specular' };
    const red = { applyTo: 'color', blendMode: 'add', centerColor: { r: 1, g: 0, b: 0 } };
    // The letter names the channel and the number is the blend bit, 1024 for multiply and 512 for
    // add.
    expect(getState(color, specular).hash).toBe('d1024;s1024;');
    const state = getState(color, specular, red);
    expect(state.hash).toBe('d512;s1024;');
    // The fourth number is the bias, still at its default of 1.
    expect([...state.diffuse!.centerColor]).toEqual([1, 0, 0, 1]);
    expect(getState({}).hash).toBe('');
  });

  // Alpha is opaque from 1 upwards and transparency from 0 downwards, so 1 to 0 is opaque at one
  // end in both, on opposite sides.
  it.each([
    ['alpha', 1, 0, true, true],
    ['alpha', 0.5, 0, true, false],
    ['transparency', 1, 0, true, true],
    ['transparency', 1, 0.5, true, false],
    ['emit', 1, 0, false, false],
  ])('%s from %d to %d', (applyTo, center, edge, transparent, partiallyOpaque) => {
    const config = { applyTo, centerColor: grey(center), edgeColor: grey(edge) };
    // The inner specular node does not fade anything itself, so both flags must have come down
    // from the outer one.
    const state = getState(config, { applyTo: 'specular' });
    expect([state.transparent, state.partiallyOpaque]).toEqual([transparent, partiallyOpaque]);
  });

  it('hides what lies behind once its colours make it opaque', () => {
    const scene = createTestScene();
    scene.setTransparencyMode(Plexora.TRANSPARENCY_FLAGS.IMPROVED_ALPHA);
    const half = { applyTo: 'alpha', centerColor: grey(0.5), edgeColor: grey(0.5) };
    const nodes = [quad({ z: 1 }, { normals: [0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1] })];
    const veil = scene.addNode({ type: 'fresnel', ...half, nodes }) as Fresnel;
    scene.addNode(material(0, 1, 0, 0.5, quad()));
    expectPixel(scene, 0, 0, [0, 128, 0, 191]);
    // The first call already takes the veil from nowhere opaque to opaque, which has its objects
    // compiled anew. The second no longer changes that.
    veil.setCenterColor(grey(1)).setEdgeColor(grey(1));
    expectPixel(scene, 0, 0, [0, 0, 0, 255]);
  });

  it('reports a channel that it does not know, and feeds none', () => {
    const fatalError = vi.spyOn(Plexora_error, 'fatalError').mockImplementation(() => {});
    // The name of a field, not of a channel.
    expect(getState({ applyTo: 'diffuse' }).hash).toBe('');
    expect(fatalError).toHaveBeenCalledTimes(1);
    // An unknown blend mode still feeds the channel, with 0 as its blend bit.
    expect(getState({ applyTo: 'emit', blendMode: 'over' }).hash).toBe('e0;');
    expect(fatalError).toHaveBeenLastCalledWith(4, expect.stringContaining('blendMode'));
  });

  it('keeps the biases beside the colours', () => {
    const node = scene.addNode({
      type: 'fresnel',
      centerBias: 0.7,
      edgeBias: 0.1,
      power: 3,
    }) as Fresnel;
    // Left out components fall back to 1 at the centre and to 0 at the edge, not to their previous
    // values.
    node.setCenterColor({ r: 0.5 }).setEdgeColor({ g: 0.5 });
    expect(node.getCenterColor()).toEqual({ r: 0.5, g: 1, b: 1 });
    expect(node.getEdgeColor()).toEqual({ r: 0, g: 0.5, b: 0 });
    const shape = [node.getCenterBias(), node.getEdgeBias(), node.getPower()];
    // Biases are stored as 32-bit floats, which hold 0.7 only approximately.
    expect(shape).toEqual([0.7, 0.1, 3].map((value) => expect.closeTo(value, 5)));
    node.setCenterBias(null);
    expect(node.getCenterBias()).toBe(1);
  });
});
