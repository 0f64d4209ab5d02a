/*
 * Turns the loading state of the story into the value of a bar along the top edge. The constructor
 * follows the progress and the loading chunk together, and reads the list of chunks and the
 * selected chapter as they stand at that moment. The result goes into a signal from 0 to 1, which
 * the template hands on with a total of 1.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import { selectTogether } from '../../shell/store/select-together';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import * as StorySelectors from '../../story/load/story.selectors';
import * as EngineProgressSelectors from '../../story/progress/engine-progress.selectors';
import { ProgressComponent } from './progress.component';

/**
 * How much of the selected chapter has loaded. Full while other chapters load, but for the first: until that is there,
 * none can be seen.
 */
@Component({
  selector: 'app-engine-progress',
  imports: [ProgressComponent],
  template: `<app-progress [value]="storyLoadProgress()" [total]="1" />`,
  styles: `
    :host {
      position: absolute;
      inset: 0 0 auto;
      z-index: 10001; /* above the cover that waits for the chapter */
      pointer-events: none;
    }
  `,
  // A page that waits to be asked for its story loads nothing.
  host: { '[hidden]': '!storyId()' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EngineProgressComponent {
  protected readonly storyId = inject(Store).selectSignal(StorySelectors.getStoryId);
  protected readonly storyLoadProgress = signal(0);

  constructor() {
    const store = inject(Store);
    const loading = selectTogether(
      store,
      EngineProgressSelectors.getChunkLoadProgress,
      StorySelectors.getLoadingChunk,
    );
    createListener().follow(loading, ([progress, chunk]) => {
      const { length } = store.selectSnapshot(StorySelectors.getLoadChunks);
      // Without chunks, both lengths would be 0 and the first chapter would seem to be loading.
      // The bar keeps its last value instead.
      if (!length) return;
      // Nothing has been taken off the list yet, so the first chunk is still under way.
      const isFirst = store.selectSnapshot(StorySelectors.getLoadChunksRemaining).length === length;
      const selectedId = store.selectSnapshot(ChapterSelectors.getSelectedChapterId);
      const isAwaited = isFirst || chunk?.chapterId === selectedId;
      // No loading chunk means that nothing is awaited, which also counts as full.
      this.storyLoadProgress.set(chunk && isAwaited ? progress : 1);
    });
  }
}
