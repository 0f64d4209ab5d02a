import { inject, Injectable } from '@angular/core';
import { Store } from '@ngxs/store';
import { ImagesBlock } from '../../../story/chapters/content-block';
import { getSelectedChapterId } from '../../../story/chapters/story-chapters.selectors';

/** What people have turned to stays open while the text is folded away, until they go to another chapter. */
@Injectable({ providedIn: 'root' })
export class OpenedImages {
  indexes = new WeakMap<ImagesBlock, number>();

  constructor() {
    const chapterId = inject(Store).select(getSelectedChapterId);
    chapterId.subscribe(() => (this.indexes = new WeakMap()));
  }
}
