import { DestroyRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { getBreakpoint } from '../../shell/elements/breakpoint.selectors';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import { bindKeys, KeyBinding } from '../../shell/input/key-binder';
import { createListener } from '../../shell/store/create-listener';
import { getInputEnabled } from '../../shell/view/view.selectors';
import { ViewService } from '../../ui/view-service/view.service';

/** The shortcuts of the viewer, for as long as it takes input. */
export function watchKeyboard(toggleDrawer: () => void): void {
  const store = inject(Store);
  const view = inject(ViewService);
  const togglePanel = () => {
    const hasColumn = (store.selectSnapshot(getBreakpoint) ?? 0) > BreakpointSize.Medium;
    if (hasColumn) view.toggleColumn();
    else toggleDrawer();
  };
  const bindings: KeyBinding[] = [
    { keys: ['1'], run: () => view.selectTool(EngineTool.Select) },
    { keys: ['2'], run: () => view.selectTool(EngineTool.Hide) },
    { keys: ['3'], run: () => view.selectTool(EngineTool.Fade) },
    { keys: ['.', 'pagedown'], run: () => view.nextChapter('Keyboard') },
    { keys: [',', 'pageup'], run: () => view.previousChapter('Keyboard') },
    { keys: ['/'], run: () => view.toggleSearch() },
    { keys: ['?'], run: () => void view.toggleHelp() },
    ...[
      { keys: ['command+,', 'ctrl+,'], run: togglePanel },
      {
        keys: ['command+enter', 'ctrl+enter', 'command+p'],
        run: () => FullscreenUtils.toggleFullscreen(),
      },
      { keys: ['command+z', 'ctrl+z'], run: () => view.undo() },
      {
        keys: ['command+shift+z', 'ctrl+shift+z', 'command+y', 'ctrl+y'],
        run: () => view.redo(),
      },
      { keys: ['del', 'backspace'], run: () => view.hideSelectedStructures() },
      { keys: ['R'], run: () => view.resetChapter() },
      { keys: ['space'], run: () => view.toggleAnimation() },
    ].map((binding) => ({ ...binding, preventDefault: true })),
  ];

  let unbind = () => {};
  createListener().select(getInputEnabled, (isEnabled) => {
    unbind();
    unbind = isEnabled ? bindKeys(bindings) : () => {};
  });
  inject(DestroyRef).onDestroy(() => unbind());
}
