import type { ParticleSystemConfig } from '../../../engine/particles/particle-types';
import { AORTA } from '../body/great-vessels';
import { MODEL } from '../catalog';
import { SCALE, toEngine } from '../units';

/** The share of the vessel's width that the stream fills. */
const WIDTH = 0.68;
/** From the left ventricle through the aorta: places, and how wide the stream is there. */
const STREAM = [
  [-1.6, 135, -3.2, 0.9],
  ...AORTA.slice(1, -1).map(([x, y, z, radius]) => [x, y, z, WIDTH * radius]),
];
/** Cells that began in another direction would flow along the wall from then on. */
const START = [0, 1, 2].map((axis) => STREAM[1][axis] - STREAM[0][axis]);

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
  properties: { perspectivePoints: true, depthMask: false, layer: -1 },
  textures: [
    { src: `${MODEL}/particles/blood.png`, applyTo: 'color' },
    { src: `${MODEL}/particles/blood-alpha.png`, applyTo: 'alpha' },
  ],
  creators: [
    { type: 'SpherePosition', translate: toEngine(STREAM[0]), scale: [0.2, 0.2, 0.2] },
    {
      type: 'DirectionalVelocity',
      directionAverage: START,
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
        radius: SCALE * place[3],
        forceAverage: 9,
      })),
    },
    { type: 'BrownianMotion', frequency: 5, forceAverage: 8 },
    { type: 'SpriteAnimation' },
  ],
  constraints: [{ type: 'PathRadius' }, { type: 'PathKill' }, { type: 'LifetimeKill' }],
};
