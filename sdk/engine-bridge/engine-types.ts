/** The engine's own records, under names for the app. */
export type CameraRecord = ReturnType<typeof Orvex.renderer.camera.getLookAt>;
export type PickResult = NonNullable<ReturnType<typeof Orvex.renderer.pick.pick>>;
export type EventPayloads = import('../../engine/core/event-types').EventPayloads;
export type Point = CameraRecord['eye'];
/** A leaf or a group. */
export type SceneItem = (typeof Orvex.scene.rootObjects)[number];
export type SceneLeaf = ReturnType<SceneItem['getLeafObjects']>[number];
export type Boundary = ReturnType<typeof Orvex.scene.getBoundary>;
export type ClippingPlane = Parameters<typeof Orvex.renderer.clip.setClip>[0];
/** A chapter, as the engine plays it. */
export type EngineChapter = InstanceType<typeof Orvex.timeline.BranchTimeline>;
export type ParticleSystemConfig = Parameters<typeof Orvex.particles.parse>[0][number];

export enum EffectType {
  SSAO = 'sao',
  Blur = 'blur',
  RadialBlur = 'radialBlur',
  DOF = 'dof',
  FXAA = 'fxaa',
  GroundShadow = 'groundShadow',
}

/** An effect that is put over the picture, with its settings. */
export interface PostProcessingEffect {
  effect: string;
  [setting: string]: unknown;
}
