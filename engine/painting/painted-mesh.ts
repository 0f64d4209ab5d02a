import { mat4, vec2, vec3 } from 'gl-matrix';
import type { Geometry, MorphGeometry, TextureMap } from '../../render/types';
import { morphs } from '../assets/morphs';
import { math } from '../core/math';
import { camera } from '../renderer/camera';
import { renderer } from '../renderer/renderer';
import { intersections } from '../scene/intersections';
import type { Renderable } from '../scene/renderable';
import { copyByCorner, copyMorphByCorner, listCorners } from './corner-mesh';
import { buildAtlas, type Patch } from './paint-atlas';

interface PaintedTriangle {
  /** Where its paint is; null until the stroke has been recorded. */
  patch: Patch | null;
  /** In pixels of the canvas or, once recorded, of the patch. */
  corners: vec2[];
}

/** Samples of a stroke lie two radii apart: circles that are larger by this cover all between them. */
const SAMPLE_REACH = Math.SQRT2;

// Scratch
const inverse = mat4.create();
const center = vec3.create();
const scaling = vec3.create();
const lookDirection = vec3.create();
const normal = vec3.create();
const corners = [vec3.create(), vec3.create(), vec3.create()] as const;

/**
 * Stands in for the mesh of a renderable that is painted on: a copy of its geometry and its morph, with a texture for
 * the paint. All of it hangs in the renderable's own nodes, and goes with them.
 */
export class PaintedMesh {
  private readonly sourceCorners: ArrayLike<number>;
  private readonly geometry: Geometry;
  private morph: MorphGeometry | null = null;
  private readonly texture: TextureMap;
  private readonly triangles = new Map<number, PaintedTriangle>();

  constructor(readonly renderable: Renderable) {
    const source = renderable.geometryNode!;
    this.sourceCorners = listCorners(source);
    this.texture = renderable.attachDrawTexture({
      type: 'texture',
      applyFrom: `uv${source.getUVs()?.length ?? 0}`,
      applyTo: 'color',
      blendMode: 'conditionalAlpha',
      drawTexture: true,
      flipY: false,
      minFilter: 'linear',
    }) as TextureMap;
    this.geometry = renderable.replaceGeometry(copyByCorner(source, this.sourceCorners));
    this.update();
    // The brush needs the new mesh's triangles now.
    renderer.compile();
  }

  /** Follows the morph. False, and done with, once the mesh itself has gone. */
  update(): boolean {
    const { renderable } = this;
    if (!renderable.isAttached()) return false;
    if (renderable.geometryNode !== this.geometry) {
      this.remove();
      return false;
    }
    const source = renderable.morphNode && morphs.morphs[renderable.morphId!]?.morphGeometry;
    if (!source) return true;
    if (!this.morph || renderable.morphNode !== this.morph) {
      this.morph = renderable.replaceMorph(copyMorphByCorner(source, this.sourceCorners));
    } else if (this.morph.getFactor() !== source.getFactor()) {
      this.morph.setFactor(source.getFactor());
    }
    return true;
  }

  /** Leaves the renderable to what it has been given in place of the copy. */
  private remove(): void {
    const { renderable } = this;
    this.texture.splice();
    renderable.drawTexture = null;
    if (!this.morph || renderable.morphNode !== this.morph) return;
    this.morph.splice();
    renderable.morphNode = null;
    renderable.compileMorph();
  }

  /** Takes in the triangles under the brush that face the viewer. */
  touch(worldPoint: vec3, worldRadius: number, erases: boolean): void {
    const { geometry, triangles } = this;
    const { worldMatrix } = this.renderable.object;
    vec3.transformMat4(center, worldPoint, mat4.invert(inverse, worldMatrix)!);
    const scales = mat4.getScaling(scaling, worldMatrix);
    const reach = (SAMPLE_REACH * worldRadius) / Math.min(...scales);
    const touched = intersections.spherePolyhedron(geometry, center, reach);
    if (erases) {
      const radius = worldRadius / Math.max(...scales);
      for (const triangle of intersections.sphereInPolyhedron(geometry, center, radius)) {
        triangles.delete(triangle);
      }
    }
    camera.getLookDir(lookDirection);
    for (const triangle of touched) {
      const entry = triangles.get(triangle);
      if (erases ? !entry?.patch : entry && !entry.patch) continue;
      if (!this.facesViewer(triangle)) continue;
      triangles.set(triangle, { patch: null, corners: corners.map(toCanvas) });
    }
  }

  /** Leaves the triangle's corners in `corners`, in the world. */
  private facesViewer(triangle: number): boolean {
    const mesh = this.geometry.getObject()!;
    const [a, b, c] = corners as unknown as Float32Array[];
    mesh.getTrianglePositionOnSurface(3 * triangle, a, b, c);
    for (const corner of [a, b, c]) mesh.getPointInWorldSpace(corner, corner);
    math.triangleNormal(a as vec3, b as vec3, c as vec3, normal);
    const isMirrored = mat4.determinant(this.renderable.object.worldMatrix) < 0;
    return vec3.dot(normal, lookDirection) * (isMirrored ? -1 : 1) <= 0;
  }

  /** Keeps what a picture of the canvas shows on the triangles touched since the last time. */
  record(picture: CanvasRenderingContext2D): void {
    const touched = [...this.triangles.values()].filter(({ patch }) => !patch);
    if (touched.length) cutPatch(picture, touched);

    const patches = new Set([...this.triangles.values()].map(({ patch }) => patch!));
    const atlas = buildAtlas([...patches]);
    if (atlas) this.texture.setImage(atlas);

    const set = this.geometry.getUVs()!.length - 1;
    const uvs = this.geometry.getUVs()![set].fill(-1);
    for (const [triangle, { patch, corners: places }] of this.triangles) {
      places.forEach(([x, y], corner) => {
        const { fit } = patch!;
        const uv = [(x + fit!.x) / atlas!.width, (y + fit!.y) / atlas!.height];
        uvs.set(uv, 2 * (3 * triangle + corner));
      });
    }
    this.geometry.setUV(set, uvs);
  }
}

function toCanvas(corner: vec3): vec2 {
  return renderer.worldPositionToCanvas(corner, vec2.create());
}

/** Cuts the box of the triangles out of the picture, whole pixels and one more on each side. */
function cutPatch(picture: CanvasRenderingContext2D, touched: PaintedTriangle[]): void {
  const places = touched.flatMap((triangle) => triangle.corners);
  const [left, top] = [0, 1].map((axis) => {
    return Math.floor(Math.min(...places.map((place) => place[axis]))) - 1;
  });
  const [right, bottom] = [0, 1].map((axis) => {
    return Math.ceil(Math.max(...places.map((place) => place[axis]))) + 1;
  });
  const [w, h] = [right - left, bottom - top];
  const patch: Patch = { w, h, imageData: picture.getImageData(left, top, w, h) };
  for (const triangle of touched) {
    triangle.patch = patch;
    triangle.corners = triangle.corners.map(([x, y]) => [x - left, y - top]);
  }
}
