/*
 * Turns the chosen style into a class on one wrapper and leaves bullets, commas, wrapping and gaps
 * to CSS. The rules apply to the whole page, since projected items don't carry this component's
 * style scope. They therefore rely on the `list--` prefix to stay apart from others.
 */
import { ChangeDetectionStrategy, Component, input, ViewEncapsulation } from '@angular/core';
import { ListStyle } from './list-style';

/** Arranges the `app-list-item` elements inside, and leaves out whatever else is there. */
@Component({
  selector: 'app-list',
  template: `<div [class]="'list list--' + listType()"><ng-content select="app-list-item" /></div>`,
  styles: `
    .list--default > app-list-item {
      display: list-item;
      margin-inline-start: 16px;
      list-style: disc;
    }
    .list--commafied,
    .list--inline {
      display: flex;
      flex-wrap: wrap;
    }
    .list--commafied > app-list-item:not(:last-child)::after {
      content: ', ';
      white-space: pre;
    }
    .list--inline {
      gap: 4px 8px;
    }
    .list--flat {
      display: grid;
      gap: 4px;
    }
  `,
  encapsulation: ViewEncapsulation.None, // The items belong to whoever places them.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ListComponent {
  /**
   * The template literal type admits plain strings such as 'flat' beside the enum's members.
   */
  readonly listType = input<`${ListStyle}`>(ListStyle.Default);
}
