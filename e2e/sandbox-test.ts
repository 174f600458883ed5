import { test as base } from '@playwright/test';
import { type Sandbox, startSandbox } from '../sandbox/start.ts';

// the demo data's today is the browser's
process.env['TZ'] = 'Pacific/Auckland';

/** Each worker has a sandbox to itself, fresh for every test: a journey may change and break in it what it likes. */
export const test = base.extend<{ addresses: Sandbox['addresses'] }, { sandbox: Sandbox }>({
  sandbox: [
    async ({}, use) => {
      const sandbox = await startSandbox(0);
      await use(sandbox);
      sandbox.close();
    },
    { scope: 'worker' },
  ],
  addresses: async ({ sandbox: { addresses }, request }, use) => {
    await request.post(`${addresses.kelvo.browser}/sandbox/reset`);
    await request.post(`${addresses.ostrel.browser}/sandbox/reset`);
    await use(addresses);
  },
});
