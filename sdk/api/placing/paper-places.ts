import { StoryLabel } from '../../story/labels/story-label';
import { Layer } from '../../view/labels/label-geometry';
import { PaperPlaces } from '../../view/labels/tag-places';
import { findWayBeside, sortFromEdges } from './label-place';
import { doTextsMeet, findTag, isTextCrossed } from './label-tag';
import { ModelOutline } from './model-outline';

type Choice = (label: StoryLabel) => boolean;

/**
 * Where labels stand on paper: names have another size there, and no buttons around them. Nobody could open a text. Where
 * there is no room, all get smaller instead, then more of them may move, and at last the texts are printed as on the screen.
 */
export function placeOnPaper(
  versions: StoryLabel[][],
  [mayMove, mayMoveAtNeed]: [Choice, Choice],
  model: ModelOutline,
  getLayer: (isCrowded: boolean) => Layer,
): PaperPlaces {
  const place = (version: StoryLabel[], isFree: Choice, isCrowded: boolean) => {
    const layer = getLayer(isCrowded);
    const free = sortFromEdges(version.filter((label) => label.pos && isFree(label)));
    const fixed = version.filter((label) => !free.includes(label));
    const onModel = new Map<string, boolean>();
    // The first ones don't know yet where the last ones go.
    const placed = [...free, ...free].reduce((all, label) => {
      const others = all.filter(({ id }) => id !== label.id);
      const way = findWayBeside(label, others, model, layer);
      onModel.set(label.id, way.isOnModel);
      return [...others, { ...label, offset: way.offset }];
    }, fixed);
    const labels = new Map(placed.map((label) => [label.id, label]));
    const isClear = ![...onModel.values()].includes(true) && !areTextsCrossed(placed, layer);
    return { labels, isCrowded, isClear };
  };
  const tries = versions.flatMap((version) => [
    () => place(version, mayMove, false),
    () => place(version, mayMove, true),
    () => place(version, mayMoveAtNeed, true),
  ]);
  let places = tries[0]();
  for (const next of tries.slice(1)) if (!places.isClear) places = next();
  return places;
}

/** Whether texts lie on one another, or on the lines to others. */
function areTextsCrossed(labels: StoryLabel[], layer: Layer): boolean {
  const tags = labels.filter(({ pos }) => pos).map((label) => findTag(label, layer));
  return tags.some((tag, index) =>
    tags.slice(index + 1).some((other) => doTextsMeet(tag, other) || isTextCrossed(tag, other)),
  );
}
