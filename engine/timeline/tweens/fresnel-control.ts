/*
 * Writes edge and centre settings into one Fresnel term of a material. Each update looks the
 * material up again, lets findFresnel turn the configured type into a key of its fresnels, and
 * passes on the groups that attr holds. While the material or the term is missing, update returns
 * undefined; otherwise it returns true.
 */
import type { Fresnel } from '../../../render/types';
import { log } from '../../core/log';
import { reportOnce, type TweenControl } from './control';
import { findMaterialLater, TAG } from './material-target';

const SUFFIX_LENGTH = 'Fresnel'.length;

/** How a material changes from the middle of a surface to its edge. */
export class FresnelControl implements TweenControl {
  attr = {
    bias: { edge: 0, center: 0.7, power: 1 },
    edge: { r: 0.8, g: 0.7, b: 0.7 },
    center: { r: 0.05, g: 0.05, b: 0.09 },
  };
  private readonly findMaterial: ReturnType<typeof findMaterialLater>;
  private readonly reportMissing = reportOnce(log.error);

  constructor(
    model: string,
    materialId: string,
    private readonly fresnelType: string,
  ) {
    this.findMaterial = findMaterialLater(model, materialId);
  }

  update(): boolean | void {
    const fresnel = this.findFresnel();
    if (!fresnel) return;
    const { bias, edge, center } = this.attr;
    // A group that attr lacks leaves its part of the term as it was; the three bias numbers go
    // together.
    if (bias) {
      fresnel.setEdgeBias(bias.edge);
      fresnel.setCenterBias(bias.center);
      fresnel.setPower(bias.power);
    }
    if (edge) fresnel.setEdgeColor(edge);
    if (center) fresnel.setCenterColor(center);
    return true;
  }

  private findFresnel(): Fresnel | undefined {
    const material = this.findMaterial();
    if (!material) return undefined;
    const { fresnelType } = this;
    const type = fresnelType === 'baseFresnel' ? 'colorFresnel' : `${fresnelType}`;
    // 'baseFresnel' is first renamed 'colorFresnel' and so ends as 'color', and 'emitFresnel'
    // would end as 'emit'. A type of seven characters or fewer is used whole.
    const kind = type.length > SUFFIX_LENGTH ? type.slice(0, -SUFFIX_LENGTH) : type;
    const fresnel = material.fresnels?.[kind] as Fresnel | undefined;
    if (!fresnel) {
      this.reportMissing(TAG, `'material' tween can't find fresnel type: ${fresnelType}`);
    }
    return fresnel;
  }
}
