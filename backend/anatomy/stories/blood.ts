import type { ParticleSystemConfig } from '../../../engine/particles/particle-types';
import { MODEL } from '../catalog';
import { toEngine } from '../units';

/** From the left ventricle over the arch and down: places, and how wide the stream is there. */
const STREAM = [
  [-1.6, 135, -3.2, 0.9],
  [-0.2, 137.6, -3.9, 1],
  [0.9, 139.4, -4, 0.95],
  [1.4, 142, -3.3, 0.9],
  [0.8, 143.7, -2.5, 0.9],
  [-0.8, 144.8, -1.2, 0.85],
  [-2.5, 144, 1, 0.85],
  [-2.9, 141.6, 3, 0.8],
  [-2.5, 136, 4.2, 0.78],
  [-1.9, 128, 3.6, 0.72],
  [-1, 121, 1.8, 0.68],
  [-0.8, 113, -0.1, 0.62],
];

/** Red blood cells that flow through the aorta. */
export const blood: ParticleSystemConfig = {
  id: 'blood',
  numParticles: 700,
  emissionAverage: 70,
  pointSize: 19,
  maxSpeed: 3,
  spriteRows: 4,
  spriteCols: 4,
  // Drawn first, so that they show through the wall of the vessel.
  properties: { perspectivePoints: true, clipping: false, depthMask: false, layer: -1 },
  textures: [
    { src: `${MODEL}/particles/blood.png`, applyTo: 'color' },
    { src: `${MODEL}/particles/blood-alpha.png`, applyTo: 'alpha' },
  ],
  creators: [
    { type: 'SpherePosition', translate: toEngine(STREAM[0]), scale: [0.2, 0.2, 0.2] },
    {
      type: 'DirectionalVelocity',
      directionAverage: [0.3, 1, 0],
      directionVariance: 0.2,
      forceAverage: 2,
    },
    { type: 'Lifetime', average: 14, variance: 1 },
    { type: 'RandomScale', average: 0.9, variance: 0.3 },
    { type: 'RandomRotation', average: 0, variance: 180 },
    { type: 'RandomRotationSpeed', average: 0, variance: 60 },
    { type: 'SpriteAnimationDuration', average: 2.4, variance: 0.6 },
  ],
  updaters: [
    {
      type: 'Path',
      nodes: STREAM.map((place) => ({
        position: toEngine(place),
        radius: 0.36 * place[3],
        forceAverage: 9,
      })),
    },
    { type: 'BrownianMotion', frequency: 5, forceAverage: 8 },
    { type: 'SpriteAnimation' },
  ],
  constraints: [{ type: 'PathRadius' }, { type: 'PathKill' }, { type: 'LifetimeKill' }],
};
