import { ColorFresnel, ScalarFresnel } from '../../render/plexora';
import type { Properties } from '../../render/types';
import { events } from '../core/events';
import { renderer } from '../renderer/renderer';
import { PlacedObject } from './placed-object';
import { isSameValue, readValue, type ColorValue, type ScalarValue } from './property-values';
import type { Renderable } from './renderable';
import { scene } from './scene';
import type { SceneObject } from './scene-object';

/** Full effect up to the first distance from the centre, none from the second on. */
export interface ModifierRange {
  center: ArrayLike<number>;
  minRadius: number;
  maxRadius: number;
}

export interface ColorModifier {
  applyTo: 'tintColor' | 'saturation' | 'contrast' | 'brightness';
  value: ColorValue | ScalarValue;
  range?: ModifierRange | null;
  /** Whatever acts before it doesn't count. */
  covers?: boolean;
}

export interface OpacityModifier {
  value: ScalarValue;
  range?: ModifierRange | null;
}

interface NamedColorModifier {
  priority: number;
  covers: boolean;
  params: ColorModifier;
}

/** A colour property, and the modifier through which it acts. */
type ColorProperty = ColorModifier['applyTo'];

const MODIFIER_NAMES: Record<ColorProperty, string> = {
  tintColor: '__TINT_COLOR',
  brightness: '__BRIGHTNESS',
  saturation: '__SATURATION',
  contrast: '__CONTRAST',
};
const HIGHLIGHT = '__HIGHLIGHT';
const OPACITY = '__OPACITY';

export const NO_TINT: ColorValue = new Float32Array([1, 1, 1]);

/**
 * Whether a leaf is drawn, and how it looks. Every change of colour or opacity is a named modifier, so that many can
 * hold at once. An object without meshes has no properties node, and only what is said of it changes.
 */
export abstract class ObjectAppearance extends PlacedObject {
  propertiesNode: Properties | null = null;
  renderables: Renderable[] = [];

  shown = false;
  /** Stands among the scene's shown objects. */
  isListed = false;
  /** Has left the scene. Someone may still hold it. */
  destroyed = false;
  culledByFrustum = false;
  culledByClip = false;
  fadeByClip = false;
  pickable = true;
  clippable = true;
  /** Whether it hides markers: "always", "never", or "auto" for wherever it is opaque. */
  markerOcclusion = 'auto';
  xray = false;
  opacity: ScalarValue = 1;
  /** Only its own opacity counts, and no animation fades it. */
  steady = false;
  /** The same for as long as people look at it. */
  held = false;
  glassFactor = 1;
  murkiness = 1;
  highlight = false;
  tintColor: ColorValue = NO_TINT;
  saturation: ScalarValue = 0;
  contrast: ScalarValue = 0;
  brightness: ScalarValue = 0;
  backfaces = false;
  /** A plane cuts it, or the eye is inside. */
  visiblyClipped = false;

  readonly colorModifiers = new Map<string, NamedColorModifier>();
  /** The modifiers in the order in which they act: the last one has the last word. */
  colorModifierList: NamedColorModifier[] = [];
  readonly colorModifierConfigs: ColorModifier[] = [];
  readonly opacityModifiers = new Map<string, OpacityModifier>();
  readonly opacityModifierConfigs: OpacityModifier[] = [];
  /** Those that had faded it away when people chose it. They count again once an animation goes on. */
  private readonly pausedFades = new Set<string>();

  abstract hasRenderObjects(): boolean;

  // Visibility

  /** Whether there is something of it to see, wherever the camera looks. */
  isSeen(): boolean {
    return this.shown && !this.culledByClip && !this.isFadedAway();
  }

  /** Whether its opacity leaves nothing to see. */
  isFadedAway(): boolean {
    return !!this.propertiesNode?.core.invisible;
  }

  show(shown: boolean): void {
    if (shown === this.shown) return;
    this.shown = shown;
    if (shown && !this.isListed) {
      this.isListed = true;
      scene.shownObjects.push(this as unknown as SceneObject);
    }
    if (!this.propertiesNode) return;
    this.updateEnabled();
    scene.kdTreeDirty = true;
    events.fire(shown ? 'scene.objectShown' : 'scene.objectHidden', { objectId: this.objectId });
  }

  frustumCull(culled: boolean): void {
    if (culled === this.culledByFrustum || !this.propertiesNode) return;
    this.culledByFrustum = culled;
    this.updateEnabled();
  }

  clipCull(culled: boolean): void {
    if (culled === this.culledByClip || !this.propertiesNode) return;
    this.culledByClip = culled;
    this.updateEnabled();
  }

  /** A sky is all around, wherever its box may be. */
  updateEnabled(): void {
    const isCulled = this.culledByFrustum || this.culledByClip;
    const isDrawn = !isCulled || this.propertiesNode!.getSkybox();
    this.propertiesNode!.setEnabled(this.shown && isDrawn);
  }

  clipFade(fades: boolean): void {
    if (fades === this.fadeByClip || !this.propertiesNode) return;
    this.fadeByClip = fades;
    this.propertiesNode.setProperties({ forceTransparent: fades, partiallyOpaque: fades });
  }

  setVisiblyClipped(clipped: boolean): void {
    if (clipped === this.visiblyClipped || !this.hasRenderObjects()) return;
    this.visiblyClipped = clipped;
    for (const renderable of this.renderables) renderable.updateBackfaces();
  }

  isCutOpen(): boolean {
    return this.visiblyClipped && scene.enableSolidObjects === true;
  }

  /** Only kept: the meshes know themselves when their inside is to be seen. */
  setBackfaces(backfaces: boolean): void {
    this.backfaces = backfaces;
  }

  // Flags

  setXRay(xray: boolean): void {
    this.setXRayColors(xray);
    this.xray = xray;
  }

  setXRayColors(xray: boolean): void {
    this.propertiesNode?.setProperties({ xray });
  }

  setGlassFactor(glassFactor: number): void {
    this.glassFactor = glassFactor;
    this.propertiesNode?.setProperties({ glassFactor });
  }

  setMurkiness(murkiness: number): void {
    this.murkiness = murkiness;
    this.propertiesNode?.setProperties({ murkiness });
  }

  setPickable(pickable: boolean): void {
    if (pickable === this.pickable) return;
    this.pickable = pickable;
    this.propertiesNode?.setPicking(pickable);
  }

  setClippable(clippable: boolean): void {
    if (clippable === this.clippable) return;
    this.clippable = clippable;
    scene.kdTreeDirty = true;
    this.propertiesNode?.setClipping(clippable);
  }

  isClippable(): boolean {
    return this.clippable;
  }

  setMarkerOcclusion(mode: string): void {
    this.markerOcclusion = mode;
  }

  setPartiallyOpaque(partiallyOpaque: boolean): void {
    this.propertiesNode?.setProperties({ partiallyOpaque });
  }

  // Colour modifiers

  /** Null removes the modifier. One that is there keeps its place. */
  setColorModifier(name: string, modifier: Partial<ColorModifier> | null): void {
    if (!this.propertiesNode) return;
    const existing = this.colorModifiers.get(name);
    if (!modifier) {
      this.colorModifiers.delete(name);
      this.orderColorModifiers();
    } else if (existing) {
      const { params } = existing;
      params.applyTo = modifier.applyTo ?? params.applyTo;
      params.value = modifier.value ?? params.value;
      params.range = modifier.range ?? null;
    } else {
      const { applyTo, value, range = null, covers = false } = modifier as ColorModifier;
      const priority = scene.colorModPriorities[name] ?? 0;
      this.colorModifiers.set(name, { priority, covers, params: { applyTo, value, range } });
      this.orderColorModifiers();
    }
    this.drawColorModifiers();
  }

  clearColorModifiers(): void {
    if (!this.propertiesNode) return;
    this.colorModifiers.clear();
    this.resetColors();
    this.orderColorModifiers();
    this.drawColorModifiers();
    this.propertiesNode.setProperties({ highlight: false });
  }

  /** Removes the object's own modifiers: those named, or all of them. */
  clearColorModProperties(chosen?: Partial<Record<ColorProperty, boolean>>): void {
    if (!this.propertiesNode) return;
    const properties = Object.keys(MODIFIER_NAMES) as ColorProperty[];
    const cleared = properties.filter((property) => !chosen || chosen[property]);
    for (const property of cleared) this.colorModifiers.delete(MODIFIER_NAMES[property]);
    this.resetColors(cleared);
    this.orderColorModifiers();
    this.drawColorModifiers();
  }

  private resetColors(properties = Object.keys(MODIFIER_NAMES) as ColorProperty[]): void {
    for (const property of properties) {
      if (property === 'tintColor') this.tintColor = NO_TINT;
      else this[property] = 0;
    }
  }

  colorModPrioritiesDirty(): void {
    if (!this.propertiesNode) return;
    for (const [name, modifier] of this.colorModifiers) {
      modifier.priority = scene.colorModPriorities[name] ?? 0;
    }
    this.orderColorModifiers();
    this.drawColorModifiers();
  }

  private orderColorModifiers(): void {
    // The difference of two that are infinite is no number.
    this.colorModifierList = [...this.colorModifiers.values()].sort((a, b) =>
      a.priority === b.priority ? 0 : a.priority - b.priority,
    );
    this.colorModifierConfigs.length = 0;
    for (const { covers, params } of this.colorModifierList) {
      if (covers) this.colorModifierConfigs.length = 0;
      this.colorModifierConfigs.push(params);
    }
  }

  private drawColorModifiers(): void {
    this.propertiesNode!.setProperties({ colorModifiers: this.colorModifierConfigs as any[] });
  }

  setHighlight(highlight: boolean): void {
    if (!this.propertiesNode) return;
    const value = highlight ? renderer.highlightColor : NO_TINT;
    this.setColorModifier(HIGHLIGHT, { applyTo: 'tintColor', value });
    this.propertiesNode.setProperties({ highlight });
    this.highlight = highlight;
  }

  /** Takes a colour, or its three channels. False removes the tint. */
  setTintColor(
    ...args: [color: ColorValue | unknown[] | false] | [r: number, g: number, b: number]
  ): void {
    this.setColorProperty('tintColor', args.length === 3 ? [...args] : args[0], ColorFresnel);
  }
  setSaturation(saturation: unknown): void {
    this.setColorProperty('saturation', saturation, ScalarFresnel);
  }
  setContrast(contrast: unknown): void {
    this.setColorProperty('contrast', contrast, ScalarFresnel);
  }
  setBrightness(brightness: unknown): void {
    this.setColorProperty('brightness', brightness, ScalarFresnel);
  }

  private setColorProperty(
    property: ColorProperty,
    given: unknown,
    FresnelClass: typeof ColorFresnel | typeof ScalarFresnel,
  ): void {
    if (given === false) return this.clearColorModProperties({ [property]: true });
    const value = readValue(given, FresnelClass);
    if (!this.propertiesNode || isSameValue(value, this[property])) return;
    this[property] = value as never;
    this.setColorModifier(MODIFIER_NAMES[property], { applyTo: property, value });
  }

  // Opacity modifiers

  /** Null removes the modifier. */
  setOpacityModifier(name: string, modifier: Partial<OpacityModifier> | null): void {
    if (!this.propertiesNode) return;
    const existing = this.opacityModifiers.get(name);
    if (!modifier) this.opacityModifiers.delete(name);
    else {
      const value = modifier.value ?? existing?.value ?? 1;
      const isChanged = !isSameValue(value, existing?.value);
      if (isChanged && name === OPACITY) this.pausedFades.delete(name);
      else if (isChanged) this.pausedFades.clear();
      this.opacityModifiers.set(name, { value, range: modifier.range ?? null });
    }
    this.drawOpacityModifiers();
  }

  clearOpacityModifiers(): void {
    if (!this.propertiesNode) return;
    this.opacityModifiers.clear();
    this.pausedFades.clear();
    this.opacity = 1;
    this.drawOpacityModifiers();
  }

  clearOpacityModProperties(chosen?: { opacity?: boolean }): void {
    if (!this.propertiesNode || (chosen && !chosen.opacity)) return;
    this.opacityModifiers.delete(OPACITY);
    this.opacity = 1;
    this.drawOpacityModifiers();
  }

  private drawOpacityModifiers(): void {
    this.opacityModifierConfigs.length = 0;
    for (const [name, modifier] of this.opacityModifiers) {
      const counts = !this.pausedFades.has(name) && (!this.isSteady() || name === OPACITY);
      if (counts) this.opacityModifierConfigs.push(modifier);
    }
    this.propertiesNode!.setProperties({ opacityModifiers: this.opacityModifierConfigs });
  }

  /** Shows it if it has been faded away, until an animation goes on with that. False takes this back. */
  setUnfaded(unfaded: boolean): void {
    if (!this.propertiesNode || (unfaded && !this.isFadedAway())) return;
    this.pausedFades.clear();
    if (unfaded) for (const name of this.opacityModifiers.keys()) this.pausedFades.add(name);
    this.drawOpacityModifiers();
  }

  setSteady(steady: boolean): void {
    if (steady === this.steady) return;
    this.steady = steady;
    if (this.propertiesNode) this.drawOpacityModifiers();
  }

  isSteady(): boolean {
    return this.steady || this.held;
  }

  setHeld(held: boolean): void {
    this.held = held;
    if (this.propertiesNode) this.drawOpacityModifiers();
  }

  /** False makes the object opaque again. */
  setOpacity(given: unknown): void {
    if (given === false) return this.clearOpacityModProperties({ opacity: true });
    const value = readValue(given, ScalarFresnel) as ScalarValue;
    if (isSameValue(value, this.opacity)) return;
    this.opacity = value;
    this.setOpacityModifier(OPACITY, { value });
  }
}
