/*
 * Builds the key bindings for undo and redo. It injects its services, so it must be called in an
 * injection context; the store is asked anew at each press.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { inject } from '@angular/core';
import { Store } from '@ngxs/store';
import { KeyBinding } from '../../shell/input/key-binder';
import { canRedo, canUndo } from '../../shell/undo/undo.selectors';
import { ViewService } from '../../ui/view-service/view.service';

/** Where there is nothing to undo, people hear so. */
export function createUndoKeys(): KeyBinding[] {
  const announcer = inject(LiveAnnouncer);
  const store = inject(Store);
  const view = inject(ViewService);

  const say = (text: string) => void announcer.announce(text);
  const undo = () => (store.selectSnapshot(canUndo) ? view.undo() : say('Nothing to undo'));
  const redo = () => (store.selectSnapshot(canRedo) ? view.redo() : say('Nothing to redo'));
  // Both bindings keep the browser from its own undo, and both repeat while the keys are held
  // down.
  return [
    { keys: ['command+z', 'ctrl+z'], run: undo },
    { keys: ['command+shift+z', 'ctrl+shift+z', 'command+y', 'ctrl+y'], run: redo },
  ].map((binding) => ({ ...binding, preventDefault: true, repeats: true }));
}
