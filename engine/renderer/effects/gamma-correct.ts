/*
 * Appends a stage that can compress bright colours and then raises them to the power of 1 / gamma.
 * The scene learns the shader under the type name that the stage refers to. Settings are kept on
 * the object and written into the stage's uniforms, so a pipeline built later starts with them.
 */
import type { PostProcessStageConfig, Scene } from '../../../render/types';
import type { PipelineBuilder, PostprocessEntry } from '../postprocess';
import { addFinalStage, setUniform } from './stage';

/**
 * With tone mapping, a colour of 1 becomes 1 / 2 = 0.5, which gamma 2.2 then lifts to about 0.73.
 */
const SOURCE = `
precision highp float;
uniform float uGamma;
uniform bool uToneMap;
uniform sampler2D uTexture;
varying vec2 vUV;
void main(void) {
  vec4 texel = texture2D(uTexture, vUV);
  // Texels hold colours by their share: where the page shines through, the whole colour is to change.
  vec3 color = texel.rgb / max(texel.a, 0.001);
  if (uToneMap) color /= color + 1.0;
  gl_FragColor = vec4(pow(color, vec3(1.0 / uGamma)) * texel.a, texel.a);
}`;

const stage: PostProcessStageConfig = {
  type: 'gammaCorrect',
  id: 'gammaCorrect',
  uniforms: { uGamma: 2.2, uToneMap: 0 },
};

/** Makes the picture lighter where it is dark. */
export const gammaCorrect = {
  scene: null as Scene | null,
  gamma: 2.2,
  toneMap: false,

  init(scene: Scene): void {
    gammaCorrect.scene = scene;
    scene.createPostProcessType('gammaCorrect', SOURCE);
  },

  // A setting missing from the entry goes back to its default instead of keeping its last value.
  configure({ gamma = 2.2, toneMap = false }: PostprocessEntry): void {
    gammaCorrect.setGamma(gamma);
    gammaCorrect.setToneMap(toneMap);
  },

  setGamma(gamma: number): void {
    gammaCorrect.gamma = gamma;
    setUniform(stage, 'uGamma', gamma);
  },
  setToneMap(toneMap: boolean): void {
    gammaCorrect.toneMap = toneMap;
    // Uniforms are set as numbers or arrays, so the switch travels as 1 or 0.
    setUniform(stage, 'uToneMap', Number(toneMap));
  },

  addStage(builder: PipelineBuilder): void {
    addFinalStage(builder, stage);
  },
};
