import { Injectable } from '@angular/core';
import { ImagesBlock } from '../../../story/chapters/content-block';

/** What people have turned to stays open while the text is folded away, until they go to another chapter. */
@Injectable({ providedIn: 'root' })
export class OpenedImages {
  indexes = new WeakMap<ImagesBlock, number>();

  forget(): void {
    this.indexes = new WeakMap();
  }
}
