/*
 * Checks which controls the media bar shows for each template, how its scrubber gives way in a
 * narrow place, and what its buttons set off. The playback speed goes through the real engine
 * state, while playing is only counted on a mock of `ViewService`. The scrubber is left as a bare
 * element, so its own needs do not have to be met here.
 */
import { CUSTOM_ELEMENTS_SCHEMA } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngxs/store';
import { EngineCameraState } from '../../engine-bridge/camera/engine-camera.state';
import { getPlaybackSpeed } from '../../engine-bridge/engine/engine.selectors';
import { EngineState } from '../../engine-bridge/engine/engine.state';
import { provideTestStore } from '../../shell/testing/test-store';
import { ViewService } from '../../ui/view-service/view.service';
import { ViewMediaBarComponent } from './view-media-bar.component';
import { ViewScrubberComponent } from './view-scrubber.component';

describe('ViewMediaBarComponent', () => {
  // Shared by the tests, which works with `toHaveBeenCalledOnce` because only the last one clicks
  // these buttons.
  const viewService = { toggleAnimation: vi.fn(), playChapterFromStart: vi.fn() };

  async function open(template?: string) {
    TestBed.configureTestingModule({
      providers: [
        provideTestStore([EngineState, EngineCameraState]),
        { provide: ViewService, useValue: viewService },
      ],
    });
    // With the import gone Angular would reject the unknown `app-view-scrubber` tag; the schema
    // lets it stand as a plain element that still takes its place in the layout.
    TestBed.overrideComponent(ViewMediaBarComponent, {
      remove: { imports: [ViewScrubberComponent] },
      add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
    });
    const fixture = TestBed.createComponent(ViewMediaBarComponent);
    fixture.componentRef.setInput('template', template);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    return { fixture, page, buttons: [...page.querySelectorAll('button')] };
  }

  // No template counts as 'full', 'small' loses only the scrubber, and 'none' loses the buttons
  // too.
  it.each([
    [undefined, 3, true],
    ['full', 3, true],
    ['small', 3, false],
    ['none', 0, false],
  ])('with the template %s has %d buttons', async (template, count, hasScrubber) => {
    const { page, buttons } = await open(template);
    expect(buttons).toHaveLength(count);
    expect(!!page.querySelector('app-view-scrubber')).toBe(hasScrubber);
  });

  it('shortens its scrubber where it has little room', async () => {
    const { page } = await open('full');
    const scrubber = page.querySelector<HTMLElement>('app-view-scrubber')!;
    const widths = [400, 190].map((room) => {
      page.style.cssText = `display: flex; width: ${room}px`;
      // Reading the width makes the browser lay the page out at once, so no wait is needed after
      // the style has changed.
      return scrubber.offsetWidth;
    });
    // The column may be 64 to 120px wide: with 400px it reaches its maximum, with 190px it has to
    // shrink.
    expect(widths[0]).toBe(120);
    expect(widths[1]).toBeLessThan(120);
  });

  it('plays, begins anew, and slows down', async () => {
    const { fixture, buttons } = await open('full');
    const [playButton, startButton, speedButton] = buttons;
    playButton.click();
    startButton.click();
    expect(viewService.toggleAnimation).toHaveBeenCalledOnce();
    expect(viewService.playChapterFromStart).toHaveBeenCalledOnce();

    expect(speedButton.textContent.trim()).toBe('1x');
    speedButton.click();
    await fixture.whenStable();
    // The menu opens in an overlay outside the fixture, so the document is searched.
    const items = [...document.querySelectorAll<HTMLElement>('[mat-menu-item]')];
    expect(items.map(({ innerText }) => innerText.trim())).toEqual([
      'Normal',
      '0.5',
      '0.25',
      '0.1',
    ]);
    items[3].click();
    await fixture.whenStable();
    expect(speedButton.textContent.trim()).toBe('0.1x');
    expect(TestBed.inject(Store).selectSnapshot(getPlaybackSpeed)).toBe(0.1);
    speedButton.click();
    // Opened again, the menu puts the focus on the current speed and not on its first entry. That
    // happens a little later, hence the waiting.
    await vi.waitFor(() => expect(document.activeElement?.textContent.trim()).toBe('0.1'));
  });
});
