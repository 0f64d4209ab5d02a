/*
 * Sends an object's colours, fresnels and texture settings to its program and binds the textures
 * to units. All this happens in draw mode; the other modes have no handles here and bind at most
 * the one layer chosen by drawLayerIndex. Along the way it records in the frame context whether a
 * normal map is bound, which the geometry chunk reads afterwards to decide about tangents.
 */
import type { Program } from '../../gl/program';
import type { Uniform } from '../../gl/uniform';
import type { CubemapState } from '../../nodes/cubemap';
import type { FresnelState } from '../../nodes/fresnel';
import type { MaterialCore } from '../../nodes/material';
import type { TextureState } from '../../nodes/texture';
import { FRESNEL_KINDS, UNIFORMS, type FresnelSlot } from '../../shaders/names';
import type { RenderMode } from '../../types';
import type { FrameContext } from '../frame-context';
import { Chunk } from './chunk';
import { setCubeSamplerIdle } from './idle-cube-sampler';

type MaybeUniform = Uniform | undefined;

/**
 * Found once for a program and then used by all objects that share it. Layers and cube maps are
 * matched to the state by index, fresnels by slot.
 */
interface MaterialHandles {
  baseColor: MaybeUniform;
  specularColor: MaybeUniform;
  emitColor: MaybeUniform;
  shine: MaybeUniform;
  metalRoughSpecularf0: MaybeUniform;
  /**
   * The sampler is kept as a name, because bindTexture looks it up itself.
   */
  layers: { sampler: string; blendFactor: MaybeUniform }[];
  fresnels: {
    slot: FresnelSlot;
    centerColor: MaybeUniform;
    edgeColor: MaybeUniform;
    power: MaybeUniform;
  }[];
  cubemaps: { sampler: string; intensity: MaybeUniform; mipLevels: MaybeUniform }[];
}

const FRESNEL_SLOTS = Object.keys(FRESNEL_KINDS) as FresnelSlot[];

/** Gives an object's program its surface: colours, textures, fresnels and cube maps. */
export class MaterialChunk extends Chunk<
  MaterialHandles,
  [MaterialCore, TextureState, FresnelState, CubemapState]
> {
  private material!: MaterialCore | null;
  private texture!: TextureState | null;
  private fresnel!: FresnelState | null;
  private cubemap!: CubemapState | null;

  override build(): void {
    super.build();
    // Relies on the order of the cores in the type above; states marked empty arrive as null.
    [this.material, this.texture, this.fresnel, this.cubemap] = this.cores;
  }

  protected override findHandles(program: Program, mode: RenderMode): MaterialHandles | null {
    // The base class remembers null as well, so this is asked once for each mode.
    if (mode !== 'draw') return null;
    const [, texture, fresnel, cubemap] = this.cores;
    return {
      baseColor: program.getUniform(UNIFORMS.materialColor),
      specularColor: program.getUniform(UNIFORMS.materialSpecularColor),
      emitColor: program.getUniform(UNIFORMS.materialEmitColor),
      shine: program.getUniform(UNIFORMS.materialShine),
      metalRoughSpecularf0: program.getUniform(UNIFORMS.metalRoughSpecularf0),
      layers: (texture?.layers ?? []).map((_, n) => ({
        sampler: UNIFORMS.sampler(n),
        blendFactor: program.getUniform(UNIFORMS.layerBlendFactor(n)),
      })),
      fresnels: FRESNEL_SLOTS.filter((slot) => fresnel?.[slot]).map((slot) => ({
        slot,
        centerColor: program.getUniform(UNIFORMS.fresnelCenterColor(slot)),
        edgeColor: program.getUniform(UNIFORMS.fresnelEdgeColor(slot)),
        power: program.getUniform(UNIFORMS.fresnelPower(slot)),
      })),
      cubemaps: (cubemap?.layers ?? []).map((_, n) => ({
        sampler: UNIFORMS.cubeMapSampler(n),
        intensity: program.getUniform(UNIFORMS.cubeMapIntensity(n)),
        mipLevels: program.getUniform(UNIFORMS.cubeMapMipLevels(n)),
      })),
    };
  }

  override draw(mode: RenderMode, frameCtx: FrameContext): void {
    const handles = this.getHandles(mode);
    const { material, texture, fresnel, cubemap } = this;
    if (!handles) {
      // Reached in each mode but draw, where colours and fresnels play no part.
      if (texture) bindDrawLayer(this.program[mode], texture, frameCtx);
      return;
    }
    if (material) sendMaterial(handles, material);
    if (fresnel) sendFresnels(handles, fresnel);
    // Cleared even for an object without textures; otherwise it would inherit the flag from the
    // object before it and have tangents bound for nothing. It must come before bindLayers, which
    // may set it.
    frameCtx.hasNormalMap = false;
    if (texture) bindLayers(handles, this.program[mode], texture, frameCtx);
    if (cubemap) bindCubemaps(handles, this.program[mode], cubemap, frameCtx);
  }
}

function sendMaterial(handles: MaterialHandles, material: MaterialCore): void {
  handles.baseColor?.setValue(material.baseColor);
  handles.specularColor?.setValue(material.specularColor);
  handles.emitColor?.setValue(material.emitColor);
  handles.shine?.setValue(material.shine);
  handles.metalRoughSpecularf0?.setValue(material.metalRoughspecularf0);
}

function sendFresnels({ fresnels }: MaterialHandles, state: FresnelState): void {
  for (let index = 0; index < fresnels.length; index++) {
    const handle = fresnels[index];
    const fresnel = state[handle.slot];
    // The slot had a fresnel when the handles were found but may be empty in this state; its
    // uniforms then stay as they were.
    if (!fresnel) continue;
    handle.centerColor?.setValue(fresnel.centerColor);
    handle.edgeColor?.setValue(fresnel.edgeColor);
    handle.power?.setValue(fresnel.power);
  }
}

function bindLayers(
  handles: MaterialHandles,
  program: Program,
  { layers = [] }: TextureState,
  frameCtx: FrameContext,
): void {
  // Both bounds are needed, since the handles may stem from another object's state: with three
  // layers and two handles, two are bound.
  for (let n = 0; n < layers.length && n < handles.layers.length; n++) {
    const layer = layers[n];
    // Takes no unit, but the count goes on. If layer 1 has no texture, layer 2 gets the next free
    // unit and still its own sampler and blend factor.
    if (!layer.texture) continue;
    const { sampler, blendFactor } = handles.layers[n];
    program.bindTexture(sampler, layer.texture, frameCtx.takeTextureUnit());
    frameCtx.bindTexture++;
    blendFactor?.setValue(layer.blendFactor);
    // Set only after the texture is bound, so a normal map that has no picture yet doesn't call
    // for tangents.
    if (layer.isNormalMap) frameCtx.hasNormalMap = true;
  }
}

function bindCubemaps(
  handles: MaterialHandles,
  program: Program,
  { layers = [] }: CubemapState,
  frameCtx: FrameContext,
): void {
  for (let n = 0; n < layers.length && n < handles.cubemaps.length; n++) {
    const { texture, intensity, mipLevels } = layers[n];
    const handle = handles.cubemaps[n];
    // Skipping is not enough here, unlike for the layers above: a sampler that was never set reads
    // unit 0, where an ordinary texture may be bound.
    if (!texture) {
      setCubeSamplerIdle(program, handle.sampler);
      continue;
    }
    program.bindTexture(handle.sampler, texture, frameCtx.takeTextureUnit());
    handle.intensity?.setValue(intensity);
    handle.mipLevels?.setValue(mipLevels);
  }
}

/** The layer that the painting tool copies out. */
function bindDrawLayer(
  program: Program,
  { layers, drawLayerIndex }: TextureState,
  frameCtx: FrameContext,
): void {
  // Compared with undefined because 0 is a valid index. If there are layers, the index must lie
  // within them, or reading its texture throws.
  const texture = drawLayerIndex === undefined ? null : layers?.[drawLayerIndex].texture;
  if (texture) program.bindTexture(UNIFORMS.drawSampler, texture, frameCtx.takeTextureUnit());
}
