/*
 * Renders the bar in a real page and measures what the style sheet makes of it: the width at a
 * small breakpoint, then whether the pointer gets through as loading events arrive.
 */
import { TestBed } from '@angular/core/testing';
import { BreakpointSize } from '../../shell/elements/breakpoint.model';
import { provideTestStore } from '../../shell/testing/test-store';
import { ViewLayersBarComponent } from './view-layers-bar.component';

describe('ViewLayersBarComponent', () => {
  it('has room for its page, and takes no pointer while the model is coming', async () => {
    const breakpoint = { breakpoint: BreakpointSize.Small };
    TestBed.configureTestingModule({ providers: [provideTestStore([], { breakpoint })] });
    const fixture = TestBed.createComponent(ViewLayersBarComponent);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    expect(page.querySelector<HTMLElement>('app-view-layers-slider')!.offsetWidth).toBe(180);

    const isBlocked: boolean[] = [];
    // One asset of two received blocks the slider; two of two frees it again.
    for (const receivedAssets of [1, 2]) {
      Orvex.events.fire('assets.load.progress', {
        assetId: 'hand',
        assetType: 'geometry',
        requestedAssets: 2,
        receivedAssets,
      });
      await fixture.whenStable();
      // Asks for the computed style of the wrapper, so the class and its rule are both put to the
      // test.
      isBlocked.push(getComputedStyle(page.firstElementChild!).pointerEvents === 'none');
    }
    expect(isBlocked).toEqual([true, false]);
  });
});
