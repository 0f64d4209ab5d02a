import { TestBed } from '@angular/core/testing';
import { PillboxComponent } from './pillbox.component';

describe('PillboxComponent', () => {
  it('has a close button only where it can be closed, and tells who placed it', async () => {
    const fixture = TestBed.createComponent(PillboxComponent);
    const page: HTMLElement = fixture.nativeElement;
    const exit = vi.fn();
    fixture.componentInstance.exit.subscribe(exit);
    fixture.componentRef.setInput('name', 'Explore Tools');
    await fixture.whenStable();
    expect(page.querySelector('button, app-pillbox-divider')).toBeNull();

    fixture.componentRef.setInput('canExit', true);
    await fixture.whenStable();
    const button = page.querySelector('button')!;
    expect(button.ariaLabel).toBe('Close Explore Tools');
    button.click();
    expect(exit).toHaveBeenCalledOnce();
  });
});
