import { SupportWidget } from './support-widget-config';

const SCRIPT = 'https://static.zdassets.com/ekr/asset_composer.js';

type Page = Window & { zEmbed?: SupportWidget; zE?: SupportWidget };

/** Puts the vendor's loader on the page, which keeps all calls until its script can answer them. */
export function loadSupportWidget(accountUrl: string): void {
  const page = window as Page;
  if (page.zEmbed) return;
  const queue: unknown[] = [];
  page.zEmbed = ((...parameters: unknown[]) => void queue.push(parameters)) as SupportWidget;
  page.zE ??= page.zEmbed;

  const frame = Object.assign(document.createElement('iframe'), { title: '', hidden: true });
  frame.setAttribute('role', 'presentation');
  ([...document.querySelectorAll('script')].at(-1) ?? document.body.lastChild)?.before(frame);
  const inner = frame.contentDocument!;
  // Some browsers would replace a document that nobody has opened.
  inner.open();
  inner.close();
  Object.assign(inner, { zendeskHost: accountUrl, zEQueue: queue, t: Date.now() });
  const script = inner.createElement('script');
  script.id = 'js-iframe-async';
  script.src = SCRIPT;
  inner.body.append(script);
}

export const getSupportWidget = (): SupportWidget => (window as Page).zE!;
