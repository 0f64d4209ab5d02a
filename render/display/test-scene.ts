import { Plexora } from '../plexora';
import type { NodeConfig, SceneOptions } from '../types';

export type Pixel = [r: number, g: number, b: number, a: number];

const SIZE = 64;

/** A scene on a canvas of 64 by 64 pixels, which shows x and y from -1 to 1. The eye is at z 10. No lights. */
export function createTestScene(options: SceneOptions = {}, config: NodeConfig = {}) {
  const canvas = document.createElement('canvas');
  canvas.id = `test-${Math.random()}`;
  canvas.style.cssText = `display: block; width: ${SIZE}px; height: ${SIZE}px`;
  document.body.append(canvas);
  const scene = Plexora.createScene(
    { canvasId: canvas.id, transparent: true, ...config },
    options,
  )!;
  scene.setProjection({ type: 'ortho', left: -1, right: 1, bottom: -1, top: 1, near: 1, far: 20 });
  scene.setLights([]);
  return scene;
}

export type TestScene = ReturnType<typeof createTestScene>;

/** The finished frame at a place of the scene, from 0 to 255. */
export function readPixel(scene: TestScene, x: number, y: number): Pixel {
  const { width, height } = scene.getCanvas()!;
  const entry = { x: ((x + 1) / 2) * width, y: ((1 - y) / 2) * height, r: 0, g: 0, b: 0, a: 0 };
  scene.readPixels([entry], 1);
  return [entry.r, entry.g, entry.b, entry.a];
}

/** How much darker the grain of a cut may make its colour. */
export const GRAIN = 40;

export function expectPixel(
  scene: TestScene,
  x: number,
  y: number,
  expected: Pixel,
  tolerance = 3,
): void {
  const pixel = readPixel(scene, x, y);
  const isNear = pixel.every((value, channel) => Math.abs(value - expected[channel]) <= tolerance);
  expect(isNear ? expected : pixel, `pixel at ${x}, ${y}`).toEqual(expected);
}

/** An upright rectangle of two triangles. */
export function quad(
  { left = -1, right = 1, bottom = -1, top = 1, z = 0 } = {},
  config: NodeConfig = {},
): NodeConfig {
  return {
    type: 'geometry',
    positions: [left, bottom, z, right, bottom, z, right, top, z, left, top, z],
    indices: [0, 1, 2, 0, 2, 3],
    ...config,
  };
}

export function material(r: number, g: number, b: number, alpha: number, ...nodes: NodeConfig[]) {
  return { type: 'material', color: { r, g, b }, alpha, nodes };
}
