/*
 * Sets the document's direction and the CDK's Directionality together whenever the story's
 * language changes.
 */
import { Directionality } from '@angular/cdk/bidi';
import { inject } from '@angular/core';
import { createListener } from '../../shell/store/create-listener';
import { getStoryLanguage } from '../../story/load/story.selectors';

/**
 * The lookahead accepts 'ar', 'ar-EG' and 'ur_PK' but not 'arn', where another letter follows.
 */
const RIGHT_TO_LEFT = /^(ar|ckb|dv|fa|he|ps|sd|ug|ur|yi)(?![a-z])/i;

/** Where the story reads from right to left, so does the page. */
export function watchReadingDirection(): void {
  const directionality = inject(Directionality);
  // Read before the listener can overwrite it, as all other languages return to this value.
  const ownDirection = directionality.value;

  createListener().select(getStoryLanguage, (language) => {
    const direction = RIGHT_TO_LEFT.test(language ?? '') ? 'rtl' : ownDirection;
    document.documentElement.dir = direction;
    directionality.valueSignal.set(direction);
    directionality.change.emit(direction);
  });
}
