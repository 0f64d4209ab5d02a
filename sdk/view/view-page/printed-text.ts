import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { fromEvent } from 'rxjs';
import { createListener } from '../../shell/store/create-listener';
import { getEmbedded } from '../../shell/widget/widget.selectors';

const SMALLEST = 50; // %
const STEP = 5; // %

/** A frame on a printed page has no next one: a text that is too long for it gets smaller. */
export function watchPrintedText(): void {
  const store = inject(Store);
  const paper = matchMedia('print');
  createListener().follow(fromEvent(paper, 'change'), () => {
    if (paper.matches && store.selectSnapshot(getEmbedded)) fitText(document.documentElement);
  });
}

function fitText(page: HTMLElement): void {
  for (let size = 100; size >= SMALLEST; size -= STEP) {
    page.style.setProperty('--text-zoom', `${size / 100}`);
    if (page.scrollHeight <= page.clientHeight) return;
  }
}
