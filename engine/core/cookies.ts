/**
 * Reads and writes single cookies through the one string that the document offers.
 */
const DAY = 24 * 60 * 60 * 1000;

export const cookies = {
  setCookie(name: string, value: string, days?: number): void {
    // Without `days`, or with 0, the cookie lasts for the browser session.
    const expiry = days ? `; expires=${new Date(Date.now() + days * DAY).toUTCString()}` : '';
    document.cookie = `${name}=${value}${expiry}; path=/`;
  },

  getCookie(name: string): string | null {
    const texts = document.cookie.split(';').map((text) => text.trimStart());
    // Cuts only the name and the first '=', so 'name=a=b' gives 'a=b'.
    return texts.find((text) => text.startsWith(`${name}=`))?.slice(name.length + 1) ?? null;
  },

  eraseCookie(name: string): void {
    // A date in the past makes the browser drop the cookie.
    cookies.setCookie(name, '', -1);
  },
};
