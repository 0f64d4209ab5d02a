/*
 * Registers the cube map node and compiles what the objects below it are drawn with. The settings
 * and the texture live in a core that several nodes may share, and only its first user fills it.
 * Compiling adds that core to the layers of the enclosing cube maps and builds a hash from them,
 * then passes the state on to the nodes below.
 */
import { errors, Plexora_error } from '../core/errors';
import { CUBEMAP_FLAGS } from '../core/flags';
import { Plexora_NodeFactory } from '../core/node-factory';
import type { NodeConfig, StateCore } from '../types';
import { loadCubeFaces, type CubeOwner } from './cube-faces';
import { Node } from './node';
import { StateStack } from './state-stack';

/**
 * Being a `CubeOwner` too, the core is handed to the face loader, which writes texture, mip levels
 * and pictures straight into it.
 */
export interface CubemapLayerCore extends StateCore, CubeOwner {
  /** One of `CUBEMAP_FLAGS`. */
  applyTo: number;
  blendMode: string;
  intensity: number;
  space: string;
}

export interface CubemapState extends StateCore {
  /** From the outermost node to the innermost. */
  layers?: CubemapLayerCore[];
  /**
   * Tells apart the kinds and order of layers. Intensity and texture are not part of it.
   */
  hash: string;
}

const states = new StateStack<CubemapState>('cubemap', {
  type: 'cubemap',
  coreId: null,
  stateId: 0,
  useCount: 0,
  empty: true,
  hash: '',
});

/** Adds an environment to the objects below: mirrored in them, or lighting them. */
export class Cubemap extends Node {
  declare core: CubemapLayerCore;
  private state?: CubemapState;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('cubemap', Cubemap);
  }

  override _init(config: NodeConfig): void {
    const { core } = this;
    // A later node that shares the core must not reset it or load the faces again.
    if (core.useCount !== 1) return;
    const { src, intensity } = config as { src?: string[]; intensity?: number };
    const applyTo = config['applyTo'] || 'reflect';
    const blendMode = config['blendMode'] || 'multiply';
    const space = config['space'] || 'world';
    if (blendMode !== 'add' && blendMode !== 'multiply') {
      const message =
        "cubemap blendMode value is unsupported - should be either 'add' or 'multiply'";
      Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
    }
    const isTarget = applyTo === 'reflect' || applyTo === 'light';
    if (!isTarget) {
      const message =
        "cubemap applyTo value is unsupported - should be either 'reflect' or 'light'";
      Plexora_error.fatalError(errors.NODE_CONFIG_EXPECTED, message);
    }
    if (space !== 'world' && space !== 'view') {
      const message = `cubemap 'space' value is unsupported: '${space}' - should be 'view' or 'world'`;
      Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
    }
    core.blendMode = blendMode;
    core.applyTo = isTarget ? CUBEMAP_FLAGS[applyTo as keyof typeof CUBEMAP_FLAGS] : 0;
    core.intensity = intensity ?? 1;
    // Reflections are always looked up in world space; only light can use the view's.
    core.space = applyTo === 'reflect' ? 'world' : space;
    // The count is read when the pictures arrive, not now, so a core released meanwhile gets no
    // texture.
    const load = () => loadCubeFaces(this.engine, src, core, () => core.useCount > 0);
    core.webglRestored = () => {
      // The old texture went with the lost context. Clearing it first keeps the loader from
      // destroying it, and pictures already loaded are uploaded without being fetched again.
      core.texture = undefined;
      load();
    };
    load();
  }

  override _compile(): void {
    this.state ??= this.engine._coreFactory.getCore('cubemap') as CubemapState;
    const { layers = [] } = states.getEnclosing(this);
    // A new array, because the enclosing state still needs its own layers unchanged.
    this.state.layers = [...layers, this.core];
    this.state.hash = this.state.layers
      .map(({ applyTo, space, blendMode }) => `/${applyTo}/${space}/${blendMode}`)
      .join('');
    states.compileBelow(this, this.state);
  }

  override _destroy(): void {
    // The count still includes this node, so 1 means that no other one uses the texture.
    if (this.core.useCount === 1) this.core.texture?.destroy();
    if (this.state) this.engine._coreFactory.putCore(this.state);
  }
}
