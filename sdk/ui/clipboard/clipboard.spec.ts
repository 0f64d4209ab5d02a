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

  const inPage = { native: false, platform: Platform.SDK };
  const listen = vi.fn();
  afterEach(() => Orvex.events.off('native.share', listen));

  it.each([{ native: true, platform: Platform.Web }, inPage])(
    'leads, with %j, to the host',
    async (host) => {
      Object.assign(environment, host);
      Orvex.events.on('native.share', listen);
      const fire = vi.spyOn(Orvex.events, 'fire');
      const copied = TestBed.inject(ClipboardService).copyToClipboard('', 'text');
      expect(await firstValueFrom(copied)).toBe(true);
      expect(fire).toHaveBeenCalledExactlyOnceWith('native.share', { type: 'text', value: '' });
    },
  );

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

  it('keeps what no embedding page listens for', () => {
    Object.assign(environment, inPage);
    expect(TestBed.inject(ClipboardService).hasReceiver()).toBe(false);
  });

  it('lets the native app start the tour', () => {
    const toggleTutorial = vi.fn();
    TestBed.overrideProvider(ViewService, { useValue: { toggleTutorial } });
    TestBed.inject(GlobalActionsService).initialize();
    (window as any).QVGlobalActions.toggleTutorial(true);
    expect(toggleTutorial).toHaveBeenCalledExactlyOnceWith(true);
  });
});
