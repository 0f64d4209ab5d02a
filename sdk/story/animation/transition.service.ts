import { Injectable } from '@angular/core';
import { ChapterTransition, StoryChapter } from '../chapters/story-chapter';

type Chapter = Pick<StoryChapter, 'id' | 'transitions'>;

/** Finds what plays on the way from one chapter to another. */
@Injectable({ providedIn: 'root' })
export class TransitionService {
  chapterHasTransition(chapter: Chapter, backwards: boolean): boolean {
    return !!findTransition(chapter, backwards);
  }

  /** The transition nearest to the chapter that is left. The target's own never plays. */
  searchChapterTransitions(
    from: string,
    to: string,
    chapters: Chapter[],
  ): ChapterTransition | null {
    const start = chapters.findIndex(({ id }) => id === from);
    const end = chapters.findIndex(({ id }) => id === to);
    if (start < 0 || end < 0) return null;
    const backwards = end < start;
    const left = backwards
      ? chapters.slice(end + 1, start + 1).reverse()
      : chapters.slice(start, end);
    for (const chapter of left) {
      const transition = findTransition(chapter, backwards);
      if (transition) return transition;
    }
    return null;
  }
}

function findTransition({ transitions }: Chapter, backwards: boolean): ChapterTransition | null {
  const { pre, post } = transitions ?? {};
  const transition = backwards ? pre : post;
  const isOn = backwards ? pre?.onPrevious : post?.onNext;
  return (isOn && transition) || null;
}
