/*
 * Turns brush strokes on the canvas into paint on meshes. `beginStroke` and `strokeTo` draw on the
 * annotation canvas and pick the surface under the brush along the way; a renderable that is hit
 * gets a `PaintedMesh`, unless erasing, and that notes the touched triangles. `record` renders
 * those meshes, lays the stroke over them in `offscreen`, and lets each mesh cut its piece out of
 * the picture. `init` must come before a stroke, and the view and `erase` must stay unchanged from
 * the first point to `record`, because the triangles are noted in canvas pixels.
 */
import { vec2, type vec3 } from 'gl-matrix';
import { utils } from '../core/utils';
import { canvas } from '../renderer/canvas';
import { pick } from '../renderer/pick';
import { renderer } from '../renderer/renderer';
import { scene } from '../scene/scene';
import type { SceneObject } from '../scene/scene-object';
import { PaintedMesh } from './painted-mesh';

let offscreen: CanvasRenderingContext2D;
let painted: PaintedMesh[] = [];
/** Under the brush since the last record. */
const touched = new Set<PaintedMesh>();
const lastPoint = vec2.fromValues(-1, -1);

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
    // Set before `updateCanvas`, which returns at once without it and would leave the offscreen
    // canvas at its default size.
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
    // A fresh path, or the line to come would be stroked together with the outline of the dot.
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
    // With a radius of 20 and 100 pixels to go, samples fall at 40 and 80, and the one after the
    // loop at 100. Up to 40 pixels, the end point alone is enough.
    for (let way = step; way <= distance && distance > step; way += step) {
      const share = way / distance;
      paintSample(startX + share * (x - startX), startY + share * (y - startY));
    }
    paintSample(x, y);
    vec2.set(lastPoint, x, y);
  },

  /** Bakes the strokes since the last time into the surfaces. */
  record(): void {
    const meshes = [...touched].filter((mesh) => mesh.update());
    if (meshes.length) {
      // One picture serves all meshes, so it is taken before the first of them changes its
      // texture.
      capture(meshes);
      for (const mesh of meshes) mesh.record(offscreen);
    }
    touched.clear();
    clear(canvas.context2D!);
    clear(offscreen);
  },

  updateCanvas(): void {
    if (!draw.initalized) return;
    offscreen.canvas.width = canvas.width;
    offscreen.canvas.height = canvas.height;
  },

  /** Painted meshes keep to what they stand in for. */
  onFrame(): void {
    if (painted.length) painted = painted.filter((mesh) => mesh.update());
  },
};

function clear(context: CanvasRenderingContext2D): void {
  context.clearRect(0, 0, context.canvas.width, context.canvas.height);
}

function paintSample(x: number, y: number): void {
  const hit = pick.corePick(x, y, { rayPick: true });
  if (!hit?.objectId || !hit.worldPos || hit.renderableIndex === undefined) return;
  const object = scene.objects[hit.objectId] as SceneObject;
  const renderable = object.renderables[hit.renderableIndex];
  let mesh = painted.find((one) => one.renderable === renderable && one.update());
  if (!mesh) {
    // There is nothing to erase.
    if (draw.erase) return;
    mesh = new PaintedMesh(renderable);
    painted = [...painted, mesh];
  }
  const worldPoint = hit.worldPos as vec3;
  const radius = renderer.canvasCircleToWorldSphereRadius(x, y, draw.brushRadius, worldPoint);
  mesh.touch(worldPoint, radius, draw.erase);
  touched.add(mesh);
}

/** Leaves the paint on these meshes as it now shows, with the strokes, on the canvas offscreen. */
function capture(meshes: PaintedMesh[]): void {
  const objects = meshes.map(({ renderable }) => renderable.getRenderObject());
  clearPicture();
  renderer.forceRenderFrame({ custom: { renderMode: 'drawTexture', objects } });
  renderer.getScene().needFrame();
  // An earlier erasing stroke may have left `destination-out` here.
  offscreen.globalCompositeOperation = 'source-over';
  offscreen.drawImage(canvas.canvas!, 0, 0, canvas.width, canvas.height);
  // Erasing takes the picture away wherever the stroke is opaque, so the white of that stroke does
  // not matter.
  if (draw.erase) offscreen.globalCompositeOperation = 'destination-out';
  offscreen.drawImage(canvas.annotationCanvas!, 0, 0);
}

/** The last frame may still be on the canvas. */
function clearPicture(): void {
  const gl = renderer.getScene().engine.canvas.gl!;
  // WebGL clears depth only while the depth mask is on.
  gl.depthMask(true);
  gl.clearColor(0, 0, 0, 0);
  gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
}
