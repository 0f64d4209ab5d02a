/*
 * Sets the colours and alpha of a material from attr. The constructor fixes which of them take
 * part by looking at the first target, and update then finds the material and passes those values
 * on.
 */
import type { Material, RGB } from '../../../render/types';
import type { TweenControl } from './control';
import { findMaterialLater } from './material-target';
import type { TweenTarget } from './tween';

interface MaterialAttr {
  baseColor?: RGB;
  specularColor?: RGB;
  emitColor?: RGB;
  alphaColor?: { float: number };
}

const START: Required<MaterialAttr> = {
  baseColor: { r: 0, g: 0, b: 0, a: 1 } as RGB,
  specularColor: { r: 1, g: 1, b: 1 },
  emitColor: { r: 0, g: 0, b: 0 },
  alphaColor: { float: 1 },
};

/** The colours of a material. It changes those that the first target names. */
export class MaterialControl implements TweenControl {
  attr: MaterialAttr = {};
  private readonly findMaterial: ReturnType<typeof findMaterialLater>;

  constructor(model: string, materialId: string, firstTarget: TweenTarget) {
    this.findMaterial = findMaterialLater(model, materialId);
    // The names may lie in an inner attr or directly on the target.
    const named = (firstTarget as any).attr ?? firstTarget;
    for (const [name, value] of Object.entries(START)) {
      // The copy keeps writes into attr from reaching START, which all instances share. A first
      // target of { alphaColor: … } gives attr { alphaColor: { float: 1 } }.
      if (name in named) Object.assign(this.attr, { [name]: { ...value } });
    }
  }

  update(): boolean {
    const node = this.findMaterial()?.material as Material | undefined;
    // A material that isn't there yet still counts as true here, unlike in FresnelControl.
    if (!node) return true;
    const { baseColor, specularColor, emitColor, alphaColor } = this.attr;
    if (baseColor) node.setBaseColor(baseColor);
    if (specularColor) node.setSpecularColor(specularColor);
    if (emitColor) node.setEmitColor(emitColor);
    if (alphaColor) node.setAlpha(alphaColor.float);
    return true;
  }
}
