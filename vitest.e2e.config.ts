import { defineConfig } from 'vitest/config';
import { findChromium } from './scripts/chromium.mjs';

/** Whole pages in a real browser. They need what `scripts/build.mjs` builds. */
export default defineConfig({
  test: {
    globals: true,
    env: { CHROME_BIN: findChromium() },
    watch: false,
    include: ['e2e/**/*.spec.ts'],
    reporters: ['default', 'json'],
    outputFile: { json: '.cache/test-reports/e2e.json' },
    setupFiles: ['scripts/patient-tests.ts'],
    retry: 1,
    expect: { poll: { timeout: 30_000 } },
  },
});
