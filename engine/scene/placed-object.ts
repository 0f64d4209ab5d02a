import { mat4, vec3 } from 'gl-matrix';
import { createBoundary } from '../core/boundary';
import { math } from '../core/math';
import type { Boundary, Point } from '../types';
import type { ObjectConfig, Transform } from './node-record';
import { scene } from './scene';
import type { SceneGroup } from './scene-group';
import type { SceneObject } from './scene-object';

/** A leaf or a group. */
export type SceneItem = SceneObject | SceneGroup;

type Axis = 'X' | 'Y' | 'Z';

const TRANSFORM_PARTS = ['pivot', 'translate', 'scale', 'rotate'] as const;
const AXES = ['x', 'y', 'z'] as const;

/** What leaves and groups have in common: names, a place in the tree, a transform and a box. */
export abstract class PlacedObject {
  modelId?: string;
  objectId: string;
  anonymous?: boolean;
  fmaId?: string | number;
  displayName?: string;
  description?: string;
  parent: SceneGroup | null;
  /** Its own, then those of the objects above. */
  tags: string[];
  objects: SceneItem[] = [];

  /** Whether an axis is mirrored, here or above. */
  reflectedX: boolean;
  reflectedY: boolean;
  reflectedZ: boolean;
  readonly localMatrix = mat4.create();
  readonly worldMatrix = mat4.create();
  private readonly worldToObjectMatrix = mat4.create();
  private isMatrixDirty = false;
  private isGeoDirty = false;
  readonly boundary: Boundary = createBoundary();
  readonly center = vec3.create();

  /** An asset that brings the transform. Nothing below shows before it has arrived. */
  transformId?: string | null;
  transformInitialized: boolean;
  transformAssetAttached = false;
  readonly pivot: Point = { x: 0, y: 0, z: 0 };
  readonly translate: Point = { x: 0, y: 0, z: 0 };
  readonly scale: Point = { x: 1, y: 1, z: 1 };
  readonly rotate: Point = { x: 0, y: 0, z: 0 };
  /** Where it belongs while an animation moves it. */
  restTransform: Transform | null = null;

  constructor(config: ObjectConfig) {
    this.modelId = config.modelId;
    this.objectId = config.objectId;
    this.anonymous = config.anonymous;
    this.fmaId = config.fmaId;
    this.displayName = config.displayName;
    this.description = config.description;
    this.parent = config.parent ?? null;
    this.tags = config.tags ?? [];
    this.reflectedX = config.reflectedX ?? false;
    this.reflectedY = config.reflectedY ?? false;
    this.reflectedZ = config.reflectedZ ?? false;
    this.transformId = config.transformId;
    this.transformInitialized = !config.transformId;
    // Whatever is above may have moved long ago.
    this.matrixDirty = !!this.parent;
  }

  /** The next frame rebuilds the matrix. */
  get matrixDirty(): boolean {
    return this.isMatrixDirty;
  }
  set matrixDirty(dirty: boolean) {
    this.isMatrixDirty = dirty;
    scene.placesDirty ||= dirty;
  }

  /** The next frame fits the box again. */
  get geoDirty(): boolean {
    return this.isGeoDirty;
  }
  set geoDirty(dirty: boolean) {
    this.isGeoDirty = dirty;
    scene.placesDirty ||= dirty;
  }

  abstract isLeaf(): this is SceneObject;
  abstract isRenderable(): boolean;
  abstract checkRenderable(): void;

  /** Takes over the axes that are given. */
  setTransform(transform: Transform): void {
    this.restTransform = null;
    for (const part of TRANSFORM_PARTS) {
      for (const axis of AXES) this[part][axis] = transform[part]?.[axis] ?? this[part][axis];
    }
    const { x = 0, y = 0, z = 0 } = transform.scale ?? {};
    if (x < 0) this.setReflectedX(true);
    if (y < 0) this.setReflectedY(true);
    if (z < 0) this.setReflectedZ(true);
    if (!this.transformInitialized) {
      this.transformInitialized = true;
      this.checkRenderable();
    }
    this.matrixDirty = true;
  }

  /** The transform that comes with the record itself. */
  protected applyOwnTransform(config: ObjectConfig): void {
    if (TRANSFORM_PARTS.some((part) => config[part])) this.setTransform(config);
  }

  /** Whether its transform is there, with all those above. */
  isPlaced(): boolean {
    return this.transformInitialized && (this.parent?.isPlaced() ?? true);
  }

  buildMatrix(): void {
    const { localMatrix: m, pivot, translate, scale, rotate } = this;
    mat4.fromTranslation(m, [translate.x + pivot.x, translate.y + pivot.y, translate.z + pivot.z]);
    mat4.rotateZ(m, m, rotate.z * math.TO_RADIANS);
    mat4.rotateY(m, m, rotate.y * math.TO_RADIANS);
    mat4.rotateX(m, m, rotate.x * math.TO_RADIANS);
    mat4.scale(m, m, [scale.x, scale.y, scale.z]);
    mat4.translate(m, m, [-pivot.x, -pivot.y, -pivot.z]);
    this.matrixDirty = false;
  }

  getBoundary(): Boundary {
    return this.boundary;
  }
  getWorldMatrix(): mat4 {
    return this.worldMatrix;
  }
  getCenter(): vec3 {
    return this.center;
  }

  /** From the world into the space in which the object's transform applies. */
  getWorldToObjectMatrix(): mat4 {
    const matrix = this.worldToObjectMatrix;
    if (!this.parent || !mat4.invert(matrix, this.parent.worldMatrix)) mat4.identity(matrix);
    return matrix;
  }

  /** Whether the surface is turned inside out. */
  reflectedTransform(): boolean {
    return (this.reflectedX !== this.reflectedY) !== this.reflectedZ;
  }

  setReflectedX(reflected: boolean): void {
    this.setReflected('X', reflected);
  }
  setReflectedY(reflected: boolean): void {
    this.setReflected('Y', reflected);
  }
  setReflectedZ(reflected: boolean): void {
    this.setReflected('Z', reflected);
  }
  protected setReflected(axis: Axis, reflected: boolean): void {
    this[`reflected${axis}`] = reflected;
  }

  _setBoundaryDirty(): void {
    this.geoDirty = true;
  }

  traverseUp(fn: (object: SceneItem) => void): void {
    fn(this as unknown as SceneItem);
    this.parent?.traverseUp(fn);
  }

  /** Every object comes before those below it. */
  traverseDown(fn: (object: SceneItem) => void): void {
    fn(this as unknown as SceneItem);
    for (const child of this.objects) child.traverseDown(fn);
  }

  getLeafObjects(fn?: (leaf: SceneObject) => void): SceneObject[] {
    const leaves: SceneObject[] = [];
    this.traverseDown((object) => {
      if (object.isLeaf()) leaves.push(object);
    });
    if (fn) leaves.forEach(fn);
    return leaves;
  }
}
