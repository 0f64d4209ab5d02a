/*
 * Draws one list row around the content projected into it, either as an element of its own or as
 * an attribute on another element, whose border, background and text decoration the host styles
 * take away. A `disabled` attribute on the host dims the row and turns off its hover colour.
 */
import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** A row of a list at the side of the viewer. */
@Component({
  selector: 'app-view-list-item, [app-view-list-item]',
  template: `
    <div class="view-list-item" [class.view-list-item--selected]="selected()"><ng-content /></div>
  `,
  styles: `
    :host {
      display: block;
      width: 100%;
      padding: 0;
      border: 0;
      border-radius: 0;
      background: none;
      color: inherit;
      font: var(--type-control);
      text-align: start;
      text-decoration: none;
      cursor: pointer;
      pointer-events: auto;
    }
    :host([disabled]) {
      cursor: default;
      opacity: 0.5;
    }
    .view-list-item {
      display: flex;
      align-items: center;
      gap: 12px;
      min-height: 48px;
      padding: var(--space-s) var(--space-m);
      padding-inline-start: 12px;
      border-inline-start: 4px solid transparent;
      transition: all 125ms;
    }
    .view-list-item--selected {
      border-inline-start-color: var(--accent);
      background: var(--surface-muted);
    }
    @media (hover: hover) {
      :host(:hover:not([disabled])) .view-list-item {
        background: var(--surface-muted);
      }
    }
    :host(:focus-visible) {
      outline-offset: -2px;
      box-shadow: none;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewListItemComponent {
  /**
   * Colours the bar at the row's start. The bar is 4px wide in both states and merely transparent
   * when false, so selecting doesn't shift the content.
   */
  readonly selected = input(false);
}
