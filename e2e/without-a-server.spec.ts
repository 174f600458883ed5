import { expect, type Page } from '@playwright/test';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';
import { untilStored } from './stored-lists.ts';

const maya = 'maya.reid@harbourworks.example';

async function expectHarbourWorks(page: Page): Promise<void> {
  await expect(page).toHaveURL(/home$/);
  await expect(page.getByRole('button', { name: 'Harbour Bridge North' })).toBeVisible();
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await expect(page.getByRole('navigation')).toContainText('Sign Out');
}

test('a phone opens without a network, and on one that leads nowhere, hours after the last sign-in', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  // a morning on which no reminder comes meanwhile
  await page.clock.install({ time: new Date('2026-06-10T07:40:00+12:00') });
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn(maya);
  await expectHarbourWorks(page);
  await untilStored(page, 'hazardBoard');
  await page.clock.fastForward('03:00:00');

  await page.evaluate(() => window.phone.network('none'));
  await page.reload();
  await expectHarbourWorks(page);

  await server.fail({ path: '/api/*', dropReply: true }, { path: '/securetoken.googleapis.com/*', dropReply: true });
  await page.evaluate(() => window.phone.network('wifi'));
  await page.reload();
  await expectHarbourWorks(page);
});

test('maintenance keeps out only those of whom the phone knows nothing, and no longer than it lasts', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  const signInPage = new SignInPage(page);
  await server.maintain('Back at 6 pm');
  await page.goto(addresses.kelvo.phone);
  await signInPage.signIn(maya);
  const message = signInPage.question('We found a problem');
  await expect(message).toContainText("Can't log in, as system maintenance is currently ongoing");
  await message.getByRole('button', { name: 'Ok' }).click();
  await expect(page.getByText('Back at 6 pm')).toBeVisible();

  await server.maintain();
  await signInPage.signIn(maya);
  await expectHarbourWorks(page);
  await expect(page.getByText('Back at 6 pm')).toHaveCount(0);
  await untilStored(page, 'hazardBoard');

  await server.maintain('Back at 8 pm');
  await page.reload();
  await expectHarbourWorks(page);
  await expect(page.getByText('Back at 8 pm')).toBeVisible();
});

test('a network that comes and goes while the app starts signs nobody in anew', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn(maya);
  await expectHarbourWorks(page);
  await untilStored(page, 'hazardBoard');

  let answer = () => {};
  await page.route(/accounts:lookup/, async route => {
    await new Promise<void>(resolve => (answer = resolve));
    await route.continue();
  });
  await page.reload();
  await expectHarbourWorks(page);
  await page.evaluate(() => window.phone.network('none'));
  await page.evaluate(() => window.phone.network('wifi'));
  const told = page.waitForResponse(/users\?firebaseId/);
  answer();
  await told;
  expect(await server.requests('/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword')).toHaveLength(1);
});
