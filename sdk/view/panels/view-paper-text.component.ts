/*
 * Puts together the text that goes on paper in addition to what the page already shows. The
 * component is rendered all the time and hidden by a media query on screens, so nothing has to be
 * built when printing begins. Title, description and legend depend on isTextShown and the UI
 * settings; the label names follow a rule of their own in areNamesMissing. While a quiz is active,
 * all of it is left out.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngxs/store';
import { ViewWindow } from '../../shell/elements/ui-elements';
import { getUI, shouldWindowOpen } from '../../shell/view/view.selectors';
import { ContentBlockType } from '../../story/chapters/content-block';
import {
  getSelectedChapterContentBlocks,
  getSelectedChapterLegend,
} from '../../story/chapters/story-chapters.selectors';
import { getChapterLabels, getLabelsCollapsed } from '../../story/labels/labels.selectors';
import { StoryLanguageDirective } from '../../story/load/story-language.directive';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';
import { ContentBlocksComponent } from '../../ui/kit/content-blocks/content-blocks.component';
import { ViewDescriptionComponent } from './view-description.component';
import { ViewLabelsComponent } from './view-labels.component';
import { ViewLegendComponent } from './view-legend.component';
import { ViewPanelComponent } from './view-panel.component';
import { ViewTitleComponent } from './view-title.component';

/** What the screen has folded away and paper has room for: the chapter's text, and the names of its labels. */
@Component({
  selector: 'app-view-paper-text',
  imports: [
    ContentBlocksComponent,
    StoryLanguageDirective,
    ViewDescriptionComponent,
    ViewLabelsComponent,
    ViewLegendComponent,
    ViewPanelComponent,
    ViewTitleComponent,
  ],
  template: `
    @if (!quizActive()) {
      @if (!isTextShown() && ui().column.enable) {
        <app-view-title />
        @if (ui().description.enable) {
          <app-view-panel [showHeader]="false">
            <app-content-blocks class="story-text" [contentBlocks]="blocks()" [include]="TICKERS" />
            <app-view-description appStoryLanguage layout="column" />
            <app-content-blocks class="story-text" [contentBlocks]="blocks()" [exclude]="TICKERS" />
          </app-view-panel>
        }
        @if (ui().legend.enable && legend().length) {
          <app-view-panel label="Legend"><app-view-legend [legend]="legend()" /></app-view-panel>
        }
      }
      @if (areNamesMissing()) {
        <app-view-panel label="Labels"><app-view-labels /></app-view-panel>
      }
    }
  `,
  styles: `
    @media screen {
      :host {
        display: none;
      }
    }
    app-content-blocks:not(:empty) {
      display: block;
      margin-top: var(--space-m);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewPaperTextComponent {
  /** They stand first, as on the screen. */
  protected readonly TICKERS = [ContentBlockType.Ticker];

  /**
   * True leaves out title, description and legend here, so they don't appear twice on paper.
   */
  readonly isTextShown = input.required<boolean>();

  private readonly store = inject(Store);
  /**
   * The template asks for enable alone, not for the status, so an element that is enabled but
   * hidden on the screen still gets printed.
   */
  protected readonly ui = this.store.selectSignal(getUI);
  protected readonly quizActive = this.store.selectSignal(getQuizModeActive);
  /**
   * Goes to two lists in the template, one that includes TICKERS and one that excludes them. That
   * way each block is placed once, tickers before the description and the others after it.
   */
  protected readonly blocks = this.store.selectSignal(getSelectedChapterContentBlocks);
  protected readonly legend = this.store.selectSignal(getSelectedChapterLegend);
  private readonly labels = this.store.selectSignal(getChapterLabels);
  private readonly labelsCollapsed = this.store.selectSignal(getLabelsCollapsed);
  /**
   * The selector for this window is built once, when the field is set up, and the signal follows
   * it from then on.
   */
  private readonly isDrawnOn = this.store.selectSignal(shouldWindowOpen(ViewWindow.Whiteboard));
  /**
   * Two cases decide. If column and label list are both enabled, the names are missing exactly
   * when isTextShown is false. Otherwise they are missing when the labels are collapsed and the
   * whiteboard is open. Two labels, a disabled column and collapsed labels give false without a
   * drawing and true with one.
   */
  protected readonly areNamesMissing = computed(() => {
    const { column, labelList } = this.ui();
    // The list sits in the column, so an enabled list in a disabled column counts as absent.
    const isListInPanel = column.enable && labelList.enable;
    // Paper has room for them on the model. Only under a drawing, all stays as it is.
    const areFolded = this.labelsCollapsed() && this.isDrawnOn();
    // A chapter without labels gets no panel, whichever case applies.
    return this.labels().length > 0 && (isListInPanel ? !this.isTextShown() : areFolded);
  });
}
