import { test as base, expect } from '@playwright/test';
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
  /** Whatever the app loads, its own security policy lets in. */
  page: async ({ page, browser }, use) => {
    const refusals: string[] = [];
    page.on('console', message => message.text().includes('Content Security Policy') && refusals.push(message.text()));
    await use(page);
    // a colleague's phone would go on sending, into the sandbox of the next journey
    const others = browser.contexts().filter(context => context !== page.context());
    await Promise.all(others.map(context => context.close()));
    expect(refusals).toEqual([]);
  },
});
