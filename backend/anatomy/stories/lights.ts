import type { LightRecord } from '../../../engine/renderer/lights';
import { toPoint } from './records';

type RGB = readonly [r: number, g: number, b: number];

const toColor = ([r, g, b]: RGB) => ({ r, g, b });

/** Shines along a direction, as the viewer sees it. */
function beam(lightId: string, color: RGB, dir: number[], specular: boolean): LightRecord {
  return {
    lightId,
    params: {
      mode: 'dir',
      color: toColor(color),
      dir: toPoint(dir),
      diffuse: true,
      specular,
      space: 'view',
    },
  };
}

/** As in a studio: one strong light from the upper left, a weak one against it, and one from behind. */
export function createLights(): { lights: LightRecord[] } {
  return {
    lights: [
      { lightId: 'room', params: { mode: 'ambient', color: toColor([0.28, 0.27, 0.29]) } },
      beam('main', [0.86, 0.83, 0.78], [0.45, -0.55, -1], true),
      beam('against', [0.24, 0.27, 0.32], [-1, 0.1, -0.7], false),
      beam('behind', [0.4, 0.42, 0.46], [0.2, -0.5, 1], true),
    ],
  };
}
