/*
 * Places one texture layer of a material: its scale, shift, rotation and blend factor. The
 * constructor sets neutral start values if a layer is given, and update passes on the groups that
 * attr holds once the material and the layer are found.
 */
import type { TextureMap } from '../../../render/types';
import { log } from '../../core/log';
import type { TweenControl } from './control';
import { findMaterialLater, TAG } from './material-target';

/** How one picture of a material lies on its surface. */
export class TextureControl implements TweenControl {
  attr: Record<string, any> = {};
  private readonly findMaterial: ReturnType<typeof findMaterialLater>;

  constructor(
    model: string,
    materialId: string,
    private readonly targetLayer: number | undefined,
  ) {
    this.findMaterial = findMaterialLater(model, materialId);
    // Layer 0 is valid, hence the test against undefined. Without a layer attr stays empty.
    if (targetLayer === undefined) {
      log.error(TAG, "'texture' tween attribute expected: 'targetLayer'");
      return;
    }
    this.attr = {
      rotate: { z: 0 },
      translate: { x: 0, y: 0 },
      scale: { x: 1, y: 1 },
      blend: { factor: 1 },
    };
  }

  update(): void {
    // With no layer given, -1 stands in as an index that no array element has.
    const texture = this.findMaterial()?.textures[this.targetLayer ?? -1] as TextureMap | undefined;
    if (!texture) return;
    const { rotate, translate, scale, blend } = this.attr;
    if (scale) texture.setScale(scale);
    if (translate) texture.setTranslate(translate);
    if (rotate) texture.setRotate(rotate.z);
    if (blend) texture.setBlendFactor(blend.factor);
  }
}
