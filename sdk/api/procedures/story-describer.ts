/*
 * Builds a function that gives the open story's title, description and chapters as plain data. The
 * store and the animation service are injected when the outer function runs, so that call needs an
 * injection context, while the returned one doesn't. Each call takes new snapshots and so follows
 * whichever story is open by then.
 */
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { AnimationService } from '../../story/animation/animation.service';
import { ContentBlockType, getPictureAddresses } from '../../story/chapters/content-block';
import { StoryChapter } from '../../story/chapters/story-chapter';
import { getStoryChapters } from '../../story/chapters/story-chapters.selectors';
import { getStory } from '../../story/load/story.selectors';
import { getRegisteredThumbnails } from '../../story/pictures/story-thumbnails.selectors';

/** Tells what the open story is about, chapter by chapter. */
export function createStoryDescriber() {
  const store = inject(Store);
  const animationService = inject(AnimationService);

  const describeChapter = (chapter: StoryChapter) => {
    // Only the first block of images counts; pictures in a later one are left out.
    const pictures = chapter.contentBlocks.find((block) => block.type === ContentBlockType.Images);
    return {
      id: chapter.id,
      title: chapter.info.displayName,
      description: chapter.info.description,
      isAnimated: animationService.isChapterAnimated(chapter),
      loops: animationService.isChapterLooped(chapter),
      duration: animationService.getChapterLocalTimerange(chapter.id),
      media: Object.fromEntries(
        Object.entries(chapter.media).map(([id, { data }]) => {
          // Picked by name, so that whatever else the media data holds stays out of the answer.
          const { fullUrl, lang, streamType } = data;
          return [id, { fullUrl, lang, streamType }];
        }),
      ),
      images: pictures ? getPictureAddresses(pictures) : [],
      thumbnail: store.selectSnapshot(getRegisteredThumbnails).get(chapter.id)?.urls?.small ?? '',
    };
  };

  return () => {
    // With no story in the store, title and description are undefined and nothing throws.
    const { displayName, description } = store.selectSnapshot(getStory) ?? {};
    const chapters = store.selectSnapshot(getStoryChapters).map(describeChapter);
    return { title: displayName, description, chapters };
  };
}
