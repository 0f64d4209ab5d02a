/*
 * Wraps projected content in a block with an optional header and a line below. Content marked with
 * the attribute actions goes into the header, everything else beneath it. The inputs change only
 * the header and the spacing, and the line turns transparent on the last panel among its siblings.
 */
import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';

/** A titled part of the page beside the model, with room for buttons next to the title. */
@Component({
  selector: 'app-view-panel',
  template: `
    <div
      class="view-panel"
      [class.view-panel--padding-none]="padding() === 'none'"
      [class.view-panel--padding-dense]="padding() === 'dense'"
    >
      @if (showHeader()) {
        <div class="view-panel__header">
          <h2 class="view-panel__label">{{ label() }}</h2>
          <ng-content select="[actions]" />
        </div>
      }
      <ng-content />
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    :host([hidden]) {
      display: none;
    }
    .view-panel {
      margin-bottom: var(--space-m);
      padding-bottom: var(--space-xl);
      border-bottom: 1px solid var(--line);
    }
    .view-panel--padding-dense {
      margin-bottom: var(--space-s);
      padding-bottom: var(--space-s);
    }
    .view-panel--padding-none {
      margin-bottom: 0;
      padding-bottom: 0;
    }
    :host(:last-child) .view-panel {
      border-bottom-color: transparent;
    }
    .view-panel__header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      min-height: 28px;
      margin-bottom: var(--space-s);
    }
    .view-panel__label {
      margin: 0;
      color: var(--text-muted);
      font: var(--type-caption);
      letter-spacing: 0.08em;
      text-transform: uppercase;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewPanelComponent {
  /**
   * An empty label doesn't remove the header; that takes showHeader.
   */
  readonly label = input('');
  /**
   * As an attribute, its mere presence means true and the text "false" means false. Without the
   * header, content marked with actions isn't shown at all: it doesn't move to the other slot.
   */
  readonly showHeader = input(true, { transform: booleanAttribute });
  /** "none" and "dense" leave less room below; anything else is "normal". */
  readonly padding = input('normal');
}
