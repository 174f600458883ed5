import { expect, type Page } from '@playwright/test';
import { readQrCode } from './read-qr-code.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

async function signIn(page: Page, address: string, email = 'maya.reid@harbourworks.example') {
  await page.goto(address);
  await new SignInPage(page).signIn(email);
  await expect(page.getByRole('button', { name: 'Harbour Bridge North' })).toBeVisible();
}

async function openSites(page: Page) {
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText('Sites', { exact: true }).click();
}

const siteRow = (page: Page, name: string) => page.locator('app-site-finder').getByRole('button', { name });
const editor = (page: Page) => page.locator('app-add-edit-site');
const question = (page: Page, title: string) => page.getByRole('alertdialog', { name: title });

async function rename(page: Page, name: string) {
  await editor(page).getByRole('button', { name: 'Name *' }).click();
  await page.getByLabel('Site Name').fill(name);
  await page.locator('page-edit-field').getByRole('button', { name: 'Save' }).click();
}

test('a protected site is chosen only with its PIN', async ({ page, addresses }) => {
  await signIn(page, addresses.kelvo.phone);
  await page.getByRole('button', { name: 'Harbour Bridge North' }).click();
  await siteRow(page, 'Silo Park Tower').click();
  await expect(page.getByText('Enter PIN for Silo Park Tower')).toBeVisible();
  await page.keyboard.type('1111');
  await expect(page.getByText('Wrong PIN')).toBeVisible();
  await page.keyboard.type('4826');
  await expect(page.getByRole('button', { name: 'Silo Park Tower' })).toBeVisible();
});

test('what was typed about a site stays until the server has it', async ({ page, request, addresses }) => {
  await signIn(page, addresses.kelvo.browser);
  await openSites(page);
  await siteRow(page, 'Onewa Road Drainage').click();
  const save = editor(page).getByRole('button', { name: 'Save' });
  // neither a look at a field nor blanks are a change
  await editor(page).getByRole('button', { name: 'Name *' }).click();
  await expect(page.getByLabel('Site Name')).toBeFocused();
  await page.keyboard.press('Enter');
  await editor(page).getByLabel('Address', { exact: true }).fill('  ');
  await editor(page).getByLabel('Address', { exact: true }).blur();
  await expect(editor(page).getByLabel('Address', { exact: true })).toHaveValue(/Onewa Road/);
  await expect(save).toBeDisabled();

  await rename(page, 'yard and workshop');
  const refusal = question(page, 'Duplicate Name');
  await expect(refusal).toContainText('You already have a Site with the name yard and workshop');
  await refusal.getByRole('button', { name: 'OK' }).click();

  await rename(page, 'Onewa Road Culvert');
  const body = JSON.stringify({ Error: { message: 'Closed for today' } });
  const server = new SandboxServer(request, addresses.kelvo.browser);
  await server.fail({ method: 'POST', path: '/api/sites', status: 400, body, times: 1 });
  await save.click();
  await expect(page.getByText('Error - Onewa Road Culvert - Closed for today')).toBeVisible();
  await server.fail({ method: 'POST', path: '/api/sites', delay: 2500, times: 1 });
  await save.click();
  await page.goBack();
  // for as long as there is something to lose
  await expect(question(page, 'Unsaved Changes')).toBeVisible();
  await expect(editor(page)).toHaveCount(0);
  await expect(siteRow(page, 'Onewa Road Culvert')).toBeVisible();
});

test('a site is saved once, however often "Save" is hit while the page closes', async ({
  page,
  request,
  addresses,
}) => {
  await signIn(page, addresses.kelvo.browser);
  await openSites(page);
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await rename(page, 'Tank Farm');
  const save = editor(page).getByRole('button', { name: 'Save' });
  await expect(save).toBeEnabled();
  const { x, y } = (await save.boundingBox())!;
  while (await editor(page).count()) await page.mouse.click(x + 20, y + 20);
  await expect(siteRow(page, 'Tank Farm')).toHaveCount(1);
  expect(await new SandboxServer(request, addresses.kelvo.browser).saves('/api/sites')).toHaveLength(1);
});

test("a visitor's phone reads the code of the site's register", async ({ page, addresses }) => {
  await signIn(page, addresses.kelvo.phone);
  await openSites(page);
  await siteRow(page, 'Harbour Bridge North').click();
  await page.getByRole('button', { name: 'Show QR Code' }).click();
  expect(await readQrCode(page)).toBe('https://register.kelvo.example?s=HBN4');
});

test("an evacuation never takes an earlier list, or another site's, for who is there now", async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.browser);
  const failOnce = () => server.fail({ path: '/api/sites/checkedInUsers', status: 500, times: 1 });
  const people = page.locator('app-checkin-users');
  const close = async () => {
    await people.getByRole('button', { name: 'Close' }).click();
    await expect(people).toHaveCount(0);
  };
  await signIn(page, addresses.kelvo.browser);
  await openSites(page);
  await siteRow(page, 'Harbour Bridge North').click();
  await page.getByRole('button', { name: 'Checkins' }).click();
  await expect(people).toContainText('Daniel Okafor');
  await close();

  await failOnce();
  await page.getByRole('button', { name: 'Checkins' }).click();
  await expect(people.getByRole('alert')).toContainText('This list is an earlier one');
  await expect(people).toContainText('Daniel Okafor');
  await people.getByRole('button', { name: 'Try again' }).click();
  await expect(people.getByRole('alert')).toHaveCount(0);
  await close();
  await editor(page).getByRole('button', { name: 'Cancel' }).click();

  await failOnce();
  await siteRow(page, 'Wynyard Quarter Apartments').click();
  await page.getByRole('button', { name: 'Checkins' }).click();
  await expect(people).toContainText('The list could not be loaded');
  await expect(people).not.toContainText('Daniel Okafor');
  await people.getByRole('button', { name: 'Try again' }).click();
  await expect(people).toContainText('Checked In (0)');
});

test('a visit begun without a network is uploaded and then ended as the same one', async ({
  page,
  request,
  addresses,
}) => {
  const address = addresses.kelvo.phone;
  const server = new SandboxServer(request, address);
  const sentVisits = async () => (await server.saves('/api/formInstances*')).flat();
  await signIn(page, address);
  const checkIn = page.getByRole('button', { name: 'Check In' });
  await expect(checkIn).toBeEnabled();
  await page.evaluate(() => window.phone.network('none'));
  // the second tap asks nothing anew
  await checkIn.dblclick();
  await question(page, 'Distance Warning').getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByRole('button', { name: 'Check Out' })).toBeVisible();
  expect(await sentVisits()).toEqual([]);

  await page.evaluate(() => window.phone.network('wifi'));
  await expect(page.getByText('1 form(s) have been uploaded to the server.')).toBeVisible({ timeout: 15_000 });
  await page.getByRole('button', { name: 'Check Out' }).click();
  await expect(checkIn).toBeVisible();
  expect(await sentVisits()).toEqual([
    expect.not.objectContaining({ isComplete: true }),
    expect.objectContaining({ isComplete: true, formInstanceId: expect.any(Number) }),
  ]);
});

test('a browser without a network does not pretend to have checked in', async ({ page, context, addresses }) => {
  await signIn(page, addresses.kelvo.browser);
  const told = page.waitForEvent('dialog').then(async dialog => {
    await dialog.accept();
    return dialog.message();
  });
  await expect(page.getByRole('button', { name: 'Check In' })).toBeEnabled();
  await context.setOffline(true);
  await page.getByRole('button', { name: 'Check In' }).click();
  expect(await told).toContain('we cannot save this Form');
  await expect(page.getByRole('button', { name: 'Check In' })).toBeEnabled();
});
