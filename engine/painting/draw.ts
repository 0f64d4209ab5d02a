import { mat4, vec2, vec3 } from 'gl-matrix';
import type { DisplayObject, TextureMap } from '../../render/types';
import { geometries } from '../assets/geometries';
import { intersections } from '../core/intersections';
import { log } from '../core/log';
import { math } from '../core/math';
import { utils } from '../core/utils';
import { camera } from '../renderer/camera';
import { canvas } from '../renderer/canvas';
import { pick } from '../renderer/pick';
import { renderer } from '../renderer/renderer';
import type { Renderable } from '../scene/renderable';
import { scene } from '../scene/scene';
import type { SceneObject } from '../scene/scene-object';
import {
  clearBox,
  createDrawMesh,
  createDrawMeshData,
  fitBox,
  type DrawMeshData,
} from './draw-mesh';
import { RectanglePacker } from './rectangle-packer';

const LARGEST_ATLAS = 4096;

let offscreen: CanvasRenderingContext2D;
const packer = new RectanglePacker();
let width = 0;
let height = 0;
const meshes = new Map<string, DrawMeshData>();
/** Painted since the last record. */
const touched = new Map<string, Renderable>();
let patchId = 0;
const lastPoint = vec2.fromValues(-1, -1);

// Scratch
const inverse = mat4.create();
const center = vec3.create();
const lookDirection = vec3.create();
const normal = vec3.create();
const canvasPoint = vec2.create();
const corners = [vec3.create(), vec3.create(), vec3.create()] as const;

/**
 * Paints on the surfaces of objects. A stroke shows at once on the canvas above the model; `record` bakes it into the
 * objects that it has met.
 */
export const draw = {
  initalized: false,
  erase: false,
  /** In pixels. */
  brushRadius: 20,
  brushColor: [1, 0, 0],
  brushColorCSS: null as string | null,

  init(): void {
    if (draw.initalized) return;
    offscreen = document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
    draw.initalized = true;
    draw.setBrushColor(...(draw.brushColor as [number, number, number]));
    draw.updateCanvas();
  },

  setBrushColor(r: number, g: number, b: number): void {
    draw.brushColor = [r, g, b];
    draw.brushColorCSS = utils.floatRGBToHexString(r, g, b);
  },

  beginStroke(x: number, y: number): void {
    const context = canvas.context2D!;
    const color = draw.erase ? '#FFFFFF' : draw.brushColorCSS!;
    context.lineWidth = 2 * draw.brushRadius;
    context.lineJoin = 'round';
    context.lineCap = 'round';
    context.strokeStyle = color;
    context.fillStyle = color;
    context.beginPath();
    context.arc(x, y, draw.brushRadius, 0, 2 * Math.PI);
    context.fill();
    context.beginPath();
    context.moveTo(x, y);
    paintSample(x, y);
    vec2.set(lastPoint, x, y);
  },

  strokeTo(x: number, y: number): void {
    const context = canvas.context2D!;
    context.lineTo(x, y);
    context.stroke();
    const step = 2 * draw.brushRadius;
    const distance = Math.hypot(x - lastPoint[0], y - lastPoint[1]);
    const [startX, startY] = lastPoint;
    for (let way = step; way <= distance && distance > step; way += step) {
      const share = way / distance;
      paintSample(startX + share * (x - startX), startY + share * (y - startY));
    }
    paintSample(x, y);
    vec2.set(lastPoint, x, y);
  },

  /** Bakes the strokes since the last time into the surfaces. */
  record(): void {
    for (const [key, renderable] of touched) if (!renderable.isAttached()) touched.delete(key);
    if (touched.size) {
      const picture = capture();
      for (const [key, renderable] of touched) {
        const data = meshes.get(key)!;
        if (data.triangleUVs.size) bake(renderable, data, picture);
        else log.error('Draw mesh data invalid.');
      }
      patchId++;
    }
    for (const data of meshes.values()) clearBox(data);
    touched.clear();
    clear(canvas.context2D!);
    clear(offscreen);
  },

  updateCanvas(): void {
    if (!draw.initalized) return;
    width = canvas.width;
    height = canvas.height;
    offscreen.canvas.width = width;
    offscreen.canvas.height = height;
  },
};

function clear(context: CanvasRenderingContext2D): void {
  context.clearRect(0, 0, context.canvas.width, context.canvas.height);
}

/** Paints the triangles under the brush that face the viewer. */
function paintSample(x: number, y: number): void {
  const hit = pick.corePick(x, y, { rayPick: true });
  if (!hit?.objectId || !hit.worldPos || hit.renderableIndex === undefined) return;
  const object = scene.objects[hit.objectId] as SceneObject;
  const renderable = object.renderables[hit.renderableIndex];
  const key = `${hit.objectId}---${hit.renderableIndex}`;
  if (!renderable.drawTexture) prepareMesh(key, renderable);
  const { triangleUVs } = meshes.get(key)!;

  const worldPoint = hit.worldPos as vec3;
  const radius = renderer.canvasCircleToWorldSphereRadius(x, y, draw.brushRadius, worldPoint);
  mat4.invert(inverse, object.worldMatrix);
  vec3.transformMat4(center, worldPoint, inverse);
  const node = renderable.geometryNode!;
  const triangles = intersections.spherePolyhedron(node, center, radius);
  if (!triangles.length) return;
  const covered = draw.erase ? intersections.sphereInPolyhedron(node, center, radius) : [];
  camera.getLookDir(lookDirection);
  const mesh = renderable.getRenderObject()!;
  for (const triangle of triangles) {
    const entry = triangleUVs.get(triangle);
    if (entry && covered.includes(triangle)) triangleUVs.delete(triangle);
    else if (facesViewer(object, mesh, triangle) && entry?.patchId !== patchId) {
      triangleUVs.set(triangle, { patchId, uvs: corners.map((corner) => toCanvas(mesh, corner)) });
    }
  }
  fitBox(meshes.get(key)!);
  touched.set(key, renderable);
}

/** Leaves the triangle's corners in `corners`. */
function facesViewer({ worldMatrix: m }: SceneObject, mesh: DisplayObject, triangle: number) {
  const [a, b, c] = corners as unknown as Float32Array[];
  mesh.getTrianglePositionOnSurface(3 * triangle, a, b, c);
  math.triangleNormal(a as vec3, b as vec3, c as vec3, normal);
  const [x, y, z] = normal;
  for (let i = 0; i < 3; i++) normal[i] = m[i] * x + m[4 + i] * y + m[8 + i] * z;
  return vec3.dot(normal, lookDirection) <= 0;
}

/** From 0 to 1, counted from the top left. */
function toCanvas(mesh: DisplayObject, corner: vec3): vec2 {
  mesh.getPointInWorldSpace(corner, corner as Float32Array);
  renderer.worldPositionToCanvas(corner, canvasPoint);
  return [canvasPoint[0] / width, canvasPoint[1] / height];
}

function prepareMesh(key: string, renderable: Renderable): void {
  const source = renderable.geometryNode!;
  const paintedSet = source.getUVs()?.length ?? 0;
  const geometry = createDrawMesh(source, key);
  const { boundary } = renderable;
  meshes.set(key, createDrawMeshData());
  renderable.attachDrawTexture({
    type: 'texture',
    applyFrom: `uv${paintedSet}`,
    applyTo: 'color',
    blendMode: 'conditionalAlpha',
    drawTexture: true,
  });
  const assetId = `${key}-draw-mesh`;
  // An object of that name may have been there before.
  geometries.destroyAsset(assetId);
  geometries.createGeometry(assetId, { geometry, boundary, compressed: false });
  renderable.setGeometry(assetId);
  // The brush needs the new mesh's triangles now.
  renderer.compile();
}

/** The paint on the touched surfaces as it now shows, with the strokes. */
function capture(): ImageData {
  const objects = [...touched.values()].map((renderable) => renderable.getRenderObject());
  clearPicture();
  renderer.forceRenderFrame({ custom: { renderMode: 'drawTexture', objects } });
  renderer.getScene().needFrame();
  offscreen.globalCompositeOperation = 'source-over';
  offscreen.drawImage(canvas.canvas!, 0, 0, width, height);
  offscreen.globalCompositeOperation = draw.erase ? 'destination-out' : 'source-over';
  offscreen.drawImage(canvas.annotationCanvas!, 0, 0);
  const picture = offscreen.getImageData(0, 0, width, height);
  clear(offscreen);
  return picture;
}

/** Picking has left the whole model on the canvas. */
function clearPicture(): void {
  const gl = renderer.getScene().engine.canvas.gl!;
  gl.depthMask(true);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
}

/** Packs all patches of a mesh into one texture, and tells its triangles where they find theirs. */
function bake(renderable: Renderable, data: DrawMeshData, picture: ImageData): void {
  const { triangleUVs, patches, bb } = data;
  const context = canvas.context2D!;
  const [left, top] = [bb.min[0] * width, bb.min[1] * height];
  const w = (bb.max[0] - bb.min[0]) * width;
  const h = (bb.max[1] - bb.min[1]) * height;
  clear(context);
  context.putImageData(picture, 0, 0);
  patches.set(patchId, { w, h, imageData: context.getImageData(left, top, w || 1, h || 1) });

  for (const entry of triangleUVs.values()) {
    if (entry.patchId !== patchId) continue;
    entry.uvs = entry.uvs.map(([u, v]) => [
      (u - bb.min[0]) / (bb.max[0] - bb.min[0] || 1),
      (v - bb.min[1]) / (bb.max[1] - bb.min[1] || 1),
    ]);
  }
  const used = new Set([...triangleUVs.values()].map((entry) => entry.patchId));
  for (const id of patches.keys()) if (!used.has(id)) patches.delete(id);

  const packed = packer.pack([...patches.values()].sort((a, b) => b.h - a.h));
  const atlasWidth = Math.min(math.nextPowerOf2(packed.w), LARGEST_ATLAS);
  const atlasHeight = Math.min(math.nextPowerOf2(packed.h), LARGEST_ATLAS);
  const annotationCanvas = canvas.annotationCanvas!;
  annotationCanvas.width = Math.max(width, atlasWidth);
  annotationCanvas.height = Math.max(height, atlasHeight);
  for (const { imageData, fit } of patches.values()) {
    context.putImageData(imageData, fit!.x, fit!.y);
  }
  const atlas = context.getImageData(0, 0, atlasWidth, atlasHeight);
  (renderable.drawTexture as TextureMap).setImage(atlas);
  annotationCanvas.width = width;
  annotationCanvas.height = height;

  const geometry = renderable.geometryNode!;
  const set = geometry.getUVs()!.length - 1;
  const paintUVs = geometry.getUVs()![set].fill(-1);
  for (const [triangle, entry] of triangleUVs) {
    const { fit, w: patchWidth, h: patchHeight } = patches.get(entry.patchId)!;
    entry.uvs.forEach(([u, v], corner) => {
      // Pictures are uploaded upside down and repeat, so this counts from the top.
      const place = [
        (u * patchWidth + fit!.x) / atlasWidth,
        2 - (v * patchHeight + fit!.y) / atlasHeight,
      ];
      paintUVs.set(place, 2 * (3 * triangle + corner));
    });
  }
  geometry.setUV(set, paintUVs);
}
