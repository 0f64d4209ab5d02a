/** The native host that the page runs in, if any. */
export const mobile = {
  android: false,
  iOS: false,
  bundleid: null as string | null,

  load(): void {
    const page = globalThis as {
      OrvexKitAndroid?: unknown;
      webkit?: unknown;
      mobilebundleid?: string;
    };
    mobile.android = !!page.OrvexKitAndroid;
    mobile.iOS = !!page.webkit;
    mobile.bundleid = page.mobilebundleid ?? null;
  },
};
