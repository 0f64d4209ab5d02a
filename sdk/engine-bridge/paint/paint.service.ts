import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { SceneItem } from '../engine-types';
import { EngineService } from '../engine.service';
import { getNodes } from '../nodes/engine-nodes.selectors';
import { EngineRecipe, getColorRecipe } from './engine-recipe';
import { readFadedPaint } from './node-paint';
import { PaintRecipe } from './paint-recipe';

type Leaf = ReturnType<SceneItem['getLeafObjects']>[number];

/** In the order in which paint acts, whichever part of it is set first. */
const COLOR_SETTERS = [
  ['tintColor', 'setTintColor'],
  ['saturation', 'setSaturation'],
  ['brightness', 'setBrightness'],
  ['contrast', 'setContrast'],
] as const;

/**
 * Under the highlight, which only tints: what has lost its paint and its own colour, and is evenly light and warm, turns
 * the yellow of the marker, be it a blue vein, dark muscle or pale bone.
 */
const MARKER_GROUND = {
  __MARKER_GREY: { applyTo: 'saturation', value: -1, covers: true },
  __MARKER_EVEN: { applyTo: 'contrast', value: -0.6 },
  __MARKER_LIGHT: { applyTo: 'brightness', value: 0.15 },
  __MARKER_WARM: { applyTo: 'tintColor', value: [1, 0.8, 0.9] },
} as const;
/** Above all that colours a structure, whenever that comes, and below the highlight. */
const MARKER_PRIORITY = Number.MAX_VALUE;

/** The only one who paints, highlights and x-rays objects. */
@Injectable({ providedIn: 'root' })
export class PaintService {
  private readonly engineService = inject(EngineService);
  private readonly store = inject(Store);
  private highlightDisabled = false;

  constructor() {
    for (const name of Object.keys(MARKER_GROUND)) {
      Orvex.scene.setColorModPriority(name, MARKER_PRIORITY);
    }
  }

  /** What the recipe leaves out stays. False clears it. */
  colorObject(objectId: string, recipe: EngineRecipe): void {
    const object = getLeaf(objectId);
    if (!object) return;
    const { opacity, steady } = recipe;
    let followsNew = false;
    for (const [property, setter] of COLOR_SETTERS) {
      const value = recipe[property];
      if (value == null) continue;
      // Colours act in the order in which they came, so what follows a new one comes anew.
      if (followsNew) object.clearColorModProperties({ [property]: true });
      const { size } = object.colorModifiers;
      object[setter](value as number[]);
      followsNew ||= object.colorModifiers.size > size;
    }
    if (opacity != null) object.setOpacity(opacity);
    if (steady != null) object.setSteady(steady);
  }
  getColor(objectId: string): EngineRecipe | null {
    return getColorRecipe(Orvex, objectId);
  }
  /** Takes away whatever changes its colours, highlight included. */
  uncolorObject(objectId: string): void {
    const object = getLeaf(objectId);
    object?.clearColorModifiers();
    object?.clearOpacityModifiers();
  }

  isFadedAway(objectId: string): boolean {
    return !!getLeaf(objectId)?.isFadedAway();
  }
  isSeeThrough(objectId: string): boolean {
    const leaf = getLeaf(objectId);
    return !!leaf && leaf.opacity !== 1;
  }
  /** Shows the object although an animation has faded it away, until that goes on. */
  unfade(objectId: string, on: boolean): void {
    getLeaf(objectId)?.setUnfaded(on);
  }

  // Structures, with everything below them

  paint(nodeId: string, recipe: PaintRecipe): void {
    const engineRecipe = PaintRecipe.toEngine(recipe);
    for (const id of this.engineService.getLeafObjects(nodeId)) this.colorObject(id, engineRecipe);
  }
  paintAll(nodeIds: string[], recipe: PaintRecipe): void {
    for (const id of nodeIds) this.paint(id, recipe);
  }
  fade(nodeId: string): void {
    const nodes = this.store.selectSnapshot(getNodes);
    const ids = this.engineService.getLeafObjects(nodeId).filter((id) => Object.hasOwn(nodes, id));
    for (const id of ids) this.colorObject(id, readFadedPaint(nodes[id]));
  }
  unpaint({ id }: { id: string }): void {
    for (const leafId of this.engineService.getLeafObjects(id)) {
      getLeaf(leafId)?.clearColorModProperties();
      getLeaf(leafId)?.clearOpacityModProperties();
    }
  }
  unpaintAll(nodes: { id: string }[]): void {
    for (const node of nodes) this.unpaint(node);
  }

  /** No animation fades what is held. */
  hold(nodeId: string, on: boolean): void {
    for (const id of this.engineService.getLeafObjects(nodeId)) getLeaf(id)?.setHeld(on);
  }

  highlight(nodeId: string, on: boolean): void {
    if (on && this.highlightDisabled) return;
    for (const id of this.engineService.getLeafObjects(nodeId)) {
      const leaf = getLeaf(id);
      for (const [name, modifier] of Object.entries(MARKER_GROUND)) {
        leaf?.setColorModifier(name, on ? modifier : null);
      }
      leaf?.setHighlight(on);
    }
  }
  highlightAll(nodeIds: string[], on: boolean): void {
    for (const id of nodeIds) this.highlight(id, on);
  }
  /** What is highlighted is drawn like all else. */
  drawUnmarked(draw: () => void): void {
    const isMarked = (id: string) => getLeaf(id)?.colorModifiers.has('__MARKER_GREY');
    const marked = this.engineService.getLeaves().filter(isMarked);
    this.highlightAll(marked, false);
    draw();
    this.highlightAll(marked, true);
  }
  disableHighlight(): void {
    this.highlightDisabled = true;
  }
  enableHighlight(): void {
    this.highlightDisabled = false;
  }
  setHighlightColor(color: number[]): void {
    Orvex.renderer.highlightColor = [...color];
  }

  xRay({ id }: { id: string }, on: boolean): void {
    getLeaf(id)?.setXRay(on);
  }
}

function getLeaf(objectId: string): Leaf | null {
  const object = Orvex.scene.objects[objectId];
  return object instanceof Orvex.scene.Object ? object : null;
}
