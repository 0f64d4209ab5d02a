/*
 * Renders the description of the selected chapter as Markdown and tells the parent whether the
 * chapter has any text. Both rest on the one signal of createOpenChapter, so they keep the former
 * texts together while story or chapter are missing.
 */
import { ChangeDetectionStrategy, Component, computed, effect, input, output } from '@angular/core';
import { ViewLayout } from '../../shell/elements/ui-elements';
import { HtmlComponent } from '../../ui/kit/content-blocks/html.component';
import { createOpenChapter } from './open-chapter';

/** What the chapter is about. */
@Component({
  selector: 'app-view-description',
  imports: [HtmlComponent],
  template: `
    <div
      class="view-description"
      [class.view-description--layout-column]="layout() === ViewLayout.Column"
      [class.view-description--layout-drawer]="layout() === ViewLayout.Drawer"
    >
      @if (chapterDescription(); as text) {
        <div class="view-description__body"><app-html [markdownText]="text" /></div>
      }
    </div>
  `,
  styles: `
    /* The first paragraph leads into the text. */
    :host ::ng-deep .html > p:first-child {
      font: var(--type-lead);
    }
    .view-description--layout-column .view-description__body {
      margin-top: var(--space-m);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewDescriptionComponent {
  protected readonly ViewLayout = ViewLayout;

  readonly layout = input<`${ViewLayout}`>(ViewLayout.Drawer);
  /**
   * Not read in this class. Together with isPopulatedChange it allows a two-way binding.
   */
  readonly isPopulated = input(false);
  /** Tells with each chapter whether there is anything to read, be it a title. */
  readonly isPopulatedChange = output<boolean>();

  /**
   * createOpenChapter calls inject, so it has to run while the component is being constructed, as
   * here.
   */
  private readonly openChapter = createOpenChapter();
  protected readonly chapterDescription = computed(() => this.openChapter().description);

  constructor() {
    // Also runs once at the start, so the parent gets a first value without any change. A title
    // with an empty description gives true; three empty strings give false.
    effect(() => {
      const { storyTitle, title, description } = this.openChapter();
      this.isPopulatedChange.emit(!!(storyTitle || title || description));
    });
  }
}
