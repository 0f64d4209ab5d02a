/*
 * Puts the chapter controls, the media and the model tools into one bar. What it displays comes as
 * signals: chapter position, neighbours, animation and tool in hand from the store, and the right
 * to be visible from the layout service. Clicks change nothing here. They go to the view service,
 * and their outcome is seen once the store's signals move. Below certain container widths the
 * styles drop the chapters and then the media, whatever the signals say.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { getAnimationPlaying, getToolInHand } from '../../engine-bridge/engine/engine.selectors';
import { UIElement } from '../../shell/elements/ui-elements';
import * as ChapterSelectors from '../../story/chapters/story-chapters.selectors';
import { IconComponent } from '../../ui/kit/icon.component';
import { PillboxDividerComponent } from '../../ui/kit/pillbox-divider.component';
import { PinButtonComponent } from '../../ui/kit/pin-button.component';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewChaptersComponent } from '../chapters/view-chapters.component';
import { PopupService } from '../popup/popup.service';
import { ViewScrubberComponent } from '../scrubber/view-scrubber.component';
import { HideIE11Directive } from './hide-ie11.directive';
import { ViewToolsMode } from './view-tools-mode';

/** What the toolbar holds: the ways through the chapters, or the tools for the model. */
@Component({
  selector: 'app-view-tools',
  imports: [
    HideIE11Directive,
    IconComponent,
    MatTooltip,
    PillboxDividerComponent,
    PinButtonComponent,
    ViewChaptersComponent,
    ViewScrubberComponent,
  ],
  providers: [PopupService],
  templateUrl: './view-tools.component.html',
  styles: `
    .view-tools,
    .view-tools__group {
      display: flex;
      align-items: center;
    }
    .view-tools__chapters {
      height: 40px;
    }
    .view-tools__counter {
      font: var(--type-control);
      font-weight: 600;
      font-size: 0.8125rem;
      font-variant-numeric: tabular-nums;
      white-space: nowrap;
    }
    .view-tools__scrubber {
      width: 32px;
      margin: 0 -4px; /* 8 px to the edge of its button */
    }
    /* Beside an open panel */
    @container scene-base (max-width: 26.875em) {
      .view-tools__chapters {
        display: none;
      }
    }
    @container scene-base (max-width: 24em) {
      .view-tools__media {
        display: none;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewToolsComponent {
  /**
   * A template reaches only members of its class, so the enums it compares with are held as
   * fields.
   */
  protected readonly EngineTool = EngineTool;
  protected readonly UIElement = UIElement;
  protected readonly ViewToolsMode = ViewToolsMode;

  /**
   * Left out by the parent, the bar starts with its main content.
   */
  readonly mode = input(ViewToolsMode.Main);
  readonly collapsePagination = input(false);
  /** Changes nothing here. */
  readonly collapseScrubber = input(false);

  /**
   * Must stay above the fields that call selectSignal: initializers run from top to bottom, and
   * those read the store at once.
   */
  private readonly store = inject(Store);
  private readonly viewService = inject(ViewService);
  private readonly viewUIService = inject(LayoutService);

  protected readonly paginationVisible = this.isVisible(UIElement.Pagination);
  protected readonly mediaVisible = this.isVisible(UIElement.Media);
  protected readonly scrubberVisible = this.isVisible(UIElement.ScrubberButton);

  /**
   * Signals from the store mark this OnPush component for checking by themselves, with no
   * subscription to end.
   */
  protected readonly chapterIndex = this.store.selectSignal(
    ChapterSelectors.getSelectedChapterIndex,
  );
  protected readonly chapterCount = this.store.selectSignal(ChapterSelectors.getChapterCount);
  protected readonly nextChapter = this.store.selectSignal(ChapterSelectors.getNextChapter);
  protected readonly previousChapter = this.store.selectSignal(ChapterSelectors.getPreviousChapter);
  protected readonly isPlaying = this.store.selectSignal(getAnimationPlaying);
  protected readonly activeTool = this.store.selectSignal(getToolInHand);

  handlePreviousClick(): void {
    // The result is dropped on purpose: the new chapter arrives through the selectors above, not
    // through this call.
    void this.viewService.previousChapter('Toolbar');
  }
  handleNextClick(): void {
    void this.viewService.nextChapter('Toolbar');
  }
  handlePlayClick(): void {
    this.viewService.toggleAnimation();
  }
  /**
   * The type admits a single element, so a template that passes another one fails to compile.
   */
  toggleToolbar(name: UIElement.Media): void {
    this.viewService.toggleToolbar(name);
  }

  /** The tool in use gives way to Select. */
  handleSelectTool(tool: EngineTool): void {
    // With a tool in hand, a click on that same tool asks for Select, and a click on another asks
    // for that other. With Select in hand, a click on Select asks for Select again.
    this.viewService.selectTool(tool === this.activeTool() ? EngineTool.Select : tool);
  }

  /**
   * Makes one computed signal per element. The service is asked when the signal is read, not when
   * it is made, and again after a signal that the service read has changed.
   */
  private isVisible(element: UIElement) {
    return computed(() => this.viewUIService.isVisible(element));
  }
}
