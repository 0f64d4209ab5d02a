/*
 * Holds switches and appearance for the objects below a node, and turns changes into marks for the
 * work that the display has to redo. Values come in through setProperties or a single setter, are
 * brought into stored form by the read functions at the end, and land in the node's core.
 * Transparency and the shader hash are derived from the core, and comparing them with their
 * earlier values helps to decide the marks: the image for a redraw, the object list for a change
 * of pass or visibility, coreDirty for new programs.
 */
import { COLOR_MOD_FLAGS, DEPTH_TEST_FLAGS, PROPERTY_FLAGS } from '../core/flags';
import { Plexora_NodeFactory } from '../core/node-factory';
import type { NodeConfig, RGB } from '../types';
import { isColorFresnel, isScalarFresnel } from './fresnel-values';
import { Node } from './node';
import {
  buildPropertiesHash,
  Plexora_PropertiesCore,
  type ColorModifier,
  type ModifierRange,
  type OpacityModifier,
} from './properties-core';
import { StateStack } from './state-stack';

/** A range as callers give it, or as the core has stored it. */
type RangeConfig =
  { center: ArrayLike<number>; minRadius: number; maxRadius: number } | ModifierRange;

/**
 * A kind is given by name or by its flag. Setting normalized says that a contrast value is already
 * in stored form.
 */
interface ColorModifierConfig {
  applyTo: string | number;
  value: ColorModifier['value'];
  normalized?: boolean;
  range?: RangeConfig | null;
}

interface OpacityModifierConfig {
  value: OpacityModifier['value'];
  range?: RangeConfig | null;
}

/**
 * A key that is missing, null or undefined leaves its property as it is, so a partial config is
 * enough.
 */
export interface PropertiesConfig {
  picking?: boolean | null;
  solidColor?: RGB | ArrayLike<number> | null;
  clipping?: boolean | null;
  enabled?: boolean | null;
  frontface?: string | null;
  reflective?: boolean | null;
  solid?: boolean | null;
  skybox?: boolean | null;
  billboard?: boolean | null;
  colorModifiers?: ColorModifierConfig[];
  name?: string | null;
  xray?: boolean | null;
  highlight?: boolean | null;
  glassFactor?: number | null;
  murkiness?: number | null;
  opacityModifiers?: OpacityModifierConfig[];
  noDepthMask?: boolean | null;
  partiallyOpaque?: boolean | null;
  forceTransparent?: boolean | null;
  stochasticAlpha?: boolean | null;
  roundPoints?: boolean | null;
  perspectivePoints?: boolean | null;
  fragmentShaderHeader?: string | null;
  fragmentShaderFooter?: string | null;
  depthTest?: string | number | null;
  [key: string]: unknown;
}

const MODIFIER_KINDS = new Map<string | number, number>([
  ['saturation', COLOR_MOD_FLAGS.SATURATION],
  ['brightness', COLOR_MOD_FLAGS.BRIGHTNESS],
  ['contrast', COLOR_MOD_FLAGS.CONTRAST],
  ['tintColor', COLOR_MOD_FLAGS.TINT],
]);

/**
 * Read both ways: setProperties looks up the number for a name, getProperties the name for a
 * number.
 */
const DEPTH_TESTS = new Map<string | number, number>([
  ['enabled', DEPTH_TEST_FLAGS.ENABLED],
  ['disabled', DEPTH_TEST_FLAGS.DISABLED],
  ['alwaysPass', DEPTH_TEST_FLAGS.ALWAYS_PASS],
]);

/** Switches that change the generated shaders, in the order in which they are applied. */
const BRANCH_FLAGS: [key: keyof PropertiesConfig, flag: number][] = [
  ['clipping', PROPERTY_FLAGS.CLIPPING],
  ['reflective', PROPERTY_FLAGS.REFLECTIVE],
  ['solid', PROPERTY_FLAGS.SOLID],
  ['skybox', PROPERTY_FLAGS.SKYBOX],
  ['billboard', PROPERTY_FLAGS.BILLBOARD],
  ['roundPoints', PROPERTY_FLAGS.ROUND_POINTS],
  ['perspectivePoints', PROPERTY_FLAGS.PERSPECTIVE_POINTS],
  ['stochasticAlpha', PROPERTY_FLAGS.STOCHASTIC_ALPHA],
];

/**
 * These don't ask for a compile by themselves. They can still lead to more than a redraw, because
 * setProperties compares the derived transparency afterwards: xray can mark the object list that
 * way.
 */
const IMAGE_FLAGS: [key: keyof PropertiesConfig, flag: number][] = [
  ['picking', PROPERTY_FLAGS.PICKING],
  ['noDepthMask', PROPERTY_FLAGS.NO_DEPTH_MASK],
  ['partiallyOpaque', PROPERTY_FLAGS.PARTIALLY_OPAQUE],
  ['forceTransparent', PROPERTY_FLAGS.FORCE_TRANSPARENT],
  ['xray', PROPERTY_FLAGS.XRAY],
];

const states = new StateStack('properties', new Plexora_PropertiesCore());

/** Per-object switches and appearance. The innermost node around an object holds for it. */
export class Properties extends Node {
  /**
   * Narrows the type of the inherited field only. A plain field declaration could reset it to
   * undefined after the base constructor has run.
   */
  declare core: Plexora_PropertiesCore;

  static load(): void {
    states.load();
    Plexora_NodeFactory.addNodeType('properties', Properties);
  }

  override _init({ properties }: NodeConfig): void {
    // Applied only while the use count is 1, so a further node on the same core doesn't overwrite
    // what is already set there.
    if (this.core.useCount === 1 && properties) this.setProperties(properties);
  }

  override _compile(): void {
    states.compileBelow(this, this.core);
  }

  /** Takes over the keys that are there, and marks just what they change. */
  setProperties(config: PropertiesConfig): this {
    const { core } = this;
    const { display } = this.engine;
    // Taken before anything is written, since the marks at the end come from comparing these with
    // the new values.
    const { invisible, transparent, partiallyOpaque, highlight, shinesThrough, hash } = core;
    let needsCompile = false;
    // A switch given here asks for a compile even when its value stays the same; setShaderFlag
    // compares first.
    for (const [key, flag] of BRANCH_FLAGS) {
      if (config[key] == null) continue;
      core.setFlag(flag, config[key]);
      needsCompile = true;
    }
    for (const [key, flag] of IMAGE_FLAGS) {
      if (config[key] != null) core.setFlag(flag, config[key]);
    }
    if (config.enabled != null) {
      core.setFlag(PROPERTY_FLAGS.ENABLED, config.enabled);
      display.objectListDirty = true;
    }
    if (config.frontface != null) core.setFlag(PROPERTY_FLAGS.CCW, config.frontface === 'ccw');
    // A missing channel becomes 1 rather than keeping its earlier value: { r: 0.5 } gives 0.5, 1,
    // 1.
    if (config.solidColor != null) core.solidColor.set(readColor(config.solidColor));
    if (config.name != null) core.name = config.name;
    if (config.highlight != null) core.highlight = config.highlight;
    if (config.glassFactor != null || config.murkiness != null) {
      // Both numbers live in one array, so the one that isn't given is carried over.
      const [glassFactor, murkiness] = core.xrayParams;
      core.xrayParams = new Float32Array([
        config.glassFactor ?? glassFactor,
        config.murkiness ?? murkiness,
      ]);
    }
    if (config.fragmentShaderHeader != null)
      core.fragmentShaderHeader = config.fragmentShaderHeader;
    if (config.fragmentShaderFooter != null)
      core.fragmentShaderFooter = config.fragmentShaderFooter;
    if (config.depthTest != null) {
      // A name becomes its number. A number isn't found in the map and is stored as it stands.
      core.depthTest = DEPTH_TESTS.get(config.depthTest) ?? (config.depthTest as number);
    }
    if (config.colorModifiers) this.setColorModifiers(config.colorModifiers);
    if (config.opacityModifiers) this.setOpacityModifiers(config.opacityModifiers);
    // Depends on both the highlight and the opacity list, so it has to follow them. Without a
    // highlight it is the core's own list, not a copy.
    core.drawnOpacityModifiers = core.highlight
      ? core.opacityModifiers.map(condense)
      : core.opacityModifiers;

    // Flags and modifiers are in place by now, and the comparisons below need the results of both
    // calls.
    core.resetTransparency();
    core.hash = buildPropertiesHash(core);
    // An opacity of 0.5 on an opaque object, for example, turns transparent from false to true,
    // and the object list has to be made anew.
    if (
      core.transparent !== transparent ||
      core.invisible !== invisible ||
      core.highlight !== highlight ||
      core.shinesThrough !== shinesThrough
    ) {
      display.objectListDirty = true;
    }
    // A change in partiallyOpaque alone compiles too, even when the hash is equal.
    if (needsCompile || core.partiallyOpaque !== partiallyOpaque || core.hash !== hash) {
      this.engine.coreDirty(this);
    }
    display.imageDirty = true;
    return this;
  }

  /** The list may be the core's own, so the new entries are made before it is emptied. */
  private setColorModifiers(configs: ColorModifierConfig[]): void {
    const modifiers = configs.map(readColorModifier);
    // Refilled in place, so whoever got the list from getProperties sees the new entries, and an
    // empty config empties it.
    this.core.colorModifiers.splice(0, Infinity, ...modifiers);
    this.core.colorModRange = modifiers.some(({ range }) => range);
  }

  /**
   * Makes its entries before emptying the list too. Opacity has no stored form of its own, so only
   * the range is converted.
   */
  private setOpacityModifiers(configs: OpacityModifierConfig[]): void {
    const modifiers = configs.map(({ value, range }) => ({ value, range: readRange(range) }));
    this.core.opacityModifiers.splice(0, Infinity, ...modifiers);
    this.core.opacityModRange = modifiers.some(({ range }) => range);
  }

  /**
   * The switches are read out at the time of the call, but the solid colour and the modifier lists
   * are the core's own and change with later calls. Contrast comes back in stored form with
   * normalized set, so setProperties can take it again without shifting it.
   */
  getProperties() {
    const { core } = this;
    const has = (flag: number) => core.getFlag(flag);
    // Without a match this is undefined, and 'enabled' is reported below.
    const depthTest = [...DEPTH_TESTS].find(([, value]) => value === core.depthTest);
    return {
      picking: has(PROPERTY_FLAGS.PICKING),
      clipping: has(PROPERTY_FLAGS.CLIPPING),
      enabled: has(PROPERTY_FLAGS.ENABLED),
      reflective: has(PROPERTY_FLAGS.REFLECTIVE),
      solid: has(PROPERTY_FLAGS.SOLID),
      skybox: has(PROPERTY_FLAGS.SKYBOX),
      billboard: has(PROPERTY_FLAGS.BILLBOARD),
      roundPoints: has(PROPERTY_FLAGS.ROUND_POINTS),
      perspectivePoints: has(PROPERTY_FLAGS.PERSPECTIVE_POINTS),
      xray: has(PROPERTY_FLAGS.XRAY),
      frontface: this.getFrontface(),
      solidColor: core.solidColor,
      glassFactor: core.xrayParams[0],
      murkiness: core.xrayParams[1],
      colorModifiers: core.colorModifiers,
      opacityModifier: core.opacityModifiers,
      fragmentShaderHeader: core.fragmentShaderHeader,
      fragmentShaderFooter: core.fragmentShaderFooter,
      depthTest: depthTest?.[0] ?? 'enabled',
      fullyTransparent: false,
    };
  }

  setPicking(on: unknown): this {
    return this.setImageFlag(PROPERTY_FLAGS.PICKING, on);
  }
  getPicking(): boolean {
    return this.core.getFlag(PROPERTY_FLAGS.PICKING);
  }
  /**
   * Goes through setProperties, so transparency is worked out anew and the branch is marked even
   * for an equal value.
   */
  setClipping(on: unknown): this {
    return this.setProperties({ clipping: !!on });
  }
  getClipping(): boolean {
    return this.core.getFlag(PROPERTY_FLAGS.CLIPPING);
  }
  /** Hot: whole systems are switched at once, and no shader changes. */
  setEnabled(on: unknown): this {
    // Compared before setImageFlag writes the flag; afterwards the two would be equal and the
    // object list would stay unmarked.
    if (this.getEnabled() !== !!on) this.engine.display.objectListDirty = true;
    return this.setImageFlag(PROPERTY_FLAGS.ENABLED, on);
  }
  getEnabled(): boolean {
    return this.core.getFlag(PROPERTY_FLAGS.ENABLED);
  }
  setFrontface(frontface: string): this {
    // Every string other than 'ccw' counts as clockwise.
    return this.setImageFlag(PROPERTY_FLAGS.CCW, frontface === 'ccw');
  }
  getFrontface(): 'ccw' | 'cw' {
    return this.core.getFlag(PROPERTY_FLAGS.CCW) ? 'ccw' : 'cw';
  }
  setReflective(on: unknown): this {
    return this.setShaderFlag(PROPERTY_FLAGS.REFLECTIVE, on);
  }
  getReflective(): boolean {
    return this.core.getFlag(PROPERTY_FLAGS.REFLECTIVE);
  }
  setSolid(on: unknown): this {
    return this.setShaderFlag(PROPERTY_FLAGS.SOLID, on);
  }
  getSolid(): boolean {
    return this.core.getFlag(PROPERTY_FLAGS.SOLID);
  }
  setSolidColor(color: RGB): this {
    return this.setProperties({ solidColor: color });
  }
  getSolidColor(): RGB {
    const [r, g, b] = this.core.solidColor;
    return { r, g, b };
  }
  setSkybox(on: unknown): this {
    return this.setShaderFlag(PROPERTY_FLAGS.SKYBOX, on);
  }
  getSkybox(): boolean {
    return this.core.getFlag(PROPERTY_FLAGS.SKYBOX);
  }
  setRoundPoints(on: unknown): this {
    return this.setShaderFlag(PROPERTY_FLAGS.ROUND_POINTS, on);
  }
  getRoundPoints(): boolean {
    return this.core.getFlag(PROPERTY_FLAGS.ROUND_POINTS);
  }
  /**
   * Sets no mark, so a new name alone causes no redraw.
   */
  setName(name: string): void {
    this.core.name = name;
  }
  getName(): string | null {
    return this.core.name;
  }
  /** Kept for callers: there is no such state. */
  setFullyTransparent(): this {
    this.engine.display.imageDirty = true;
    return this;
  }
  getFullyTransparent(): boolean {
    return false;
  }

  /**
   * Compares as booleans, so 1 for a flag that is set marks nothing. Hash and transparency are
   * left alone, so this suits only flags that neither depends on.
   */
  private setImageFlag(flag: number, on: unknown): this {
    if (this.core.getFlag(flag) !== !!on) {
      this.core.setFlag(flag, on);
      this.engine.display.imageDirty = true;
    }
    return this;
  }

  /**
   * The hash is built from the core, so the flag must be written first. Transparency isn't worked
   * out here: a flag that bears on it, such as stochasticAlpha, has to go through setProperties.
   */
  private setShaderFlag(flag: number, on: unknown): this {
    if (this.core.getFlag(flag) !== !!on) {
      this.core.setFlag(flag, on);
      this.core.hash = buildPropertiesHash(this.core);
      this.engine.coreDirty(this);
      this.engine.display.imageDirty = true;
    }
    return this;
  }
}

/**
 * Contrast is the one kind with a stored form: a plain 0.2 becomes 1.2 and is flagged normalized,
 * so that reading it in again doesn't add another 1. Fresnel values keep their numbers but get the
 * flag too.
 */
function readColorModifier(config: ColorModifierConfig): ColorModifier {
  const applyTo = MODIFIER_KINDS.get(config.applyTo) ?? (config.applyTo as number);
  const range = readRange(config.range);
  if (applyTo !== COLOR_MOD_FLAGS.CONTRAST) return { applyTo, value: config.value, range };
  const isPlain = !isScalarFresnel(config.value) && !isColorFresnel(config.value);
  // Stored so that 0 stands for no change.
  const value = isPlain && !config.normalized ? (config.value as number) + 1 : config.value;
  return { applyTo, value, range, normalized: true };
}

/**
 * Turns two distances into a start and a width: radii 2 and 5 become [2, 3]. A stored range is
 * known by its radius key and isn't subtracted again. Both arrays are new, so the result shares no
 * memory with what was passed in.
 */
function readRange(range: RangeConfig | null | undefined): ModifierRange | null {
  if (!range) return null;
  const radius =
    'radius' in range ? range.radius : [range.minRadius, range.maxRadius - range.minRadius];
  return { center: new Float32Array(range.center), radius: new Float32Array(radius) };
}

/**
 * Objects and array-likes are told apart by their length. A channel of 0 is kept, since only null
 * and undefined are replaced by 1.
 */
function readColor(color: RGB | ArrayLike<number>): ArrayLike<number> {
  const { r, g, b } = 'length' in color ? { r: color[0], g: color[1], b: color[2] } : color;
  return [r ?? 1, g ?? 1, b ?? 1];
}

/** Denser, so that one sees the colour. What is opaque, or leaves nothing to see, stays so. */
function condense({ value, range }: OpacityModifier): OpacityModifier {
  // The cube root lifts 0.125 to 0.5, while 0 and 1 stay where they are.
  if (!isScalarFresnel(value)) return { value: Math.cbrt(value), range };
  // Only the two end values of a fresnel are lifted; its other fields are carried over.
  const { center, edge } = value;
  return { value: { ...value, center: Math.cbrt(center), edge: Math.cbrt(edge) }, range };
}
