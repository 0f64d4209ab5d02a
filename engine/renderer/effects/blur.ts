/*
 * Blurs the finished picture in two stages of one shader, first along x and then along y, which
 * costs far fewer samples than a square of the same size. The setter and `updateCanvas` write into
 * the uniforms of the stage constants.
 */
import type { PostProcessStageConfig, Scene } from '../../../render/types';
import { canvas } from '../canvas';
import type { PipelineBuilder, PostprocessEntry } from '../postprocess';
import { addFinalStage, setUniform } from './stage';

/**
 * The coefficient counts in hundredths: 0.1 gives 10 taps, so 11 pixels from -5 to 5 are averaged.
 * From 0.2 on it stays at 21 pixels, and 0 leaves the picture as it is.
 */
const SOURCE = `
precision highp float;
#define MAX_BLUR 20
uniform float uBlurCoefficient;
uniform vec2 uTexelOffset;
uniform sampler2D uTexture;
varying vec2 vUV;
void main(void) {
  float taps = min(floor(uBlurCoefficient * 100.0), float(MAX_BLUR));
  vec4 sum = vec4(0.0);
  for (int i = 0; i <= MAX_BLUR; i++) {
    if (float(i) > taps) break;
    sum += texture2D(uTexture, vUV + (float(i) - 0.5 * taps) * uTexelOffset);
  }
  gl_FragColor = sum / (taps + 1.0);
}`;

/**
 * Each array keeps a 0 in its other component, so its stage moves along one axis.
 */
const texelX = new Float32Array(2);
const texelY = new Float32Array(2);

// The second stage works with the coefficient that the first has set.
const horizontal: PostProcessStageConfig = {
  type: 'blur',
  id: 'blurHorizontal',
  uniforms: { uBlurCoefficient: 0.1, uTexelOffset: texelX },
};
const vertical: PostProcessStageConfig = {
  type: 'blur',
  id: 'blurVertical',
  uniforms: { uTexelOffset: texelY },
};

/** Blurs the whole picture. */
export const blur = {
  scene: null as Scene | null,
  blurCoefficient: 0.1,

  init(scene: Scene): void {
    blur.scene = scene;
    scene.createPostProcessType('blur', SOURCE);
  },

  configure({ blur: coefficient = 0.1 }: PostprocessEntry): void {
    blur.setBlurCoefficient(coefficient);
  },

  setBlurCoefficient(coefficient: number): void {
    blur.blurCoefficient = coefficient;
    setUniform(horizontal, 'uBlurCoefficient', coefficient);
  },

  addStage(builder: PipelineBuilder): void {
    blur.updateCanvas();
    addFinalStage(builder, horizontal);
    addFinalStage(builder, vertical);
  },

  updateCanvas(): void {
    texelX[0] = 1 / canvas.width;
    texelY[1] = 1 / canvas.height;
    setUniform(horizontal, 'uTexelOffset', texelX);
    setUniform(vertical, 'uTexelOffset', texelY);
  },
};
