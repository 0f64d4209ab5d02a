import { Directive, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { getStoryLanguage } from './story.selectors';

/** Goes on whatever holds words of the story, so that they are spoken and broken in their own language. */
@Directive({
  selector: '[appStoryLanguage]',
  host: { class: 'story-text', '[attr.lang]': 'language()' },
})
export class StoryLanguageDirective {
  protected readonly language = inject(Store).selectSignal(getStoryLanguage);
}
