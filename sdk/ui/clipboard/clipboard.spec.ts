/*
 * Checks where shared texts end up, with a listening host and without one, and that the function
 * put on window for the native app reaches ViewService.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { ViewService } from '../view-service/view.service';
import { ClipboardService } from './clipboard.service';
import { GlobalActionsService } from './global-actions.service';

describe('the way out of the viewer', () => {
  it('leads to the host that listens', async () => {
    const listen = vi.fn();
    Orvex.events.on('native.share', listen);
    // A listener left behind would make hasReceiver() true in the next cases, which would then
    // never get to the browser's clipboard.
    onTestFinished(() => Orvex.events.off('native.share', listen));
    const copied = TestBed.inject(ClipboardService).copyToClipboard('', 'text');
    expect(await firstValueFrom(copied)).toBe(true);
    expect(listen).toHaveBeenCalledExactlyOnceWith({ type: 'text', value: '' });
  });

  it.each([
    ['takes the text', { writeText: () => Promise.resolve() }, true],
    ['refuses', { writeText: () => Promise.reject(new DOMException()) }, false],
    ['is missing', undefined, false],
  ])('tells where nobody listens and the clipboard %s', async (_, clipboard, isCopied) => {
    // The property is a getter, so the getter itself is replaced; undefined plays a browser
    // without the API.
    vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(clipboard as unknown as Clipboard);
    const copied = TestBed.inject(ClipboardService).copyToClipboard('aorta', 'text');
    expect(await firstValueFrom(copied)).toBe(isCopied);
  });

  it('lets the native app start the tour', () => {
    const toggleTutorial = vi.fn();
    // Has to come before the inject below, because the service takes its ViewService when it is
    // created.
    TestBed.overrideProvider(ViewService, { useValue: { toggleTutorial } });
    TestBed.inject(GlobalActionsService).initialize();
    (window as any).QVGlobalActions.toggleTutorial(true);
    expect(toggleTutorial).toHaveBeenCalledExactlyOnceWith(true);
  });
});
