import type { ProgramFeatureSet } from './feature-set';
import { glsl, type Lines } from './glsl';
import { UNIFORMS as U, VARYINGS as V } from './names';

export function declareClipPlanes({ clipping, clips }: ProgramFeatureSet): Lines {
  if (!clipping) return false;
  return clips.planes.map(({ fade }, n) => [
    `uniform vec4 ${U.clipNormalAndDist(n)};`,
    fade && `uniform float ${U.clipFadeDistance(n)};`,
  ]);
}

/** Discards what lies beyond a plane. `clipFade` is how far through its band a fading plane has got. */
export function clip({ clipping, clips }: ProgramFeatureSet): Lines {
  if (!clipping) return false;
  const distance = (n: number) =>
    `dot(${V.worldVertex}.xyz, ${U.clipNormalAndDist(n)}.xyz) + ${U.clipNormalAndDist(n)}.w`;
  return glsl(
    clips.discards && '  float clipDistance = 0.0;',
    clips.fades && '  float clipFade = 0.0;',
    clips.planes.map(({ fade }, n) =>
      fade
        ? `  clipFade = max(clipFade, (${distance(n)}) / ${U.clipFadeDistance(n)});`
        : `  clipDistance = max(clipDistance, ${distance(n)});`,
    ),
    clips.discards && '  if (clipDistance > 0.0) discard;',
    clips.fades && '  if (clipFade > 1.0) discard;',
  );
}

export function fadeAtClipPlanes({ clipping, clips }: ProgramFeatureSet): Lines {
  return clipping && clips.fades && '  fragColor.a *= 1.0 - clipFade;';
}
