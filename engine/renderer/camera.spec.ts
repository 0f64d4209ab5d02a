import '../orvex';
import { mat4, vec3, vec4 } from 'gl-matrix';
import { events } from '../core/events';
import { init } from '../init';
import { log } from '../core/log';
import type { Boundary, Plane, Point } from '../types';
import { properties } from '../core/properties';
import { scene } from '../scene/scene';
import { camera } from './camera';
import { canvas } from './canvas';
import { renderer, type PerspectiveProjection } from './renderer';

const point = (x: number, y: number, z: number): Point => ({ x, y, z });

/** A cube from `min` to `max` on every axis. */
function cube(min: number, max: number): Boundary {
  return { xmin: min, ymin: min, zmin: min, xmax: max, ymax: max, zmax: max };
}

function expectPoint({ x, y, z }: Point, expected: readonly number[]): void {
  expect([x, y, z].map((value) => +value.toFixed(3) + 0)).toEqual(expected);
}

/** Keeps the matrices that a real scene node would draw with. */
const sceneNode = {
  view: mat4.create(),
  projection: mat4.create(),
  pointScale: 0,
  setCamera({ eye, look, up }: { eye: vec3; look: vec3; up: vec3 }): void {
    mat4.lookAt(sceneNode.view, eye, look, up);
  },
  setProjection({ fov, aspect, near, far, pointScale, pan }: PerspectiveProjection): void {
    sceneNode.pointScale = pointScale;
    mat4.perspective(sceneNode.projection, (fov * Math.PI) / 180, aspect, near, far);
    const shift = mat4.fromTranslation(mat4.create(), [pan.x, pan.y, pan.z]);
    mat4.multiply(sceneNode.projection, shift, sceneNode.projection);
  },
  getViewMatrix: () => sceneNode.view,
};

/** Where a point of the world lands on the canvas, from -1 to 1 on each axis while it is in sight. */
function project(world: vec3): number[] {
  const [x, y, z, w] = vec4.transformMat4(
    vec4.create(),
    vec4.transformMat4(vec4.create(), [world[0], world[1], world[2], 1], sceneNode.view),
    sceneNode.projection,
  );
  return [x / w, y / w, z / w];
}

describe('camera', () => {
  beforeEach(() => {
    vi.spyOn(renderer, 'getScene').mockReturnValue(sceneNode as any);
    vi.spyOn(scene, 'getBoundary').mockReturnValue(cube(-10, 10));
    vi.spyOn(log, 'error').mockImplementation(() => {});
    properties.set({ 'camera.zoomLimits': { min: 0.01, max: 150 }, 'camera.optics.fov': 55 });
    camera.lock = false;
    camera.setScreenPan({});
    camera.setLookAt({ eye: point(0, 0, -80), look: point(0, 0, 0), up: point(0, 1, 0) });
  });
  afterEach(() => vi.restoreAllMocks());

  it('announces each frame of movement, then one rest', () => {
    const heard: string[] = [];
    events.on('camera.updated', ({ dist }) => heard.push(`updated ${dist}`));
    events.on('camera.rested', ({ dist }) => heard.push(`rested ${dist}`));
    camera.setLookAt({ eye: point(0, 0, -50) });
    camera.setLookAt({ eye: point(0, 0, -40) });
    for (let frame = 0; frame < 3; frame++) camera.onFrame();
    camera.setLookAt({ eye: point(0, 0, -30) });
    for (let frame = 0; frame < 3; frame++) camera.onFrame();
    expect(heard).toEqual(['updated 40', 'rested 40', 'updated 30', 'rested 30']);
  });

  it('shows the pose that a listener sets in answer to a movement', () => {
    events.once('camera.updated', () => camera.setLookAt({ eye: point(0, 0, -20) }));
    camera.onFrame();
    camera.onFrame();
    expect(sceneNode.view[14]).toBeCloseTo(-20);
  });

  it.each([
    { move: 'rotateY', by: 90, up: 1, eye: [-80, 0, 0] },
    { move: 'rotateY', by: 90, up: -1, eye: [80, 0, 0] },
    { move: 'rotateX', by: 90, up: 1, eye: [0, 80, 0] },
  ] as const)('$move by $by degrees with up $up puts the eye at $eye', ({ move, by, up, eye }) => {
    camera.setLookAt({ up: point(0, up, 0) });
    camera[move](by);
    expectPoint(camera.eye, eye);
    expect(camera.lookDistance).toBeCloseTo(80);
  });

  it('orbits the rotation centre, which only a new look point moves', () => {
    camera.setRotationCenter(0, 0, 10);
    camera.rotateY(180);
    expectPoint(camera.eye, [0, 0, 100]);
    expectPoint(camera.look, [0, 0, 20]);
    camera.rotateX(30);
    camera.pan({ x: 3 });
    camera.zoom(1);
    camera.setLookAt({ look: point(1, 2, 3), preserveCenter: true });
    expect([...camera.rotationCenter]).toEqual([0, 0, 10]);
    camera.setLookAt({ look: point(1, 2, 3) });
    expect([...camera.rotationCenter]).toEqual([1, 2, 3]);
  });

  it('comes back exactly where it turns all the way round', () => {
    camera.setRotationCenter(0.3, 137.2, -1.7);
    for (let turn = 0; turn < 360; turn++) camera.rotateY(1);
    const { x, y, z } = camera.eye;
    expect(Math.hypot(x, y, z + 80)).toBeLessThan(1e-9);
  });

  it('refuses whatever is no place', () => {
    vi.spyOn(log, 'warn').mockReturnValue();
    const before = camera.getLookAt();
    for (const x of [NaN, Infinity, 1e39, 'far' as any]) {
      for (const name of ['eye', 'look', 'up']) camera.setLookAt({ [name]: point(x, 0, 0) });
      camera.setRotationCenter(x, 0, 0);
      camera.setScreenPan({ x });
    }
    camera.rotateX(NaN);
    camera.zoom(NaN);
    expect(camera.getLookAt()).toEqual(before);
    expect([...camera.rotationCenter, camera.getScreenPan().x].every(Number.isFinite)).toBe(true);
  });

  it('stays put when it is asked to tip over while looking along its up direction', () => {
    camera.setLookAt({ up: point(0, 0, 1) });
    camera.rotateX(45);
    expectPoint(camera.eye, [0, 0, -80]);
  });

  it('backs away from where it looks, also from the very point', () => {
    camera.setLookAt({ eye: camera.look });
    camera.setZoom(0);
    expectPoint(camera.eye, [0, 0, -150]);
  });

  it('pans to the left of the screen, up, and away from the origin of the world', () => {
    camera.setLookAt({ eye: point(30, 0, -40), look: point(30, 0, 0) });
    camera.pan({ x: 1, y: 2 });
    expectPoint(camera.eye, [31, 2, -40]);
    expectPoint(camera.look, [31, 2, 0]);
    camera.setLookAt({ eye: point(30, 0, -40), look: point(30, 0, 0) });
    camera.pan({ z: 5 });
    expectPoint(camera.eye, [33, 0, -44]);
    expectPoint(camera.look, [33, 0, -4]);
  });

  it.each([
    { step: 1, distance: 92.8 },
    { step: -1, distance: 67.2 },
    { step: 100, distance: 150 },
    { step: -6.25, distance: 0.01 },
  ])('zooms from 80 to $distance with a step of $step', ({ step, distance }) => {
    camera.zoom(step);
    expect(camera.lookDistance).toBeCloseTo(distance, 4);
    expectPoint(camera.look, [0, 0, 0]);
  });

  it('gives back the zoom that was set, between the limits in force', () => {
    properties.set({ 'camera.zoomLimits': { min: 20, max: 120 } });
    camera.setZoom(1);
    expect(camera.lookDistance).toBeCloseTo(20);
    camera.setZoom(0);
    expect(camera.lookDistance).toBeCloseTo(120);
    camera.setZoomPercent(30);
    expect(camera.getZoom()).toBeCloseTo(0.3);
    expect(camera.getZoomPercent()).toBeCloseTo(30);
  });

  it.each([
    {
      min: 0.005,
      max: 100,
      message: "Property 'camera.zoomLimits.min' too small - should be >= 0.01",
    },
    {
      min: 10,
      max: 5,
      message: "Property 'camera.zoomLimits.min' should be less than camera.zoomLimits.max",
    },
  ])('refuses zoom limits from $min to $max', ({ min, max, message }) => {
    properties.set({ 'camera.zoomLimits': { min, max } });
    expect(log.error).toHaveBeenCalledWith('Orvex.renderer.camera', message);
    expect([camera.minZoom, camera.maxZoom]).toEqual([0.01, 150]);
  });

  it('moves by setLookAt only while it is locked', () => {
    init.bookmark = { camera: camera.getLookAt() };
    camera.lock = true;
    camera.rotateX(10);
    camera.rotateY(10);
    camera.pan({ x: 1 });
    camera.zoom(1);
    camera.setZoom(1);
    camera.viewLeft();
    expectPoint(camera.eye, [0, 0, -80]);
    camera.setLookAt({ eye: point(0, 0, -5) });
    expectPoint(camera.eye, [0, 0, -5]);
  });

  it.each([
    { view: 'viewRight', eye: [70, 6, 0], up: [0, 1, 0] },
    { view: 'viewLeft', eye: [-70, 6, 0], up: [0, 1, 0] },
    { view: 'viewPosterior', eye: [0, 6, 70], up: [0, 1, 0] },
    { view: 'viewAnterior', eye: [0, 6, -70], up: [0, 1, 0] },
    { view: 'viewSuperior', eye: [0, 76, 0], up: [0, 0, 1] },
    { view: 'viewInferior', eye: [0, -64, 0], up: [0, 0, -1] },
  ] as const)('$view looks from $eye', ({ view, eye, up }) => {
    init.bookmark = null;
    camera[view]();
    expectPoint(camera.eye, [0, 0, -80]);
    init.bookmark = { camera: { eye: point(0, 6, -70), look: point(0, 0, 0), up: point(0, 1, 0) } };
    camera[view]();
    expectPoint(camera.eye, eye);
    expectPoint(camera.look, [0, 6, 0]);
    expectPoint(camera.up, up);
  });

  it('keeps the whole scene between near and far, also a flat face right in front', () => {
    camera.setLookAt({ eye: point(30, 40, -50) });
    camera.onFrame();
    for (const x of [-10, 10]) {
      for (const y of [-10, 10]) {
        for (const z of [-10, 10]) expect(Math.abs(project([x, y, z])[2])).toBeLessThan(1);
      }
    }
    camera.setLookAt({ eye: point(0, 0, -80) });
    camera.onFrame();
    expect(camera.near).toBeCloseTo(69.93);
    expect(camera.far).toBeCloseTo(70 + Math.sqrt(1200));
  });

  it('leaves near and far alone until there is something to see', () => {
    const { near, far } = camera;
    vi.mocked(scene.getBoundary).mockReturnValue(cube(Infinity, -Infinity));
    camera.onFrame();
    expect([camera.near, camera.far]).toEqual([near, far]);
    vi.mocked(scene.getBoundary).mockReturnValue(cube(-1, 1));
    camera.onFrame();
    expect(camera.near).toBeCloseTo(79 * 0.999);
  });

  it('has room between near and far when all that is drawn is a point, also behind it', () => {
    for (const place of [1, -200]) {
      vi.mocked(scene.getBoundary).mockReturnValue(cube(place, place));
      camera.nearFarDirty = true;
      camera.onFrame();
      expect(camera.far).toBeGreaterThan(camera.near);
    }
  });

  it('keeps its shape while the page hides the canvas', () => {
    Object.assign(canvas, { width: 400, height: 200 });
    camera.updateCanvas();
    Object.assign(canvas, { width: 0, height: 0 });
    camera.updateCanvas();
    expect(camera.aspect).toBe(2);
  });

  it.each([
    { device: 'a laptop', size: [960, 800], fov: 55, scale: 1 },
    { device: 'a wall', size: [3520, 2160], fov: 55, scale: 2.7 },
    { device: 'a laptop, in a chapter with its own angle', size: [960, 800], fov: 30, scale: 1 },
  ])('shows particles as large beside the model on $device', ({ size, fov, scale }) => {
    const [width, height] = size;
    Object.assign(canvas, { width, height });
    camera.updateCanvas();
    properties.set({ 'camera.optics.fov': fov });
    camera.onFrame();
    expect(sceneNode.pointScale).toBeCloseTo(scale);
    // Twice as much of the scene, as on an upright phone.
    camera.fovy = (Math.atan(2 / sceneNode.projection[5]) * 360) / Math.PI;
    camera.projectionChanged = true;
    camera.onFrame();
    expect(sceneNode.pointScale).toBeCloseTo(scale / 2);
  });

  it.each([
    { fov: 55, pan: {} },
    { fov: 40, pan: { x: 0.4, y: -0.3 } },
  ])(
    'has in its frustums what the canvas shows, with $fov degrees and panned by $pan',
    ({ fov, pan }) => {
      properties.set({ 'camera.optics.fov': fov });
      Object.assign(canvas, { width: 400, height: 200 });
      camera.updateCanvas();
      camera.setScreenPan(pan);
      camera.setLookAt({ eye: point(20, 30, -70), look: point(5, 0, 0) });
      camera.onFrame();

      const samples: vec3[] = [];
      for (let x = -95; x < 100; x += 10) {
        for (let y = -95; y < 100; y += 10) {
          for (const z of [-90, -5, 0, 5, 90]) samples.push([x, y, z]);
        }
      }
      const inside = (planes: Plane[]) =>
        samples.filter((sample) => planes.every(({ n, d }) => vec3.dot(n, sample) + d <= 0));
      const shown = (left: number, right: number, bottom: number, top: number) =>
        samples.filter((sample) => {
          const [x, y, z] = project(sample);
          return x > left && x < right && y > bottom && y < top && Math.abs(z) < 1;
        });

      expect(inside(camera.getFrustum())).toEqual(shown(-1, 1, -1, 1));
      expect(inside(camera.getSubRegionFrustum(100, 50, 200, 50))).toEqual(
        shown(-0.5, 0.5, 0, 0.5),
      );
      expect(shown(-0.5, 0.5, 0, 0.5)).not.toEqual([]);
    },
  );
});
