import { Injectable } from '@angular/core';
import { EngineRecipe } from './engine-recipe';
import { PaintRecipe } from './paint-recipe';

@Injectable({ providedIn: 'root' })
export class PaintService {
  colorObject(objectId: string, recipe: EngineRecipe): void {
    const object = Orvex.scene.objects[objectId];
    if (!(object instanceof Orvex.scene.Object)) return;
    const { tintColor, saturation, brightness, contrast, opacity } = recipe;
    if (tintColor != null) object.setTintColor(tintColor);
    if (saturation != null) object.setSaturation(saturation);
    if (brightness != null) object.setBrightness(brightness);
    if (contrast != null) object.setContrast(contrast);
    if (opacity != null) object.setOpacity(opacity);
  }
  paint(nodeId: string, recipe: PaintRecipe): void {
    const engineRecipe = PaintRecipe.toEngine(recipe);
    for (const id of Orvex.scene.getLeaves(nodeId)) this.colorObject(id, engineRecipe);
  }
  highlight(nodeId: string, on: boolean): void {
    for (const id of Orvex.scene.getLeaves(nodeId)) {
      const object = Orvex.scene.objects[id];
      if (object instanceof Orvex.scene.Object) object.setHighlight(on);
    }
  }
  paintAll(nodeIds: string[], recipe: PaintRecipe): void {
    for (const id of nodeIds) this.paint(id, recipe);
  }
  highlightAll(nodeIds: string[], on: boolean): void {
    for (const id of nodeIds) this.highlight(id, on);
  }
}
