import { EngineService } from '../../engine-bridge/engine.service';
import { StoryLabel } from '../../story/labels/story-label';
import { Layer, Offset } from '../../view/labels/label-geometry';
import { findWayBeside, sortFromEdges } from './label-place';

/** The offsets of labels on paper, where names have another size, and no buttons around them. */
export function placeOnPaper(
  labels: StoryLabel[],
  isTextFree: (label: StoryLabel) => boolean,
  engineService: EngineService,
  layer: Layer,
): Map<string, Offset | undefined> {
  const free = labels.filter((label) => label.pos && isTextFree(label));
  const placed = labels.filter((label) => !free.includes(label));
  for (const label of sortFromEdges(free)) {
    const way = findWayBeside(label.pos!, label, placed, engineService, layer);
    placed.push({ ...label, offset: way?.offset ?? label.offset });
  }
  return new Map(placed.map(({ id, offset }) => [id, offset]));
}
