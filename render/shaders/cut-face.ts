import { fadeAsAt, getDistanceBeyond } from './clipping';
import type { ProgramFeatureSet } from './feature-set';
import { splitByOpacity, testHashedAlpha, WRITE_COLOR } from './finish';
import type { Lines } from './glsl';
import { modifyOpacity } from './modifiers';
import { UNIFORMS as U, VARYINGS as V } from './names';

/** Of the grain: waves to a unit of the world, and how much it changes the colour. */
const GRAIN_DENSITY = '22.0';
const GRAIN_STRENGTH = '0.07';

/** What fills a solid that is cut. Its own far side stands in for the cut. */
export function drawCutFace(f: ProgramFeatureSet): Lines {
  if (!f.solid) return false;
  // Faded to an outline, it is hollow, and shows that of its far side too.
  if (f.opacityModScalarFresnel) return discardHollow(f);
  return [
    '  if (!gl_FrontFacing) {',
    findCut(f),
    // There the grain lies still on the face.
    `    vec3 spot = ${GRAIN_DENSITY} * cut;`,
    '    vec3 grain = sin(spot + 2.0 * sin(0.6 * spot.yzx));',
    `    float shade = 1.0 - ${GRAIN_STRENGTH} * (1.0 + (grain.x + grain.y + grain.z) / 3.0);`,
    `    vec4 fragColor = vec4(${U.solidColor} * shade, 1.0);`,
    modifyOpacity(f),
    f.clips.fades && '    fragColor.a *= 1.0 - clipFade;',
    splitByOpacity(f),
    testHashedAlpha(f),
    '    fragColor.rgb *= fragColor.a;',
    WRITE_COLOR,
    '    return;',
    '  }',
  ];
}

/** Discards the far side of a solid that only a fading plane lays open: that one leaves it hollow. */
export function discardHollow(f: ProgramFeatureSet): Lines {
  return f.solid && f.clips.fades && ['  if (!gl_FrontFacing) {', findCut(f), '  }'];
}

/** Sets `cut`, where the line of sight enters through the face, and fades that as the surface fades there. */
function findCut({ clips }: ProgramFeatureSet): Lines {
  return [
    `    vec3 sight = ${V.worldVertex}.xyz - ${U.worldEye};`,
    '    float entry = 0.0;',
    clips.planes.map(({ fade }, n) => {
      const slope = `max(-dot(sight, ${U.clipNormalAndDist(n)}.xyz), 0.0001)`;
      const share = `(${getDistanceBeyond(n, U.worldEye)}) / ${slope}`;
      return !fade && `    entry = max(entry, ${share});`;
    }),
    `    vec3 cut = ${U.worldEye} + min(entry, 1.0) * sight;`,
    clips.fades && [
      fadeAsAt('cut', clips),
      '    if (clipFade > (entry > 0.0 ? 1.0 : 0.0)) discard;',
    ],
  ];
}
