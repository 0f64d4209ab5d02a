/*
 * Turns the node tree of a material's file into nodes of the render library and keeps the outcome
 * in a table by asset id. `collect` first sorts the tree into parts; `createMaterial` then builds
 * the surface, fresnel and cubemap nodes at once, and the texture nodes when the texture loader
 * calls back. The record enters the table only at that point, so `findMaterial` does not see a
 * material that still waits. `init` has to come first, since the nodes are added to the library
 * node it makes, and a reflection has to be loaded before the material that names it.
 */
import type { Node, NodeConfig } from '../../render/types';
import { getContentRoot } from '../core/content-root';
import { log } from '../core/log';
import { utils } from '../core/utils';
import { renderer } from '../renderer/renderer';
import { sceneGraph } from '../scene/graph';
import type { MaterialFlags } from '../scene/renderable';
import { isContentPicture } from './content-id';
import { readKnownWord } from './known-word';
import { reflections } from './reflections';
import { textures, type TextureLayer } from './textures';

/** A node of a material's file. */
interface MaterialNode {
  type?: string;
  id?: string;
  nodes?: MaterialNode[];
  layers?: TextureLayer[];
  flags?: MaterialFlags;
  reflectionId?: string;
  lightmapId?: string;
  glassFactor?: number;
  murkiness?: number;
  /**
   * Lets the members listed in `MATERIAL_MEMBERS` and `FRESNELS` be read by name.
   */
  [member: string]: any;
}

export interface MaterialRecord {
  type: 'material';
  material?: Node;
  glassFactor: number;
  murkiness: number;
  /**
   * By what they apply to, such as "color", not by the member of the file, such as "baseFresnel".
   */
  fresnels?: Record<string, Node>;
  reflection?: Node;
  lightmap?: Node;
  flags?: MaterialFlags;
  /**
   * Refused pictures are missing here, so an index need not match that of the file's layers.
   */
  textures: Node[];
  textureCompressionStats: { compressed: number; uncompressed: number };
}

/** What a file says, sorted. */
interface Parts {
  texture?: MaterialNode;
  material?: MaterialNode;
  flags?: MaterialNode;
  reflection?: Node;
  lightmap?: Node;
}

type Done = (material: MaterialRecord) => void;

/**
 * Only these are copied to the material node; a member that is not listed does not reach it from
 * here.
 */
const MATERIAL_MEMBERS = [
  'workflow',
  'baseColor',
  'specularColor',
  'emitColor',
  'shine',
  'alpha',
  'emit',
  'metallic',
  'roughness',
  'specularf0',
];
const BLACK = { r: 0, g: 0, b: 0 };
const WHITE = { r: 1, g: 1, b: 1 };

/** What changes from the middle of a surface to its edge, and its ends unless they are given. */
const FRESNELS = [
  { member: 'baseFresnel', applyTo: 'color', edge: WHITE, center: BLACK },
  { member: 'alphaFresnel', applyTo: 'alpha', edge: 0, center: 1 },
  { member: 'transparencyFresnel', applyTo: 'transparency', edge: 0, center: 1 },
  { member: 'reflectionFresnel', applyTo: 'reflect', edge: 1, center: 0 },
  { member: 'specularFresnel', applyTo: 'specular', edge: BLACK, center: WHITE },
  { member: 'emitFresnel', applyTo: 'emit', edge: BLACK, center: WHITE },
];

/** "forceAdd" is the one that adds; the texture loader knows it by another name. */
const BLEND_MODES = new Map([
  ['add', 'over'],
  ['forceAdd', 'hack_add'],
]);

let libraryNode: Node;

/** The materials. Whoever wears one shares the state of its nodes. */
export const materials = {
  materials: Object.create(null) as Record<string, MaterialRecord>,

  init(): void {
    const config = { type: 'library', data: 'Materials library' };
    libraryNode = renderer.getLibraryRoot().addNode(config)!;
  },

  // For "heart/skin.red" the model is "heart" and the folder ends in
  // "states/heart/materials/skin/": what follows the first dot of the name does not count.
  parseAsset(assetId: string, tree: MaterialNode, done: Done): void {
    if (!utils.isObject(tree)) throw new Error('No material');
    const [model, name = ''] = assetId.split('/');
    const folder = `${getContentRoot()}states/${model}/materials/${name.split('.')[0]}/`;
    const parts: Parts = {};
    collect(tree, model, folder, parts);
    materials.createMaterial(assetId, parts, done);
  },

  /** Calls back when the pictures are there. Those that take long come in later. */
  createMaterial(assetId: string, parts: Parts, done: Done): void {
    const existing = materials.materials[assetId];
    if (existing) {
      log.warn('Orvex.assets.materials.createMaterial', `Material already loaded: ${assetId}`);
      return done(existing);
    }
    const { material, reflection, lightmap, flags } = parts;
    // A factor of 0 in the file stays 0; only a missing one, or null, becomes 1.
    const record: MaterialRecord = {
      type: 'material',
      glassFactor: material?.glassFactor ?? 1,
      murkiness: material?.murkiness ?? 1,
      textures: [],
      textureCompressionStats: { compressed: 0, uncompressed: 0 },
    };
    if (material) Object.assign(record, createSurface(material));
    if (reflection) record.reflection = shareCubemap(reflection, 'reflect');
    if (lightmap) record.lightmap = shareCubemap(lightmap, 'light');
    if (flags?.flags) {
      const { skybox, billboard, frontface, backfaces, addBlend } = flags.flags;
      record.flags = { skybox, billboard, frontface, backfaces, addBlend };
    }
    const layers = parts.texture?.layers ?? [];
    const finish = () => {
      // Entered before `done`, so that the callback already finds the material by its id.
      materials.materials[assetId] = record;
      done(record);
    };
    textures.load(
      layers,
      (isLate) => {
        // A late picture may find its material destroyed, or destroyed and loaded anew under the
        // same id. Nodes added to the old record would then stay behind, as `destroyAsset` reaches
        // only records of the table.
        if (isLate && materials.materials[assetId] !== record) return;
        for (const layer of layers) addTexture(record, layer);
        // By now the material has been handed out without these textures, so the scene has to be
        // told about them.
        if (isLate) sceneGraph.attachTextures(assetId);
        else finish();
      },
      finish,
    );
  },

  findMaterial(assetId: string): MaterialRecord | null {
    return materials.materials[assetId] ?? null;
  },

  getTextureCompressionStats(): { compressed: number; uncompressed: number } {
    const sum = { compressed: 0, uncompressed: 0 };
    for (const { textureCompressionStats } of Object.values(materials.materials)) {
      sum.compressed += textureCompressionStats.compressed;
      sum.uncompressed += textureCompressionStats.uncompressed;
    }
    return sum;
  },

  /** Without an id, all of them. */
  destroyAsset(assetId?: string): void {
    if (!assetId) return materials.reset();
    const record = materials.materials[assetId];
    if (!record) return;
    const { material, reflection, lightmap, fresnels = {}, textures: layers } = record;
    // The cubemap nodes in this list are the ones that `shareCubemap` added for this material, not
    // those that `reflections` keeps.
    for (const node of [material, reflection, lightmap, ...Object.values(fresnels), ...layers]) {
      node?.destroy();
    }
    delete materials.materials[assetId];
  },

  reset(): void {
    for (const assetId of Object.keys(materials.materials)) materials.destroyAsset(assetId);
  },
};

/** A picture that the GPU refuses, such as one of another site, is left out. */
function addTexture(record: MaterialRecord, layer: TextureLayer): void {
  try {
    // Throws before the count below is reached, so a refused picture counts neither as compressed
    // nor as uncompressed.
    record.textures.push(addNode(layer as NodeConfig));
    record.textureCompressionStats[layer.compressedSrc ? 'compressed' : 'uncompressed']++;
  } catch (error) {
    log.error('Orvex.assets.materials', `Texture failed: ${(error as Error).message}`);
  }
}

/** Of each kind of node, the last one counts. */
function collect(node: MaterialNode, model: string, folder: string, parts: Parts): void {
  // Works on the tree itself: ids and child lists are deleted and layers rewritten in place, so a
  // tree can be collected only once.
  delete node.id;
  if (node.type === 'texture') {
    // Has to check the same path that is joined to the folder afterwards: `uri` if there is one,
    // else `src`.
    const layers = node.layers!.filter((layer) => isContentPicture(layer.uri ?? layer.src ?? ''));
    for (const layer of layers) {
      layer.src = folder + (layer.uri ?? layer.src);
      // No mode counts as "add" and becomes "over", "forceAdd" becomes "hack_add", and a mode that
      // the map does not know stays as it is.
      layer.blendMode = BLEND_MODES.get(layer.blendMode ?? 'add') ?? layer.blendMode;
    }
    parts.texture = { ...node, layers };
  } else if (node.type === 'material') {
    parts.material = node;
    const { reflectionId, lightmapId } = node;
    if (reflectionId) parts.reflection = findReflection(model, reflectionId, 'Reflection');
    if (lightmapId) parts.lightmap = findReflection(model, lightmapId, 'Lightmap');
  } else if (node.type === 'flags') {
    parts.flags = node;
  }
  // Children come after their parent, so a texture node further down replaces one above it.
  for (const child of node.nodes ?? []) collect(child, model, folder, parts);
  delete node.nodes;
}

function findReflection(model: string, id: string, kind: string): Node | undefined {
  // The id "sky" of model "m" is looked up as "m/reflections.sky": the entry "sky" of the library
  // "m/reflections". When it is missing, the material is made without it.
  const record = reflections.reflections[`${model}/reflections.${id}`];
  if (!record) log.error('Orvex.assets.materials.parseManifest', `${kind} not found: ${id}`);
  return record?.node;
}

function createSurface(node: MaterialNode): Pick<MaterialRecord, 'material' | 'fresnels'> {
  // Tests for undefined and not for truth, since 0 is a proper value for members such as `alpha`.
  const members = MATERIAL_MEMBERS.filter((member) => node[member] !== undefined);
  const config = Object.fromEntries(members.map((member) => [member, node[member]]));
  const material = addNode({ ...config, type: 'material' });
  const given = FRESNELS.filter(({ member }) => node[member]);
  if (!given.length) return { material };
  // Ends given in the file win over those of the table. An `alphaFresnel` without ends gets edge 0
  // and center 1, which `toColor` turns into black and white. A power of 0 becomes 1, like a
  // missing one.
  const fresnels = given.map(({ member, applyTo, edge, center }) => {
    const fresnel = node[member];
    const fresnelNode = addNode({
      type: 'fresnel',
      applyTo,
      edgeBias: fresnel.biasEdge,
      centerBias: fresnel.biasCenter,
      power: fresnel.power || 1,
      blendMode: readKnownWord(fresnel.blendMode, ['multiply', 'add'], member),
      edgeColor: toColor(fresnel.edge ?? edge),
      centerColor: toColor(fresnel.center ?? center),
    });
    return [applyTo, fresnelNode];
  });
  return { material, fresnels: Object.fromEntries(fresnels) };
}

/**
 * A number becomes a grey: 0.5 gives 0.5 for each of r, g and b. An object is passed on uncopied,
 * the shared `BLACK` and `WHITE` included.
 */
function toColor(value: number | object): object {
  return typeof value === 'number' ? { r: value, g: value, b: value } : value;
}

/**
 * Names the core of the node that `reflections` holds instead of listing pictures. What it applies
 * to is set anew here, by the role it has in this material.
 */
function shareCubemap(node: Node, applyTo: string): Node {
  return addNode({ type: 'cubemap', applyTo, coreId: node.getCoreId() });
}

function addNode(config: NodeConfig): Node {
  return libraryNode.addNode(config)!;
}
