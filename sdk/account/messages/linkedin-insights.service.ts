/*
 * Puts the network's tag on the page, and asks for a hidden pixel when a known event is tracked.
 * The two don't depend on each other: the tag needs the enabled flag and is added once, while a
 * pixel needs only the id and goes out at each call.
 */
import { inject, Injectable, InjectionToken } from '@angular/core';
import { environment } from '../../shell/environment/environment';

interface LinkedinConfig {
  enabled: boolean;
  linkedinId: string;
}

/** Without an id, nothing is told to the network. */
export const LINKEDIN_CONFIG = new InjectionToken<LinkedinConfig>('linkedinConfig', {
  providedIn: 'root',
  factory: () => ({ enabled: !!environment.linkedinId, linkedinId: environment.linkedinId }),
});

/**
 * In a Map, unlike in a plain object, a name such as 'constructor' finds nothing.
 */
const CONVERSIONS = new Map([
  ['Sign in', environment.linkedinSignInId],
  ['Sign up', environment.linkedinSignUpId],
]);
const TAG = 'https://snap.licdn.com/li.lms-analytics/insight.min.js';
const PIXEL = 'https://px.ads.linkedin.com/collect/';

/** Tells an advertising network that somebody came in. */
@Injectable({ providedIn: 'root' })
export class LinkedinInsightsService {
  private readonly config = inject(LINKEDIN_CONFIG);
  private initialized = false;

  initialize(): void {
    if (!this.config.enabled || this.initialized) return;
    this.initialized = true;
    const page = window as unknown as Record<string, unknown>;
    page['_linkedin_partner_id'] = this.config.linkedinId;
    // A list that is already on the page is added to, so the ids in it are kept.
    const ids = (page['_linkedin_data_partner_ids'] ??= []) as string[];
    ids.push(this.config.linkedinId);
    const script = Object.assign(document.createElement('script'), { src: TAG, async: true });
    document.querySelector('script')?.before(script);
  }

  track(event: string): void {
    const conversionId = CONVERSIONS.get(event);
    if (!conversionId || !this.config.linkedinId) return;
    const pixel = Object.assign(new Image(1, 1), { hidden: true, alt: '' });
    const query = new URLSearchParams({ pid: this.config.linkedinId, conversionId, fmt: 'gif' });
    // Setting the address starts the request, even before the image is on the page.
    pixel.src = `${PIXEL}?${query}`;
    document.body.append(pixel);
  }
}
