import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { LayoutService } from '../../shell/elements/layout.service';
import { UIElement } from '../../shell/elements/ui-elements';
import { PresentDirective } from './present.directive';
import { ViewColumnComponent } from './view-column.component';

/** The left edge of the view: the chapter or the quiz, over it the search, over both a structure's description. */
@Component({
  selector: 'app-view-column-container',
  imports: [PresentDirective, ViewColumnComponent],
  template: `
    <div class="view-column-container view-column-container--header-offset">
      <app-view-column *appPresent="columnVisible()" class="view-column-container__column" />
      <app-view-column
        *appPresent="searchVisible()"
        class="view-column-container__column"
        unpadded
      />
      <app-view-column *appPresent="nodeInfoVisible()" class="view-column-container__column" />
    </div>
  `,
  styles: `
    .view-column-container {
      position: absolute;
      top: 0;
      bottom: var(--drawer-height, 0);
      left: 0;
      z-index: var(--layer-panel);
      width: 320px;
      max-width: 100%;
      pointer-events: none;
      transition: bottom var(--move);
    }
    .view-column-container__column {
      transition: transform var(--move);
    }
    .view-column-container__column.leaving {
      transform: translateX(-320px);
    }
    @starting-style {
      .view-column-container__column {
        transform: translateX(-320px);
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewColumnContainerComponent {
  private readonly layoutService = inject(LayoutService);

  protected readonly columnVisible = this.isVisible(UIElement.Column);
  protected readonly searchVisible = this.isVisible(UIElement.Search);
  protected readonly nodeInfoVisible = this.isVisible(UIElement.NodeInfo);

  /**
   * The service is asked only when the signal is read, and again once a signal behind its last
   * answer has changed.
   */
  private isVisible(element: UIElement) {
    return computed(() => this.layoutService.isVisible(element));
  }
}
