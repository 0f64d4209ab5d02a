/*
 * Reads whether an e-mail is being sent, or the default while the state is undefined.
 */
import { createSelector } from '@ngxs/store';
import { SHARE, ShareStateDefaults, ShareStateModel } from './share.model';

export const getSharing = createSelector(
  [SHARE],
  ({ sharing }: ShareStateModel = ShareStateDefaults) => sharing,
);
