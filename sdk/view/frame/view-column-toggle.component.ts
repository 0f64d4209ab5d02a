/*
 * Draws a small tab that acts as a button for folding the column. The column's status in the store
 * decides its icon, label and `aria-expanded`, while LayoutService decides whether the tab is
 * there at all. A click, Enter or Space leads to `handleToggle`, which changes nothing here but
 * asks ViewService, and the new status comes back through the `ui` signal. Space acts on keyup,
 * and its keydown is prevented so that the page doesn't scroll.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { Store } from '@ngxs/store';
import { UIElement, UIStatus } from '../../shell/elements/ui-elements';
import { getUI } from '../../shell/view/view.selectors';
import { IconComponent } from '../../ui/kit/icon.component';
import { PresentDirective } from '../../ui/kit/present.directive';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';

/** The tab at the edge of the column that folds it away and brings it back. */
@Component({
  selector: 'app-view-column-toggle',
  imports: [IconComponent, MatTooltip, PresentDirective],
  template: `
    <div
      *appPresent="columnToggleVisible()"
      class="view-column-toggle"
      role="button"
      tabindex="0"
      matTooltipPosition="after"
      [matTooltip]="label()"
      [attr.aria-label]="label()"
      [attr.aria-expanded]="!isIn()"
      (click)="handleToggle()"
      (keyup.enter)="handleToggle()"
      (keydown.space)="$event.preventDefault()"
      (keyup.space)="handleToggle()"
    >
      <app-icon [icon]="isIn() ? 'caret-right' : 'caret-left'" />
    </div>
  `,
  styles: `
    .view-column-toggle {
      display: grid;
      place-items: center;
      width: 24px;
      height: 56px;
      border: var(--edge);
      border-radius: 0 var(--corner) var(--corner) 0;
      background: var(--surface);
      box-shadow: var(--shadow);
      clip-path: inset(-32px -32px -32px 0); /* no shadow on the column */
      color: var(--text-muted);
      cursor: pointer;
      scale: var(--forward) 1;
      transition:
        color var(--quick),
        opacity var(--move),
        transform var(--move);
    }
    @media (hover: hover) {
      .view-column-toggle:hover {
        color: var(--text);
      }
    }
    .view-column-toggle:focus-visible {
      outline-offset: -2px;
      box-shadow: var(--shadow);
    }
    .view-column-toggle.leaving {
      opacity: 0;
      transform: translateX(-32px);
    }
    @starting-style {
      .view-column-toggle {
        opacity: 0;
        transform: translateX(-32px);
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewColumnToggleComponent {
  private readonly layoutService = inject(LayoutService);
  private readonly viewService = inject(ViewService);
  private readonly ui = inject(Store).selectSignal(getUI);

  /**
   * True while the column is folded. Only Collapse counts: with any other status, Hide included,
   * the tab offers to close the column and reports it as expanded.
   */
  protected readonly isIn = computed(() => this.ui().column.status === UIStatus.Collapse);
  protected readonly columnToggleVisible = computed(() =>
    this.layoutService.isVisible(UIElement.ColumnToggle),
  );
  /**
   * Names what the next press does, not the present state. It serves as tooltip and as accessible
   * name, as the icon carries no text.
   */
  protected readonly label = computed(() => (this.isIn() ? 'Open Info Panel' : 'Close Info Panel'));

  /**
   * The column turns over, but the other three get an explicit false: whichever way the column
   * goes, they are closed. The search and the description have visibility signals of their own in
   * the container, so folding the column alone would not ask them to go.
   */
  handleToggle(): void {
    this.viewService.toggleColumn();
    this.viewService.toggleSearch(null, false);
    this.viewService.toggleNodeInfo(false);
    this.viewService.toggleLabelInfo(false);
  }
}
