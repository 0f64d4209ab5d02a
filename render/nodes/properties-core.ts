import { COLOR_MOD_FLAGS, DEPTH_TEST_FLAGS, PROPERTY_FLAGS } from '../core/flags';
import type { Id, StateCore } from '../types';
import {
  isColorFresnel,
  isScalarFresnel,
  type ColorFresnel,
  type ScalarFresnel,
} from './fresnel-values';

/** The sphere in which a modifier acts: fully inside the first radius, fading over the second. */
export interface ModifierRange {
  center: Float32Array;
  radius: Float32Array;
}

export interface ColorModifier {
  /** One of `COLOR_MOD_FLAGS`. */
  applyTo: number;
  value: number | ArrayLike<number> | ScalarFresnel | ColorFresnel;
  range: ModifierRange | null;
  normalized?: true;
}

export interface OpacityModifier {
  value: number | ScalarFresnel;
  range: ModifierRange | null;
}

const { PICKING, ENABLED, REFLECTIVE, CCW, CLIPPING } = PROPERTY_FLAGS;

/** What shows less doesn't change a byte of any colour. */
export const LEAST_OPACITY = 0.5 / 255;

/** With less, one rather sees what lies behind. */
const SOLID_OPACITY = 0.5;

const DEFAULT_XRAY_PARAMS = new Float32Array([0.4, 0.8]);

const KIND_LETTERS: Record<number, string> = {
  [COLOR_MOD_FLAGS.BRIGHTNESS]: 'b',
  [COLOR_MOD_FLAGS.CONTRAST]: 'c',
  [COLOR_MOD_FLAGS.SATURATION]: 's',
  [COLOR_MOD_FLAGS.TINT]: 't',
};

/** The switches of an object, and how its colour and opacity are changed. */
export class Plexora_PropertiesCore implements StateCore {
  coreId: Id | null = null;
  stateId = 0;
  useCount = 0;
  flags = PICKING | ENABLED | REFLECTIVE | CCW | CLIPPING;
  depthTest = DEPTH_TEST_FLAGS.ENABLED;
  /** Glass factor and murkiness. Replaced, never changed: most objects share the default. */
  xrayParams = DEFAULT_XRAY_PARAMS;
  /** Of the inside that a clipping plane lays open. */
  solidColor = new Float32Array([1, 1, 1]);
  colorModifiers: ColorModifier[] = [];
  colorModRange = false;
  opacityModifiers: OpacityModifier[] = [];
  /** The same as drawn: a highlight makes them denser, and nothing else goes by that. */
  drawnOpacityModifiers = this.opacityModifiers;
  opacityModRange = false;
  name: string | null = null;
  /** Its opacity leaves nothing to see. */
  invisible = false;
  /** Its own opacity lets something show through. */
  glassy = false;
  /** It is drawn as if it were. */
  transparent = false;
  partiallyOpaque = false;
  /** It has faded so far that one looks at what lies behind it. */
  seeThrough = false;
  highlight = false;
  /** It has faded to an outline, which no others that have faded may hide: people look at just this one. */
  shinesThrough = false;
  stochasticAlpha = false;
  fragmentShaderHeader: string | null = null;
  fragmentShaderFooter: string | null = null;
  hash = 'refl;;;;;;;';

  constructor(readonly type = 'properties') {}

  getFlag(flag: number): boolean {
    return (this.flags & flag) !== 0;
  }

  setFlag(flag: number, on: unknown): void {
    if (on) this.flags |= flag;
    else this.flags &= ~flag;
  }

  /** Works out in which passes the objects are drawn. */
  resetTransparency(): void {
    let hasTranslucent = false;
    let hasOpaque = false;
    let hasRange = false;
    let mostOpacity = 1;
    let facingOpacity = 1;
    for (const { value, range } of this.opacityModifiers) {
      const ends = isScalarFresnel(value) ? [value.center, value.edge] : [value];
      const values = ends.filter((opacity) => typeof opacity === 'number');
      hasTranslucent ||= values.some((opacity) => opacity < 1);
      hasOpaque ||= values.some((opacity) => opacity >= 1);
      hasRange ||= !!range;
      if (range || !values.length) continue;
      mostOpacity *= Math.max(...values);
      facingOpacity *= values[0];
    }
    this.seeThrough = facingOpacity < SOLID_OPACITY;
    this.shinesThrough = this.highlight && facingOpacity === 0;
    this.invisible = mostOpacity < LEAST_OPACITY;
    const isXray = this.getFlag(PROPERTY_FLAGS.XRAY);
    this.stochasticAlpha = this.getFlag(PROPERTY_FLAGS.STOCHASTIC_ALPHA);
    this.glassy = !this.stochasticAlpha && (hasTranslucent || isXray);
    this.transparent = this.glassy || this.getFlag(PROPERTY_FLAGS.FORCE_TRANSPARENT);
    this.partiallyOpaque =
      this.getFlag(PROPERTY_FLAGS.PARTIALLY_OPAQUE) ||
      (((hasTranslucent && hasRange) || hasOpaque) && !isXray);
  }
}

/** What of the properties shows in the generated shaders. */
export function buildPropertiesHash(core: Plexora_PropertiesCore): string {
  const colorModifiers = core.colorModifiers.map(
    ({ applyTo, value, range }) =>
      (KIND_LETTERS[applyTo] ?? '') + (range ? 'r' : '') + getValueKind(value),
  );
  const opacityModifiers = core.opacityModifiers.map(
    ({ value, range }) => (range ? 'r' : 'o') + (isScalarFresnel(value) ? 'sf' : 'nv'),
  );
  const fields = [
    core.getFlag(PROPERTY_FLAGS.REFLECTIVE) ? 'refl' : '',
    core.getFlag(PROPERTY_FLAGS.SKYBOX) ? 'sky' : '',
    core.getFlag(PROPERTY_FLAGS.SOLID) ? 's' : '',
    core.getFlag(PROPERTY_FLAGS.ROUND_POINTS) ? 'rpt' : '',
    core.getFlag(PROPERTY_FLAGS.PERSPECTIVE_POINTS) ? 'ppt' : '',
    core.getFlag(PROPERTY_FLAGS.BILLBOARD) ? 'b' : '',
    core.getFlag(PROPERTY_FLAGS.STOCHASTIC_ALPHA) ? 'sa' : '',
    colorModifiers.join(''),
    opacityModifiers.join(''),
    core.fragmentShaderHeader ?? '',
    core.fragmentShaderFooter ?? '',
  ];
  return `${fields.join(';')};`;
}

function getValueKind(value: ColorModifier['value']): string {
  if (isScalarFresnel(value)) return 'sf';
  return isColorFresnel(value) ? 'cf' : 'nv';
}
