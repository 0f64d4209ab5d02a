import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { Platform } from '../../shell/environment/enums';
import { environment } from '../../shell/environment/environment';
import { ViewService } from '../view-service/view.service';
import { ClipboardService } from './clipboard.service';
import { GlobalActionsService } from './global-actions.service';

describe('the way out of the viewer', () => {
  const original = { ...environment };
  afterEach(() => {
    Object.assign(environment, original);
    vi.restoreAllMocks();
  });

  it.each([
    { native: true, platform: Platform.Web },
    { native: false, platform: Platform.SDK },
  ])('leads, with %j, to the native app', async (host) => {
    Object.assign(environment, host);
    const fire = vi.spyOn(Orvex.events, 'fire');
    const copied = TestBed.inject(ClipboardService).copyToClipboard('', 'text');
    expect(await firstValueFrom(copied)).toBe(true);
    expect(fire).toHaveBeenCalledExactlyOnceWith('native.share', { type: 'text', value: '' });
  });

  it.each([
    ['takes the text', { writeText: () => Promise.resolve() }, true],
    ['refuses', { writeText: () => Promise.reject(new DOMException()) }, false],
    ['is missing', undefined, false],
  ])('tells in a browser whose clipboard %s', async (_, clipboard, isCopied) => {
    Object.assign(environment, { native: false, platform: Platform.Web });
    vi.spyOn(navigator, 'clipboard', 'get').mockReturnValue(clipboard as unknown as Clipboard);
    const copied = TestBed.inject(ClipboardService).copyToClipboard('aorta', 'text');
    expect(await firstValueFrom(copied)).toBe(isCopied);
  });

  it('lets the native app start the tour', () => {
    const toggleTutorial = vi.fn();
    TestBed.overrideProvider(ViewService, { useValue: { toggleTutorial } });
    TestBed.inject(GlobalActionsService).initialize();
    (window as any).QVGlobalActions.toggleTutorial(true);
    expect(toggleTutorial).toHaveBeenCalledExactlyOnceWith(true);
  });
});
