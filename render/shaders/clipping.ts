import type { ProgramFeatureSet } from './feature-set';
import { glsl, type Lines } from './glsl';
import { UNIFORMS as U, VARYINGS as V } from './names';

/** How much two measurements of the same depth may differ. */
const DEPTH_TOLERANCE = '0.000001';

export function declareClipPlanes({ clipping, clips }: ProgramFeatureSet): Lines {
  if (!clipping) return false;
  return clips.planes.map(({ fade }, n) => [
    `uniform vec4 ${U.clipNormalAndDist(n)};`,
    fade && `uniform float ${U.clipFadeDistance(n)};`,
  ]);
}

/**
 * Discards what lies beyond a plane, once the adjustment has changed `clipDistance`. `clipFade` is how far through its band
 * a fading plane has got.
 */
export function clip({ clipping, clips }: ProgramFeatureSet, adjustment?: Lines): Lines {
  if (!clipping) return false;
  const vertex = `${V.worldVertex}.xyz`;
  return glsl(
    clips.discards && '  float clipDistance = -1.0;',
    clips.fades && '  float clipFade = 0.0;',
    clips.planes.map(
      ({ fade }, n) =>
        !fade && `  clipDistance = max(clipDistance, ${getDistanceBeyond(n, vertex)});`,
    ),
    fadeAsAt(vertex, clips),
    clips.discards && [adjustment, '  if (clipDistance > 0.0) discard;'],
    clips.fades && '  if (clipFade > 1.0) discard;',
  );
}

/** Raises `clipFade` to what it is at the point. */
export function fadeAsAt(point: string, { planes }: ProgramFeatureSet['clips']): Lines {
  return planes.map(({ fade }, n) => {
    const share = `(${getDistanceBeyond(n, point)}) / ${U.clipFadeDistance(n)}`;
    return fade && `  clipFade = max(clipFade, ${share});`;
  });
}

/** How far beyond a plane a point lies. */
export function getDistanceBeyond(n: number, point: string): string {
  return `dot(${point}, ${U.clipNormalAndDist(n)}.xyz) + ${U.clipNormalAndDist(n)}.w`;
}

export function fadeAtClipPlanes({ clipping, clips }: ProgramFeatureSet): Lines {
  return clipping && clips.fades && '  fragColor.a *= 1.0 - clipFade;';
}

/** Between which depths of the pixel the pass draws: see `soft-cuts.ts`. */
export function declareLayer({ clipping, clips, fragmentPrecision }: ProgramFeatureSet): Lines {
  const sampler = `uniform ${fragmentPrecision} sampler2D`;
  return clipping && clips.fades && [`${sampler} ${U.layerStart};`, `${sampler} ${U.layerEnd};`];
}

export function discardOtherLayers(
  { clipping, clips }: ProgramFeatureSet,
  depth = 'gl_FragCoord.z',
): Lines {
  return (
    clipping &&
    clips.fades && [
      `  vec2 pixel = gl_FragCoord.xy / ${U.canvasRes};`,
      `  float depth = ${depth} - ${DEPTH_TOLERANCE};`,
      `  if (depth <= texture2D(${U.layerStart}, pixel).r) discard;`,
      `  if (depth > texture2D(${U.layerEnd}, pixel).r) discard;`,
    ]
  );
}
