import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/find-chromium.ts';

export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  // a journey takes seconds, ten times as many on a machine with little to spare
  timeout: 120_000,
  expect: { timeout: 30_000 },
  forbidOnly: !!process.env['CI'],
  retries: process.env['CI'] ? 1 : 0,
  reporter: [['list']],
  use: {
    launchOptions: { executablePath: findChromium(), args: ['--disable-background-networking', '--disable-quic'] },
    viewport: { width: 390, height: 844 },
    locale: 'en-NZ',
    timezoneId: 'Pacific/Auckland',
    trace: 'on-first-retry',
    screenshot: 'only-on-failure',
  },
  projects: [
    { name: 'app', testIgnore: '**/gallery-*' },
    // once, before the sandboxes of all workers would each do it
    { name: 'gallery build', testMatch: '**/gallery-build.ts' },
    { name: 'gallery', testMatch: '**/gallery-*.spec.ts', dependencies: ['gallery build'] },
  ],
});
