import { Orvex } from '../orvex';
import { startEngine } from '../start-for-tests';
import type { Plane } from '../types';
import { createCube } from './cube-for-tests';
import type { SceneObject } from './scene-object';

const { renderer, scene } = Orvex;

/** A square of that size, seen from the front, with its lower left corner there. */
const cutOut = (x: number, y: number, size: number): Plane[] => [
  { n: [-1, 0, 0], d: x },
  { n: [1, 0, 0], d: -x - size },
  { n: [0, -1, 0], d: y },
  { n: [0, 1, 0], d: -y - size },
];

beforeAll(() => {
  startEngine();
  // From lower left to upper right, its triangles as long as itself.
  createCube('thin', { scale: { x: 10, y: 0.1, z: 0.1 }, rotate: { z: 45 } });
  renderer.compile();
  renderer.prepareFrame();
});

it.each([
  ['across it', 3, 3, 1, true],
  ['within it', 3, 3, 0.01, true],
  ['around it', -9, -9, 18, true],
  ['right beside it', 3, 4.3, 1, false],
  ['far from it in its box', 3, -4, 1, false],
  ['beyond its end', 7.5, 7.5, 1, false],
])('sees whether a thin structure shows %s', (_, x, y, size, isShown) => {
  expect(scene.isShownWithin(cutOut(x, y, size))).toBe(isShown);
});

it('sees nothing of what has faded away', () => {
  const thin = scene.objects['thin'] as SceneObject;
  const isShown = [1, 0, 0.5].map((opacity) => {
    thin.setOpacity(opacity);
    return scene.isShownWithin(cutOut(3, 3, 1));
  });
  expect(isShown).toEqual([true, false, true]);
  thin.setOpacity(false);
});
