import { chromium, type Browser } from 'playwright';

/** To a page in a sandboxed frame, the back end is a stranger on the local network. */
const REACH_BACKEND = '--disable-features=LocalNetworkAccessChecks';

/** Starts a browser that draws WebGL without a graphics card. */
export function startBrowser(flags: string[] = []): Promise<Browser> {
  return chromium.launch({
    executablePath: process.env['CHROME_BIN'],
    args: [
      '--use-gl=angle',
      '--use-angle=swiftshader',
      '--enable-unsafe-swiftshader',
      REACH_BACKEND,
      ...flags,
    ],
  });
}
