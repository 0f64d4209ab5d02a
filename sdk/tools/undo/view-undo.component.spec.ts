/*
 * Takes the undo bar through one scenario: absent, shown after two saved steps, clicked, and gone
 * after the last undo, by keyboard and then by mouse. The view service is a set of spies, so
 * clicks change nothing in the store, and the test dispatches each Undo itself.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { mouse, pressKey, touch } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import * as UndoActions from '../../shell/undo/undo.actions';
import { ViewService } from '../../ui/view-service/view.service';
import { UndoState } from './undo.state';
import { ViewUndoComponent } from './view-undo.component';

describe('ViewUndoComponent', () => {
  it('shows while there is something to undo, and passes its clicks on', async () => {
    const slices = { storyChapters: { chapters: [], selectedChapter: 'c1' } };
    const viewService = { undo: vi.fn(), redo: vi.fn(), resetChapter: vi.fn() };
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([UndoState], slices),
        { provide: ViewService, useValue: viewService },
      ],
    });
    const store = TestBed.inject(Store);
    const fixture = TestBed.createComponent(ViewUndoComponent);
    const page: HTMLElement = fixture.nativeElement;
    const buttons = () => [...page.querySelectorAll('button')];
    const dispatch = async (...actions: object[]) => {
      store.dispatch(actions);
      await fixture.whenStable();
    };
    const patches = [{ op: 'replace' as const, path: ['a'], value: 1 }];
    // Both directions are alike, as no check here looks at the patched values.
    const step = [{ forward: patches, inverse: patches, patchAction: 'a' }];

    await fixture.whenStable();
    expect(page.textContent).toBe('');
    await dispatch(new UndoActions.SavePatches(step), new UndoActions.SavePatches(step));
    const [, redo] = buttons();
    expect(buttons().map(({ ariaDisabled }) => ariaDisabled)).toEqual(['false', 'true', 'false']);
    // It keeps the focus, or the next press would undo again.
    redo.focus();
    expect(document.activeElement).toBe(redo);
    redo.click();
    // Browsers pass the tap of a finger on to the nearest button that takes it.
    const { right, y, height } = redo.getBoundingClientRect();
    // Two pixels inside Redo's right edge, on the side of Reset, whose spy must stay uncalled.
    await touch('touchStart', [right - 2, y + height / 2]);
    await touch('touchEnd');
    expect(viewService.resetChapter).not.toHaveBeenCalled();

    // Two steps were saved, so this leaves one to undo and one to redo, and every button works.
    // Redo counts one call only if its earlier click, while disabled, was dropped.
    await dispatch(new UndoActions.Undo('c1'));
    for (const button of buttons()) button.click();
    for (const command of Object.values(viewService)) expect(command).toHaveBeenCalledOnce();

    // One press too many must not reach another control.
    const undoLast = async () => {
      await dispatch(new UndoActions.Undo('c1'));
      await pressKey();
      expect(buttons()).toEqual([]);
      expect(document.activeElement).toBe(page);
      return getComputedStyle(page, '::before').content;
    };
    // After a key, browsers count a focus set by script as visible, which the effect looks for.
    await pressKey();
    buttons()[0].focus();
    // Before the undo, as the effect starts its timer in there.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    expect(await undoLast(), 'where people are who press keys').toContain('Nothing to undo');
    vi.runAllTimers();
    expect(getComputedStyle(page, '::before').content, 'a ring alone after a while').toBe('""');
    vi.useRealTimers();
    await dispatch(new UndoActions.SavePatches(step));
    const { x, y: top } = buttons()[0].getBoundingClientRect();
    for (const type of ['mousePressed', 'mouseReleased'] as const)
      await mouse(type, [x + 9, top + 9]);
    // The key in undoLast may make the focus visible, but without the class for keys there is no
    // ::before.
    expect(await undoLast(), 'after the mouse').toBe('none');
  });
});
