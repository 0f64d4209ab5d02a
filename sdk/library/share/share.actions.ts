/*
 * Messages of the share state: one asks for an e-mail to be sent, two report how that ended, with
 * the same e-mail or with the failure, and one resets.
 */
import { Failure } from '../../account/records/failure';
import { ShareEmail } from './share-link';

export class Reset {
  static readonly type = '[Share] Reset';
}

export class ShareEmailLink {
  static readonly type = '[Share] Share Email Link';
  constructor(readonly shareEmail: ShareEmail) {}
}

export class ShareEmailLinkSuccess {
  static readonly type = '[Share] Share Email Link Success';
  constructor(readonly shareEmail: ShareEmail) {}
}

export class ShareEmailLinkFail {
  static readonly type = '[Share] Share Email Link Fail';
  constructor(readonly error: Failure) {}
}
