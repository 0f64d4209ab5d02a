/*
 * Smooths edges in one stage that works on the finished picture alone, without depth or geometry.
 * For each pixel the shader compares brightness with the neighbours, leaves it alone where they
 * hardly differ, and otherwise decides whether the edge runs across or upright. It then follows
 * the edge both ways, by at most 22.5 pixels, and samples the picture once more, shifted towards
 * the other side. `updateCanvas` supplies the size of a pixel, on which all these steps depend.
 */
import type { PostProcessStageConfig, Scene } from '../../../render/types';
import { canvas } from '../canvas';
import type { PipelineBuilder } from '../postprocess';
import { addFinalStage, setUniform } from './stage';

/**
 * Fast approximate anti-aliasing, version 3.11: finds edges by the brightness of green, looks for both ends of each, and
 * shifts the sampled place across it by how far the nearer end is. Where the page shows through, there is an edge too.
 */
const SOURCE = `
precision highp float;
#define STEPS 8
#define EDGE_THRESHOLD 0.125
#define SUBPIXEL_AMOUNT 0.75
uniform vec2 uTexelOffset;
uniform sampler2D uTexture;
varying vec2 vUV;

float getLuma(vec4 color) {
  return color.g + color.a - 1.0;
}

float lumaAt(vec2 texels) {
  return getLuma(texture2D(uTexture, vUV + texels * uTexelOffset));
}

float stepLength(int i) {
  if (i == 0) return 1.0;
  if (i == 1) return 1.5;
  if (i < 6) return 2.0;
  return i == 6 ? 4.0 : 8.0;
}

// How far the edge goes on in a direction, and by how much its end differs.
vec2 findEnd(vec2 start, vec2 direction, float edgeLuma, float threshold) {
  float way = 0.0;
  float difference = 0.0;
  for (int i = 0; i < STEPS; i++) {
    way += stepLength(i);
    if (i == STEPS - 1) break;
    difference = lumaAt(start + way * direction) - edgeLuma;
    if (abs(difference) >= threshold) break;
  }
  return vec2(way, difference);
}

void main(void) {
  vec4 color = texture2D(uTexture, vUV);
  float m = getLuma(color);
  float n = lumaAt(vec2(0.0, -1.0));
  float s = lumaAt(vec2(0.0, 1.0));
  float w = lumaAt(vec2(-1.0, 0.0));
  float e = lumaAt(vec2(1.0, 0.0));
  float highest = max(m, max(max(n, s), max(w, e)));
  float lowest = min(m, min(min(n, s), min(w, e)));
  float range = highest - lowest;
  if (range <= 0.0 || range < EDGE_THRESHOLD * highest) {
    gl_FragColor = color;
    return;
  }

  float nw = lumaAt(vec2(-1.0, -1.0));
  float ne = lumaAt(vec2(1.0, -1.0));
  float sw = lumaAt(vec2(-1.0, 1.0));
  float se = lumaAt(vec2(1.0, 1.0));
  float horizontal =
    abs(nw + sw - 2.0 * w) + 2.0 * abs(n + s - 2.0 * m) + abs(ne + se - 2.0 * e);
  float vertical =
    abs(nw + ne - 2.0 * n) + 2.0 * abs(w + e - 2.0 * m) + abs(sw + se - 2.0 * s);
  bool isHorizontal = horizontal >= vertical;
  vec2 along = isHorizontal ? vec2(1.0, 0.0) : vec2(0.0, 1.0);
  vec2 across = isHorizontal ? vec2(0.0, 1.0) : vec2(1.0, 0.0);

  float before = isHorizontal ? n : w;
  float behind = isHorizontal ? s : e;
  bool isBefore = abs(before - m) >= abs(behind - m);
  if (isBefore) across = -across;
  float gradient = max(abs(before - m), abs(behind - m));
  float edgeLuma = 0.5 * (m + (isBefore ? before : behind));

  vec2 start = 0.5 * across;
  vec2 endA = findEnd(start, -along, edgeLuma, 0.25 * gradient);
  vec2 endB = findEnd(start, along, edgeLuma, 0.25 * gradient);
  vec2 nearer = endA.x < endB.x ? endA : endB;
  bool isOnThisSide = (nearer.y < 0.0) != (m - edgeLuma < 0.0);
  float edgeOffset = isOnThisSide ? 0.5 - nearer.x / (endA.x + endB.x) : 0.0;

  float average = (2.0 * (n + s + w + e) + nw + ne + sw + se) / 12.0;
  float contrast = clamp(abs(average - m) / range, 0.0, 1.0);
  float smoothed = contrast * contrast * (3.0 - 2.0 * contrast);
  float offset = max(edgeOffset, SUBPIXEL_AMOUNT * smoothed * smoothed);
  gl_FragColor = texture2D(uTexture, vUV + offset * across * uTexelOffset);
}`;

const texel = new Float32Array(2);
const stage: PostProcessStageConfig = {
  type: 'fxaa',
  id: 'fxaa',
  uniforms: { uTexelOffset: texel },
};

/** Smooths the stairs of edges. */
export const fxaa = {
  scene: null as Scene | null,

  init(scene: Scene): void {
    fxaa.scene = scene;
    // If the ends are 2.5 and 10.5 pixels away and the nearer one fits this side, the shift is 0.5
    // - 2.5 / 13, about 0.31 pixels; halfway between both ends it is 0. Brightness is green where
    // the picture is opaque and -1 where it is empty, so even black stands out from the page. In
    // empty regions the highest value is negative, and the threshold alone would let them through;
    // the check for a range of 0 stops them.
    scene.createPostProcessType('fxaa', SOURCE);
  },

  configure(): void {},

  addStage(builder: PipelineBuilder): void {
    // The steps are filled in first, since the array holds zeros until then and each sample would
    // hit the pixel itself.
    fxaa.updateCanvas();
    addFinalStage(builder, stage);
  },

  updateCanvas(): void {
    // Edges are as wide as what is drawn, however many points lie on a pixel of the page.
    const { width, height } = canvas.canvas!;
    // Taken from the canvas element, whose width and height count the pixels that are drawn. Steps
    // of another size would skip neighbours or hit the same pixel twice, and edges would be
    // missed.
    texel[0] = 1 / width;
    texel[1] = 1 / height;
    setUniform(stage, 'uTexelOffset', texel);
  },
};
