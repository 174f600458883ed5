import { type APIRequestContext, expect, type Page } from '@playwright/test';
import { readQrCode } from './read-qr-code.ts';
import { test } from './sandbox-test.ts';

async function open(page: Page, address: string, menuEntry: string) {
  await page.goto(address);
  await page.getByPlaceholder('Email Address').fill('maya.reid@harbourworks.example');
  await page.getByPlaceholder('Password').fill('kelvo-demo');
  await page.getByPlaceholder('Password').press('Enter');
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText(menuEntry, { exact: true }).click();
}

async function enter(page: Page, field: RegExp, question: string, text: string) {
  await page.getByRole('button', { name: field }).click();
  await page.getByLabel(question, { exact: true }).fill(text);
  await page.locator('page-edit-field').getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('page-edit-field')).toHaveCount(0);
}

const fail = (request: APIRequestContext, address: string, fault: object) =>
  request.post(`${address}/sandbox/faults`, { data: [{ times: 1, ...fault }] });

test('what was typed about a person outlasts a late record and a refused save', async ({
  page,
  request,
  addresses,
}) => {
  const address = addresses.kelvo.browser;
  await open(page, address, 'Users');
  const person = page.getByRole('button', { name: 'Tomasz Zielinski' });
  await expect(person).toBeVisible();
  await fail(request, address, { method: 'GET', path: '/api/staffs', delay: 2500 });
  await person.click();
  await enter(page, /^Last Name/, 'Last Name', 'nowak');
  // the server has told of the person by now
  await expect(page.getByText('Site safety plan')).toBeVisible();
  await expect(page.getByRole('button', { name: /^Initials/ })).toContainText('TN');

  await fail(request, address, { method: 'POST', path: '/api/staffs', status: 500 });
  const save = page.getByRole('button', { name: 'Save (3 of 3)' });
  await save.click();
  await expect(page.getByText('Tomasz nowak could not be saved')).toBeVisible();
  await save.click();
  await expect(page.getByRole('button', { name: 'Tomasz nowak' })).toBeVisible();
});

test("an invitation keeps what was typed until the server takes it, and a newcomer's phone reads it", async ({
  page,
  request,
  addresses,
}) => {
  await open(page, addresses.kelvo.phone, 'Users');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await enter(page, /^First Name/, 'First Name', 'Zoe');
  await enter(page, /^Last Name/, 'Last Name', 'Marsh');
  await enter(page, /^Email/, 'Email', 'sina.leota@harbourworks.example');
  const invite = page.getByRole('button', { name: 'Generate QR Invite' });
  await invite.click();
  const refusal = page.getByRole('alertdialog', { name: 'ERROR' });
  await expect(refusal).toContainText('There is a user with that email already');
  await refusal.getByRole('button', { name: 'Ok' }).click();
  await enter(page, /^Email/, 'Email', 'zoe+site@harbourworks.example');
  await fail(request, addresses.kelvo.phone, { path: '/api/users/createUser', dropReply: true });
  await invite.click();
  await expect(refusal).toContainText('Please try again');
  await refusal.getByRole('button', { name: 'Ok' }).click();
  await invite.click();
  await refusal.getByRole('button', { name: 'Show the code for Zoe' }).click();
  await expect(page.getByText('Hi Zoe')).toBeVisible();
  expect(await readQrCode(page)).toMatch(/\?deep_link_sub1=zoe%2Bsite%40harbourworks\.example(&deep_link_sub3=\d+)?$/);
});

test('a late reply about one supplier never reaches the next one', async ({ page, request, addresses }) => {
  const address = addresses.kelvo.browser;
  await open(page, address, 'Suppliers');
  await page.getByRole('button', { name: 'Kauri Timber Merchants' }).click();
  await enter(page, /^Contact Person/, 'Contact Person', 'Ruth Kauri');
  await fail(request, address, { method: 'POST', path: '/api/suppliers', delay: 2500 });
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('alertdialog', { name: 'Unsaved Changes' }).getByRole('button', { name: 'Yes' }).click();
  await page.getByRole('button', { name: 'Manukau Steel' }).click();
  await expect(page.getByText('Kauri Timber Merchants has been saved')).toBeVisible();
  await expect(page.getByText('Reinforcing steel')).toBeVisible();
  await enter(page, /^Contact Person/, 'Contact Person', 'Henry Steel');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Manukau Steel has been saved')).toBeVisible();
  const saves = await (await request.get(`${address}/sandbox/requests?path=/api/suppliers`)).json();
  expect(saves.at(-1).body).toMatchObject({ name: 'Manukau Steel', contactName: 'Henry Steel' });
});
