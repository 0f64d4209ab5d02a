/*
 * Puts an object's program into use and gives it the camera, fog, lights, clipping planes and
 * textures of the scene. Uniforms stay with a GL program while others are in use, so each set of
 * handles notes the stretch it was last served in, and everything is sent again only when the
 * frame context has moved on to another. The program is bound first, because the uniforms go to
 * the one in use. Afterwards the unit counter stands behind the scene's textures, where the
 * object's own textures continue.
 */
import type { Program } from '../../gl/program';
import type { Uniform } from '../../gl/uniform';
import type { GlobalCubemap } from '../../nodes/global-cubemap';
import { UNIFORMS } from '../../shaders/names';
import type { RenderMode, TextureBinding } from '../../types';
import type { FrameContext } from '../frame-context';
import { Chunk } from './chunk';
import { setCubeSamplerIdle } from './idle-cube-sampler';

type MaybeUniform = Uniform | undefined;

/**
 * All six are looked up for a light of any kind; those that the program doesn't have stay
 * undefined.
 */
interface LightHandles {
  color: MaybeUniform;
  pos: MaybeUniform;
  dir: MaybeUniform;
  attenuation: MaybeUniform;
  innerCone: MaybeUniform;
  outerCone: MaybeUniform;
}

interface ClipHandles {
  normalAndDist: MaybeUniform;
  fadeDistance: MaybeUniform;
}

/** What a program takes from the scene and the pass. All objects with the same programs share it. */
interface ProgramHandles {
  program: Program;
  /** The stretch of drawing for which the program has taken everything. */
  stretch: number;
  /** How many units the scene's own textures take. */
  textureUnits: number;
  uniforms: Record<(typeof SINGLE_UNIFORMS)[number], MaybeUniform>;
  reflectionIntensity: MaybeUniform;
  reflectionMipLevels: MaybeUniform;
  lightmapIntensity: MaybeUniform;
  lightmapMipLevels: MaybeUniform;
  /** Looked up when they are first sent. */
  lights: LightHandles[];
  /**
   * Entry n belongs to plane n. Entries stay when the scene has fewer planes later, and are used
   * again when it has more.
   */
  clips: ClipHandles[];
}

/**
 * Each name is a key both of UNIFORMS and of the handles. A new one is looked up without further
 * changes, but reaches the program only if sendUniforms sends it.
 */
const SINGLE_UNIFORMS = [
  'projectionMatrix',
  'viewMatrix',
  'worldEye',
  'ambientColor',
  'fogParams',
  'fogColor',
  'xrayColor',
  'canvasRes',
  'resolutionScaling',
  'pointScale',
  'pickMode',
  'discardOpaque',
  'outputFormat',
] as const;

/**
 * Sent while the frame context has pickObject set; in all other cases the program gets
 * PICK_REGIONS.
 */
const PICK_OBJECTS = 0;
const PICK_REGIONS = 2;

/** Takes an object's program into use, and gives it what is the same for all objects, once for each pass. */
export class ProgramChunk extends Chunk<ProgramHandles, []> {
  /**
   * The stretch starts at -1, which differs from any that is counted up from 0, so the first draw
   * sends everything.
   */
  protected override findHandles(program: Program): ProgramHandles {
    const uniforms = {} as ProgramHandles['uniforms'];
    for (const name of SINGLE_UNIFORMS) uniforms[name] = program.getUniform(UNIFORMS[name]);
    return {
      program,
      stretch: -1,
      textureUnits: 0,
      uniforms,
      reflectionIntensity: program.getUniform(UNIFORMS.pbrReflectionMapIntensity),
      reflectionMipLevels: program.getUniform(UNIFORMS.pbrReflectionMapMipLevels),
      lightmapIntensity: program.getUniform(UNIFORMS.pbrLightMapIntensity),
      lightmapMipLevels: program.getUniform(UNIFORMS.pbrLightMapMipLevels),
      lights: [],
      clips: [],
    };
  }

  override draw(mode: RenderMode, frameCtx: FrameContext): void {
    const handles = this.getHandles(mode)!;
    const { program } = handles;
    // The frame context remembers the program in use, so successive objects with the same one bind
    // it once.
    if (frameCtx.program !== program) {
      frameCtx.program = program;
      program.bind();
    }
    // Without vertex array objects, enabled attributes are global GL state, and those of the
    // previous object would stay on for this one.
    if (!frameCtx.VAO) frameCtx.disableAttributes();
    // The stretch is noted for each program and not for the frame: if objects use A, B and A again
    // within one stretch, A is served only the first time.
    if (handles.stretch !== frameCtx.stretch) {
      handles.stretch = frameCtx.stretch;
      sendUniforms(handles, frameCtx);
      bindTextures(handles, frameCtx);
    }
    // Needed for every object, even if nothing was sent: the chunks of the previous one have moved
    // the counter on.
    frameCtx.textureUnit = handles.textureUnits;
    // Counts the units for each draw, also when the textures were bound by an earlier one.
    frameCtx.bindTexture += handles.textureUnits;
    frameCtx.useProgram++;
  }
}

function findLight(program: Program, n: number): LightHandles {
  return {
    color: program.getUniform(UNIFORMS.lightColor(n)),
    pos: program.getUniform(UNIFORMS.lightPos(n)),
    dir: program.getUniform(UNIFORMS.lightDir(n)),
    attenuation: program.getUniform(UNIFORMS.lightAttenuation(n)),
    innerCone: program.getUniform(UNIFORMS.innerCone(n)),
    outerCone: program.getUniform(UNIFORMS.outerCone(n)),
  };
}

function findClip(program: Program, n: number): ClipHandles {
  return {
    normalAndDist: program.getUniform(UNIFORMS.clipNormalAndDist(n)),
    fadeDistance: program.getUniform(UNIFORMS.clipFadeDistance(n)),
  };
}

function sendUniforms(handles: ProgramHandles, frameCtx: FrameContext): void {
  const { program, uniforms, lights, clips } = handles;
  // While drawing a cut, drawSolid replaces this matrix and puts it back itself, since it isn't
  // sent again from here within the same stretch.
  uniforms.projectionMatrix?.setValue(frameCtx.projectionMatrix);
  uniforms.viewMatrix?.setValue(frameCtx.viewMatrix);
  uniforms.worldEye?.setValue(frameCtx.cameraEye);
  uniforms.ambientColor?.setValue(frameCtx.ambientColor);
  uniforms.fogParams?.setValue(frameCtx.fogParams);
  uniforms.fogColor?.setValue(frameCtx.fogColor);
  uniforms.xrayColor?.setValue(frameCtx.xrayColor);
  uniforms.canvasRes?.setValue(frameCtx.canvasResolution);
  uniforms.resolutionScaling?.setValue(frameCtx.resolutionScaling);
  uniforms.pointScale?.setValue(frameCtx.pointScale);
  uniforms.pickMode?.setValue(frameCtx.pickObject ? PICK_OBJECTS : PICK_REGIONS);
  uniforms.discardOpaque?.setValue(frameCtx.discardOpaque);
  uniforms.outputFormat?.setValue(frameCtx.outputFormat);

  for (let n = 0; n < frameCtx.lights.length; n++) {
    const light = frameCtx.lights[n];
    // The program takes nothing of a light that does nothing, but all of those behind it.
    const lamp = (lights[n] ??= findLight(program, n));
    lamp.color?.setValue(light.color);
    lamp.pos?.setValue(light.pos);
    lamp.attenuation?.setValue(light.attenuation);
    lamp.dir?.setValue(light.dir);
    lamp.innerCone?.setValue(light.innerCone);
    lamp.outerCone?.setValue(light.outerCone);
  }
  const planes = frameCtx.clips.clips;
  for (let n = 0; n < planes.length; n++) {
    // Looked up once for each program and plane, when the plane is first sent.
    const plane = (clips[n] ??= findClip(program, n));
    plane.normalAndDist?.setValue(planes[n].normalAndDist);
    plane.fadeDistance?.setValue(planes[n].fadeDistance);
  }
}

/** Every program leaves a unit free for each texture, so that they all agree on which units follow. */
function bindTextures(handles: ProgramHandles, frameCtx: FrameContext): void {
  const { program } = handles;
  const { reflection, lightmap, depthBuffer, farTexture } = frameCtx;
  // The scene's textures take the lowest units, whatever the counter was at before.
  frameCtx.textureUnit = 0;
  // A reflection may be active before its texture is there; until then it takes no unit.
  if (reflection?.texture) {
    const unit = frameCtx.takeTextureUnit();
    program.bindTexture(UNIFORMS.pbrReflectionMapSampler, reflection.texture, unit);
    sendCubemap(reflection, handles.reflectionIntensity, handles.reflectionMipLevels);
  } else {
    // GL refuses to draw if samplers of different types point to the same unit, so a cube sampler
    // without a map can't just be ignored.
    setCubeSamplerIdle(program, UNIFORMS.pbrReflectionMapSampler);
  }
  if (lightmap?.texture) {
    const unit = frameCtx.takeTextureUnit();
    program.bindTexture(UNIFORMS.pbrLightMapSampler, lightmap.texture, unit);
    sendCubemap(lightmap, handles.lightmapIntensity, handles.lightmapMipLevels);
  } else {
    setCubeSamplerIdle(program, UNIFORMS.pbrLightMapSampler);
  }
  // Takes the unit before it is known whether the program has such a sampler, so the count depends
  // on the frame context alone. If there is no texture or it can't be bound, the other one goes to
  // the same unit.
  const bindDepths = (name: string, texture: TextureBinding | null, standIn: TextureBinding) => {
    const unit = frameCtx.takeTextureUnit();
    const isBound = texture && program.bindTexture(name, texture, unit);
    if (!isBound) program.bindTexture(name, standIn, unit);
  };
  bindDepths(UNIFORMS.depthBuffer, depthBuffer, farTexture);
  // With both cube maps, the depths and the two layers, five units are taken; without fading
  // planes, three.
  if (frameCtx.clips.clipFade) {
    bindDepths(UNIFORMS.layerStart, frameCtx.layerStart, frameCtx.emptyTexture);
    bindDepths(UNIFORMS.layerEnd, frameCtx.layerEnd, farTexture);
  }
  // Later draws in this stretch skip the binding, but still have to know where the scene's units
  // end.
  handles.textureUnits = frameCtx.textureUnit;
}

function sendCubemap(
  { intensity, mipLevels }: GlobalCubemap,
  intensityHandle: MaybeUniform,
  mipLevelsHandle: MaybeUniform,
): void {
  intensityHandle?.setValue(intensity);
  mipLevelsHandle?.setValue(mipLevels);
}
