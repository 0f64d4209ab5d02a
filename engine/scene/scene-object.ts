import { vec3, type mat4 } from 'gl-matrix';
import type { RGB, XForm } from '../../render/types';
import { addPoint, clearBoundary, createBoundary, isEmptyBoundary } from '../core/boundary';
import { events } from '../core/events';
import { math } from '../core/math';
import { camera } from '../renderer/camera';
import { graph } from '../renderer/graph';
import type { Boundary } from '../types';
import { colorRecipes } from './color-recipes';
import type { ObjectConfig, RenderableConfig } from './node-record';
import { NO_TINT, ObjectAppearance } from './object-appearance';
import { isFresnel, isSameValue, packFresnel } from './property-values';
import { Renderable } from './renderable';
import { scene } from './scene';

/** How an object looks; what is missing takes its default. Names of colour recipes switch those on. */
export type ObjectProperties = Record<string, unknown>;

/** In the order in which they are applied, but for `shown`. */
const PROPERTIES = [
  { name: 'shown', setter: 'show', initial: false },
  { name: 'pickable', setter: 'setPickable', initial: true },
  { name: 'markerOcclusion', setter: 'setMarkerOcclusion', initial: 'auto' },
  { name: 'backfaces', setter: 'setBackfaces', initial: false },
  { name: 'glassFactor', setter: 'setGlassFactor', initial: 0 },
  { name: 'murkiness', setter: 'setMurkiness', initial: 1 },
  { name: 'opacity', setter: 'setOpacity', initial: 1 },
  { name: 'steady', setter: 'setSteady', initial: false },
  { name: 'tintColor', setter: 'setTintColor', initial: NO_TINT },
  { name: 'saturation', setter: 'setSaturation', initial: 0 },
  { name: 'brightness', setter: 'setBrightness', initial: 0 },
  { name: 'contrast', setter: 'setContrast', initial: 0 },
] as const;

const GREY: RGB = { r: 0.7, g: 0.7, b: 0.7 };
const OPPOSITE_ORDER = { ccw: 'cw', cw: 'ccw' } as const;

const corner = vec3.create(); // scratch

/** One structure of the body: a leaf of the scene, drawn as one or more meshes. */
export class SceneObject extends ObjectAppearance {
  layer: number;
  /** Which side of a triangle is its front, unless mirroring turns it. */
  windingOrder: 'ccw' | 'cw' = 'ccw';
  rootNode: XForm | null = null;
  anonymousIdToRenderableIndex: Record<string, number>;

  constructor(config: ObjectConfig) {
    super(config);
    this.layer = parseInt(`${config.layer}`, 10) || 0;
    this.anonymousIdToRenderableIndex = config.anonymousIdToRenderableIndex ?? {};
    if (config.renderables) {
      this.initRenderables();
      for (const renderable of config.renderables) this.addRenderable(renderable);
    }
    if (config.geometryId || config.morphId) {
      this.initRenderables();
      this.addRenderable(config);
    }
    this.applyOwnTransform(config);
    this._checkFlippedWinding();
    this.propertiesNode?.setSolidColor(config.capColor ?? GREY);
    if (config.opacity != null) this.setOpacity(config.opacity);
  }

  // Nodes

  /**
   * The object's nodes hang directly under the scene: the first holds the place in the world, the second the looks, and
   * each mesh has a chain of its own below. Picking finds the object by the second one's name.
   */
  initRenderables(): void {
    if (this.rootNode) return;
    this.rootNode = graph.createSubtree({ type: 'xform' }) as XForm;
    const { objectId: name, glassFactor, murkiness } = this;
    const properties = { ...this.getDefaultFlags(), name, xray: false, glassFactor, murkiness };
    const node = graph.insertNode(this.rootNode, { type: 'properties', properties });
    this.propertiesNode = node as NonNullable<typeof this.propertiesNode>;
  }

  addRenderable(config: RenderableConfig): void {
    this.renderables.push(new Renderable(this, config));
  }

  detachAsset(type: string): void {
    for (const renderable of this.renderables) {
      if (type === 'geometry') renderable.detachGeometry();
      else if (type === 'material') renderable.detachMaterial();
      else if (type === 'morph') renderable.detachMorph();
    }
  }

  destroyNodes(): void {
    if (!this.rootNode) return;
    graph.destroySubtree(this.rootNode);
    for (const renderable of this.renderables) renderable.releaseAssets();
    this.renderables = [];
    this.rootNode = null;
    this.propertiesNode = null;
  }

  // State

  override isLeaf(): this is SceneObject {
    return true;
  }

  override checkRenderable(): void {
    if (this.isRenderable()) events.fire('scene.objectRenderable', { objectId: this.objectId });
  }

  /** Whether all assets are there, its own and the transforms above. */
  override isRenderable(): boolean {
    return this.renderables.every((renderable) => renderable.isRenderable()) && this.isPlaced();
  }

  isVisible(): boolean {
    return this.shown && this.isRenderable();
  }

  override hasRenderObjects(): boolean {
    return this.renderables.every((renderable) => renderable.getRenderObject());
  }

  /** Whether labels can be pinned to it. */
  isPinnable(): boolean {
    return this.hasRenderObjects();
  }

  // Place

  compileXform(): void {
    if (!this.rootNode) return;
    this.rootNode.setElements(this.worldMatrix);
    this.compileBoundary();
  }

  compileBoundary(): void {
    scene.kdTreeDirty = true;
    camera.nearFarDirty = true;
    this._getBoundary(this.worldMatrix, this.boundary);
    math.getBoundaryCenter(this.boundary, this.center);
  }

  /** The box around the meshes under a matrix. A sky moves with the eye, and so does its box. */
  _getBoundary(matrix: mat4, out = createBoundary()): Boundary {
    clearBoundary(out);
    const isSky = this.propertiesNode?.getSkybox();
    const { x, y, z } = isSky ? camera.eye : { x: 0, y: 0, z: 0 };
    for (const renderable of this.renderables) {
      if (!renderable.isRenderable() || isEmptyBoundary(renderable.boundary)) continue;
      const { xmin, ymin, zmin, xmax, ymax, zmax } = renderable.boundary;
      for (let index = 0; index < 8; index++) {
        vec3.set(corner, index & 1 ? xmax : xmin, index & 2 ? ymax : ymin, index & 4 ? zmax : zmin);
        vec3.transformMat4(corner, corner, matrix);
        addPoint(out, corner[0] - x, corner[1] - y, corner[2] - z);
      }
    }
    return out;
  }

  protected override setReflected(axis: 'X' | 'Y' | 'Z', reflected: boolean): void {
    super.setReflected(axis, reflected);
    this._checkFlippedWinding();
  }

  _checkFlippedWinding(): void {
    const { windingOrder } = this;
    const isFlipped = this.reflectedTransform();
    this.propertiesNode?.setFrontface(isFlipped ? OPPOSITE_ORDER[windingOrder] : windingOrder);
  }

  // Properties

  getDefaultFlags() {
    return {
      picking: this.pickable,
      enabled: false,
      specular: true,
      backfaces: false,
      reflection: true,
      solid: scene.enableSolidObjects,
    };
  }

  getDefaultProperties(): ObjectProperties {
    return Object.fromEntries(PROPERTIES.map(({ name, initial }) => [name, initial]));
  }

  getProperties(): ObjectProperties {
    return Object.fromEntries(PROPERTIES.map(({ name }) => [name, this[name]]));
  }

  /** Removes every modifier, whoever has set it, and makes the object look as the record says. */
  setProperties(properties: ObjectProperties = {}): void {
    this.clearColorModifiers();
    this.clearOpacityModifiers();
    for (const { name, setter, initial } of PROPERTIES) {
      const value = properties[name] ?? initial;
      if (name === 'shown') continue;
      if (!isSameValue(value, this[name])) (this[setter] as (value: unknown) => void)(value);
    }
    for (const recipe of colorRecipes.getRecipes()) {
      if (properties[recipe]) colorRecipes.setObjectRecipe(this.objectId, recipe, true);
    }
    // Last: whoever hears of it may give the object another look.
    this.show(!!properties['shown']);
  }

  /** The properties that differ from their defaults, as JSON can hold them. */
  serialize(): ObjectProperties {
    const changed = PROPERTIES.filter(({ name, initial }) => !isSameValue(this[name], initial));
    return Object.fromEntries(
      changed.map(({ name }) => {
        const value = this[name];
        return [name, isFresnel(value) ? packFresnel(value) : JSON.parse(JSON.stringify(value))];
      }),
    );
  }

  // Points of the surface

  /** False while there is no such mesh. A triangle is named by the place of its first corner in the list of indices. */
  barycentricToModelSpace(
    renderableIndex: number,
    primitiveIndex: number,
    weights: ArrayLike<number> | null,
    out: vec3,
  ): vec3 | false {
    const mesh = this.renderables[renderableIndex]?.getRenderObject();
    if (!mesh) return false;
    mesh.barycentricToCartesian(primitiveIndex, weights, out as Float32Array);
    return out;
  }

  barycentricToWorldSpace(
    renderableIndex: number,
    primitiveIndex: number,
    weights: ArrayLike<number> | null,
    out: vec3,
  ): vec3 {
    this.barycentricToModelSpace(renderableIndex, primitiveIndex, weights, out);
    return out && vec3.transformMat4(out, out, this.worldMatrix);
  }
}
