import { findScrollBox } from '../../shell/input/scroll-box';

/** Where not all has room, what is right comes first, then why. The question above them gives way to that. */
export function showOutcome(content: Element): void {
  const mark = content.querySelector('app-view-quiz-answer-option');
  const box = findScrollBox(content);
  if (!mark || !box) return;
  const below = mark.getBoundingClientRect().top - box.getBoundingClientRect().top;
  const hasReason = !!content.querySelector('.view-quiz-answer__explanation');
  if (below < 0 || hasReason) box.scrollTop += below;
}
