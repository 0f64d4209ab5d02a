import { findScrollBox } from '../../ui/kit/scroll-into-sight';

/**
 * Shows what is right, and below that why, as far as there is room. In a low window, the explanation can have taken the
 * place of the marks.
 */
export function showOutcome(content: Element): void {
  const marks = [...content.querySelectorAll('app-view-quiz-answer-option')];
  const explanation = content.querySelector('.view-quiz-answer__explanation');
  const box = findScrollBox(content);
  if (!box || !marks.length) return;
  const frame = box.getBoundingClientRect();
  const [first, last] = [marks[0], marks.at(-1)!].map(
    (mark) => mark.getBoundingClientRect().top - frame.top,
  );
  if (last < 0) {
    box.scrollTop += first;
  } else if (first > 0 && explanation) {
    const margin = parseFloat(getComputedStyle(explanation).scrollMarginBottom);
    const hidden = explanation.getBoundingClientRect().bottom + margin - frame.bottom;
    box.scrollTop += Math.min(Math.max(hidden, 0), first);
  }
}
