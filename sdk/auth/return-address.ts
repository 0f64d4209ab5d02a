/** Where a sign-in that ended at `page` goes on: in the native app with its result, or at the start of the site. */
export function getReturnAddress(page: URL | Location): string {
  const result = page.href.indexOf('id_token');
  return result > 0 ? `quorvane://${page.href.slice(result)}` : `https://${page.host}`;
}
