import { StateToken } from '@ngxs/store';

export interface ShareStateModel {
  /** An e-mail is on its way. */
  sharing: boolean;
}

export const SHARE = new StateToken<ShareStateModel>('share');

export const ShareStateDefaults: ShareStateModel = { sharing: false };
