import type { PostProcessStageConfig } from '../../../render/types';
import { postprocess, type PipelineBuilder } from '../postprocess';

/** Changes a uniform where the stage is described, and where it runs. */
export function setUniform(
  stage: PostProcessStageConfig,
  name: string,
  value: number | Float32Array,
): void {
  stage.uniforms![name] = value;
  postprocess.setUniform(stage.id, name, value);
}

/** Adds a stage that turns the picture so far, its `uTexture`, into the next one. */
export function addFinalStage(builder: PipelineBuilder, stage: PostProcessStageConfig): void {
  const { read, write } = builder.getIOFramebuffers('final');
  const textures = { ...stage.textures, uTexture: { framebuffer: read, target: 'color' as const } };
  // An effect that is asked for twice gets two stages of its own.
  builder.finalPipeline.push({ ...stage, textures, framebuffer: write });
}
