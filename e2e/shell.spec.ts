import { expect, type Page } from '@playwright/test';
import { openNew } from './open-form.ts';
import { test } from './sandbox-test.ts';
import { SandboxServer } from './sandbox-server.ts';
import { SignInPage } from './sign-in-page.ts';

async function signIn(page: Page, address: string, email: string, password?: string) {
  await page.goto(address);
  await new SignInPage(page).signIn(email, password);
}
async function signInToKelvo(page: Page, address: string) {
  await signIn(page, address, 'maya.reid@harbourworks.example');
  // comes with the forms
  await expect(page.getByRole('button', { name: 'Report Incident' })).toBeEnabled();
}

const openMenu = (page: Page) => page.getByRole('button', { name: 'Menu' }).click();
/** The app gives what is under way five seconds first. */
async function skipTidyingUp(page: Page) {
  await expect(page.getByText('Tidying up')).toBeVisible();
  await page.clock.fastForward(5000);
}
const question = (page: Page, title: string) => page.getByRole('alertdialog', { name: title });

test('settings go with their user from one phone to the next', async ({ page, browser, addresses }) => {
  const miles = (page: Page) => page.getByRole('checkbox', { name: 'Use miles' });
  await page.clock.install();
  await signInToKelvo(page, addresses.kelvo.phone);
  await openMenu(page);
  await page.getByText('Settings', { exact: true }).click();
  await miles(page).click();
  await page.getByText('Dark', { exact: true }).click();
  await expect(page.locator('body')).toHaveClass(/dark/);
  await openMenu(page);
  await page.getByText('Sign Out').click();
  await skipTidyingUp(page);
  await expect(page.getByRole('button', { name: 'SIGN IN' })).toBeVisible();

  const otherPhone = await browser.newPage();
  await signInToKelvo(otherPhone, addresses.kelvo.phone);
  await expect(otherPhone.locator('body')).toHaveClass(/dark/);
  await openMenu(otherPhone);
  await otherPhone.getByText('Settings', { exact: true }).click();
  await expect(miles(otherPhone)).toBeChecked();
});

test('a phone that changes hands loses no form unasked, and keeps messages to itself', async ({
  page,
  request,
  addresses,
}) => {
  const answer = (title: string, button: string) => question(page, title).getByRole('button', { name: button }).click();
  await page.clock.install();
  await signInToKelvo(page, addresses.kelvo.phone);
  await page.getByRole('button', { name: 'Check In' }).click();
  await answer('Distance Warning', 'Yes');
  await expect(page.getByRole('button', { name: 'Check Out' })).toBeVisible();

  // the check-out that goes with the user stays on the phone
  await page.evaluate(() => window.phone.network('none'));
  await openMenu(page);
  await page.getByText('Sign Out').dblclick();
  await answer('Warning', 'Ok');
  await skipTidyingUp(page);
  await expect(question(page, 'Warning')).toContainText('You have 1 offline form(s).');
  await answer('Warning', 'Ok');
  await expect(page.getByRole('button', { name: 'SIGN IN' })).toBeVisible();

  await page.evaluate(() => {
    window.phone.network('wifi');
    window.phone.push({ body: 'For Maya only' });
  });
  await new SignInPage(page).signIn('daniel.okafor@harbourworks.example');
  await expect(page.getByRole('heading', { name: 'Hi Daniel' })).toBeVisible();
  await page.evaluate(() => window.phone.push({ body: 'For Daniel' }));
  await expect(page.getByText('Notification: For Daniel')).toBeVisible();
  await expect(page.getByText('For Maya only')).toHaveCount(0);
  const server = new SandboxServer(request, addresses.kelvo.phone);
  const tokens = async () =>
    (await server.saves<{ firebaseMessagingToken: string }>('/api/users/firebaseMessaging')).map(
      ({ firebaseMessagingToken }) => firebaseMessagingToken,
    );
  await expect.poll(tokens).toContain('emulated-phone-1');
});

test('a check-out that a browser cannot save signs nobody out unasked', async ({ page, request, addresses }) => {
  const answer = (title: string, button: string) => question(page, title).getByRole('button', { name: button }).click();
  const address = addresses.kelvo.browser;
  await page.clock.install();
  await signInToKelvo(page, address);
  await page.getByRole('button', { name: 'Check In' }).click();
  await expect(page.getByRole('button', { name: 'Check Out' })).toBeVisible();
  await new SandboxServer(request, address).fail({ method: 'POST', path: '/api/formInstances', status: 500 });
  page.once('dialog', dialog => dialog.accept());
  await openMenu(page);
  await page.getByText('Sign Out').click();
  await answer('Warning', 'Ok');
  await skipTidyingUp(page);
  await expect(question(page, 'Warning')).toContainText('You are still checked in');
  await answer('Warning', 'Cancel');
  await expect(page.getByRole('button', { name: 'Check Out' })).toBeVisible();
});

test('a checklist is remembered before it is due, at the very minute only with permission', async ({
  page,
  addresses,
}) => {
  // a day on which nobody has done anything yet
  await page.clock.install({ time: new Date('2026-06-10T07:30:00+12:00') });
  await page.goto(addresses.ostrel.phone);
  await page.evaluate(() => window.phone.exactAlarms(false));
  await signIn(page, addresses.ostrel.phone, 'aroha.king@fernandember.example', 'ostrel-demo');
  const isExact = () => page.evaluate(() => window.phone.notifications()[0]?.isExactNotification);
  const turnOn = question(page, 'Permission Required').getByRole('button', { name: 'Turn On' });
  await expect(turnOn).toBeVisible();
  expect(await isExact()).toBe(false);
  await turnOn.click();
  await expect.poll(isExact).toBe(true);

  const id = await page.evaluate(() => window.phone.notifications()[0].id);
  await page.clock.runFor('15:01');
  await expect(question(page, 'Opening checks')).toContainText('15 minutes before - Due at 8:00 AM');

  // whoever taps it on the morning after fills in what was due then
  await page.clock.setSystemTime(new Date('2026-06-11T07:05:00+12:00'));
  await page.evaluate(id => window.phone.tapNotification(id), id);
  await expect(page.locator('app-dynamic-form').getByText('Wed 10 Jun 26')).toBeVisible();
});

test('support gets the logs of a phone', async ({ page, request, addresses }) => {
  const address = addresses.kelvo.phone;
  await signInToKelvo(page, address);
  await openMenu(page);
  await page.getByRole('heading', { name: 'Harbour Works' }).click({ clickCount: 5 });
  await page.getByRole('button', { name: 'Send Offline Data and Logs' }).click();
  await expect(page.getByText('Offline data has been sent to the server')).toBeVisible();
  const [logs] = await new SandboxServer(request, address).saves('/api/audit/appLogs');
  expect(logs).toEqual({
    errorLogs: expect.stringContaining('USER_LOADED_FROM_SERVER'),
    localSettings: expect.stringContaining('"autoRefresh":null'),
    offlineData: '',
  });
});

test('what the server pushes and what is scanned shows, and nonsense does not', async ({ page, addresses }) => {
  await signInToKelvo(page, addresses.kelvo.phone);
  await page.evaluate(() => {
    window.phone.push({});
    window.phone.push({ type: 'Escalation' });
    window.phone.openUrl('nonsense');
    window.phone.push({ body: 'The crane comes at ten' });
  });
  await expect(page.getByText('Notification: The crane comes at ten')).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await page.evaluate(() =>
    window.phone.openUrl('https://go.example/?deep_link_sub1=a%26organisationId%3D2&deep_link_sub10=1'),
  );
  await question(page, 'No Results Found').getByRole('button', { name: 'Ok' }).click();
  // a label that is scanned over a form takes nobody away from it
  await openNew(page, 10_001);
  await expect(page.locator('app-question-row').first()).toBeVisible();
  await page.evaluate(() => window.phone.openUrl('https://go.example/?deep_link_sub1=a&deep_link_sub10=1'));
  await expect(question(page, 'Complete Form')).toContainText("Please complete the form you're filling first");
});

test("the browser's Back closes what lies over a page, and loses nothing typed", async ({ page, addresses }) => {
  await signInToKelvo(page, addresses.kelvo.browser);
  await openMenu(page);
  await page.getByText('Sites', { exact: true }).click();
  const add = page.getByRole('button', { name: 'Add', exact: true });
  await expect(add).toBeVisible();

  await openMenu(page);
  // it may still slide in
  await expect(page.getByText('Sign Out')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Sign Out')).toBeHidden();

  await add.click();
  await page.getByRole('button', { name: 'Name *', exact: true }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Quay');
  await page.getByRole('button', { name: 'Save' }).last().click();
  await expect(page.getByRole('button', { name: 'Quay' })).toBeVisible();
  await page.goBack();
  await expect(question(page, 'Unsaved Changes')).toBeVisible();
  await page.goBack();
  await question(page, 'Unsaved Changes').getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByRole('button', { name: 'Quay' })).toHaveCount(0);
  await expect(page).toHaveURL(/site-list$/);

  await page.goBack();
  await expect(page).toHaveURL(/home$/);
});

test("the browser's Back leads to no page that was closed, and the menu's second tap over none", async ({
  page,
  addresses,
}) => {
  await signInToKelvo(page, addresses.kelvo.browser);
  await page.getByText('Hazard Board').click();
  await page.getByRole('button', { name: 'New' }).click();
  await expect(page).toHaveURL(/add-edit-hazard$/);
  await page.locator('app-add-edit-hazard ion-back-button').click();
  await expect(page).toHaveURL(/hazard-board$/);
  await page.goBack();
  await expect(page).toHaveURL(/home$/);

  await openMenu(page);
  await page.getByText('Sites', { exact: true }).evaluate((item: HTMLElement) => {
    item.click();
    item.click();
  });
  await expect(page).toHaveURL(/site-list$/);
  await expect(page.locator('app-home')).toHaveCount(0);
});

test("the browser's Back, tapped twice, asks once whether an edited page may be left", async ({ page, addresses }) => {
  await signInToKelvo(page, addresses.kelvo.browser);
  await openMenu(page);
  await page.getByText('Suppliers', { exact: true }).click();
  await page.getByRole('button', { name: 'Manukau Steel' }).click();
  await page.getByRole('button', { name: /^Contact Person/ }).click();
  await page.getByLabel('Contact Person', { exact: true }).fill('Henry Steel');
  await page.locator('page-edit-field').getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: /^Contact Person/ })).toContainText('Henry Steel');
  await page.goBack();
  await expect(question(page, 'Unsaved Changes')).toBeVisible();
  await page.goBack();
  await question(page, 'Unsaved Changes').getByRole('button', { name: 'Yes' }).click();
  await expect(page).toHaveURL(/home$/);
});

test('what a notification opens closes an editor first, unless the user keeps its changes', async ({
  page,
  addresses,
}) => {
  await signInToKelvo(page, addresses.kelvo.phone);
  await openMenu(page);
  await page.getByText('Sites', { exact: true }).click();
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByRole('button', { name: 'Name *', exact: true }).click();
  await page.getByRole('textbox', { name: 'Name' }).fill('Quay');
  await page.evaluate(() => window.phone.push({ bulletin: '{}' }, true));
  await question(page, 'Unsaved Changes').getByRole('button', { name: 'No' }).click();
  await page.getByRole('button', { name: 'Save' }).last().click();
  const editor = page.getByRole('button', { name: 'Quay' });
  await expect(editor).toBeVisible();

  await openNew(page, 10_014);
  await question(page, 'Unsaved Changes').getByRole('button', { name: 'No' }).click();
  await expect(question(page, 'Unsaved Changes')).toHaveCount(0);
  await expect(editor).toBeVisible();
  await expect(page).toHaveURL(/site-list$/);
  // there is nothing to keep in a field that was only looked at
  await editor.click();
  await expect(page.getByRole('textbox', { name: 'Name' })).toBeFocused();
  await page.evaluate(() => window.phone.push({ type: 'Escalation', formId: '10014', formName: 'Delivery' }));
  await question(page, 'Delivery').getByRole('button', { name: 'Open Form' }).click();
  await question(page, 'Unsaved Changes').getByRole('button', { name: 'Yes' }).click();
  await expect(page).toHaveURL(/dynamic-form$/);
  await expect(editor).toHaveCount(0);
});

test('a page whose code cannot be fetched says so, and opens once it can be', async ({ page, addresses }) => {
  const failure = question(page, 'We found a problem');
  await page.route('**/*.js', async route => {
    const response = await route.fetch();
    const isSettings = (await response.text()).includes('app-settings');
    await (isSettings ? route.abort() : route.fulfill({ response }));
  });
  await signInToKelvo(page, addresses.kelvo.browser);
  await openMenu(page);
  await page.getByText('Settings', { exact: true }).click();
  await expect(failure).toContainText('This page could not be opened.');
  await page.unrouteAll({ behavior: 'wait' });
  const start = page.waitForEvent('load');
  await failure.getByRole('button', { name: 'Try again' }).click();
  await start;
  await openMenu(page);
  await page.getByText('Settings', { exact: true }).click();
  await expect(page.getByRole('checkbox', { name: 'Use miles' })).toBeVisible();
});

test('a tab that stays open over an update goes on with its form, and starts anew over nothing unsaved', async ({
  page,
  addresses,
}) => {
  // past midnight, the app asks which day is closed
  await page.clock.install({ time: new Date('2026-06-10T21:40:00+12:00') });
  await signIn(page, addresses.ostrel.browser, 'aroha.king@fernandember.example', 'ostrel-demo');
  const pinPage = page.waitForResponse(
    async response => response.url().endsWith('.js') && (await response.text()).includes('app-pin-entry'),
  );
  await page.getByText('Closing checks').click();
  await pinPage;
  await page.route('**/*.js', route => route.fulfill({ status: 404 }));
  const editor = page.locator('page-edit-field');
  const answer = async (text: string) => {
    await page.locator('app-question-row', { hasText: 'For the morning' }).click();
    await editor.getByRole('textbox').fill(text);
  };
  await answer('Order flour');
  await editor.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: /Save Draft/ }).click();
  await expect(page.getByText('Select Person To Sign')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Select Person To Sign')).toHaveCount(0);

  await answer('Order flour and yeast');
  await editor.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Add a Note' }).click();
  await page.getByRole('button', { name: 'Add saved text' }).click();
  await question(page, 'We found a problem').getByRole('button', { name: 'Reload' }).click();
  await question(page, 'Unsaved Changes').getByRole('button', { name: 'No' }).click();
  await expect(editor.getByRole('textbox')).toHaveValue('Order flour and yeast');
});
