/*
 * Shows the selected chapter's text, legend and labels beside the model and steps through the
 * labels. Content comes straight from store selectors as signals. Which panels are visible is held
 * in three separate signals, which a listener on the UI state fills from LayoutService. A step
 * reads labels and selection from the store and hands the target to ViewService; nothing here
 * writes the selection itself.
 */
import {
  afterRenderEffect,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { UIElement, ViewLayout } from '../../shell/elements/ui-elements';
import { createListener } from '../../shell/store/create-listener';
import { getUI } from '../../shell/view/view.selectors';
import { ContentBlockType } from '../../story/chapters/content-block';
import {
  getSelectedChapterContentBlocks,
  getSelectedChapterId,
  getSelectedChapterLegend,
} from '../../story/chapters/story-chapters.selectors';
import { getChapterLabels, getSelectedLabelId } from '../../story/labels/labels.selectors';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { ContentBlocksComponent } from '../../ui/kit/content-blocks/content-blocks.component';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';
import { scrollToTop } from '../../ui/kit/scroll-to-top';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewDescriptionComponent } from './view-description.component';
import { ViewLabelsComponent } from './view-labels.component';
import { ViewLegendComponent } from './view-legend.component';
import { ViewPanelComponent } from './view-panel.component';

/** What the chapter has to say beside the model: its text, its colours and its labels. */
@Component({
  selector: 'app-view-content-mode',
  imports: [
    ContentBlocksComponent,
    MatTooltip,
    PinButtonComponent,
    StoryLanguageDirective,
    ViewDescriptionComponent,
    ViewLabelsComponent,
    ViewLegendComponent,
    ViewPanelComponent,
  ],
  templateUrl: './view-content-mode.component.html',
  styles: `
    app-content-blocks:not(:empty) {
      display: block;
      margin-top: var(--space-m);
    }
    app-content-blocks:first-child:not(:empty) {
      margin-bottom: var(--space-m);
    }
    /* The header above keeps its distance. */
    .view-content-mode--drawer app-content-blocks:first-child {
      margin-top: 0;
    }
    .view-content-mode__steps {
      display: flex;
      gap: var(--space-xs);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewContentModeComponent {
  /**
   * A template sees just the members of its class, so the enum is handed on as one.
   */
  protected readonly ViewLayout = ViewLayout;
  /** They run along with the animation and stand first. */
  protected readonly TICKERS = [ContentBlockType.Ticker];

  readonly layout = input<`${ViewLayout}`>(ViewLayout.Column);

  private readonly layoutService = inject(LayoutService);
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);

  protected readonly blocks = this.store.selectSignal(getSelectedChapterContentBlocks);
  protected readonly legend = this.store.selectSignal(getSelectedChapterLegend);
  protected readonly labels = this.store.selectSignal(getChapterLabels);

  /**
   * The class sets no other value after this one, so a change has to come through the template.
   */
  protected readonly isPopulated = signal(true);
  // Panels stay as they are while a window covers them. They change with the settings of the elements.
  protected readonly descriptionVisible = signal(false);
  protected readonly legendVisible = signal(false);
  protected readonly labelListVisible = signal(false);

  constructor() {
    // All three are set in one go, so the panels answer to the same UI state.
    createListener().select(getUI, () => {
      this.descriptionVisible.set(this.isVisible(UIElement.Description));
      this.legendVisible.set(this.isVisible(UIElement.Legend));
      this.labelListVisible.set(this.isVisible(UIElement.LabelList));
    });

    const chapterId = this.store.selectSignal(getSelectedChapterId);
    const page: HTMLElement = inject(ElementRef).nativeElement;
    // Reading chapterId() is what ties the effect to the chapter; without it, the effect would not
    // run again on a change. It runs after rendering, so the scroll position is set once the DOM
    // is up to date. An unchanged id doesn't scroll again.
    afterRenderEffect(() => {
      chapterId();
      scrollToTop(page);
    });
  }

  /**
   * Answers for the moment of the call. The signals above keep that answer until the listener sets
   * them again.
   */
  isVisible(element: UIElement): boolean {
    return this.layoutService.isUIVisible(element);
  }

  handlePrevClick(): void {
    this.selectLabel(-1);
  }
  handleNextClick(): void {
    this.selectLabel(1);
  }

  /** Goes round. Without a selected label it begins with the first one. */
  private selectLabel(step: -1 | 1): void {
    const labels = this.store.selectSnapshot(getChapterLabels);
    const selectedId = this.store.selectSnapshot(getSelectedLabelId);
    // Gives -1 without a selection, and also when the selected label isn't among those of this
    // chapter.
    const index = labels.findIndex(({ id }) => id === selectedId);
    // With three labels, a step back from index 0 gives -1 % 3 = -1, which at() reads as the last
    // one; a step on from 2 gives 3 % 3 = 0. An index of -1 has to be caught first, or a step back
    // would reach -2, the last but one. An empty list takes this branch too and yields undefined,
    // so nothing is selected.
    const label = labels.at(index < 0 ? 0 : (index + step) % labels.length);
    if (label) this.viewService.selectLabel(label, true);
  }
}
