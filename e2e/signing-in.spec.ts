import { expect, type Page } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';
import type { Fault } from '../sandbox/faults.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';
import { untilStored } from './stored-lists.ts';

const maya = 'maya.reid@harbourworks.example';
const grace = 'grace.tan@meridian.example';
const ines = 'ines.carver@tideway.example';

interface Trouble {
  password?: string;
  faults?: Fault[];
  title?: string;
  text: string;
}

const unsentForms = (page: Page) => page.evaluate(() => window.phone.sql('ostrel.dbs', 'SELECT * FROM FORM_INSTANCE'));

/** As an earlier run of the app has left it. */
async function leaveUnsentForm(page: Page, organisationId: number): Promise<void> {
  const form = JSON.stringify({ formName: 'Roller daily check', organisationId });
  await page.evaluate(
    form => window.phone.sql('ostrel.dbs', 'INSERT INTO FORM_INSTANCE VALUES (5, ?, 1)', [form]),
    form,
  );
}

for (const { edition, email, firstPage, hasSites } of [
  { edition: 'kelvo', email: maya, firstPage: /home$/, hasSites: true },
  { edition: 'ostrel', email: 'aroha.king@fernandember.example', firstPage: /checklist$/, hasSites: false },
] as const) {
  test(`${edition} asks who signs in, then for all of their organisation`, async ({ page, request, addresses }) => {
    const server = new SandboxServer(request, addresses[edition].browser);
    const errors: string[] = [];
    page.on('console', message => message.type() === 'error' && errors.push(message.text()));
    await page.goto(addresses[edition].browser);
    await new SignInPage(page).signIn(email, demoPasswords[edition]);
    await expect(page).toHaveURL(firstPage);
    await expect.poll(() => server.requests('/api/resources')).toHaveLength(1);

    const [user, constants, organisation, ...lists] = await server.requests();
    expect(user).toMatchObject({ path: '/api/users', query: { deviceInfo: 'pc, development', v: '4' } });
    expect(user.headers).toMatchObject({ organisationid: '', organisationgroupid: '', ianatimezone: '' });
    expect(constants.path).toBe('/api/globalConstants');
    expect(organisation).toMatchObject({ path: '/api/organisations', query: { loadStaticData: 'true' } });
    for (const { headers } of lists) {
      expect(headers).toMatchObject({
        organisationid: organisation.query['id'],
        ianatimezone: 'Pacific/Auckland',
        appversion: '4.4.0',
      });
    }
    expect(lists.some(({ path }) => path === '/api/sites')).toBe(hasSites);

    await page.goBack();
    await expect(page).toHaveURL(firstPage);
    expect(errors).toEqual([]);
  });
}

test('whatever keeps people out is explained, and keeps nobody out for longer', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.browser);
  const signInPage = new SignInPage(page);
  await page.goto(addresses.kelvo.browser);
  const wrongPassword: Trouble = { password: 'wrong', title: 'Password is incorrect', text: 'try again' };
  const noOrganisation = { path: '/api/organisations', body: '[]' };
  const troubles: Trouble[] = [
    wrongPassword,
    wrongPassword,
    { faults: [{ path: '/api/users', body: '[]' }], text: 'This account is not available for this environment.' },
    {
      faults: [{ path: '/api/users', status: 403, body: '{"error":"Your licence has ended"}' }],
      text: 'licence has ended',
    },
    {
      // the two are asked for together, and the device would keep the organisation
      faults: [{ path: '/api/globalConstants', body: '<html>' }, noOrganisation],
      text: 'we could not load your configuration',
    },
    { faults: [noOrganisation], text: 'There was an error loading organisation details' },
  ];
  for (const { password, faults = [], title = 'We found a problem', text } of troubles) {
    await server.fail(...faults);
    await signInPage.signIn(maya, password);
    const message = signInPage.question(title);
    await expect(message).toContainText(text);
    await message.getByRole('button', { name: 'Ok' }).click();
    await expect(message).toHaveCount(0);
  }
  await server.fail();
  await signInPage.signIn(maya);
  await expect(page).toHaveURL(/home$/);
});

test('a phone shows nobody what it holds of somebody who only closed the app', async ({ page, request, addresses }) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  const signInPage = new SignInPage(page);
  await page.goto(addresses.kelvo.phone);
  await signInPage.signIn(maya);
  await expect(page.getByRole('button', { name: 'Harbour Bridge North' })).toBeVisible();
  await leaveUnsentForm(page, 11);

  const refusal = { path: '/api/users', status: 403, body: '{"error":"Your licence has ended"}', times: 1 };
  await server.fail(refusal, { path: '/api/sites', status: 500 });
  await page.reload();
  const message = signInPage.question('We found a problem');
  await expect(message).toContainText('Your licence has ended');
  await message.getByRole('button', { name: 'Ok' }).click();
  await signInPage.signIn(grace);
  await signInPage.question('Warning').getByRole('button', { name: 'Cancel' }).click();
  await expect(signInPage.question('Warning')).toHaveCount(0);
  expect(await unsentForms(page)).toHaveLength(1);

  await signInPage.signIn(grace);
  await signInPage.question('Warning').getByRole('button', { name: 'Ok' }).click();
  await expect(page.getByRole('heading', { name: 'Hi Grace' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Select Site...' })).toBeVisible();
  expect(await unsentForms(page)).toHaveLength(0);
});

test('a restart stays in the organisation, and forms that wait on the phone are not lost unasked', async ({
  page,
  addresses,
}) => {
  const signInPage = new SignInPage(page);
  await page.goto(addresses.kelvo.phone);
  await signInPage.signIn(ines);
  await signInPage.chooseOrganisation('Tideway Roading');
  await expect(page).toHaveURL(/to-do-list$/);

  await leaveUnsentForm(page, 12);
  await untilStored(page, 'signedInAccount', 'staticOrganisationDetails');
  await page.reload();
  await expect(page).toHaveURL(/to-do-list$/);
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByText('Switch', { exact: true }).click();
  await signInPage.question('Warning').getByRole('button', { name: 'Cancel' }).click();
  await expect(signInPage.question('Warning')).toHaveCount(0);
  expect(await unsentForms(page)).toHaveLength(1);
});

test('somebody with two organisations switches in all tabs without signing in again', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.browser);
  const signInPage = new SignInPage(page);
  await page.clock.install();
  await page.goto(addresses.kelvo.browser);
  await signInPage.signIn(ines);
  await signInPage.chooseOrganisation('Harbour Works');
  await expect(page.getByRole('button', { name: 'Harbour Bridge North' })).toBeVisible();
  const otherTab = await page.context().newPage();
  await otherTab.goto(addresses.kelvo.browser);
  await expect(otherTab.getByRole('button', { name: 'Harbour Bridge North' })).toBeVisible();

  const switchTo = async (name: string) => {
    await page.getByRole('button', { name: 'Menu', exact: true }).click();
    await page.getByText('Switch', { exact: true }).click();
    await signInPage.chooseOrganisation(name);
  };
  await otherTab.getByRole('button', { name: 'Messages' }).click();
  await otherTab.getByRole('button', { name: 'Add', exact: true }).click();
  await otherTab.getByRole('textbox', { name: 'Message' }).fill('The crane');
  await switchTo('Tideway Roading');
  await expect(signInPage.question('Unsaved Changes')).toContainText('in another tab');
  await signInPage.question('Unsaved Changes').getByRole('button', { name: 'Ok' }).click();
  await otherTab.getByRole('textbox', { name: 'Message' }).fill('');

  await switchTo('Tideway Roading');
  await expect(page.getByText('Tidying up')).toBeVisible();
  await page.clock.fastForward('00:05');
  for (const tab of [page, otherTab]) {
    await expect(tab.getByRole('button', { name: 'Esmonde Road Resurfacing' })).toBeVisible();
  }
  expect(await server.requests('/identitytoolkit.googleapis.com/v1/accounts:signInWithPassword')).toHaveLength(1);
});

test('a sign-out in one tab of a browser is one in all of them', async ({ page, addresses }) => {
  const otherTab = await page.context().newPage();
  await page.clock.install();
  await page.goto(addresses.kelvo.browser);
  await new SignInPage(page).signIn(maya);
  await expect(page).toHaveURL(/home$/);
  await otherTab.goto(`${addresses.kelvo.browser}/home`);
  await expect(otherTab).toHaveURL(/home$/);

  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByText('Sign Out', { exact: true }).click();
  await expect(page.getByText('Tidying up')).toBeVisible();
  await page.clock.fastForward('00:05');
  await expect(otherTab).toHaveURL(/login$/);
});

test('whoever signs in on a full computer stays signed in', async ({ page, addresses }) => {
  const origin = addresses.kelvo.browser;
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  await page.goto(origin);
  const notice = new SignInPage(page).question('We found a problem');
  await notice.getByRole('button').click();
  await new SignInPage(page).signIn(maya);
  await expect(page).toHaveURL(/home$/);
  await page.reload();
  await notice.getByRole('button').click();
  await expect(page).toHaveURL(/home$/);
  await expect(page.getByText('Hi Maya')).toBeVisible();
});

test('whoever has opened an organisation in one tab stays there when another tab opens none', async ({
  page,
  addresses,
}) => {
  const otherTab = await page.context().newPage();
  await otherTab.goto(addresses.kelvo.browser);
  await page.goto(addresses.kelvo.browser);
  await new SignInPage(page).signIn(ines);
  await new SignInPage(page).chooseOrganisation('Tideway Roading');
  await expect(page).toHaveURL(/to-do-list$/);
  await new SignInPage(otherTab).question('Select organisation').getByRole('button', { name: 'Cancel' }).click();
  await expect(otherTab.getByRole('alertdialog')).toHaveCount(0);
  const news = page.waitForResponse(/users\?firebaseId/);
  await page.reload();
  await expect(page).toHaveURL(/to-do-list$/);
  await news;
  await expect(page).toHaveURL(/to-do-list$/);
});

test('"Logging In" is over once the organisation is there, though its forms still load', async ({
  page,
  request,
  addresses,
}) => {
  await new SandboxServer(request, addresses.kelvo.browser).fail({ path: '/api/forms/*', delay: 5000 });
  // everything before them is there in no time, however busy the machine
  await page.clock.setFixedTime(Date.now());
  await page.goto(addresses.kelvo.browser);
  await new SignInPage(page).signIn(maya);
  const overlay = page.locator('ion-loading');
  await expect(overlay).toHaveText('Logging In');
  await expect(page).toHaveURL(/home$/);
  await expect(overlay).toHaveText('');
});

test('whoever signs in before the rest of the app is there gets in, and not who was here before', async ({
  page,
  addresses,
}) => {
  const signInPage = new SignInPage(page);
  await page.goto(addresses.kelvo.browser);
  await signInPage.signIn(maya);
  await expect(page.getByRole('heading', { name: 'Hi Maya' })).toBeVisible();

  let fetchRest = () => {};
  const rest = new Promise<void>(resolve => (fetchRest = resolve));
  await page.route('**/*.js', async route => {
    if (await page.locator('app-login').count()) await rest;
    await route.continue();
  });
  await page.reload();
  await expect(page.getByText('Opening your account…')).toBeVisible();
  await expect(page.getByPlaceholder('Password')).toBeHidden();
  await signInPage.signIn('daniel.okafor@harbourworks.example');
  await expect(page.locator('ion-loading')).toHaveText('Logging In');
  fetchRest();
  await expect(page.getByRole('heading', { name: 'Hi Daniel' })).toBeVisible();
});

test('whoever loses the line before the rest of the app is there is told, and gets in once it is back', async ({
  page,
  addresses,
}) => {
  let line: 'there' | 'lost' | 'back' = 'there';
  await page.route('**/*', async route => {
    const isPage = route.request().isNavigationRequest();
    if (line === 'there' && !isPage && (await page.getByPlaceholder('Password').isVisible())) line = 'lost';
    await (line === 'lost' ? route.abort() : route.continue());
  });
  await page.goto(addresses.kelvo.browser);
  await expect(page.getByText('Please check your network connection')).toBeVisible();
  line = 'back';
  await new SignInPage(page).signIn(maya);
  await expect(page).toHaveURL(/home$/);
});

test('who signs in again while the first page is still on its way is not held up', async ({ page, addresses }) => {
  let fetchFirstPage = () => {};
  const firstPage = new Promise<void>(resolve => (fetchFirstPage = resolve));
  await page.route('**/*.js', async route => {
    const response = await route.fetch();
    if ((await response.text()).includes('app-home')) await firstPage;
    await route.fulfill({ response });
  });
  await page.goto(addresses.kelvo.browser);
  const forms = page.waitForResponse(/api\/forms\/organisation/);
  await new SignInPage(page).signIn(maya);
  await forms;
  const overlay = page.locator('ion-loading');
  await expect(overlay).toHaveCount(0);
  await page.getByPlaceholder('Password').press('Enter');
  fetchFirstPage();
  await expect(page).toHaveURL(/home$/);
  await expect(overlay).toHaveCount(0);
  // the other pages are still being fetched
  await page.unrouteAll({ behavior: 'ignoreErrors' });
});

test('an address that leads nowhere leads to the sign-in, and from there to the first page', async ({
  page,
  addresses,
}) => {
  await page.goto(`${addresses.ostrel.browser}/no-such-page`);
  await new SignInPage(page).signIn('aroha.king@fernandember.example', demoPasswords.ostrel);
  await expect(page).toHaveURL(/checklist$/);
  await page.evaluate(() => history.pushState(null, '', '/no-such-page'));
  await page.evaluate(() => window.dispatchEvent(new PopStateEvent('popstate')));
  await expect(page).toHaveURL(/checklist$/);
});

test('a link to a form waits for the sign-in, and says why it opens none', async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/?formId=999&organisationId=12`);
  const signInPage = new SignInPage(page);
  await signInPage.signIn(maya);
  await expect(signInPage.question('Is this the correct Organisation?')).toContainText('Harbour Works');
});

test('the app opens the nearest site that anybody may open', async ({ page, addresses }) => {
  await page.goto(addresses.kelvo.phone);
  await page.evaluate(() => window.phone.position({ latitude: -36.8403, longitude: 174.7527 }));
  await new SignInPage(page).signIn(maya);
  await page.getByRole('button', { name: 'Wynyard Quarter Apartments' }).click();
  await expect(page.locator('app-site-finder').getByRole('button')).toContainText([
    /Silo Park Tower.*9 m/,
    /Wynyard Quarter Apartments.*279 m/,
    /Harbour Bridge North.*1.9 km/,
    /Onewa Road Drainage.*3.3 km/,
    'Yard and Workshop',
  ]);
});
