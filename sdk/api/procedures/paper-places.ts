import { EngineService } from '../../engine-bridge/engine.service';
import { StoryLabel } from '../../story/labels/story-label';
import { Layer } from '../../view/labels/label-geometry';
import { PaperPlaces } from '../../view/labels/tag-places';
import { areTextsCrossed, findWayBeside, sortFromEdges } from './label-place';

/**
 * Where labels stand on paper: names have another size there, and no buttons around them. Nobody could open a text. Where
 * there is no room, all get smaller instead, and then the story's own names give way, too.
 */
export function placeOnPaper(
  labels: StoryLabel[],
  isTextFree: (label: StoryLabel) => boolean,
  isStoryLabel: (label: StoryLabel) => boolean,
  engineService: EngineService,
  getLayer: (isCrowded: boolean) => Layer,
): PaperPlaces {
  const place = (mayMove: (label: StoryLabel) => boolean, isCrowded: boolean) => {
    const layer = getLayer(isCrowded);
    const free = sortFromEdges(labels.filter((label) => label.pos && mayMove(label)));
    const fixed = labels.filter((label) => !free.includes(label));
    const onModel = new Map<string, boolean>();
    // The first ones don't know yet where the last ones go.
    const placed = [...free, ...free].reduce((all, label) => {
      const others = all.filter(({ id }) => id !== label.id);
      const way = findWayBeside(label.pos!, label, others, engineService, layer);
      onModel.set(label.id, !!way?.isOnModel);
      return [...others, { ...label, offset: way?.offset ?? label.offset }];
    }, fixed);
    const offsets = new Map(placed.map(({ id, offset }) => [id, offset]));
    const isClear = ![...onModel.values()].includes(true) && !areTextsCrossed(placed, layer);
    return { offsets, isCrowded, isClear };
  };
  const places = place(isTextFree, false);
  if (places.isClear) return places;
  const smaller = place(isTextFree, true);
  if (smaller.isClear) return smaller;
  return place((label) => isTextFree(label) || isStoryLabel(label), true);
}
