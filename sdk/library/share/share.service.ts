/*
 * Builds the addresses under which content can be shared, and posts the requests for e-mails. One
 * method composes the relative address, the full one and those for the networks, so id, language
 * and origin follow the same rules in each. Nothing is kept between calls.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { Observable } from 'rxjs';
import { ContentItem } from '../../shell/content-items/content-item';
import { APP_BASE_URL, PUBLIC_APP_URL } from '../publish/base-urls';
import { writeParameters } from '../publish/widget-address';
import { ShareContentType, ShareEmailRequest, ShareLink, ShareNetwork } from './share-link';

/** The networks' pages, up to the address that they are given. */
const SHARE_PAGES: Record<ShareNetwork, string> = {
  [ShareNetwork.Facebook]: 'https://www.facebook.com/sharer/sharer.php?u=',
  [ShareNetwork.LinkedIn]: 'https://www.linkedin.com/sharing/share-offsite/?url=',
  [ShareNetwork.Twitter]: 'https://twitter.com/share?url=',
};
const NETWORKS = Object.values(ShareNetwork);

/** Links that lead others to content. */
@Injectable({ providedIn: 'root' })
export class ShareService {
  private readonly appBaseUrl = inject(APP_BASE_URL);
  private readonly http = inject(HttpClient);
  private readonly publicAppUrl = inject(PUBLIC_APP_URL);

  shareEmailLink(request: ShareEmailRequest): Observable<unknown> {
    // HttpClient sends nothing until somebody subscribes, and sends again for each further
    // subscription.
    return this.http.post('/ws/user/share/email', request);
  }

  generateShareLink(item: ContentItem, language = 'en'): ShareLink {
    return {
      type: item.quiz ? ShareContentType.Quiz : ShareContentType.Model,
      title: item.title,
      relativeUrl: this.createShareUrl(item, 'share', language, false, false),
      fullUrl: this.createShareUrl(item, 'share', language, true, false),
      thumbUrl: item.thumbnail_url?.replace('/small/', '/large/'),
      social: NETWORKS.map((type) => ({
        type,
        url: SHARE_PAGES[type] + this.createShareUrl(item, type, language, true, true),
      })),
    };
  }

  /** What the networks get must be reachable for everybody. */
  createShareUrl(
    { id }: ContentItem,
    reference: string,
    language: string,
    absolute: boolean,
    encode: boolean,
  ): string {
    // A network as reference outweighs the absolute flag: 'facebook' gets the public address in
    // either case, while 'share' gets the app's own address or, when relative, none.
    const isSocial = NETWORKS.some((network) => network === reference);
    const base = isSocial ? this.publicAppUrl : absolute ? this.appBaseUrl : '';
    // An id such as a/b.json goes out as a/b.
    const parameters = writeParameters([
      ['id', id.replace('.json', '')],
      ['lang', language],
      ['ref', reference],
    ]);
    const url = `${base}/view?${parameters}`;
    // A network takes the whole address as the value of one parameter. Unencoded, the first & in
    // it would end that value, and lang and ref would be lost.
    return encode ? encodeURIComponent(url) : url;
  }
}
