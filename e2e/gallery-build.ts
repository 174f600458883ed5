import { expect } from '@playwright/test';
import { test } from './sandbox-test.ts';

test('the gallery builds', async ({ request, addresses }) => {
  test.setTimeout(120_000);
  await expect(await request.get(`${addresses.kelvo.browser}/gallery`, { timeout: 0 })).toBeOK();
});
