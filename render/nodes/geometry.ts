/*
 * Turns a node's config into typed arrays and GPU buffers, and gives the display an object that
 * draws them. The arrays and buffers live in a core that several nodes may share: the first user
 * fills it, the last one frees it, and each node keeps its own backfaces, blending and layer.
 * Initialization reads the arrays, uploads them and counts them; compiling then writes the hash
 * and builds the display object. Setters write to the buffer and to the stored array alike,
 * because the stored arrays are what a restored context is filled from. Counts of what is drawn
 * are kept apart from the array lengths, so a mesh can shrink without being stored anew.
 */
import { errors, Plexora_error } from '../core/errors';
import { library } from '../core/library';
import { Plexora_events } from '../core/library-events';
import { Plexora_NodeFactory } from '../core/node-factory';
import type { Plexora_Object } from '../display/object';
import { ArrayBuffer, createVertexBuffer } from '../gl/array-buffer';
import type { Box, MemoryKind, NodeConfig } from '../types';
import type {
  BufferArray,
  GeometryArrays,
  IndexArray,
  Plexora_GeometryCore,
} from './geometry-core';
import type { TriangleKdNode } from './kd-tree';
import { Node } from './node';

export type { Plexora_GeometryCore } from './geometry-core';

type Numbers = ArrayLike<number>;
type BufferName =
  | 'vertexBuf'
  | 'normalBuf'
  | 'colorBuf'
  | 'indexBuf'
  | 'pointScaleRotationBuf'
  | 'pointUVTranslateBuf';

/**
 * Texture coordinates and tangents are lists with one entry per set, so the common path in update
 * can't take them; setUV handles the former.
 */
type Attribute = Exclude<keyof GeometryArrays, 'uvs' | 'tangents'>;

/** Names of primitives in the order of their GL constants, which count from 0. */
const PRIMITIVES = [
  'points',
  'lines',
  'line-loop',
  'line-strip',
  'triangles',
  'triangle-strip',
  'triangle-fan',
];

/** A mesh that is drawn with the states around it. */
export class Geometry extends Node {
  declare core: Plexora_GeometryCore;
  /**
   * These initial values are assigned after the constructor of Node has run, so _init must be
   * called on the finished node or they would overwrite what it read from the config.
   */
  backfaces = true;
  addBlend = false;
  /** Transparent objects are drawn layer by layer. */
  layer = 0;
  /** Told of the display object after each build. */
  onObjectCreate: ((object: Plexora_Object) => void) | null = null;
  /** Around the stored positions. A node that shares its mesh has none. */
  private boundary: Box | null = null;
  /**
   * Set by _init for the node that makes the mesh, and by dropShape after new positions or
   * indices. It starts out false, which is why a node that merely joins a mesh answers null.
   */
  private boundaryDirty = false;
  private source: Record<string, unknown> = {};

  static load(): void {
    Plexora_NodeFactory.addNodeType('geometry', Geometry);
  }

  override _init(config: NodeConfig): void {
    const { core } = this;
    // A higher count means that the core is already filled. The rest of the config is then
    // ignored, states included, and nothing is uploaded or counted a second time.
    if (core.useCount !== 1) return;
    this.backfaces = config['backfaces'] !== false;
    this.addBlend = config['addBlend'] === true;
    this.layer = config['layer'] ?? 0;
    this.onObjectCreate = config['onObjectCreate'] ?? null;
    this.boundaryDirty = true;

    const { primitive = 'triangles', pointSize, pointUVScale } = config as Record<string, any>;
    // An unknown name is reported and leaves core.primitive unset, while the rest of the setup
    // still runs. The name itself is kept as given.
    if (!PRIMITIVES.includes(primitive)) reportPrimitive(primitive);
    else core.primitive = PRIMITIVES.indexOf(primitive);
    core.primitiveName = primitive;
    core.pointSize = pointSize || 1;
    core.pointUVScale = pointUVScale ?? new Float32Array([1, 1]);
    core.positionDecodeMat = config['positionDecodeMat'] ?? null;
    // The matrix alone decides whether positions count as compressed, and likewise for texture
    // coordinates. Normals are judged by their array type instead.
    core.compressedPositions = !!core.positionDecodeMat;
    core.uvDecodeMats = config['uvDecodeMats'] ?? null;
    core.compressedUVs = !!core.uvDecodeMats;
    core.arrays = readArrays(config);
    // The number to draw starts at the full length and follows the setters from then on. Twelve
    // position values make 4 vertices.
    core.drawnVertices = (core.arrays.positions?.length ?? 0) / 3;
    core.drawnIndices = core.arrays.indices?.length ?? 0;
    core.compressedNormals = core.arrays.normals instanceof Int8Array;
    core.stats = this.engine.stats;
    // Lets the core make vertex buffers of its own without knowing the engine. The context is
    // looked up at each call, not held on to.
    core.createBuffer = (data, itemSize, normalize) =>
      createVertexBuffer(this.engine.canvas.gl!, data, itemSize, normalize);
    core.webglRestored = () => this.restoreBuffers();
    this.buildBuffers();
    this.countUp();
  }

  /**
   * Works from the stored arrays alone, so _init and restoreBuffers can both use it. An attribute
   * without an array gets no buffer.
   */
  private buildBuffers(): void {
    const { core } = this;
    const gl = this.engine.canvas.gl!;
    const create = core.createBuffer!;
    const { positions, normals, uvs, colors, indices } = core.arrays!;
    const { pointScaleRotations, pointUVTranslates } = core.arrays!;
    core.transparent = !!colors;
    try {
      core.vertexBuf = positions && create(positions, 3);
      // Compressed normals are two signed bytes per vertex, normalized when read; others are three
      // floats.
      core.normalBuf =
        normals && create(normals, core.compressedNormals ? 2 : 3, core.compressedNormals);
      // The list is put into the core before it is filled, so that a failure partway leaves the
      // finished buffers where destroyBuffers can reach them.
      core.uvBufs = uvs && [];
      // Empty sets get no buffer, and uvSets records which set each buffer belongs to. With sets
      // of 8, 0 and 8 values it is [0, 2], so uvBufs[1] holds set 2.
      core.uvSets = [...(uvs ?? []).keys()].filter((set) => uvs![set].length);
      for (const set of core.uvSets) core.uvBufs!.push(create(uvs![set], 2));
      core.colorBuf = colors && create(colors, 4, true);
      core.indexBuf =
        indices &&
        new ArrayBuffer(gl, gl.ELEMENT_ARRAY_BUFFER, indices, indices.length, 1, gl.STATIC_DRAW);
      core.pointScaleRotationBuf = pointScaleRotations && create(pointScaleRotations, 2, true);
      core.pointUVTranslateBuf = pointUVTranslates && create(pointUVTranslates, 2, true);
    } catch (error) {
      // Gives back the buffers made before the failure, so a mesh is either fully uploaded or not
      // at all.
      core.destroyBuffers();
      const message = `Failed to allocate geometry: ${(error as Error).message}`;
      Plexora_error.fatalError(errors.ERROR, message);
    }
  }

  /** The old ones died with their context. */
  private restoreBuffers(): void {
    // References are dropped without deleting anything. Tangents and picking buffers are not made
    // again here, only cleared. The drawn counts are left alone, so a mesh that had shrunk stays
    // that way.
    const { core } = this;
    core.tangentBufs = [];
    core.pickPositionsBuf = undefined;
    core.pickColorsBuf = undefined;
    // Emptied but not removed: whether the list exists is part of the hash, and a mesh that had no
    // tangents must not gain them.
    if (core.arrays?.tangents) core.arrays.tangents = [];
    for (const mesh of core.morphed.values()) mesh.forgetBuffers();
    this.buildBuffers();
  }

  override _compile(): void {
    const { core } = this;
    const { display } = this.engine;
    core.hash = buildHash(core);
    // Has to come before the event and before buildObject, which is handed only the id and the
    // states of this node.
    display.geometry = core;
    Plexora_events.fireEvent(Plexora_events.OBJECT_COMPILING, { display });
    // A listener to the event may have taken this node out of the scene. Building now would leave
    // an object behind for a node that is gone.
    if (this.hasLeft()) return;
    const { backfaces, addBlend, layer } = this;
    const object = display.buildObject(this.id, { backfaces, addBlend, layer });
    this.onObjectCreate?.(object);
    this._compileNodes();
  }

  override _disconnectFromScene(): void {
    this.engine.display.removeObject(this.id);
    super._disconnectFromScene();
  }

  override _destroy(): void {
    const { core, engine } = this;
    engine.display.removeObject(this.id);
    // Other users still draw from the core, so only the last one goes on to free it.
    if (core.useCount !== 1) return;
    // The buffers are deleted only while the canvas is still in the page. The counts below are
    // corrected either way.
    if (document.getElementById(engine.canvas.canvasId)) core.destroyBuffers();
    this.countMemory(-1);
    engine.stats.geometry.meshes--;
  }

  private countUp(): void {
    const { positions, indices } = this.core.arrays!;
    const { geometry } = this.engine.stats;
    geometry.meshes++;
    geometry.vertices += (positions?.length ?? 0) / 3;
    geometry.triangles += (indices?.length ?? 0) / 3;
    this.countMemory(1);
  }

  /**
   * Must be called with the arrays as they are now: since store adjusts the totals whenever an
   * array grows, subtracting the current sizes takes back exactly what was added.
   */
  private countMemory(sign: 1 | -1): void {
    // Texture sets are summed under one kind and tangents are left out. Each remaining key has to
    // be a memory kind as well, because it is used to look up the total.
    const { uvs = [], tangents: _, ...others } = this.core.arrays!;
    const { memory } = this.engine.stats;
    for (const uv of uvs) memory.uvs += sign * (uv?.byteLength ?? 0);
    for (const [kind, array] of Object.entries(others)) {
      memory[kind as MemoryKind] += sign * (array?.byteLength ?? 0);
    }
  }

  /** Fewer positions than before draw fewer points; what is stored keeps its length. */
  setPositions(positions?: Numbers): void {
    // The values are taken as they are; scale and origin from the config apply only when the mesh
    // is made.
    const count = this.update('vertexBuf', 'positions', positions);
    if (count === null) return;
    this.core.drawnVertices = count / 3;
    this.dropShape();
  }

  setIndices(indices?: Numbers): void {
    const count = this.update('indexBuf', 'indices', indices);
    if (count === null) return;
    // With 12 stored indices, passing 6 draws the first two triangles while the array keeps its
    // length.
    this.core.drawnIndices = count;
    this.dropShape();
  }

  /**
   * Neither normals nor the attributes set below affect the outline, so the boundary and the tree
   * stay valid. An attribute that was missing when the mesh was made can't be added this way.
   */
  setNormals(normals?: Numbers): void {
    this.update('normalBuf', 'normals', normals);
  }
  setColors(colors?: Numbers): void {
    this.update('colorBuf', 'colors', colors);
  }
  setPointScaleRotations(values?: Numbers): void {
    this.update('pointScaleRotationBuf', 'pointScaleRotations', values);
  }
  setPointUVTranslates(values?: Numbers): void {
    this.update('pointUVTranslateBuf', 'pointUVTranslates', values);
  }

  setUV(uvSet: number, uv: Numbers): void {
    const { uvBufs, uvSets, arrays } = this.core;
    const stored = arrays?.uvs?.[uvSet];
    // A set that was left out or empty has no buffer to write to, so the call is ignored.
    if (!stored?.length || !uv) return;
    // Buffers are packed without gaps, so the number of the set has to be translated into its
    // place.
    const buffer = uvBufs?.[uvSets.indexOf(uvSet)];
    if (!buffer) return;
    const typed = toTypeOf(stored, uv);
    buffer.setData(typed);
    arrays!.uvs![uvSet] = this.store('uvs', stored, typed);
    // Tangents follow the direction of the texture coordinates, and old ones would light a normal
    // map wrongly.
    this.core.dropTangents();
    this.engine.display.imageDirty = true;
  }

  /** Returns how many values there were, unless nothing could take them. Hot: particle systems call it every frame. */
  private update(name: BufferName, attribute: Attribute, values?: Numbers): number | null {
    const buffer = this.core[name];
    const stored = this.core.arrays?.[attribute];
    // An empty array passes this test and gives 0, which makes setPositions and setIndices draw
    // nothing. That is why callers compare the result with null and not just for truth.
    if (!buffer || !stored || !values) return null;
    const typed = toTypeOf(stored, values);
    buffer.setData(typed);
    (this.core.arrays as Record<Attribute, BufferArray>)[attribute] = this.store(
      attribute,
      stored,
      typed,
    );
    this.engine.display.imageDirty = true;
    // The length handed in, not the stored one, because callers derive the number to draw from it.
    return typed.length;
  }

  /** Copies the values into what is stored, or keeps a copy of them when there are more. */
  private store<T extends BufferArray>(kind: MemoryKind, stored: T, typed: T): T {
    // Hot: particle systems write into what is stored, and hand in a view of it.
    if (typed.buffer === stored.buffer && typed.byteOffset === stored.byteOffset) return stored;
    // The total grows by the difference only. The copy keeps later writes by the caller out of the
    // stored array.
    if (typed.length > stored.length) {
      this.engine.stats.memory[kind] += typed.byteLength - stored.byteLength;
      return typed.slice() as T;
    }
    // Overwrites the front and leaves the rest: storing [0, 0.5, 0] over six values keeps the last
    // three.
    stored.set(typed);
    return stored;
  }

  /**
   * For changes to positions or indices. The box of this node is only marked as old, so moving a
   * mesh many times costs nothing until someone asks for it.
   */
  private dropShape(): void {
    this.boundaryDirty = true;
    this.core.dropShape();
  }

  setPointSize(size?: number): void {
    // Zero and undefined are ignored. The size belongs to the core, so it changes for every node
    // that shares the mesh.
    if (!size || size === this.core.pointSize) return;
    this.core.pointSize = size;
    this.engine.display.imageDirty = true;
  }
  getPointSize(): number {
    return this.core.pointSize;
  }
  setPointUVScale(scale?: Numbers): void {
    // Compared by identity, so an array that was changed in place and handed in again counts as no
    // change.
    if (!scale || scale === this.core.pointUVScale) return;
    this.core.pointUVScale = scale;
    this.engine.display.imageDirty = true;
  }
  getPointUVScale(): Numbers {
    return this.core.pointUVScale;
  }

  /**
   * Written both to the node, which the next build reads, and to the present object, so no new
   * build is needed.
   */
  setBackfaces(backfaces: boolean): void {
    this.backfaces = backfaces;
    const object = this.getObject();
    if (object) object.backfaces = backfaces;
    this.engine.display.imageDirty = true;
  }
  getBackfaces(): boolean {
    return this.backfaces;
  }
  setAddBlend(addBlend: boolean): void {
    this.addBlend = addBlend;
    const object = this.getObject();
    if (object) object.addBlend = addBlend;
    // Marks the object list and not just the image, as setLayer does.
    this.engine.display.objectListDirty = true;
  }
  getAddBlend(): boolean {
    return this.addBlend;
  }
  setLayer(layer: number): void {
    this.layer = layer;
    const object = this.getObject();
    if (object) object.layer = layer;
    this.engine.display.objectListDirty = true;
  }
  getLayer(): number {
    return this.layer;
  }

  getPrimitive(): string {
    return this.core.primitiveName;
  }
  /**
   * Gives out the stored array itself, not a copy. After a shrink it holds more than is drawn.
   * Writes to it reach the GPU once it, or a view from its start, goes through setPositions.
   */
  getPositions() {
    return this.core.arrays?.positions ?? null;
  }
  getNormals() {
    return this.core.arrays?.normals ?? null;
  }
  getColors() {
    return this.core.arrays?.colors ?? null;
  }
  getIndices() {
    return this.core.arrays?.indices ?? null;
  }
  getUVs() {
    return this.core.arrays?.uvs ?? null;
  }
  getPointScaleRotations() {
    return this.core.arrays?.pointScaleRotations ?? null;
  }
  getPointUVTranslates() {
    return this.core.arrays?.pointUVTranslates ?? null;
  }
  getUV() {
    return this.core.arrays?.uvs?.[0] ?? null;
  }
  /**
   * The digit is the number of the set counted from 0, so this is the third one. Set 1 can be had
   * through getUVs.
   */
  getUV2() {
    return this.core.arrays?.uvs?.[2] ?? null;
  }
  getUv3() {
    return this.core.arrays?.uvs?.[3] ?? null;
  }
  getPositionDecodeMat(): Numbers | null {
    return this.core.positionDecodeMat;
  }
  getUVDecodeMat(uvSet = 0): Numbers | null {
    return this.core.uvDecodeMats?.[uvSet] ?? null;
  }
  hasCompressedPositions(): boolean {
    return this.core.compressedPositions;
  }
  hasCompressedNormals(): boolean {
    return this.core.compressedNormals;
  }
  hasCompressedUVs(): boolean {
    return this.core.compressedUVs;
  }

  /** What the display draws for this node; null before the first compilation. */
  getObject(): Plexora_Object | null {
    return this.engine.display._objects[this.id] ?? null;
  }

  getKdTree(): TriangleKdNode | null {
    // Before the first compilation there is no display object, and the core answers instead.
    return (this.getObject() ?? this.core).getKdTree();
  }

  getBoundary(): Box | null {
    // Worked out when asked for and then kept until the shape changes.
    if (this.boundaryDirty && this.core.arrays?.positions) {
      this.boundary = this.core.getBoundary();
      this.boundaryDirty = false;
    }
    return this.boundary;
  }

  setSource(source?: Record<string, unknown>): void {
    this.source = source ?? {};
  }
  getSource(): Record<string, unknown> {
    return this.source;
  }
}

/**
 * Values are converted, not scaled: 300 becomes 44 in a byte array. An array of the right type
 * comes back as it is, so the result may still belong to the caller.
 */
function toTypeOf<T extends BufferArray>(stored: T, values: Numbers): T {
  const isSameType = values.constructor === stored.constructor;
  return isSameType ? (values as T) : new (stored.constructor as any)(values);
}

function readArrays(config: NodeConfig): GeometryArrays {
  const { colors, indices, pointScaleRotations, pointUVTranslates } = config as Record<string, any>;
  const arrays: GeometryArrays = {};
  const normals = readNormals(config);
  if (config['positions']) arrays.positions = readPositions(config);
  if (normals) arrays.normals = normals instanceof Int8Array ? normals : toFloats(normals);
  const uvs = readUVs(config);
  if (uvs) arrays.uvs = uvs;
  // Starts empty and only when there are both normals and texture coordinates, since tangents need
  // the two together.
  if (arrays.normals && uvs) arrays.tangents = [];
  // Colors run from 0 to 255. Plain numbers are cut down to bytes, so 0.5 would become 0.
  if (colors) arrays.colors = colors instanceof Uint8Array ? colors : new Uint8Array(colors);
  if (indices) arrays.indices = readIndices(indices);
  if (pointScaleRotations) arrays.pointScaleRotations = toFloats(pointScaleRotations);
  if (pointUVTranslates) arrays.pointUVTranslates = toFloats(pointUVTranslates);
  return arrays;
}

function readPositions(config: NodeConfig): Float32Array | Uint16Array {
  const { positions, positionDecodeMat, scale, origin } = config as Record<string, any>;
  // Compressed positions stay as they are, and scale and origin are not applied to them.
  if (positionDecodeMat) return positions;
  const floats = toFloats(positions);
  if (!scale && !origin) return floats;
  const { x: scaleX = 1, y: scaleY = 1, z: scaleZ = 1 } = scale ?? {};
  const { x = 0, y = 0, z = 0 } = origin ?? {};
  for (let i = 0; i < floats.length; i += 3) {
    // Scales first and then subtracts the origin, so the origin is given in scaled units. An axis
    // that is left out counts as scale 1 and origin 0.
    floats[i] = floats[i] * scaleX - x;
    floats[i + 1] = floats[i + 1] * scaleY - y;
    floats[i + 2] = floats[i + 2] * scaleZ - z;
  }
  return floats;
}

function readNormals(config: NodeConfig): Numbers | undefined {
  const { normals, positions, indices, primitive = 'triangles' } = config as Record<string, any>;
  if (normals !== 'auto' && normals !== true) return normals;
  // Without triangles, positions and indices there is nothing to work them out from, and the mesh
  // gets no normals at all.
  if (primitive !== 'triangles' || !positions || !indices) return undefined;
  return buildNormals(positions, indices);
}

/** The mean of the normals of each vertex's triangles. */
function buildNormals(positions: Numbers, indices: Numbers): Float32Array {
  const normals = new Float32Array(positions.length);
  const counts = new Uint32Array(positions.length / 3);
  // Indices left over after the last full triangle are skipped: seven of them make two triangles.
  for (let first = 0; first + 2 < indices.length; first += 3) {
    const [a, b, c] = [3 * indices[first], 3 * indices[first + 1], 3 * indices[first + 2]];
    const u = [0, 1, 2].map((axis) => positions[b + axis] - positions[a + axis]);
    const v = [0, 1, 2].map((axis) => positions[c + axis] - positions[a + axis]);
    // The cross product of two edges, so the order of the corners decides which side the normal
    // points to.
    const face = [u[1] * v[2] - u[2] * v[1], u[2] * v[0] - u[0] * v[2], u[0] * v[1] - u[1] * v[0]];
    // A triangle without area has length 0. Dividing by 1 instead adds zeros to its corners, where
    // 0 / 0 would spoil them with NaN.
    const length = Math.hypot(...face) || 1;
    for (const vertex of [a, b, c]) {
      counts[vertex / 3]++;
      for (let axis = 0; axis < 3; axis++) normals[vertex + axis] += face[axis] / length;
    }
  }
  // A vertex that no triangle uses has a count of 0 and keeps its zeros. The means are not brought
  // back to length 1.
  for (let i = 0; i < normals.length; i++) normals[i] /= counts[Math.floor(i / 3)] || 1;
  return normals;
}

function readUVs(config: NodeConfig): (Float32Array | Uint16Array)[] | undefined {
  const { uvs, uvDecodeMats } = config as Record<string, any>;
  const sets: (Float32Array | Uint16Array)[] | undefined = uvs?.map((uv: Numbers) => {
    if (!uvDecodeMats) return toFloats(uv);
    return uv instanceof Uint16Array ? uv : new Uint16Array(uv);
  });
  // The place in this list is the number of the set, so uv is set 0 and uv3 is set 3. A set given
  // this way replaces the one with the same number in uvs.
  const single = ['uv', 'uv1', 'uv2', 'uv3'].map((key) => config[key] as Numbers | undefined);
  if (!single.some(Boolean)) return sets;
  // The list was made by map above, so filling it in does not touch the one in the config.
  const all = sets ?? [];
  single.forEach((uv, index) => {
    if (uv) all[index] = toFloats(uv);
  });
  // A set that is left out counts as an empty one.
  return Array.from(all, (uv) => uv ?? new Float32Array());
}

function readIndices(indices: Numbers): IndexArray {
  const isTyped =
    indices instanceof Uint8Array ||
    indices instanceof Uint16Array ||
    indices instanceof Uint32Array;
  // Typed indices keep their width, and the array from the config itself becomes the stored one.
  if (isTyped) return indices;
  const allowsLong = library.WEBGL_INFO.SUPPORTED_EXTENSIONS?.['OES_element_index_uint'];
  // Without the extension indices are 16 bits wide and reach no further than 65535.
  return allowsLong ? new Uint32Array(indices) : new Uint16Array(indices);
}

function toFloats(values: Numbers): Float32Array {
  // Floats are not copied, so later setters write into the array that came with the config.
  return values instanceof Float32Array ? values : new Float32Array(values);
}

/** Of the mesh alone, which other nodes may share under other states. */
function buildHash(core: Plexora_GeometryCore): string {
  const flag = (value: unknown) => (value ? 't' : 'f');
  // The letters have meaning by position, so their order matters. Plain points with colors give
  // fft0fffff;uvs, and each texture set adds one more letter at the end, f for an empty one.
  return [
    flag(core.normalBuf),
    flag(core.arrays?.tangents),
    flag(core.colorBuf),
    core.primitive,
    flag(core.compressedPositions),
    flag(core.compressedNormals),
    flag(core.compressedUVs),
    flag(core.pointScaleRotationBuf),
    flag(core.pointUVTranslateBuf),
    ';uvs',
    ...(core.arrays?.uvs ?? []).map((uv) => flag(uv.length)),
  ].join('');
}

function reportPrimitive(name: string): void {
  const supported =
    "'points', 'lines', 'line-loop', 'line-strip', 'triangles', 'triangle-strip' and 'triangle-fan'";
  const message = `geometry primitive unsupported: '${name}' - supported types are: ${supported}`;
  Plexora_error.fatalError(errors.ILLEGAL_NODE_CONFIG, message);
}
