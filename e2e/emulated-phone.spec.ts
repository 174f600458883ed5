import { expect, type Page } from '@playwright/test';
import { test } from './sandbox-test.ts';

/** Calls a plugin as the app's own code does; a refusal answers its code. */
const call = (page: Page, plugin: string, method: string, options: object = {}) =>
  page.evaluate(
    ([plugin, method, options]) =>
      window.Capacitor.nativePromise(plugin, method, options).catch((error: { code: string }) => error.code),
    [plugin, method, options] as const,
  );

test('a phone keeps its databases and files through a restart of the app, until it is erased', async ({
  page,
  addresses,
}) => {
  const file = { path: 'notes/today', directory: 'LIBRARY', encoding: 'utf8' };
  const sql = (statement: string, values?: string[]) =>
    page.evaluate(([statement, values]) => window.phone.sql('notes.dbs', statement, values), [
      statement,
      values,
    ] as const);
  await page.goto(addresses.kelvo.phone);
  await sql('CREATE TABLE note (text)');
  await sql('INSERT INTO note VALUES (?)', ['Kia ora']);
  expect(await call(page, 'Filesystem', 'writeFile', { ...file, data: 'one' })).toBe('OS-PLUG-FILE-0011');
  await call(page, 'Filesystem', 'writeFile', { ...file, data: 'one', recursive: true });
  await call(page, 'Filesystem', 'appendFile', { ...file, data: ', two' });

  await page.reload();
  expect(await sql('SELECT * FROM note')).toEqual([{ text: 'Kia ora' }]);
  expect(await call(page, 'Filesystem', 'readFile', file)).toEqual({ data: 'one, two' });

  await page.evaluate(() => window.phone.erase());
  await page.reload();
  expect(await call(page, 'Filesystem', 'readFile', file)).toBe('OS-PLUG-FILE-0008');
});

test('a phone without network reaches no server, but still starts its app', async ({ page, addresses }) => {
  await page.goto(addresses.kelvo.phone);
  const reach = (path: string) =>
    page.evaluate(
      path =>
        fetch(path).then(
          ({ status }) => status,
          () => 'no connection',
        ),
      path,
    );
  expect(await reach('/api/globalConstants')).toBe(200);
  await page.evaluate(() => window.phone.network('none'));
  await page.reload();
  expect(await call(page, 'Network', 'getStatus')).toEqual({ connected: false, connectionType: 'none' });
  expect(await reach('/api/globalConstants')).toBe('no connection');
  await expect(page.getByRole('button', { name: 'SIGN IN' })).toBeVisible();
});
