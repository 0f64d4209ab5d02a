import { findScrollBox } from '../../ui/kit/scroll-into-sight';

/** Shows what is right from the beginning, and below that why, as far as there is room. */
export function showOutcome(content: Element): void {
  const mark = content.querySelector('app-view-quiz-answer-option');
  const box = findScrollBox(content);
  if (!box || !mark) return;
  const { top, bottom } = box.getBoundingClientRect();
  const end = content.querySelector('.view-quiz-answer__explanation') ?? mark;
  const margin = parseFloat(getComputedStyle(end).scrollMarginBottom);
  const hidden = end.getBoundingClientRect().bottom + margin - bottom;
  box.scrollTop += Math.min(Math.max(hidden, 0), mark.getBoundingClientRect().top - top);
}
