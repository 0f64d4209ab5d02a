export enum ShareNetwork {
  Facebook = 'facebook',
  LinkedIn = 'linkedin',
  Twitter = 'twitter',
}

export enum ShareContentType {
  Model = 'model',
  Quiz = 'quiz',
}

/** Everything that content is shared with. */
export interface ShareLink {
  type: ShareContentType;
  title?: string;
  /** Without a host. */
  relativeUrl: string;
  fullUrl: string;
  thumbUrl?: string;
  /** The pages of the networks. */
  social: { type: ShareNetwork; url: string }[];
}

/** What a person wants to be sent. */
export interface ShareEmail {
  share_type: ShareContentType;
  share_title?: string;
  share_thumbnail_path?: string;
  share_link_path: string;
  share_emails: string[];
}

export interface ShareEmailRequest extends ShareEmail {
  version: number;
  app_productkey?: string;
  app_producttype: string;
  site_verify_response: unknown;
}
