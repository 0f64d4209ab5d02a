/*
 * Checks the pillbox on a rendered page: its optional close button, and its refusal to let a drag
 * select text. The first test switches the button on through an input and clicks it. The second
 * moves the mouse from the bar onto a paragraph below and looks at the page's selection.
 */
import { TestBed } from '@angular/core/testing';
import { mouse } from '../../shell/testing/real-input';
import { PillboxComponent } from './pillbox.component';

describe('PillboxComponent', () => {
  it('has a close button only where it can be closed, and tells who placed it', async () => {
    const fixture = TestBed.createComponent(PillboxComponent);
    const page: HTMLElement = fixture.nativeElement;
    const exit = vi.fn();
    fixture.componentInstance.exit.subscribe(exit);
    fixture.componentRef.setInput('name', 'Explore Tools');
    await fixture.whenStable();
    // The divider belongs to the button, so neither may be there yet.
    expect(page.querySelector('button, app-pillbox-divider')).toBeNull();

    fixture.componentRef.setInput('canExit', true);
    // The new input reaches the DOM only with the next rendering.
    await fixture.whenStable();
    const button = page.querySelector('button')!;
    expect(button.ariaLabel).toBe('Close Explore Tools');
    button.click();
    expect(exit).toHaveBeenCalledOnce();
  });

  it('marks no text of the page when somebody drags beside its buttons', async () => {
    const fixture = TestBed.createComponent(PillboxComponent);
    await fixture.whenStable();
    const bar: HTMLElement = fixture.nativeElement;
    // Fixed places let the drag use plain coordinates: it starts at (20, 6) inside the bar and
    // ends at (100, 60), below the bar's 40 px.
    bar.style.cssText = 'position: fixed; left: 0; top: 0; width: 40px';
    const text = document.body.appendChild(document.createElement('p'));
    text.textContent = 'About seventy times a minute';
    text.style.cssText = 'position: fixed; left: 0; top: 40px; width: 300px';
    await mouse('mousePressed', [20, 6]);
    await mouse('mouseMoved', [100, 60]);
    await mouse('mouseReleased', [100, 60]);
    expect(getSelection()!.toString()).toBe('');
    // The paragraph hangs on the body, outside the fixture, so the test takes it away itself.
    text.remove();
  });
});
