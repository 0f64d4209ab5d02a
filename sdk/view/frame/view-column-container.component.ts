/*
 * Stacks up to three pages at the inline start of the view, each present while LayoutService
 * reports its element visible. The lowest holds the title and chapter text, or the quiz once its
 * part has loaded. Search and the description of a structure lie over it in template order, which
 * alone decides what is on top, since no page sets a z-index. A page with another above it gets
 * `covered` and becomes inert, so focus can't land behind what is in sight. Closing goes through
 * ViewService, not through local state.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { ViewQuizComponent } from '../../quiz/view-quiz.component';
import { UIElement } from '../../shell/elements/ui-elements';
import { closeOnEscape } from '../../shell/input/close-on-escape';
import { getQuizModeActive } from '../../story/quiz/quiz.selectors';
import { ViewNodeDescriptionComponent } from '../../tools/node-description/view-node-description.component';
import { ViewSearchComponent } from '../../tools/search/view-search.component';
import { PresentDirective } from '../../ui/kit/present.directive';
import { LayoutService } from '../../ui/layout/layout.service';
import { PartsService } from '../../ui/parts/parts.service';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewContentModeComponent } from '../panels/view-content-mode.component';
import { ViewTitleComponent } from '../panels/view-title.component';
import { ViewColumnComponent } from './view-column.component';

/** The left edge of the view: the chapter or the quiz, over it the search, over both a structure's description. */
@Component({
  selector: 'app-view-column-container',
  imports: [
    PresentDirective,
    ViewColumnComponent,
    ViewContentModeComponent,
    ViewNodeDescriptionComponent,
    ViewQuizComponent,
    ViewSearchComponent,
    ViewTitleComponent,
  ],
  template: `
    <div class="view-column-container view-column-container--header-offset">
      <app-view-column
        *appPresent="columnVisible()"
        class="view-column-container__column"
        [covered]="searchVisible() || nodeInfoVisible()"
      >
        @if (!quizActive()) {
          <app-view-title />
          <app-view-content-mode layout="column" />
        } @else {
          @defer (when partsService.isThere('quiz')) {
            <app-view-quiz />
          }
        }
      </app-view-column>
      <app-view-column
        *appPresent="searchVisible()"
        class="view-column-container__column view-column-container__column--whole"
        unpadded
        [covered]="nodeInfoVisible()"
      >
        <app-view-search />
      </app-view-column>
      <app-view-column
        *appPresent="nodeInfoVisible()"
        class="view-column-container__column view-column-container__column--whole"
      >
        <app-view-node-description layout="column" />
      </app-view-column>
    </div>
  `,
  styles: `
    .view-column-container {
      position: absolute;
      top: 0;
      bottom: var(--drawer-height, 0);
      inset-inline-start: 0;
      z-index: var(--layer-panel);
      width: var(--column-width);
      max-width: 100%;
      pointer-events: none;
      transition: bottom var(--move);
    }
    .view-column-container__column {
      transition: transform var(--move);
    }
    .view-column-container__column.leaving {
      transform: translateX(calc(-100% * var(--forward)));
    }
    /* Its edge is there at once: browsers draw the rows of a tree only after they have come into sight. */
    @starting-style {
      .view-column-container__column {
        transform: translateX(calc(-92% * var(--forward)));
      }
    }
    /* What would be left of a phone's view is of no use. */
    @media (max-width: 599px) {
      .view-column-container,
      .view-column-container__column--whole {
        width: 100%;
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewColumnContainerComponent {
  private readonly layoutService = inject(LayoutService);
  protected readonly partsService = inject(PartsService);
  private readonly viewService = inject(ViewService);

  /**
   * These three both place the pages and tell which are covered. With search and node info
   * visible, the column and the search are inert and only the description can be used; once node
   * info goes, the search can be used again while the column stays covered.
   */
  protected readonly columnVisible = this.isVisible(UIElement.Column);
  protected readonly searchVisible = this.isVisible(UIElement.Search);
  protected readonly nodeInfoVisible = this.isVisible(UIElement.NodeInfo);
  protected readonly quizActive = inject(Store).selectSignal(getQuizModeActive);

  constructor() {
    // The explicit false asks for the closed state, so a second call can't open the search again.
    closeOnEscape(this.searchVisible, () => this.viewService.toggleSearch(null, false));
    closeOnEscape(this.nodeInfoVisible, () => this.viewService.toggleNodeInfo(false));
  }

  /**
   * The computed runs when it is first read and again when a signal that it read changes. Calling
   * `isVisible` directly in a field would keep the answer from the time of construction.
   */
  private isVisible(element: UIElement) {
    return computed(() => this.layoutService.isVisible(element));
  }
}
