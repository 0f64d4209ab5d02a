/*
 * Checks with fake time that the module's defaults empty the live region some time after an
 * announcement.
 */
import { LiveAnnouncer } from '@angular/cdk/a11y';
import { TestBed } from '@angular/core/testing';
import { SharedMaterialModule } from './shared-material.module';

it('takes back what was announced once it has been heard', () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ imports: [SharedMaterialModule] });
  void TestBed.inject(LiveAnnouncer).announce('Wrong address', 'assertive');
  const read = () => document.querySelector('[aria-live]')!.textContent;
  vi.advanceTimersByTime(1000);
  expect(read()).toBe('Wrong address');
  // Five seconds in all outlast the 3000 ms that the module's options set.
  vi.advanceTimersByTime(4000);
  expect(read()).toBe('');
});
