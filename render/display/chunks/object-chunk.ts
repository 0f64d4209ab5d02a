/*
 * Gives the program one object's matrices, colours and modifiers, and sets the depth test and
 * front face that the object asks for. Building copies the cores into fields, and drawing reads
 * those fields and sends them through the handles found for the render mode. The program has to be
 * in use by then, because GL sets uniforms on the current one. Depth test and front face are
 * remembered in the frame context, so objects that agree cost no GL call; code that changes them
 * elsewhere has to keep that memory in step.
 */
import { DEPTH_TEST_FLAGS, PROPERTY_FLAGS } from '../../core/flags';
import type { Program } from '../../gl/program';
import type { Uniform } from '../../gl/uniform';
import {
  isColorFresnel,
  isScalarFresnel,
  type ColorFresnel,
  type ScalarFresnel,
} from '../../nodes/fresnel-values';
import type {
  ColorModifier,
  OpacityModifier,
  Plexora_PropertiesCore,
} from '../../nodes/properties-core';
import type { XFormCore } from '../../nodes/xform';
import { UNIFORMS } from '../../shaders/names';
import type { RenderMode } from '../../types';
import type { FrameContext } from '../frame-context';
import { Chunk } from './chunk';

type MaybeUniform = Uniform | undefined;

/**
 * One entry of a modifier list. A plain modifier uses value, a fresnel uses the three fresnel
 * handles instead, and center and radius serve modifiers with a range. What the program lacks is
 * undefined and is skipped when sending.
 */
interface ModifierHandles {
  value: MaybeUniform;
  fresnelEdge: MaybeUniform;
  fresnelCenter: MaybeUniform;
  fresnelPower: MaybeUniform;
  center: MaybeUniform;
  radius: MaybeUniform;
}

interface ObjectHandles {
  modelMatrix: MaybeUniform;
  normalMatrix: MaybeUniform;
  solidColor: MaybeUniform;
  xrayParams: MaybeUniform;
  colorModifiers: ModifierHandles[];
  opacityModifiers: ModifierHandles[];
}

const { CCW } = PROPERTY_FLAGS;

/**
 * Both fresnel senders refill it between two calls, so its contents hold only for the length of
 * one setValue.
 */
const vector = new Float32Array(4); // scratch

/** Sets what belongs to one object alone: its place, its properties, and the GL state that they ask for. */
export class ObjectChunk extends Chunk<ObjectHandles, [Plexora_PropertiesCore, XFormCore]> {
  override readonly unique = true;
  private properties!: Plexora_PropertiesCore | null;
  private transform!: XFormCore | null;

  /**
   * Drawing reads these fields and not the cores, so other cores take effect only with another
   * build.
   */
  override build(): void {
    super.build();
    [this.properties, this.transform] = this.cores;
  }

  protected override findHandles(program: Program): ObjectHandles {
    // Taken from the cores, so the lookup doesn't depend on whether build has filled the fields
    // yet.
    const [properties] = this.cores;
    return {
      modelMatrix: program.getUniform(UNIFORMS.modelMatrix),
      normalMatrix: program.getUniform(UNIFORMS.modelNormalMatrix),
      solidColor: program.getUniform(UNIFORMS.solidColor),
      xrayParams: program.getUniform(UNIFORMS.xrayParams),
      colorModifiers: (properties?.colorModifiers ?? []).map((_, n) => ({
        value: program.getUniform(UNIFORMS.colorModification(n)),
        fresnelEdge: program.getUniform(UNIFORMS.colorModFresnelEdge(n)),
        fresnelCenter: program.getUniform(UNIFORMS.colorModFresnelCenter(n)),
        fresnelPower: program.getUniform(UNIFORMS.colorModFresnelPower(n)),
        center: program.getUniform(UNIFORMS.colorModCenter(n)),
        radius: program.getUniform(UNIFORMS.colorModRadius(n)),
      })),
      opacityModifiers: (properties?.opacityModifiers ?? []).map((_, n) => ({
        value: program.getUniform(UNIFORMS.opacityModification(n)),
        fresnelEdge: program.getUniform(UNIFORMS.opacityModFresnelEdge(n)),
        fresnelCenter: program.getUniform(UNIFORMS.opacityModFresnelCenter(n)),
        fresnelPower: program.getUniform(UNIFORMS.opacityModFresnelPower(n)),
        center: program.getUniform(UNIFORMS.opacityModCenter(n)),
        radius: program.getUniform(UNIFORMS.opacityModRadius(n)),
      })),
    };
  }

  override draw(mode: RenderMode, frameCtx: FrameContext): void {
    const handles = this.getHandles(mode)!;
    const { properties, transform } = this;
    if (properties) {
      setDepthTest(frameCtx, properties.depthTest);
      // The mask leaves 0 or the one bit, so objects that differ in other flags still compare as
      // equal.
      setFrontface(frameCtx, properties.flags & CCW);
      sendModifiers(handles.colorModifiers, properties.colorModifiers);
      // The handles were counted by opacityModifiers, but the values come from
      // drawnOpacityModifiers; entry n of one goes with entry n of the other.
      sendModifiers(handles.opacityModifiers, properties.drawnOpacityModifiers);
      handles.solidColor?.setValue(properties.solidColor);
      handles.xrayParams?.setValue(properties.xrayParams);
    }
    if (transform) {
      const { modelMatrix, normalMatrix } = handles;
      // Most objects are moved at most: the matrix for normals that the program holds serves them too.
      if (normalMatrix && !(modelMatrix && hasSameAxes(modelMatrix.value, transform.matrix))) {
        // The comparison has to come before the model matrix is sent, since it needs the one of
        // the previous object. If only the x position goes from 0 to 5, just element 12 differs
        // and nothing is sent here.
        normalMatrix.setValue(transform.normalMatrix);
      }
      modelMatrix?.setValue(transform.matrix);
    }
  }
}

/**
 * Disabling the test also stops depth writes in GL, whereas ALWAYS lets each fragment pass and
 * still allows them. Any value besides these two flags ends up as LESS.
 */
function setDepthTest(frameCtx: FrameContext, depthTest: number): void {
  if (frameCtx.depthTest === depthTest) return;
  frameCtx.depthTest = depthTest;
  const { gl } = frameCtx;
  if (depthTest === DEPTH_TEST_FLAGS.DISABLED) {
    gl.disable(gl.DEPTH_TEST);
  } else {
    gl.enable(gl.DEPTH_TEST);
    gl.depthFunc(depthTest === DEPTH_TEST_FLAGS.ALWAYS_PASS ? gl.ALWAYS : gl.LESS);
  }
}

function setFrontface(frameCtx: FrameContext, frontface: number): void {
  if (frameCtx.frontface === frontface) return;
  frameCtx.frontface = frontface;
  const { gl } = frameCtx;
  gl.frontFace(frontface ? gl.CCW : gl.CW);
}

function sendModifiers(
  handles: ModifierHandles[],
  modifiers: (ColorModifier | OpacityModifier)[],
): void {
  // Stops at the shorter list, as the handles date from the lookup and the modifiers may have
  // changed in number since.
  for (let n = 0; n < handles.length && n < modifiers.length; n++) {
    const { value, range } = modifiers[n];
    const handle = handles[n];
    if (isColorFresnel(value)) {
      sendColorFresnel(handle, value);
    } else if (isScalarFresnel(value)) {
      sendScalarFresnel(handle, value);
    } else {
      handle.value?.setValue(value);
    }
    if (range) {
      handle.center?.setValue(range.center);
      handle.radius?.setValue(range.radius);
    }
  }
}

/**
 * Packs a colour and its bias into one vector: edge (1, 0, 0) with bias 0.25 becomes (1, 0, 0,
 * 0.25). The bias is written last, so it also replaces a fourth component of the colour.
 */
function sendColorFresnel(handle: ModifierHandles, fresnel: ColorFresnel): void {
  vector.set(fresnel.edge);
  vector[3] = fresnel.edgeBias;
  handle.fresnelEdge?.setValue(vector);
  vector.set(fresnel.center);
  vector[3] = fresnel.centerBias;
  handle.fresnelCenter?.setValue(vector);
  handle.fresnelPower?.setValue(fresnel.power);
}

/**
 * The number goes into the first slot and the bias into the last. The two between keep what the
 * scratch held before and mean nothing here.
 */
function sendScalarFresnel(handle: ModifierHandles, fresnel: ScalarFresnel): void {
  vector[0] = fresnel.edge;
  vector[3] = fresnel.edgeBias;
  handle.fresnelEdge?.setValue(vector);
  vector[0] = fresnel.center;
  vector[3] = fresnel.centerBias;
  handle.fresnelCenter?.setValue(vector);
  handle.fresnelPower?.setValue(fresnel.power);
}

/** Whether two matrices turn and scale alike, wherever they move to. */
function hasSameAxes(a: ArrayLike<number>, b: ArrayLike<number>): boolean {
  // Elements 12 to 14 hold the translation and are left out. The comparison is exact, so the
  // slightest turn counts as a difference.
  return (
    a[0] === b[0] &&
    a[5] === b[5] &&
    a[10] === b[10] &&
    a[1] === b[1] &&
    a[2] === b[2] &&
    a[4] === b[4] &&
    a[6] === b[6] &&
    a[8] === b[8] &&
    a[9] === b[9]
  );
}
