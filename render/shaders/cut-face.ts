import { glsl, type Lines } from './glsl';
import type { ProgramFeatureSet } from './feature-set';
import { UNIFORMS as U, VARYINGS as V } from './names';

/** Of the grain: waves to a unit of the world, and how much it changes the colour. */
const GRAIN_DENSITY = '22.0';
const GRAIN_STRENGTH = '0.07';

/**
 * What fills a solid that is cut. Its own far side stands in for the cut, so that the grain must be worked out for where
 * the line of sight enters: there it lies still on the face.
 */
export function drawCutFace({ clipping, clips }: ProgramFeatureSet): Lines {
  const planes = clipping ? clips.planes.map((_, n) => U.clipNormalAndDist(n)) : [];
  const columns = [0, 1, 2].map((n) => `dot(${U.viewMatrix}[${n}].xyz, ${U.viewMatrix}[3].xyz)`);
  return glsl(
    `    vec4 fragColor = vec4(${U.solidColor}, 1.0);`,
    planes.length > 0 && [
      `    vec3 eye = -vec3(${columns.join(', ')});`,
      `    vec3 sight = ${V.worldVertex}.xyz - eye;`,
      '    float entry = 0.0;',
      planes.map(
        (plane) =>
          `    entry = max(entry, (dot(eye, ${plane}.xyz) + ${plane}.w) / max(-dot(sight, ${plane}.xyz), 0.0001));`,
      ),
      `    vec3 spot = ${GRAIN_DENSITY} * (eye + min(entry, 1.0) * sight);`,
      '    vec3 grain = sin(spot + 2.0 * sin(0.6 * spot.yzx));',
      `    fragColor.rgb *= 1.0 - ${GRAIN_STRENGTH} * (1.0 + (grain.x + grain.y + grain.z) / 3.0);`,
    ],
  );
}
