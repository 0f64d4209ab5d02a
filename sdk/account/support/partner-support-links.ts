export enum SupportPartner {
  Pelmark = 'pelmark',
}

/** Where the people of a partner find help. */
export const PartnerSupportLinks: Record<SupportPartner, string> = {
  [SupportPartner.Pelmark]: 'https://tools.pelmark.example/support/index_inner.html',
};
