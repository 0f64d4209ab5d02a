import { Injectable } from '@angular/core';
import { environment } from '../environment/environment';

declare global {
  interface Window {
    dataLayer?: unknown[];
  }
}

/** Counts page views and clicks, where the build names a property to count them for. */
@Injectable({ providedIn: 'root' })
export class WebAnalyticsService {
  private isLoaded = false;

  pageView(url: string): void {
    this.track('page_view', { page_path: url });
  }

  /** Of something clicked. */
  click(category: string, action: string, label: string): void {
    this.track(action, { event_category: category, event_label: label });
  }

  private track(event: string, details: object): void {
    const { googleAnalyticsId } = environment;
    if (!googleAnalyticsId) return;
    if (!this.isLoaded) this.load(googleAnalyticsId);
    this.send('event', event, details);
  }

  private load(propertyId: string): void {
    this.isLoaded = true;
    const script = document.createElement('script');
    script.async = true;
    script.src = `https://www.googletagmanager.com/gtag/js?id=${encodeURIComponent(propertyId)}`;
    document.head.append(script);
    this.send('js', new Date());
    this.send('config', propertyId, { send_page_view: false });
  }

  /** The vendor's script knows a command by its being an `arguments` record. */
  private readonly send: (...command: unknown[]) => void = function () {
    // eslint-disable-next-line prefer-rest-params
    (window.dataLayer ??= []).push(arguments);
  };
}
