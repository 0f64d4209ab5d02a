/*
 * Turns a simulated window and checks the hundredth of its height that the view is styled with:
 * 800 gives 8px, 390 gives 3.9px.
 */
import { TestBed } from '@angular/core/testing';
import { provideTestStore } from '../../shell/testing/test-store';
import { LayoutStateDefaults } from '../../ui/layout/layout.model';
import { watchViewHeight } from './view-height';

it('fits the view to a window that turns while the page is being drawn', () => {
  vi.useFakeTimers();
  const innerHeight = vi.spyOn(window, 'innerHeight', 'get').mockReturnValue(800);
  TestBed.configureTestingModule({
    providers: [provideTestStore([], { layout: LayoutStateDefaults })],
  });
  const unit = TestBed.runInInjectionContext(watchViewHeight);
  const turn = (height: number) => {
    innerHeight.mockReturnValue(height);
    window.dispatchEvent(new Event('resize'));
    vi.runAllTimers();
  };
  expect(unit()).toBe('8px');
  turn(390);
  innerHeight.mockReturnValue(800);
  // If this read took the window's own height, it would keep 8px, as the second 390 equals the
  // first and changes no signal.
  unit(); // drawn before the page hears of it
  turn(390);
  expect(unit()).toBe('3.9px');
});
