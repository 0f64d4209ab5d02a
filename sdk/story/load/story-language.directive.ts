import { Directive, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { getStoryLanguage } from './story.selectors';

/**
 * Goes on whatever holds words that a story's translation covers, so that they are spoken and broken in their own
 * language. Content blocks, legends and layers stay as they were written.
 */
@Directive({
  selector: '[appStoryLanguage]',
  host: { class: 'story-text', '[attr.lang]': 'language()' },
})
export class StoryLanguageDirective {
  protected readonly language = inject(Store).selectSignal(getStoryLanguage);
}
