import { canBlendFloats, enableFloatBlending } from '../gl/float-blending';
import { Framebuffer } from '../gl/framebuffer';
import type { FramebufferParams, GL, PostProcessStageConfig, RenderTargetView } from '../types';
import type { Plexora_Display } from './display';
import { Plexora_PostProcess } from './postprocess';
import { BLIT_SOURCE, OIT_RESOLVE_SOURCE, OPAQUE_FILL_SOURCE } from './postprocess-sources';
import { Plexora_PostProcessStage } from './postprocess-stage';

/** How many surfaces behind one another are drawn in their order where a cut is soft. */
const DEPTH_LAYERS = 2;

interface WeightedTransparency {
  /** Of the nearest transparent surfaces. */
  depth: Framebuffer;
  depthTarget: RenderTargetView;
  accumulation: Framebuffer;
  resolveStage: Plexora_PostProcessStage;
  /** One pixel as a share of the canvas. */
  texelOffset: Float32Array;
}

/** The display's named framebuffers, and the full-screen stages that each frame goes through. */
export class PostProcessing {
  readonly framebuffers = new Map<string, Framebuffer>();
  readonly types = new Map<string, Plexora_PostProcess>();
  readonly stages = new Map<string, Plexora_PostProcessStage>();
  opaquePipeline: Plexora_PostProcessStage[] = [];
  finalPipeline: Plexora_PostProcessStage[] = [];
  /** Where frames are drawn that don't go to the canvas at once. */
  mainFramebuffer: Framebuffer | null = null;
  /** Copies the main framebuffer to the canvas. */
  blitStage: Plexora_PostProcessStage | null = null;
  oit: WeightedTransparency | null = null;
  /** Depths of surfaces behind one another, from the nearest on. */
  readonly depthLayers: { framebuffer: Framebuffer; target: RenderTargetView }[] = [];
  /** Covers the screen in white. */
  opaqueFill: Plexora_PostProcess | null = null;
  private accumulates: boolean | null = null;

  constructor(private readonly display: Plexora_Display) {}

  init(): void {
    if (this.mainFramebuffer) return;
    const { mainFramebufferParams } = this.display;
    this.mainFramebuffer = this.createFramebuffer('__MAIN', mainFramebufferParams ?? {});
    this.createType('__BLIT', BLIT_SOURCE);
    this.blitStage = new Plexora_PostProcessStage(this.display, {
      id: '__BLIT',
      type: '__BLIT',
      textures: { uTexture: { framebuffer: '__MAIN', target: 'color' } },
    });
  }

  /** Whether transparent colours can be summed up, which the newest context was asked once. */
  canAccumulate(): boolean {
    const { stats, canvas } = this.display;
    const gl = canvas.gl!;
    if (this.accumulates !== null) return this.accumulates;
    const canBlend = canBlendFloats(stats, gl);
    // A lost context can't tell. The restored one is asked again.
    if (gl.isContextLost()) return true;
    this.accumulates = canBlend;
    return canBlend;
  }

  initOIT(): void {
    if (this.oit) return;
    this.init();
    enableFloatBlending(this.display.canvas.gl!);
    const accumulation = this.createFramebuffer('__OIT_ACCUMULATE', {
      colorAttachments: [{ type: 'FLOAT', minFilter: 'NEAREST', magFilter: 'NEAREST' }],
      sharedDepthBuffer: this.mainFramebuffer!,
    });
    const depth = this.createFramebuffer('__OIT_DEPTH', { colorAttachments: 0 });
    this.createType('__OIT', OIT_RESOLVE_SOURCE);
    const texelOffset = new Float32Array([1 / window.innerWidth, 1 / window.innerHeight]);
    const resolveStage = new Plexora_PostProcessStage(this.display, {
      id: '__OIT',
      type: '__OIT',
      uniforms: { uTexelOffset: texelOffset },
      textures: { uAccumulate: { framebuffer: '__OIT_ACCUMULATE', target: 'color' } },
    });
    const depthTarget = depth.getDepthTarget();
    this.oit = { depth, depthTarget, accumulation, resolveStage, texelOffset };
  }

  /** There are none where depths can't be read. */
  initDepthLayers(): void {
    if (this.depthLayers.length) return;
    for (let index = 0; index < DEPTH_LAYERS; index++) {
      const framebuffer = this.createFramebuffer(`__DEPTH_LAYER${index}`, { colorAttachments: 0 });
      if (!framebuffer.useDepthTextures) return;
      this.depthLayers.push({ framebuffer, target: framebuffer.getDepthTarget() });
    }
  }

  initCoverage(): void {
    this.opaqueFill ??= this.createType('__OPAQUE_FILL', OPAQUE_FILL_SOURCE);
  }

  createFramebuffer(name: string, params: FramebufferParams = {}): Framebuffer {
    this.destroyFramebuffer(name);
    const framebuffer = new Framebuffer({ ...params, canvas: this.display.canvas });
    this.framebuffers.set(name, framebuffer);
    return framebuffer;
  }

  destroyFramebuffer(name: string): void {
    this.framebuffers.get(name)?.destroy();
    this.framebuffers.delete(name);
  }

  /** Stages of an older type of that name keep it. */
  createType(
    name: string,
    fragmentSource: string,
    { clear = false }: { clear?: boolean } = {},
  ): Plexora_PostProcess {
    const { stats, canvas } = this.display;
    const type = new Plexora_PostProcess(stats, canvas.gl!, fragmentSource, clear);
    this.types.set(name, type);
    return type;
  }

  replacePipeline(
    name: 'opaquePipeline' | 'finalPipeline',
    configs?: PostProcessStageConfig[] | null,
  ): void {
    if (configs?.length) this.init();
    for (const stage of this[name]) {
      if (this.stages.get(stage.id) === stage) this.stages.delete(stage.id);
      stage.destroy();
    }
    this[name] = (configs ?? []).map(
      (config) => new Plexora_PostProcessStage(this.display, config),
    );
    for (const stage of this[name]) this.stages.set(stage.id, stage);
    this.display.imageDirty = true;
  }

  webglRestored(gl: GL): void {
    this.accumulates = null;
    for (const framebuffer of this.framebuffers.values()) framebuffer.webglRestored(gl);
    for (const type of this.getTypes()) type.webglRestored(gl);
    for (const stage of this.stages.values()) stage.webglRestored(gl);
    if (this.oit) enableFloatBlending(gl);
  }

  destroy(): void {
    for (const type of this.getTypes()) type.destroy();
    this.replacePipeline('opaquePipeline');
    this.replacePipeline('finalPipeline');
    for (const framebuffer of this.framebuffers.values()) framebuffer.destroy();
  }

  /** Stages can hold types whose name has been taken over. */
  private getTypes(): Set<Plexora_PostProcess> {
    const types = new Set(this.types.values());
    for (const { type } of [...this.opaquePipeline, ...this.finalPipeline])
      if (type) types.add(type);
    return types;
  }
}
