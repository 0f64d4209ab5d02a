/*
 * Keeps the list of full-screen effects and turns it into stages for the scene. parse clears what
 * runs, configures the known effects and passes them to build, where each adds its stages to a
 * fresh builder that deals out the framebuffers to read and write. build then redirects the last
 * stage of the opaque and the final pipeline to where the picture has to end up. The list is kept
 * while effects are disabled, so that enable can build it again. init has to come before stages
 * are built, since they need the scene.
 */
import type { PostProcessStageConfig, Scene } from '../../render/types';
import { log } from '../core/log';
import { groundShadow, type GroundShadowEntry } from './effects/ground-shadow';

type PipelineKind = 'opaque' | 'transparent' | 'final';

interface Framebuffers {
  read: string;
  write: string;
}

export interface PostprocessEntry {
  effect: string;
  [param: string]: any;
}

/** A full-screen effect. */
export interface PostEffect {
  /** Creates what the effect draws with, once. */
  init(scene: Scene): void;
  configure(entry: PostprocessEntry): void;
  addStage(builder: PipelineBuilder): void;
  updateProjection?(): void;
  updateCanvas?(): void;
}

/**
 * The first stage of a pipeline reads MAIN. After that the two colour buffers take turns, so that
 * no stage writes what it reads.
 */
const MAIN = '__MAIN';
const COLOR1 = '__QVS_COLOR1';
const COLOR2 = '__QVS_COLOR2';

const BLIT = `
precision highp float;
uniform sampler2D uColorBuffer;
varying vec2 vUV;
void main(void) {
  gl_FragColor = texture2D(uColorBuffer, vUV);
}`;

/** Collects the stages of all effects. Each reads what the one before it has written. */
export class PipelineBuilder {
  opaquePipeline: PostProcessStageConfig[] = [];
  transparentPipeline: PostProcessStageConfig[] = [];
  finalPipeline: PostProcessStageConfig[] = [];
  pipelineFramebuffers: Record<PipelineKind, Framebuffers> = {
    opaque: { read: MAIN, write: COLOR1 },
    transparent: { read: MAIN, write: COLOR1 },
    final: { read: MAIN, write: COLOR1 },
  };

  /**
   * Returns the pair for one stage and moves on: MAIN > COLOR1 is followed by COLOR1 > COLOR2,
   * then COLOR2 > COLOR1. Call it once for each stage, in the order they run, as every call counts
   * as a stage.
   */
  getIOFramebuffers(kind: PipelineKind): Framebuffers {
    const pair = this.pipelineFramebuffers[kind];
    this.pipelineFramebuffers[kind] = {
      read: pair.write,
      write: pair.write === COLOR1 ? COLOR2 : COLOR1,
    };
    return pair;
  }
}

/** Turns a list of effects into the stages that the scene runs behind the opaque objects and at the end. */
export const postprocess = {
  scene: null as Scene | null,
  framebuffersInitialized: false,
  enabled: true,
  effects: {} as Record<string, PostEffect>,
  currentConfig: [] as PostprocessEntry[],

  init(scene: Scene): void {
    postprocess.scene = scene;
    scene.createPostProcessType('blit', BLIT);
    // Only effects that are in the table by now are initialized.
    for (const effect of Object.values(postprocess.effects)) effect.init(scene);
  },

  /** All that a chapter names as effects: one of them is no picture effect, but lies on the ground. */
  show(entries: PostprocessEntry[]): void {
    const isShadow = ({ effect }: PostprocessEntry) => effect === 'groundShadow';
    postprocess.parse(entries.filter((entry) => !isShadow(entry)));
    groundShadow.show(entries.find(isShadow) as GroundShadowEntry | undefined);
  },

  parse(entries: PostprocessEntry[]): void {
    // Comes first because build returns early when no effect adds a stage, and the old stages
    // would go on running.
    postprocess.destroyPipeline();
    // Stored before the check, so a list that arrives while effects are disabled takes hold with
    // the next enable.
    postprocess.currentConfig = entries;
    if (!postprocess.enabled) return;
    const chosen: PostEffect[] = [];
    for (const entry of entries) {
      // Own names only, or constructor would be found on the prototype.
      if (Object.hasOwn(postprocess.effects, entry.effect)) {
        const effect = postprocess.effects[entry.effect];
        // All entries are configured before any stage is added. An effect named twice is one
        // object, configured twice, which then adds its stages twice.
        effect.configure(entry);
        chosen.push(effect);
      } else {
        log.error('Unknown postprocess effect: ', entry.effect);
      }
    }
    build(chosen);
  },

  enable(): void {
    // Spares a rebuild of pipelines that already run, as setTransparencyMode calls this for nearly
    // any mode.
    if (postprocess.enabled) return;
    postprocess.enabled = true;
    postprocess.parse(postprocess.currentConfig);
  },

  disable(): void {
    if (!postprocess.enabled) return;
    postprocess.destroyPipeline();
    postprocess.enabled = false;
  },

  destroyPipeline(): void {
    // Called without stages, both take their pipeline away. Before init there is no scene, and
    // nothing happens.
    postprocess.scene?.postProcessOpaque();
    postprocess.scene?.postProcessFinal();
  },

  updateProjection(): void {
    for (const name in postprocess.effects) postprocess.effects[name].updateProjection?.();
  },
  updateCanvas(): void {
    for (const name in postprocess.effects) postprocess.effects[name].updateCanvas?.();
  },

  /** Changes a uniform of a stage that runs. */
  setUniform(stageId: string, name: string, value: number | Float32Array): void {
    postprocess.scene?.getPostProcessStage(stageId)?.setUniform(name, value);
  },
};

function build(effects: PostEffect[]): void {
  const scene = postprocess.scene!;
  const builder = new PipelineBuilder();
  for (const effect of effects) effect.addStage(builder);
  const { opaquePipeline, transparentPipeline, finalPipeline } = builder;
  if (!opaquePipeline.length && !transparentPipeline.length && !finalPipeline.length) return;

  // Created with the first stages that need them, and kept through later rebuilds.
  if (!postprocess.framebuffersInitialized) {
    postprocess.framebuffersInitialized = true;
    scene.createFramebuffer(COLOR1, { depthAttachment: false });
    scene.createFramebuffer(COLOR2, { depthAttachment: false });
  }
  const lastOpaque = opaquePipeline.at(-1);
  if (lastOpaque) {
    // The opaque result has to end in MAIN, where the final pipeline starts. For stages MAIN >
    // COLOR1 and COLOR1 > COLOR2, the second simply becomes COLOR1 > MAIN. A single stage that
    // reads MAIN keeps its target, and a copy follows.
    const readsMain = Object.values(lastOpaque.textures ?? {}).some(
      (texture) => 'framebuffer' in texture && texture.framebuffer === MAIN,
    );
    // A stage can't write what it reads.
    if (readsMain) {
      opaquePipeline.push(blit('blitOpaqueToMain', lastOpaque.framebuffer as string, MAIN));
    } else {
      lastOpaque.framebuffer = MAIN;
    }
    scene.postProcessOpaque(opaquePipeline);
  }
  // A target of false is the screen. With opaque stages alone, a plain copy brings MAIN there.
  if (finalPipeline.length) finalPipeline.at(-1)!.framebuffer = false;
  else finalPipeline.push(blit('blitToScreen', MAIN, false));
  scene.postProcessFinal(finalPipeline);
}

function blit(id: string, from: string, to: string | false): PostProcessStageConfig {
  // The key has to match the name of the sampler in BLIT.
  const uColorBuffer = { framebuffer: from, target: 'color' as const };
  return { type: 'blit', id, textures: { uColorBuffer }, framebuffer: to };
}
