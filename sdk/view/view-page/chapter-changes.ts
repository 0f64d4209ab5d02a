import { LiveAnnouncer } from '@angular/cdk/a11y';
import { inject } from '@angular/core';
import { Title } from '@angular/platform-browser';
import { createSelector, Store } from '@ngxs/store';
import { createListener } from '../../shell/store/create-listener';
import {
  getSelectedChapter,
  getSelectedChapterId,
} from '../../story/chapters/story-chapters.selectors';
import * as LabelActions from '../../story/labels/labels.actions';
import { StoryLabel } from '../../story/labels/story-label';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';
import { OpenedImages } from '../../ui/kit/content-blocks/opened-images';
import { TextUtils } from '../../ui/text/text-utils';
import { ViewService } from '../../ui/view-service/view.service';

const PRODUCT = 'Quorvane Orvex Platform';

/** Questions show chapters whose names may be the answers. */
const getPublicName = createSelector([getSelectedChapter, getQuizModeActive], (chapter, isQuiz) =>
  isQuiz ? '' : TextUtils.normalize(chapter?.info?.displayName),
);

/** For the viewer's own page. One that shows a story beside other things keeps its name. */
export function watchPageTitle(): void {
  const title = inject(Title);
  createListener().select(getPublicName, (name) =>
    title.setTitle(name ? `${name} | ${PRODUCT}` : PRODUCT),
  );
}

/** Every chapter begins with its own view, and a word to those who listen. */
export function watchChapters(): void {
  const store = inject(Store);
  const viewService = inject(ViewService);
  const announcer = inject(LiveAnnouncer);
  const openedImages = inject(OpenedImages);
  const { onDispatched, select } = createListener();
  // The next chapter, or story, may have a label with the same id.
  let chosen: StoryLabel | null | undefined;
  onDispatched(LabelActions.SelectLabel, ({ label }) => (chosen = label));
  select(getSelectedChapterId, (id) => {
    openedImages.forget();
    if (chosen && chosen.chapterId !== id) viewService.clearSelectedLabel();
    const chapter = id && store.selectSnapshot(getSelectedChapter);
    if (!chapter) return;
    viewService.initChapter(chapter);
    store.dispatch(new LabelActions.RemoveContextLabel());
    if (store.selectSnapshot(getQuizModeActive)) return;
    void announcer.announce(`Opened chapter ${store.selectSnapshot(getPublicName)}`);
  });
}
