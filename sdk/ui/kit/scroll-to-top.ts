/** Shows the upper end of whatever the element lies in. */
export function scrollToTop(element: Element): void {
  for (let box = element.parentElement; box; box = box.parentElement) box.scrollTop = 0;
}
