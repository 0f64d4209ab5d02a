import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { getSelectedChapterId } from '../../story/chapters/story-chapters.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { createOutlook } from '../placing/model-sight';
import { readPlace } from './label-fields';

/** Finds where a page wants a pin. If it only names a structure, that is where one sees that now. */
export function createPlaceFinder() {
  const store = inject(Store);
  const { lookAhead } = createOutlook();

  return (label: StoryLabel, params: unknown): Partial<StoryLabel> => {
    const place = readPlace(label, params);
    const { objectId, pos, dir } = place;
    const isOpen = !!objectId && objectId !== label.objectId && !pos;
    // Other chapters look from elsewhere.
    const isHere = label.chapterId === store.selectSnapshot(getSelectedChapterId);
    if (!isOpen || !isHere) return place;
    const sight = lookAhead();
    // In its middle, the pin might seem to mark a neighbour that lies before it.
    const spot = sight.isLoaded(objectId) ? sight.findSpot({ ...label, objectId }) : null;
    return { ...place, ...spot, ...(dir && { dir }) };
  };
}
