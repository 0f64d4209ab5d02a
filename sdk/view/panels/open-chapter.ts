import { inject, linkedSignal, Signal } from '@angular/core';
import { Store } from '@ngxs/store';
import { Application } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { getSelectedChapter } from '../../story/chapters/story-chapters.selectors';
import { getStory } from '../../story/load/story.selectors';
import { TextUtils } from '../../ui/text/text-utils';

interface OpenChapter {
  /** The viewer leaves the story's name to the page around it. */
  storyTitle: string;
  title: string;
  description: string;
}

const NOTHING: OpenChapter = { storyTitle: '', title: '', description: '' };

/** The texts of the selected chapter. Those of before stay while story or chapter are missing. */
export function createOpenChapter(): Signal<OpenChapter> {
  const store = inject(Store);
  const story = store.selectSignal(getStory);
  const chapter = store.selectSignal(getSelectedChapter);
  return linkedSignal({
    source: () => ({ story: story(), info: chapter()?.info }),
    computation: ({ story, info }, previous?: { value: OpenChapter }): OpenChapter => {
      if (!story || !info) return previous?.value ?? NOTHING;
      const isViewer = environment.application === Application.Viewer;
      return {
        storyTitle: isViewer ? '' : TextUtils.normalize(story.displayName),
        title: TextUtils.normalize(info.displayName),
        description: info.description?.trim() ?? '',
      };
    },
  });
}
