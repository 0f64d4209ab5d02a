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
    const handles = this.getHandles(mode)!;
    const { texture } = core;
    // An idle sampler could share the unit of a cube map, which keeps the whole object from being drawn.
    const binding = texture ?? frameCtx.emptyTexture;
    const unit = frameCtx.takeTextureUnit();
    this.program[mode].bindTexture(UNIFORMS.regionMapSampler, binding, unit);
    handles.regionColor?.setValue(core.regionColor);
    handles.highlightFactor?.setValue(core.highlightFactor);
    handles.hideAlpha?.setValue(core.hideAlpha);
    if (texture) frameCtx.regionData = core.regionData;
    frameCtx.regionMapUVLayerIdx = texture ? core.uvLayerIdx : -1;
  }
}
