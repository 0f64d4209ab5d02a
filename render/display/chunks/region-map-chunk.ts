import type { Program } from '../../gl/program';
import type { Uniform } from '../../gl/uniform';
import type { RegionMapCore } from '../../nodes/region-map';
import { UNIFORMS } from '../../shaders/names';
import type { RenderMode } from '../../types';
import type { FrameContext } from '../frame-context';
import { Chunk } from './chunk';

interface RegionMapHandles {
  regionColor: Uniform | undefined;
  highlightFactor: Uniform | undefined;
  hideAlpha: Uniform | undefined;
}

/** Gives an object's program the map of its regions, and a region pick what they stand for. */
export class RegionMapChunk extends Chunk<RegionMapHandles, [RegionMapCore]> {
  protected override findHandles(program: Program): RegionMapHandles {
    return {
      regionColor: program.getUniform(UNIFORMS.regionMapRegionColor),
      highlightFactor: program.getUniform(UNIFORMS.regionMapHighlightFactor),
      hideAlpha: program.getUniform(UNIFORMS.regionMapHideAlpha),
    };
  }

  override draw(mode: RenderMode, frameCtx: FrameContext): void {
    const core = this.cores[0]!;
    if (!core.texture) {
      frameCtx.regionMapUVLayerIdx = -1;
      return;
    }
    const handles = this.getHandles(mode)!;
    frameCtx.regionData = core.regionData;
    const unit = frameCtx.takeTextureUnit();
    this.program[mode].bindTexture(UNIFORMS.regionMapSampler, core.texture, unit);
    handles.regionColor?.setValue(core.regionColor);
    handles.highlightFactor?.setValue(core.highlightFactor);
    handles.hideAlpha?.setValue(core.hideAlpha);
    frameCtx.regionMapUVLayerIdx = core.uvLayerIdx ?? 0;
  }
}
