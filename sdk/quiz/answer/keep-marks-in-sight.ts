/**
 * Right and wrong stand where the answer was chosen. In a low window, the explanation that follows them can have taken
 * their place.
 */
export function keepMarksInSight(content: Element): void {
  const marks = [...content.querySelectorAll('app-view-quiz-answer-option')];
  let box = content.parentElement;
  while (box && !box.scrollTop) box = box.parentElement;
  if (!box || !marks.length) return;
  const { top } = box.getBoundingClientRect();
  const [first, last] = [marks[0], marks.at(-1)!].map((mark) => mark.getBoundingClientRect().top);
  if (last < top) box.scrollTop += first - top;
}
