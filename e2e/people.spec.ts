/*
 * Covers editing staff and suppliers, inviting a newcomer, and signing by PIN, with the server
 * late, refusing or silent at awkward moments. The helpers sign in, open a menu entry and fill one
 * field at a time, each on its own edit page. Around them, the tests set a fault just before the
 * step it should hit, or hold a reply back with a route until they release it. What they check is
 * that typed text survives, that late replies land where they belong, and that the stored staff
 * list serves until a new one comes.
 */
import { expect, type Page } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';
import type { Staff } from '../src/app/people/staff.ts';
import { readQrCode } from './read-qr-code.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';
import { untilStored } from './stored-lists.ts';

async function open(page: Page, address: string, menuEntry: string) {
  await page.goto(address);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText(menuEntry, { exact: true }).click();
}

/**
 * The button is found by a pattern because its name can hold more than the label, such as the
 * current value. The last line waits until the edit page is gone; otherwise a following call could
 * meet two of them.
 */
async function enter(page: Page, field: RegExp, question: string, text: string) {
  await page.getByRole('button', { name: field }).click();
  await page.getByLabel(question, { exact: true }).fill(text);
  await page.locator('page-edit-field').getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('page-edit-field')).toHaveCount(0);
}

async function addTraining(page: Page, resource: string) {
  await page.getByRole('button', { name: '+ Add New' }).click();
  await page.getByRole('button', { name: 'Add Resource' }).click();
  await page.getByRole('button', { name: resource, exact: true }).click();
  await page.locator('page-edit-field').getByRole('button', { name: 'Save' }).click();
  await expect(page.locator('removable-row', { hasText: resource })).toBeVisible();
}

test('what was typed about a person outlasts a late record and a refused save', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.browser);
  await open(page, addresses.kelvo.browser, 'Users');
  const person = page.getByRole('button', { name: 'Tomasz Zielinski' });
  await expect(person).toBeVisible();
  // Delays one GET, so that the new last name is entered while the person's record may still be on
  // its way. The late record must then not overwrite it.
  await server.fail({ method: 'GET', path: '/api/staffs', delay: 2500, times: 1 });
  await person.click();
  await enter(page, /^Last Name/, 'Last Name', 'nowak');
  // the server has told of the person by now
  await expect(page.getByText('Site safety plan')).toBeVisible();
  // The initials follow the typed name, in capitals although "nowak" was entered in lower case.
  await expect(page.getByRole('button', { name: /^Initials/ })).toContainText('TN');

  await addTraining(page, 'Emergency response plan');
  // This save is refused with a 500, and the person stays open with the changes. The next one
  // loses its reply, yet the list must show the new name.
  await server.fail({ method: 'POST', path: '/api/staffs', status: 500, times: 1 });
  const save = page.getByRole('button', { name: 'Save (3 of 3)' });
  await save.click();
  await expect(page.getByText('Tomasz nowak could not be saved')).toBeVisible();
  await server.fail({ method: 'POST', path: '/api/staffs', dropReply: true, times: 1 });
  await save.click();
  await page.getByRole('button', { name: 'Tomasz nowak' }).click();

  // a training is there at once, and gone at once: who leaves then is not asked
  await addTraining(page, 'Slinging a load');
  const training = page.locator('removable-row', { hasText: 'Emergency response plan' });
  await training.getByRole('button', { name: 'Delete' }).click();
  await new SignInPage(page).question('Confirm').getByRole('button', { name: 'Yes' }).click();
  await expect(training).toHaveCount(0);
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.locator('app-add-edit-staff')).toHaveCount(0);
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
  // This address already has an account, so the first attempt is refused.
  await enter(page, /^Email/, 'Email', 'sina.leota@harbourworks.example');
  const invite = page.getByRole('button', { name: 'Generate QR Invite' });
  await invite.click();
  // The same locator serves three dialogs in turn. Each of the first two is closed before the next
  // press, so the text checked is that of the latest attempt.
  const refusal = page.getByRole('alertdialog', { name: 'ERROR' });
  await expect(refusal).toContainText('There is a user with that email already');
  await refusal.getByRole('button', { name: 'Ok' }).click();
  await enter(page, /^Email/, 'Email', 'zoe+site@harbourworks.example');
  const server = new SandboxServer(request, addresses.kelvo.phone);
  // The reply to the second attempt is lost, so the app cannot tell whether Zoe was created. The
  // third attempt must still lead to her code instead of a dead end.
  await server.fail({ path: '/api/users/createUser', dropReply: true, times: 1 });
  await invite.click();
  await expect(refusal).toContainText('Please try again');
  await refusal.getByRole('button', { name: 'Ok' }).click();
  await invite.click();
  await refusal.getByRole('button', { name: 'Show the code for Zoe' }).click();
  await expect(page.getByText('Hi Zoe')).toBeVisible();
  // The address has to be encoded: a bare plus sign in a query is commonly read as a space, so "+"
  // must appear as %2B and "@" as %40. The second parameter may be absent. An unreadable picture
  // gives undefined, which fails the match.
  expect(await readQrCode(page)).toMatch(/\?deep_link_sub1=zoe%2Bsite%40harbourworks\.example(&deep_link_sub3=\d+)?$/);
  await page.getByRole('button', { name: 'Done' }).click();
  await expect(page.getByRole('button', { name: 'Zoe Marsh' })).toBeVisible();
});

test('a late reply about one supplier never reaches the next one', async ({ page, request, addresses }) => {
  const server = new SandboxServer(request, addresses.kelvo.browser);
  await open(page, addresses.kelvo.browser, 'Suppliers');
  await page.getByRole('button', { name: 'Kauri Timber Merchants' }).click();
  await enter(page, /^Contact Person/, 'Contact Person', 'Ruth Kauri');
  // The delay leaves time to cancel and open the next supplier before the reply about this one
  // arrives.
  await server.fail({ method: 'POST', path: '/api/suppliers', delay: 2500, times: 1 });
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('alertdialog', { name: 'Unsaved Changes' }).getByRole('button', { name: 'Yes' }).click();
  await page.getByRole('button', { name: 'Manukau Steel' }).click();
  await expect(page.getByText('Kauri Timber Merchants has been saved')).toBeVisible();
  // Checked after the late reply has shown its message: the page still holds the data of Manukau
  // Steel.
  await expect(page.getByText('Reinforcing steel')).toBeVisible();
  await enter(page, /^Contact Person/, 'Contact Person', 'Henry Steel');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Manukau Steel has been saved')).toBeVisible();
  // The last POST must pair the second supplier's name with its own contact. A mix-up would show
  // here as the first supplier's name or contact.
  expect((await server.saves('/api/suppliers')).at(-1)).toMatchObject({
    name: 'Manukau Steel',
    contactName: 'Henry Steel',
  });
});

test('at a site, whoever signs before the staff list is there needs no PIN either', async ({ page, addresses }) => {
  // The promise runs its function at once, so sendStaff is set before it is used; the exclamation
  // mark tells TypeScript so.
  let sendStaff!: () => void;
  const isSent = new Promise<void>(resolve => (sendStaff = resolve));
  // Holds back requests for the staff list until sendStaff is called. After that the promise stays
  // resolved, and later requests pass without waiting.
  await page.route('**/api/staffs?organisationId=*', async route => {
    await isSent;
    await route.continue();
  });
  // at night, the app asks for which day the site is locked up
  await page.clock.install({ time: new Date('2026-06-10T16:40:00+12:00') });
  await page.goto(addresses.kelvo.browser);
  await new SignInPage(page).signIn('sina.leota@harbourworks.example');
  await page.getByRole('button', { name: 'To Do List' }).click();
  await page.getByRole('button', { name: 'Site lock-up' }).click();
  await page.locator('app-dynamic-form').getByRole('checkbox').first().click();
  await page.getByRole('button', { name: /Save Draft/ }).click();
  await expect(page.getByText('Select Person To Sign')).toBeVisible();
  // Released only once the app has asked who signs, so the list arrives with that question open.
  // The save must then finish without a PIN.
  sendStaff();
  await expect(page.getByText('Site lock-up has been saved')).toBeVisible();
});

test('a kitchen signs by PIN right after a restart on a bad line, and with a new one once the server has told', async ({
  page,
  addresses,
}) => {
  await page.goto(addresses.ostrel.phone);
  await new SignInPage(page).signIn('aroha.king@fernandember.example', demoPasswords.ostrel);
  const openStaff = async () => {
    await page.getByRole('button', { name: 'Menu', exact: true }).click();
    await page.getByRole('navigation').getByText('Staff', { exact: true }).click();
    await page.getByRole('button', { name: 'Emi Watanabe' }).click();
    await page.locator('app-staff-roster').getByRole('button', { name: 'Aroha King' }).first().click();
    await expect(page.getByRole('img', { name: '0 of 4 digits' })).toBeVisible();
  };
  await openStaff();
  // The reload below needs a stored list to check PINs against, so the test waits for it here.
  await untilStored(page, 'staffs');

  let answer!: () => void;
  const isAnswered = new Promise<void>(resolve => (answer = resolve));
  // Fetches the real reply, gives each person the PIN 9753 and keeps the result back until answer
  // is called. It is set before the reload, so that the restarted app cannot get the list
  // unchanged.
  await page.route('**/api/staffs?organisationId=*', async route => {
    const reply = await route.fetch();
    const staffs = ((await reply.json()) as Staff[]).map(staff => ({ ...staff, pin: '9753' }));
    await isAnswered;
    await route.fulfill({ response: reply, json: staffs });
  });
  await page.reload();
  await openStaff();
  // Refused, because the new list is still held back and the app can judge by the stored one
  // alone.
  await page.keyboard.type('9753');
  await expect(page.getByText('Wrong PIN')).toBeVisible();
  answer();
  // Nothing on the screen tells when the new list has taken effect, so the PIN is typed again in
  // each round. The short timeout keeps a round that came too early from using up the time.
  await expect(async () => {
    await page.keyboard.type('9753');
    await expect(page.getByRole('button', { name: /^Save/ })).toBeVisible({ timeout: 1000 });
  }).toPass();
});
