/*
 * Averages neighbouring texels, with more samples the farther a pixel lies outside a disc. One
 * shader type serves two stages that differ in the direction of their step, and the second reads
 * what the first has written. Setters store their value and refill a shared parameter array, while
 * sizes that depend on the canvas are refreshed whenever the stages are added.
 */
import type { PostProcessStageConfig, Scene } from '../../../render/types';
import { canvas } from '../canvas';
import type { PipelineBuilder, PostprocessEntry } from '../postprocess';
import { addFinalStage, setUniform } from './stage';

/**
 * At coefficient 0.1, a pixel 0.55 beyond the radius gets floor(5.5) = 5 taps: 6 samples, from
 * -2.5 to 2.5 steps around it. Inside the disc there are 0 taps, which leaves the one texel
 * unchanged.
 */
const SOURCE = `
precision highp float;
#define MAX_BLUR 20
uniform vec4 uBlurParams; // centre, radius, coefficient
uniform vec3 uTexelParams; // step, aspect
uniform sampler2D uTexture;
varying vec2 vUV;
void main(void) {
  vec2 place = (2.0 * vUV - 1.0) * vec2(uTexelParams.z, 1.0);
  float excess = max(distance(place, uBlurParams.xy) - uBlurParams.z, 0.0);
  float taps = min(floor(uBlurParams.w * 100.0 * excess), float(MAX_BLUR));
  vec4 sum = vec4(0.0);
  for (int i = 0; i <= MAX_BLUR; i++) {
    if (float(i) > taps) break;
    sum += texture2D(uTexture, vUV + (float(i) - 0.5 * taps) * uTexelParams.xy);
  }
  gl_FragColor = sum / (taps + 1.0);
}`;

const blurParams = new Float32Array([0, 0, 0.2, 0.1]);
const texelX = new Float32Array(3);
const texelY = new Float32Array(3);

const horizontal: PostProcessStageConfig = {
  type: 'radialBlur',
  id: 'radialBlurHorizontal',
  uniforms: { uBlurParams: blurParams, uTexelParams: texelX },
};
const vertical: PostProcessStageConfig = {
  type: 'radialBlur',
  id: 'radialBlurVertical',
  uniforms: { uTexelParams: texelY },
};

/** Leaves a disc sharp. Lengths are halves of the canvas's height, from its centre. */
export const radialBlur = {
  scene: null as Scene | null,
  radius: 0.2,
  center: [0, 0],
  blurCoefficient: 0.1,

  init(scene: Scene): void {
    radialBlur.scene = scene;
    scene.createPostProcessType('radialBlur', SOURCE);
  },

  configure({ radius = 0.2, center = [0, 0], blur = 0.1 }: PostprocessEntry): void {
    radialBlur.setRadius(radius);
    radialBlur.setCenter(center[0], center[1]);
    radialBlur.setBlurCoefficient(blur);
  },

  setRadius(radius: number): void {
    radialBlur.radius = radius;
    updateParams();
  },
  setCenter(x: number, y: number): void {
    radialBlur.center = [x, y];
    updateParams();
  },
  setBlurCoefficient(coefficient: number): void {
    radialBlur.blurCoefficient = coefficient;
    updateParams();
  },

  addStage(builder: PipelineBuilder): void {
    // The canvas may have changed its size since the stages were last added.
    radialBlur.updateCanvas();
    addFinalStage(builder, horizontal);
    addFinalStage(builder, vertical);
  },

  // At 1600 by 800 the aspect is 2, so places run from -2 to 2 across but from -1 to 1 upwards.
  // That keeps the disc round.
  updateCanvas(): void {
    const aspect = canvas.width / canvas.height;
    texelX.set([aspect / canvas.width, 0, aspect]);
    texelY.set([0, 1 / canvas.height, aspect]);
    setUniform(horizontal, 'uTexelParams', texelX);
    setUniform(vertical, 'uTexelParams', texelY);
  },
};

/**
 * Takes all values from the object, so a setter has to store its own before it calls this.
 */
function updateParams(): void {
  const { center, radius, blurCoefficient } = radialBlur;
  blurParams.set([center[0], center[1], radius, blurCoefficient]);
  setUniform(horizontal, 'uBlurParams', blurParams);
}
