import { expect, type Page } from '@playwright/test';

/** Until then, a phone whose app is closed would know nothing of them at the next start. */
export async function untilStored(page: Page, ...lists: string[]): Promise<void> {
  const files = () =>
    page.evaluate(() =>
      window.Capacitor.nativePromise('Filesystem', 'readdir', { path: 'storage', directory: 'LIBRARY' }),
    );
  for (const list of lists) await expect.poll(async () => JSON.stringify(await files())).toContain(`"${list}`);
}
