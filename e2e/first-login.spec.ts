import { expect, type Page } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';
import type { Staff } from '../src/app/people/staff.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';
import { untilStored } from './stored-lists.ts';

const pin = '2468';

async function signIn(page: Page, address: string) {
  await page.goto(address);
  await new SignInPage(page).signIn('ana.ferreira@fernandember.example', demoPasswords.ostrel);
}

async function createPin(page: Page) {
  await page.getByRole('button', { name: 'CREATE PIN' }).click();
  await expect(page.getByText('Enter new PIN')).toBeVisible();
  await page.keyboard.type(pin);
  await expect(page.getByText('Enter the PIN again to confirm')).toBeVisible();
  await page.keyboard.type(pin);
}

const notSaved = (page: Page) => page.getByRole('alertdialog', { name: 'We found a problem' });

test('a new user chooses a PIN and draws a signature', async ({ page, request, addresses }) => {
  const address = addresses.ostrel.phone;
  const console: string[] = [];
  page.on('console', message => console.push(message.text()));
  const server = new SandboxServer(request, address);
  await signIn(page, address);

  await server.fail({ method: 'POST', path: '/api/staffs', status: 500, times: 1 });
  await createPin(page);
  // only from inside is there a way on
  await page.evaluate(() => window.phone.back());
  await notSaved(page).getByRole('button', { name: 'Try again' }).click();

  const canvas = page.locator('canvas');
  const save = page.getByRole('button', { name: 'Save' });
  await canvas.click();
  await expect(save).toBeDisabled();
  await canvas.hover({ position: { x: 40, y: 40 } });
  await page.mouse.down();
  await canvas.hover({ position: { x: 200, y: 90 } });
  await page.mouse.up();
  await save.click();
  await expect(page.getByRole('button', { name: 'Closing checks' })).toBeVisible();
  const [, first, second] = await server.saves<Staff>('/api/staffs');
  expect(first).toMatchObject({ pin, signature: null, lastModifiedByUserId: first.userId });
  expect(second).toMatchObject({ pin, signature: expect.stringMatching(/^data:image\/png/) });

  expect(console.join()).not.toContain(pin);
});

test('a newcomer who starts without a network is asked once it is back, and can work while the server is silent', async ({
  page,
  request,
  addresses,
}) => {
  const address = addresses.ostrel.phone;
  const question = page.getByRole('button', { name: 'CREATE PIN' });
  await page.clock.install();
  await signIn(page, address);
  await expect(question).toBeVisible();
  await untilStored(page, 'forms', 'staffs');
  await page.evaluate(() => window.phone.network('none'));
  await page.reload();
  await expect(page.getByRole('button', { name: 'Closing checks' })).toBeVisible();
  await expect(question).toHaveCount(0);

  await page.evaluate(() => window.phone.network('wifi'));
  await new SandboxServer(request, address).fail({ method: 'POST', path: '/api/staffs', delay: 60_000 });
  await createPin(page);
  await expect(page.getByRole('button', { name: 'Saving...' })).toBeDisabled();
  await page.clock.fastForward(30_000);
  await notSaved(page).getByRole('button', { name: 'Later' }).click();
  await expect(question).toHaveCount(0);
});
