import { EngineService } from '../../engine-bridge/engine.service';
import { StoryLabel } from '../../story/labels/story-label';
import { Layer, Offset } from '../../view/labels/label-geometry';
import { getCanvasPos } from './canvas-projection';
import { findWayBeside } from './label-place';

/** The offsets of labels on paper, where names have another size, and no buttons around them. */
export function placeOnPaper(
  labels: StoryLabel[],
  isTextFree: (label: StoryLabel) => boolean,
  engineService: EngineService,
  layer: Layer,
): Map<string, Offset | undefined> {
  const free = labels.filter((label) => label.pos && isTextFree(label));
  const placed = labels.filter((label) => !free.includes(label));
  // Those from the middle of the view go to whichever side the others leave.
  const getDistanceToMiddle = ({ pos }: StoryLabel) =>
    Math.abs(getCanvasPos(pos!)[0] - layer.canvas.width / 2);
  free.sort((one, other) => getDistanceToMiddle(other) - getDistanceToMiddle(one));
  for (const label of free) {
    const offset = findWayBeside(label.pos!, label, placed, engineService, layer);
    placed.push({ ...label, offset: offset ?? label.offset });
  }
  return new Map(placed.map(({ id, offset }) => [id, offset]));
}
