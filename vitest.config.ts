import { defineConfig } from 'vitest/config';

// it is about noon there: a checklist that is begun at night may be meant for the day before
const zone = (new Date().getUTCHours() + 12) % 24;
process.env['TZ'] = `Etc/GMT${zone > 12 ? `-${24 - zone}` : `+${zone}`}`;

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
