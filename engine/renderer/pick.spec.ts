/*
 * Checks resizing and picking on a real canvas in a page. The setup places one cube before a fixed
 * camera and records the events of both features in `heard`. Tests size the canvas through its
 * parent element, project a known world point to canvas pixels and pick there, so the expected hit
 * follows from the scene and not from fixed pixels.
 */
import { Orvex } from '../orvex';
import { createCube } from '../scene/cube-for-tests';
import type { SceneObject } from '../scene/scene-object';
import { startEngine } from '../start-for-tests';

const { assets, events, renderer, scene } = Orvex;
const { geometries } = assets;
const { camera, canvas, groundShadow, pick } = renderer;

/**
 * Shared by all tests and filled by each resize as well, so a test either empties it first or
 * looks at the last entry.
 */
const heard: [name: string, payload: any][] = [];

function resizeTo(width: number, height: number): void {
  Object.assign(canvas.canvas!.parentElement!.style, {
    width: `${width}px`,
    height: `${height}px`,
  });
  window.dispatchEvent(new Event('resize'));
  renderer.prepareFrame();
}

beforeAll(() => {
  // Resizing before the engine has started must do no harm and leave the width at 0.
  renderer.resize();
  expect(canvas.width).toBe(0);
  startEngine();
  const style = document.createElement('style');
  style.textContent = 'canvas { position: absolute; width: 100%; height: 100% }';
  document.head.append(style);
  // Makes the parent the box that the absolutely placed canvas fills.
  canvas.canvas!.parentElement!.style.position = 'relative';
  for (const name of ['canvas.resized', 'pick.picked', 'pick.missed'] as const) {
    events.on(name, (payload) => heard.push([name, payload]));
  }
  // Small, and above and to the right of the middle, seen from the front: x runs to the left.
  createCube('target', { translate: { x: -5, y: 5 }, renderables: [{}, {}] });
  camera.setLookAt({ eye: { x: 0, y: 0, z: -20 }, look: { x: 0, y: 0, z: 0 } });
});
beforeEach(() => resizeTo(64, 64));

describe('resize', () => {
  it('fits both canvases to their parent, and tells of every call', () => {
    heard.length = 0;
    resizeTo(120, 90);
    // The size is the same as before, yet this call fires a second event.
    renderer.resize();
    const { canvas: element, annotationCanvas } = canvas;
    for (const { width, height } of [canvas, element!, annotationCanvas!]) {
      expect([width, height]).toEqual([120, 90]);
    }
    expect(camera.aspect).toBeCloseTo(4 / 3);
    const size = { canvasWidth: 120, canvasHeight: 90 };
    expect(heard).toEqual([
      ['canvas.resized', size],
      ['canvas.resized', size],
    ]);
  });
});

describe('pick', () => {
  afterEach(() => renderer.setResolutionScaling(1));

  it.each([
    { scaling: 1, size: [64, 64] },
    { scaling: 2, size: [64, 64] },
    { scaling: 2, size: [200, 100] },
    { scaling: 2, size: [100, 160] },
  ] as const)('finds what lies there at scaling $scaling and $size pixels', ({ scaling, size }) => {
    renderer.setResolutionScaling(scaling);
    resizeTo(size[0], size[1]);
    // Scaling changes the pixels of the element, 400 for a width of 200 at scaling 2, while places
    // to pick are still given in unscaled pixels.
    expect(canvas.canvas!.width).toBe(scaling * size[0]);
    // A point on the side of the cube that faces the camera, which stands at z -20.
    const [x, y] = renderer.worldPositionToCanvas([-5, 5, -1], [0, 0]);
    const result = pick.pick(x, y, { rayPick: true })!;
    expect(result.objectId).toBe('target');
    const [worldX, worldY, worldZ] = result.worldPos!;
    // Finer pixels must give a closer position: within 0.6 at scaling 1 and 0.3 at scaling 2.
    expect(Math.hypot(worldX + 5, worldY - 5, worldZ + 1)).toBeLessThan(0.6 / scaling);
    expect(heard.at(-1)).toEqual(['pick.picked', result]);
    // Mirrored to the left half, where there is nothing to hit.
    expect(pick.pick(size[0] - x, y)).toEqual({ objectId: null });
    expect(heard.at(-1)).toEqual(['pick.missed', { objectId: null }]);
  });

  it('tells which of the meshes it is', () => {
    const [first, second] = (scene.objects['target'] as SceneObject).renderables;
    const [x, y] = renderer.worldPositionToCanvas([-5, 5, -1], [0, 0]);
    const asset = geometries.geometries[first.geometryId!];
    // Both meshes lie in the same place, so one is taken away to leave the other as the only hit.
    // Index 0 goes with the second mesh being detached, and so the first is found.
    for (const [index, other] of [second, first].entries()) {
      other.detachGeometry();
      expect(pick.pick(x, y)!.renderableIndex).toBe(index);
      // Without this, the next round would have no mesh left to hit.
      other.attachAsset('geometry', asset);
    }
  });

  it('takes the ground shadow for nothing', () => {
    groundShadow.init();
    groundShadow.update({ opacity: 1, translation: [0, -4, 0], scale: 30, blurAmount: 0 });
    // Low in the middle of the 64 pixels, where the shadow lies on the ground and the cube doesn't
    // reach.
    expect(pick.pick(32, 60)!.objectId).toBeNull();
    expect(heard.at(-1)![0]).toBe('pick.missed');
    groundShadow.destroy();
  });
});
