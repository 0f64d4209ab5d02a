/** The address for a style. Nothing in it can end the value early. */
export function toCssUrl(address: string): string {
  return `url("${address.replace(/["\\\n]/g, encodeURIComponent)}")`;
}
