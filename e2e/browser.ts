import { chromium, type Browser } from 'playwright';

/** Starts a browser that draws WebGL without a graphics card. */
export function startBrowser(flags: string[] = []): Promise<Browser> {
  return chromium.launch({
    executablePath: process.env['CHROME_BIN'],
    args: ['--use-gl=angle', '--use-angle=swiftshader', '--enable-unsafe-swiftshader', ...flags],
  });
}
