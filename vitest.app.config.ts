import { defineConfig } from 'vitest/config';

/** The specs of `sdk`. What else they need stands in `angular.json`. */
export default defineConfig({
  test: { retry: 1 },
});
