import { EngineService } from '../../engine-bridge/engine.service';
import { StoryLabel } from '../../story/labels/story-label';
import { Layer } from '../../view/labels/label-geometry';
import { PaperPlaces } from '../../view/labels/tag-places';
import { areTextsCrossed, findWayBeside, sortFromEdges } from './label-place';

/**
 * Where labels stand on paper: names have another size there, and no buttons around them. Nobody could open a text, so that
 * all get smaller instead where there is no room.
 */
export function placeOnPaper(
  labels: StoryLabel[],
  isTextFree: (label: StoryLabel) => boolean,
  engineService: EngineService,
  getLayer: (isCrowded: boolean) => Layer,
): PaperPlaces {
  const free = sortFromEdges(labels.filter((label) => label.pos && isTextFree(label)));
  const fixed = labels.filter((label) => !free.includes(label));
  const place = (isCrowded: boolean) => {
    const layer = getLayer(isCrowded);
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
  const places = place(false);
  return places.isClear ? places : place(true);
}
