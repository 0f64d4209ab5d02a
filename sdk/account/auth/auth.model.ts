import { StateToken } from '@ngxs/store';
import { UserProfile } from '../records/account-records';

export interface AuthStateModel {
  userProfile?: UserProfile;
}

export const AUTH = new StateToken<AuthStateModel>('auth');

export const AuthStateDefaults: AuthStateModel = {};
