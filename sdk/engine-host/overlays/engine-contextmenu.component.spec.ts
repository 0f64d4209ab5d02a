/*
 * Opens the context menu after a key or a mouse press and checks that its first entry has the
 * focus both times, but the visible ring only after the key.
 */
import { InputModalityDetector } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { PendoService } from '../../shell/analytics/pendo.service';
import { pressKey } from '../../shell/testing/real-input';
import { provideTestStore } from '../../shell/testing/test-store';
import { EngineContextmenuComponent } from './engine-contextmenu.component';

// CDK takes a mousedown without `buttons` or `detail` for one of a screen reader, so both are set.
it.each([
  { device: 'keyboard', event: new KeyboardEvent('keydown', { key: 'F10', keyCode: 121 }) },
  { device: 'mouse', event: new MouseEvent('mousedown', { buttons: 2, detail: 1 }) },
])('rings its first entry only for the keyboard, here opened by $device', async (row) => {
  TestBed.configureTestingModule({
    providers: [provideTestStore([]), { provide: PendoService, useValue: {} }],
  });
  // The detector hears only what happens after it was created, so it must come before the events.
  TestBed.inject(InputModalityDetector);
  await pressKey();
  document.dispatchEvent(row.event);
  const fixture = TestBed.createComponent(EngineContextmenuComponent);
  fixture.componentRef.setInput('node', { id: 'aorta', boolState: { shown: true } });
  await fixture.whenStable();
  const entry = document.activeElement!;
  expect(entry.textContent.trim()).toBe('Hide');
  expect(entry.matches(':focus-visible')).toBe(row.device === 'keyboard');
});
