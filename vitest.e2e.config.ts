import { defineConfig } from 'vitest/config';

/** Whole pages in a real browser. They need what `scripts/build.mjs` builds. */
export default defineConfig({
  test: {
    globals: true,
    watch: false,
    include: ['e2e/**/*.spec.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
