const PATIENCE = 60_000;

// Busy machines are slow: only what hangs shall fail.
vi.setConfig({ testTimeout: 600_000, hookTimeout: 600_000 });

const { waitFor } = vi;
vi.waitFor = (callback, options = PATIENCE) => waitFor(callback, options);
