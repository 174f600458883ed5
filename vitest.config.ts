import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.spec.ts', 'sandbox/**/*.spec.ts'],
    setupFiles: ['src/test-setup.ts'],
    restoreMocks: true,
    pool: 'vmThreads',
    silent: 'passed-only',
    // a busy machine takes its time to fetch what a test imports late
    testTimeout: 30_000,
    hookTimeout: 30_000,
  },
});
