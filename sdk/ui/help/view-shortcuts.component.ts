/*
 * Renders the shortcut groups as one table each, with a row for each action and its keys at the
 * end of the row. Sections flow into as many columns as fit and are not broken between them. It
 * takes no input and keeps no state.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { shortcutGroups } from './shortcut-groups';

/**
 * A key with a pronunciation is hidden from screen readers, and the spoken words follow in a
 * visually hidden span; without one, null removes the aria-hidden attribute and the key itself is
 * read. The loops track by label and by key text, so these must be unique among their siblings.
 */
@Component({
  selector: 'app-view-shortcuts',
  template: `
    @for (group of shortcutGroups; track group.label) {
      <section>
        <h2>{{ group.label }}</h2>
        <table>
          <thead class="visually-hidden">
            <tr>
              <td></td>
              <th scope="col">Keyboard Shortcut</th>
            </tr>
          </thead>
          <tbody>
            @for (shortcut of group.shortcuts; track shortcut.label) {
              <tr>
                <th scope="row">{{ shortcut.label }}</th>
                <td>
                  @for (key of shortcut.keys; track key.shortcut) {
                    <kbd [attr.aria-hidden]="key.pronunciation ? true : null">{{
                      key.shortcut
                    }}</kbd>
                    @if (key.pronunciation) {
                      <span class="visually-hidden">{{ key.pronunciation }}</span>
                    }
                  }
                </td>
              </tr>
            }
          </tbody>
        </table>
      </section>
    }
  `,
  styles: `
    :host {
      display: block;
      columns: 320px;
      column-gap: 48px;
    }
    section {
      padding-bottom: var(--space-xl); /* Safari takes a margin along to the next column. */
      break-inside: avoid;
    }
    h2 {
      margin: 0 0 var(--space-s);
      color: var(--text-muted);
      font: var(--type-caption);
      letter-spacing: 0.08em;
      text-transform: uppercase;
    }
    table {
      width: 100%;
      border-collapse: collapse;
      font: var(--type-control);
    }
    th,
    td {
      padding: var(--space-xs) 0;
      border-top: 1px solid var(--line);
      font-weight: 400;
      text-align: start;
      unicode-bidi: isolate; /* English names and keys, too, stand at the ends of their row. */
    }
    td {
      text-align: end;
    }
    kbd {
      margin-inline-start: 4px;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ViewShortcutsComponent {
  /**
   * Makes the imported constant visible to the template. The list doesn't change, so OnPush has
   * nothing to miss.
   */
  protected readonly shortcutGroups = shortcutGroups;
}
