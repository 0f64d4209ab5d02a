/*
 * Lists the selected chapter's labels as rows with a pin and a title, and passes the chosen one to
 * ViewService. Labels and selection are signals from the store, and a click changes neither of
 * them here: the highlighted row moves when the store reports another selected id. TagPlaces
 * supplies the ids that count as printed, by which single rows or the whole list get a class for
 * the rest.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import {
  getChapterLabels,
  getLabelSequence,
  getSelectedLabelId,
} from '../../story/labels/labels.selectors';
import { StoryLabel } from '../../story/labels/story-label';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { MarkdownPipe } from '../../ui/markdown/markdown.pipe';
import { MarkdownService } from '../../ui/markdown/markdown.service';
import { ViewService } from '../../ui/view-service/view.service';
import { LabelPinComponent } from '../labels/label-pin.component';
import { TagPlaces } from '../labels/tag-places';

/** The labels of the chapter by name. Each leads to its place on the model. */
@Component({
  selector: 'app-view-labels',
  imports: [LabelPinComponent, MarkdownPipe, StoryLanguageDirective],
  template: `
    <div class="view-labels" [class.view-labels--unprinted]="!isAnyPrinted()">
      @for (label of labels(); track label.id) {
        @let selected = label.id === selectedId();
        @let title = label.title | markdown;
        @let hasLink = markdownService.hasLink(label.title);
        <div
          class="view-labels__row"
          [class.view-labels__row--unprinted]="!printedLabels().has(label.id)"
        >
          <button
            class="view-labels__item"
            type="button"
            [class.view-labels__item--selected]="selected"
            [attr.aria-current]="selected"
            [id]="'label-item-' + label.id"
            (click)="handleLabelClick(label)"
            (keydown.enter)="$event.preventDefault()"
            (keyup.enter)="handleLabelClick(label)"
          >
            <span class="visually-hidden">Navigate to description for, </span>
            <span class="view-labels__pin">
              <app-label-pin [label]="label" [sequence]="getLabelSequence(label)" />
            </span>
            @if (!hasLink) {
              <span
                appStoryLanguage
                class="view-labels__title html"
                [class.marked]="selected"
                [innerHTML]="title"
              ></span>
            }
          </button>
          @if (hasLink) {
            <!-- Beside the button: links within one can't be followed. -->
            <label
              appStoryLanguage
              class="view-labels__title html"
              [class.marked]="selected"
              [for]="'label-item-' + label.id"
              [innerHTML]="title"
            ></label>
          }
        </div>
      }
    </div>
  `,
  styles: `
    .view-labels {
      margin: 0 -12px;
    }
    .view-labels__row {
      display: flex;
      align-items: center;
      font: var(--type-control);
      transition: background var(--quick);
    }
    @media screen and (hover: hover) {
      .view-labels__row:hover {
        background: var(--surface-muted);
      }
    }
    .view-labels__item {
      display: flex;
      flex: 1;
      align-items: center;
      min-height: 40px;
      padding: var(--space-xs) 12px;
    }
    .view-labels__item:has(+ label) {
      flex: none;
      padding-inline-end: 0;
    }
    .view-labels__title.marked {
      font-weight: 600;
    }
    .view-labels__pin {
      flex: 0 0 32px;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewLabelsComponent {
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  /**
   * The template asks it whether a title contains a link. Such a title moves out of the button
   * into a label element that points back to the button's id.
   */
  protected readonly markdownService = inject(MarkdownService);

  protected readonly labels = this.store.selectSignal(getChapterLabels);
  /**
   * May belong to a label of another chapter; then no row is marked.
   */
  protected readonly selectedId = this.store.selectSignal(getSelectedLabelId);
  /** The others lead to what the view doesn't show. On paper they lead nowhere. */
  protected readonly printedLabels = inject(TagPlaces).printedLabels;
  /**
   * One hit is enough. With labels a and b and just b printed, this is true and row a alone gets
   * the unprinted class. With no hit, or no labels, the whole list gets its class.
   */
  protected readonly isAnyPrinted = computed(() =>
    this.labels().some(({ id }) => this.printedLabels().has(id)),
  );

  /**
   * Serves the click as well as the release of Enter. The template prevents the default of keydown
   * for Enter, or the browser would turn it into a click and the label would be selected twice.
   * The space bar still works through the browser's own click.
   */
  handleLabelClick(label: StoryLabel): void {
    this.viewService.selectLabel(label, true);
  }
  /**
   * Inside the body the name means the imported selector factory, not this method, which is
   * reached through this. The snapshot is no signal, so a changed sequence alone doesn't mark the
   * view for an update; the value is read afresh whenever the template is checked.
   */
  getLabelSequence(label: StoryLabel): string | number | null {
    return this.store.selectSnapshot(getLabelSequence(label));
  }
}
