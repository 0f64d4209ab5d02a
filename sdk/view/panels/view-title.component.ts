/*
 * Shows the titles of the story and the open chapter as the content of the chapter menu's button.
 * The title of each comes from one signal of the open chapter, and the store adds how many
 * chapters there are and which one is selected. The count decides both how the heading looks and
 * which element a screen reader takes for it. An effect tells the parent whether either title has
 * any text.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  input,
  output,
} from '@angular/core';
import { Store } from '@ngxs/store';
import {
  getChapterCount,
  getSelectedChapterIndex,
} from '../../story/chapters/story-chapters.selectors';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { ViewChaptersComponent } from '../../tools/chapters/view-chapters.component';
import { IconComponent } from '../../ui/kit/icon.component';
import { createOpenChapter } from './open-chapter';

/** The heading of the chapter. It opens the menu of all chapters. */
@Component({
  selector: 'app-view-title',
  imports: [IconComponent, StoryLanguageDirective, ViewChaptersComponent],
  template: `
    <section
      appStoryLanguage
      class="view-title"
      [class.view-title--clickable]="isClickable()"
      [class.view-title--large]="size() === 'large'"
    >
      <!-- Screen readers don't look for headings within a button. -->
      <app-view-chapters buttonShape="square" [attr.role]="menuRole()" aria-level="1">
        <span class="view-title__text">
          @if (storyTitle() && storyTitle() !== chapterTitle()) {
            <h1
              id="view-title"
              class="view-title__story"
              [attr.role]="textRole()"
              [class.view-description__story-title--large]="!chapterTitle()"
            >
              {{ storyTitle() }}
            </h1>
          }
          @if (isClickable()) {
            <h1 id="view-title" class="view-title__chapter" [attr.role]="textRole()">
              <span class="view-title__number">{{ index() + 1 }}.</span> {{ chapterTitle() }}
              <app-icon icon="caret-down" />
            </h1>
          } @else if (chapterTitle()) {
            <h1 id="view-title" class="view-title__chapter" [attr.role]="textRole()">
              {{ chapterTitle() }}
            </h1>
          }
        </span>
      </app-view-chapters>
    </section>
  `,
  styleUrl: './view-title.component.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewTitleComponent {
  /**
   * Only 'large' makes a difference. Any other value, or none, gives the usual heading.
   */
  readonly size = input<string>();
  /** Shows that there is a menu. Without it, the menu still opens. */
  readonly menuEnabled = input(true, { transform: booleanAttribute });
  readonly isPopulated = input(false);
  /** Tells with each chapter whether there is anything to read. */
  readonly isPopulatedChange = output<boolean>();

  private readonly store = inject(Store);
  private readonly openChapter = createOpenChapter();
  private readonly chapterCount = this.store.selectSignal(getChapterCount);

  /**
   * Counts from zero, so the template adds one: the chapter at index 0 is shown as "1.".
   */
  protected readonly index = this.store.selectSignal(getSelectedChapterIndex);
  /**
   * Gets a line of its own only when it differs from the chapter's title. A story "Heart" whose
   * chapter is also "Heart" shows the name once.
   */
  protected readonly storyTitle = computed(() => this.openChapter().storyTitle);
  protected readonly chapterTitle = computed(() => this.openChapter().title);
  /**
   * Adds the number and the caret. With three chapters and the menu not enabled, the plain title
   * is left, while the roles below still treat the whole as a button.
   */
  protected readonly isClickable = computed(() => this.chapterCount() > 1 && this.menuEnabled());

  /**
   * With several chapters, the wrapper is the heading and takes the level from the template. With
   * one or none, null removes the attribute, and the inner headings speak for themselves.
   */
  protected readonly menuRole = computed(() => (this.chapterCount() > 1 ? 'heading' : null));
  /**
   * Follows the role of the wrapper, so that a title isn't told as a heading within a heading:
   * 'presentation' when that has a role, otherwise null.
   */
  protected readonly textRole = computed(() => this.menuRole() && 'presentation');

  constructor() {
    // Runs once at the start and again with each new value of the open chapter, even when the
    // answer stays the same. One title is enough for true.
    effect(() => {
      const { storyTitle, title } = this.openChapter();
      this.isPopulatedChange.emit(!!(storyTitle || title));
    });
  }
}
