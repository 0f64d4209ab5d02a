import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findChromium } from './scripts/chromium.mjs';

/** The specs of every room but the app's, which `ng test` runs. */
export default defineConfig({
  optimizeDeps: { include: ['gl-matrix', 'draco3d'] },
  server: { watch: null },
  test: {
    globals: true,
    watch: false,
    retry: 1,
    setupFiles: ['scripts/patient-tests.ts'],
    include: ['{render,engine,api,viewerFrame,highlighter,backend}/**/*.spec.ts'],
    browser: {
      enabled: true,
      headless: true,
      screenshotFailures: false,
      provider: playwright({ launchOptions: { executablePath: findChromium() } }),
      instances: [{ browser: 'chromium' }],
    },
  },
});
