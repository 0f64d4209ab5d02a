/*
 * Blurs each pixel by how far its distance lies outside a range of focus, in one stage along x and
 * one along y. Both take the distance from the depth of the main framebuffer, and the colours from
 * the picture as it stands at their turn. The setters write to the first stage alone, so the two
 * have to stay in this order.
 */
import { Plexora } from '../../../render/plexora';
import type { PostProcessStageConfig, Scene } from '../../../render/types';
import { camera } from '../camera';
import { canvas } from '../canvas';
import type { PipelineBuilder, PostprocessEntry } from '../postprocess';
import { addFinalStage, setUniform } from './stage';

/**
 * `z` is a positive distance: depth -1 gives near and 1 gives far. With a focus from 90 to 130 and
 * a coefficient of 0.1, a distance of 185 is 55 too far, so the radius is 5 and 6 samples are
 * averaged, from -2.5 to 2.5 pixels. Less than 10 units outside the range, one sample is left and
 * nothing blurs. Where nothing was drawn, depth is 1 and the colour is kept.
 */
const SOURCE = `
precision highp float;
#define MAX_BLUR 20
uniform float uFocusStart;
uniform float uFocusEnd;
uniform float uBlurCoefficient;
uniform sampler2D uTexture;
uniform sampler2D uDepth;
uniform vec2 uTexelOffset;
uniform vec2 uDepthRange;
varying vec2 vUV;
void main(void) {
  float depth = 2.0 * texture2D(uDepth, vUV).r - 1.0;
  float near = uDepthRange.x;
  float far = uDepthRange.y;
  float z = -(2.0 * far * near) / (depth * (far - near) - far - near);
  float defocus = max(z - uFocusEnd, 0.0) + max(uFocusStart - z, 0.0);
  if (depth >= 1.0 || defocus <= 0.0) {
    gl_FragColor = texture2D(uTexture, vUV);
    return;
  }
  float radius = min(floor(uBlurCoefficient * defocus), float(MAX_BLUR));
  vec4 sum = vec4(0.0);
  for (int i = 0; i <= MAX_BLUR; i++) {
    if (float(i) > radius) break;
    sum += texture2D(uTexture, vUV + (float(i) - 0.5 * radius) * uTexelOffset);
  }
  gl_FragColor = sum / (radius + 1.0);
}`;

const texelX = new Float32Array(2);
const texelY = new Float32Array(2);
const depthRange = new Float32Array([0.1, 10000]);
/**
 * Not the picture being blurred: the second stage has to judge distances just as the first did.
 */
const uDepth = { framebuffer: '__MAIN', target: 'depth' as const };

// The second stage works with the focus that the first has set.
const horizontal: PostProcessStageConfig = {
  type: 'dof',
  id: 'dofHorizontal',
  uniforms: {
    uFocusStart: 90,
    uFocusEnd: 130,
    uBlurCoefficient: 0.1,
    uTexelOffset: texelX,
    uDepthRange: depthRange,
  },
  textures: { uDepth },
};
const vertical: PostProcessStageConfig = {
  type: 'dof',
  id: 'dofVertical',
  uniforms: { uTexelOffset: texelY },
  textures: { uDepth },
};

/** Blurs what lies before and behind a range of distances. */
export const dof = {
  supported: false,
  focusStart: 90,
  focusEnd: 130,
  blurCoefficient: 0.1,

  init(scene: Scene): void {
    dof.supported = !!Plexora.WEBGL_INFO.depthTexturesSupported;
    if (dof.supported) scene.createPostProcessType('dof', SOURCE);
  },

  /** Fills in what the entry leaves out. */
  configure(entry: PostprocessEntry): void {
    // The defaults are written into the caller's object, so it holds the values in use afterwards.
    // A given 0 is kept, as `??=` replaces just null and undefined.
    dof.setFocusStart((entry['focusStart'] ??= 90));
    dof.setFocusEnd((entry['focusEnd'] ??= 130));
    dof.setBlurCoefficient((entry['blur'] ??= 0.1));
  },

  setFocusStart(distance: number): void {
    dof.focusStart = distance;
    setUniform(horizontal, 'uFocusStart', distance);
  },
  setFocusEnd(distance: number): void {
    dof.focusEnd = distance;
    setUniform(horizontal, 'uFocusEnd', distance);
  },
  setBlurCoefficient(coefficient: number): void {
    dof.blurCoefficient = coefficient;
    setUniform(horizontal, 'uBlurCoefficient', coefficient);
  },

  addStage(builder: PipelineBuilder): void {
    // Without depth textures `init` creates no `dof` type, so there is nothing a stage could run.
    if (!dof.supported || globalThis.localContentOnly) return;
    dof.updateCanvas();
    dof.updateProjection();
    addFinalStage(builder, horizontal);
    addFinalStage(builder, vertical);
  },

  // Has to follow the camera: with an old near or far, the shader turns depths into wrong
  // distances.
  updateProjection(): void {
    depthRange[0] = camera.near;
    depthRange[1] = camera.far;
    setUniform(horizontal, 'uDepthRange', depthRange);
  },

  updateCanvas(): void {
    texelX[0] = 1 / canvas.width;
    texelY[1] = 1 / canvas.height;
    setUniform(horizontal, 'uTexelOffset', texelX);
    setUniform(vertical, 'uTexelOffset', texelY);
  },
};
