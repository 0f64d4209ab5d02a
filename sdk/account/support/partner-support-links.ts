import { environment } from '../../shell/environment/environment';

export enum SupportPartner {
  Pelmark = 'pelmark',
}

/** Where the people of a partner find help. */
export const PartnerSupportLinks: Record<SupportPartner, string> = {
  [SupportPartner.Pelmark]: environment.partnerSupportUrl,
};
