import { DestroyRef, inject } from '@angular/core';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import { LayoutService } from '../../ui/layout/layout.service';
import { UIElement } from '../../shell/elements/ui-elements';
import { bindKeys, KeyBinding } from '../../shell/input/key-binder';
import { createListener } from '../../shell/store/create-listener';
import { getInputEnabled } from '../../shell/view/view.selectors';
import { ViewService } from '../../ui/view-service/view.service';

/** The shortcuts of the viewer, for as long as it takes input. */
export function watchKeyboard(toggleDrawer: () => void): void {
  const layout = inject(LayoutService);
  const view = inject(ViewService);
  const togglePanel = () => {
    if (layout.isVisible(UIElement.ColumnToggle)) view.toggleColumn();
    else toggleDrawer();
  };
  const offers = (element: UIElement) => !layout.isUIHidden() && layout.isUIEnabled(element);
  const offersTools = () => offers(UIElement.Toolbar) && offers(UIElement.Tools);
  const offersHiding = () => offersTools() || offers(UIElement.ContextActions);
  /** What a key opens or takes must be on the page, too: nothing else may lead back. */
  const when = (isOffered: () => boolean, run: () => unknown) => () => void (isOffered() && run());
  const takeTool = (tool: EngineTool) => when(offersTools, () => view.selectTool(tool));

  const bindings: KeyBinding[] = [
    { keys: ['1'], run: takeTool(EngineTool.Select) },
    { keys: ['2'], run: takeTool(EngineTool.Hide) },
    { keys: ['3'], run: takeTool(EngineTool.Fade) },
    { keys: ['.', 'pagedown'], run: () => view.nextChapter('Keyboard') },
    { keys: [',', 'pageup'], run: () => view.previousChapter('Keyboard') },
    {
      keys: ['/'],
      run: when(
        () => offers(UIElement.Search),
        () => view.toggleSearch(),
      ),
    },
    {
      keys: ['?'],
      run: when(
        () => offers(UIElement.Help),
        () => view.toggleHelp(),
      ),
    },
    ...[
      { keys: ['command+,', 'ctrl+,'], run: togglePanel },
      {
        keys: ['command+enter', 'ctrl+enter', 'command+p'],
        run: when(
          () => offers(UIElement.Fullscreen),
          () => FullscreenUtils.toggleFullscreen(),
        ),
      },
      { keys: ['command+z', 'ctrl+z'], run: () => view.undo() },
      {
        keys: ['command+shift+z', 'ctrl+shift+z', 'command+y', 'ctrl+y'],
        run: () => view.redo(),
      },
      { keys: ['del', 'backspace'], run: when(offersHiding, () => view.hideSelectedStructures()) },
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
