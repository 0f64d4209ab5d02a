import { LiveAnnouncer } from '@angular/cdk/a11y';
import { ApplicationRef, DestroyRef, inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { EngineTool } from '../../engine-bridge/engine/engine.model';
import { FullscreenUtils } from '../../shell/elements/fullscreen-utils';
import { UIElement, UIStatus } from '../../shell/elements/ui-elements';
import { bindKeys, KeyBinding } from '../../shell/input/key-binder';
import { createListener } from '../../shell/store/create-listener';
import { getInputEnabled, getUI } from '../../shell/view/view.selectors';
import { LayoutService } from '../../ui/layout/layout.service';
import { ViewService } from '../../ui/view-service/view.service';
import { createUndoKeys } from './undo-keys';

/**
 * The shortcuts of the viewer, for as long as it takes input. `toggleDrawer` tells whether the drawer is open then, and
 * nothing where there is none to open.
 */
export function watchKeyboard(toggleDrawer: () => boolean | undefined): void {
  const announcer = inject(LiveAnnouncer);
  const app = inject(ApplicationRef);
  const layout = inject(LayoutService);
  const store = inject(Store);
  const view = inject(ViewService);
  /** Buttons show a screen reader what they have changed. Keys that change the same are heard only here. */
  const say = (text: string) => void announcer.announce(text);

  const toggleColumn = () => {
    view.toggleColumn();
    return store.selectSnapshot(getUI).column.status === UIStatus.Show;
  };
  const togglePanel = () => {
    const isOpen = layout.isVisible(UIElement.ColumnToggle) ? toggleColumn() : toggleDrawer();
    if (isOpen !== undefined) say(`Info panel ${isOpen ? 'opened' : 'closed'}`);
  };
  const toggleAnimation = () => {
    const isPlaying = view.toggleAnimation();
    if (layout.isVisible(UIElement.Media)) say(`Animation ${isPlaying ? 'playing' : 'paused'}`);
  };
  /** The next letter may come before the next frame, and is already for the field. */
  const toggleSearch = () => {
    view.toggleSearch();
    app.tick();
  };

  /** Not in the tutorial, for example, which is about the chapter behind it. */
  const isInStory = () => !layout.isUIHidden();
  const offers = (element: UIElement) => layout.offers(element);
  const offersTools = () => layout.offersTools();
  const offersHiding = () => layout.offersHiding();
  /** What a key opens or takes must be on the page, too: nothing else may lead back. */
  const when = (isOffered: () => boolean, run: () => unknown) => () => void (isOffered() && run());
  /** With the bar that tells which one is in hand: the next press on the model may hide what it meets. */
  const takeTool = (tool: EngineTool) =>
    when(offersTools, () => {
      if (tool !== EngineTool.Select && !layout.isToolsVisible())
        view.toggleToolbar(UIElement.Tools);
      view.selectTool(tool);
      say(`${tool} tool`);
    });

  const bindings = [
    { keys: ['1'], run: takeTool(EngineTool.Select) },
    { keys: ['2'], run: takeTool(EngineTool.Hide) },
    { keys: ['3'], run: takeTool(EngineTool.Fade) },
    {
      keys: ['/'],
      run: when(() => offers(UIElement.Search), toggleSearch),
    },
    {
      keys: ['?'],
      run: when(
        () => offers(UIElement.Help),
        () => view.toggleHelp(),
      ),
    },
    { keys: ['.', 'pagedown'], run: when(isInStory, () => view.nextChapter('Keyboard')) },
    { keys: [',', 'pageup'], run: when(isInStory, () => view.previousChapter('Keyboard')) },
    { keys: ['command+,', 'ctrl+,'], run: when(isInStory, togglePanel) },
    {
      keys: ['command+enter', 'ctrl+enter', 'command+p'],
      run: when(
        () => offers(UIElement.Fullscreen),
        () => FullscreenUtils.toggleFullscreen(),
      ),
    },
    ...createUndoKeys(),
    { keys: ['del', 'backspace'], run: when(offersHiding, () => view.hideSelectedStructures()) },
    { keys: ['R'], run: () => view.resetChapter() },
    { keys: ['space'], run: toggleAnimation },
  ].map((binding): KeyBinding => ({ ...binding, preventDefault: true }));

  let unbind = () => {};
  createListener().select(getInputEnabled, (isEnabled) => {
    unbind();
    unbind = isEnabled ? bindKeys(bindings) : () => {};
  });
  inject(DestroyRef).onDestroy(() => unbind());
}
