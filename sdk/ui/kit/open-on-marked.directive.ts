import { afterNextRender, Directive, inject, Injector } from '@angular/core';
import { MatMenu, MatMenuTrigger } from '@angular/material/menu';

/** Opens a menu on the item that is chosen now. Otherwise a second Enter would choose the first one. */
@Directive({ selector: '[matMenuTriggerFor][appOpenOnMarked]' })
export class OpenOnMarkedDirective {
  constructor() {
    const injector = inject(Injector);
    const trigger = inject(MatMenuTrigger);
    const read = () => {
      const { _directDescendantItems: items } = trigger.menu as MatMenu;
      items.find((item) => !!item._getHostElement().querySelector('.marked'))?.focus();
    };
    // The menu itself focuses its first item.
    trigger.menuOpened.subscribe(() => afterNextRender({ read }, { injector }));
  }
}
