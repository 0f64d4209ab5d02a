/*
 * Checks the service against the real loader and a fake widget put on window. The tests cover the
 * missing account, the replay of queued commands in order, and the contact form settings for
 * several profiles. They share the page's globals, so each must leave them cleared.
 */
import { SupportWidgetConfig } from './support-widget-config';
import { SupportWidgetService } from './support-widget.service';

describe('SupportWidgetService', () => {
  const page = window as unknown as Record<string, any>;
  const createService = (accountUrl: string) =>
    new SupportWidgetService(Object.assign(new SupportWidgetConfig(), { accountUrl }));

  // The loader returns early when zEmbed exists, so a leftover would keep the next test from
  // getting a frame and a queue.
  afterEach(() => {
    delete page['zE'];
    delete page['zEmbed'];
    document.querySelectorAll('iframe[role=presentation]').forEach((frame) => frame.remove());
  });

  it('loads nothing without an account', () => {
    expect(() => createService('')).toThrow(
      'Missing accountUrl. Please set in app config via ZendeskWidgetProvider',
    );
    expect(page['zEmbed']).toBeUndefined();
  });

  it('keeps its commands until the widget is there, and is loaded once', () => {
    createService('help.example').showWidget('contact');
    // This adds no second frame but queues its own locale and hide, the last two calls expected
    // below.
    createService('help.example');
    const frames = document.querySelectorAll<HTMLIFrameElement>('iframe[role=presentation]');
    expect(frames).toHaveLength(1);
    const inner = frames[0].contentDocument as any;
    expect(inner.querySelector('#js-iframe-async').src).toMatch(/^https:/);
    expect(inner.zendeskHost).toBe('help.example');

    const calls: unknown[] = [];
    const names = ['setLocale', 'hide', 'activate'];
    // Runs callbacks at once and records plain commands, as the queue holds only callbacks from
    // the service.
    const widget = (...parameters: unknown[]) => {
      if (typeof parameters[0] === 'function') parameters[0]();
      else calls.push(parameters);
    };
    for (const name of names) {
      Object.assign(widget, { [name]: (...values: unknown[]) => calls.push([name, ...values]) });
    }
    // Has to be in place before the replay, because each queued callback reads zE again when it
    // runs.
    page['zE'] = widget;
    for (const call of inner.zEQueue) widget(...call);
    expect(calls).toEqual([
      ['setLocale', 'en'],
      ['hide'],
      ['hide'],
      ['webWidget', 'updateSettings', { webWidget: { helpCenter: { suppress: true } } }],
      ['activate', { hideOnClose: true }],
      ['setLocale', 'en'],
      ['hide'],
    ]);
  });

  it.each([
    [undefined, false, ''],
    [{ first_name: 'Ann', organizations: [] }, false, 'Ann'],
    [{ organizations: [{ external_account: { is_external_account: true } }] }, true, ''],
  ])('with the profile %j, leaves out the contact form: %j', (profile, suppress, name) => {
    const settings = vi.fn();
    // With zEmbed taken, the loader adds no script and the commands run straight away.
    page['zE'] = page['zEmbed'] = Object.assign(
      (...parameters: any[]) =>
        typeof parameters[0] === 'function' ? parameters[0]() : settings(parameters[2]),
      { setLocale() {}, hide() {} },
    );
    createService('help.example').updateFromProfile(profile);
    expect(settings.mock.lastCall![0].webWidget.contactForm).toEqual({
      suppress,
      tags: [],
      fields: [{ id: 'name', prefill: { '*': name } }],
    });
  });
});
