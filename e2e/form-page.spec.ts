import { expect, type Page } from '@playwright/test';
import type { Form, FormInstance } from '../src/app/forms/engine/form';
import { card, choose, openNew } from './open-form.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

const delivery = 10_014;
const quiz = 10_015;

async function signIn(page: Page, address: string): Promise<void> {
  await page.goto(address);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await expect(page).toHaveURL(/home$/);
}

/** The forms as the server sends them, but for one. */
const changeForm = (page: Page, formId: number, change: (form: Form) => void) =>
  page.route('**/api/forms/organisation/*', async route => {
    const response = await route.fetch();
    const forms: Form[] = await response.json();
    forms.filter(form => form.formId === formId).forEach(change);
    await route.fulfill({ response, json: forms });
  });

async function chooseInMenu(page: Page, label: string): Promise<void> {
  await page.locator('app-dynamic-form ion-header').getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: label }).click();
}

const savedForms = (server: SandboxServer) => server.saves<FormInstance>('/api/formInstances');

test('a saved form is sent by e-mail, and serves as a template for as many as are needed', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await changeForm(page, delivery, form => (form.repeatForm = true));
  await signIn(page, addresses.kelvo.phone);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Saved Forms', { exact: true }).click();
  await page.getByRole('button', { name: 'Options' }).click();
  await page.getByText('Only My Forms').click();
  const saved = page.locator('app-saved-form-instances .saved', { hasText: 'Delivery to site' });
  const list = page.locator('app-saved-form-instances cdk-virtual-scroll-viewport');
  await expect(async () => {
    await list.evaluate(list => list.scrollBy(0, 300));
    await expect(saved).toBeInViewport({ timeout: 300 });
  }).toPass();
  await saved.click();

  await chooseInMenu(page, 'Email this form');
  await page.getByPlaceholder('Email address').fill('office@harbourworks.example');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect(page.getByText('Email sent.')).toBeVisible();

  await chooseInMenu(page, 'Use as template');
  const sites = page.locator('app-site-select-list');
  await sites.getByRole('button', { name: 'Cancel' }).click();
  await expect(sites).toBeHidden();
  await chooseInMenu(page, 'Use as template');
  await sites.getByText('Onewa Road Drainage').click();
  await sites.getByRole('button', { name: 'Next' }).click();
  await expect(page.getByText('NEW FROM TEMPLATE')).toBeVisible();
  await page.getByRole('button', { name: 'Save Final' }).click();

  await page.getByRole('button', { name: 'Repeat' }).click();
  await expect(page.getByRole('button', { name: '0/2 Save Draft' })).toBeVisible();
  await page.locator('app-dynamic-form ion-back-button').click();
  await expect(saved).toBeInViewport();
  expect(await savedForms(server)).toMatchObject([
    { formId: delivery, siteName: 'Onewa Road Drainage' },
    { formId: delivery, siteName: 'Onewa Road Drainage', isComplete: true },
  ]);
});

test('each opening of the saved forms shows its own, and a way back shows them as they were left', async ({
  page,
  addresses,
}) => {
  await signIn(page, addresses.kelvo.phone);
  const list = page.locator('app-saved-form-instances');
  const showsOnly = (title: string, search: string) =>
    Promise.all([
      expect(list.locator('ion-title')).toHaveText(title),
      expect(list.getByRole('searchbox')).toHaveValue(search),
    ]);
  const openMenu = async () => {
    await page.getByRole('button', { name: 'Menu' }).click();
    await page.getByRole('navigation').getByText('Saved Forms').click();
  };
  await openMenu();
  await list.getByRole('searchbox').fill('lock');
  await list.getByRole('button', { name: 'Add a form' }).click();
  await page.locator('app-ad-hoc').getByText('Site safety quiz').click();
  await page.getByText('Edit existing').click();
  await showsOnly('Edit saved form', 'Site safety quiz');
  await list.locator('.saved').click();
  await page.locator('app-dynamic-form ion-back-button').click();
  await showsOnly('Edit saved form', 'Site safety quiz');
  await openMenu();
  await showsOnly('Saved Forms', '');
});

test('a quiz ends with its score, and shows the right answers for good', async ({ page, request, addresses }) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await changeForm(page, quiz, form => (form.questions = form.questions.slice(1)));
  await signIn(page, addresses.kelvo.phone);
  await openNew(page, quiz);
  await choose(page, 'hanging load', 'YES');
  await page.getByRole('button', { name: 'Save Final' }).click();
  const score = page.locator('app-round-progress');
  await expect(score).toContainText('0%');
  await score.getByRole('button', { name: 'Close' }).click();
  await expect(card(page, 'hanging load')).toContainText('Correct Answer:No');
  await card(page, 'hanging load').click();
  await page.locator('page-edit-field').getByRole('button', { name: 'Close' }).click();
  await expect(page.getByRole('button', { name: 'Save Final' })).toBeDisabled();
  await page.locator('app-dynamic-form ion-back-button').click();
  await expect(page).toHaveURL(/home$/);
  expect(await savedForms(server)).toHaveLength(2);
});

test('in a browser, an answer that the server refused stays and goes with the next one', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.browser);
  await signIn(page, addresses.kelvo.browser);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Saved Forms', { exact: true }).click();
  await page.locator('.saved', { hasText: 'Site opening walk' }).first().click();
  await server.fail({ method: 'POST', path: '/api/formInstances', status: 500 });
  const isTold = () => page.waitForEvent('dialog').then(alert => alert.accept());
  await Promise.all([isTold(), choose(page, 'Fences', 'NO')]);
  await Promise.all([isTold(), page.locator('app-dynamic-form ion-back-button').click()]);
  await expect(card(page, 'Fences').getByRole('radio', { name: 'NO' })).toBeChecked();
  await server.fail();
  await page.locator('app-dynamic-form ion-back-button').click();
  await expect(page.getByText('Site opening walk has been saved')).toBeVisible();
  await expect(page).toHaveURL(/saved-form-instance-list$/);
  expect((await savedForms(server)).at(-1)?.answers).toMatchObject([{ answerText: 'No' }]);
});

test('a browser asks before it is closed over answers that are still on their way', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.browser);
  await signIn(page, addresses.kelvo.browser);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Saved Forms', { exact: true }).click();
  await page.locator('.saved', { hasText: 'Site opening walk' }).first().click();
  await server.fail({ method: 'POST', path: '/api/formInstances', delay: 2000 });
  await choose(page, 'Fences', 'NO');
  await choose(page, 'Walkways', 'NO');
  const question = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  expect((await question).type()).toBe('beforeunload');
  await (await question).dismiss();
  await expect.poll(() => savedForms(server)).toHaveLength(2);
});

test("the browser's Back and Forward pass over a form that was closed", async ({ page, addresses }) => {
  await signIn(page, addresses.kelvo.browser);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Saved Forms', { exact: true }).click();
  for (let times = 0; times < 2; times++) {
    await page.locator('.saved', { hasText: 'Site opening walk' }).first().click();
    await page.locator('app-dynamic-form ion-back-button').click();
    await expect(page.locator('app-dynamic-form')).toHaveCount(0);
  }
  await page.goBack();
  await expect(page).toHaveURL(/home$/);
  const place = () => page.evaluate(() => navigation.currentEntry!.index);
  await page.goForward();
  await expect(page).toHaveURL(/saved-form-instance-list$/);
  const list = await place();
  await page.goForward();
  // there is nothing after the form: the page stays
  await expect.poll(place).toBe(list);
  await page.goBack();
  await expect(page).toHaveURL(/home$/);
});

test('Back closes an editor that the app does not have, and not the form under it', async ({ page, addresses }) => {
  await changeForm(page, delivery, form => (form.questions[0].answerType = 'Hologram'));
  await signIn(page, addresses.kelvo.phone);
  await openNew(page, delivery);
  const popup = page.getByText('Answer type of Hologram is unavailable');
  for (const leave of [() => page.evaluate(() => window.phone.back()), () => page.keyboard.press('Escape')]) {
    await page.locator('app-default-answer').first().click();
    await expect(popup).toBeVisible();
    await leave();
    await expect(popup).toHaveCount(0);
    await expect(page).toHaveURL(/dynamic-form$/);
  }
});

test('small phones have three choices and no camera, and a tap above a conditional section opens nothing', async ({
  page,
  request,
  addresses,
}) => {
  const types = ['NA/Yes/No + Reason', 'CSH'];
  await changeForm(page, 10_016, form => {
    form.questions = form.questions.filter(({ answerType }) => types.includes(answerType)).slice(0, 2);
  });
  await signIn(page, addresses.kelvo.phone);
  await openNew(page, 10_016);
  await new SandboxServer(request, addresses.kelvo.phone).fail({ path: '/api/formInstances', delay: 1000 });
  await choose(page, 'Guards in place', 'YES');
  const camera = card(page, 'Guards in place').getByRole('button', { name: 'Add photos' });
  const place = await camera.boundingBox();
  // the initials arrive with the server's reply, and push nothing aside
  await expect(card(page, 'Guards in place').getByText('MR')).toBeVisible();
  expect(await camera.boundingBox()).toEqual(place);
  await page.setViewportSize({ width: 381, height: 700 });
  await expect(camera).toBeVisible();
  await page.setViewportSize({ width: 380, height: 700 });
  await expect(camera).toBeHidden();

  const section = page.locator('app-conditional-section-component');
  await section.click({ position: { x: 40, y: 4 } });
  await section.click({ position: { x: 40, y: 117 } });
  await expect(page.locator('page-edit-field')).toHaveCount(1);
});

test('a look at a document of a signed form answers only what is still missing', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await changeForm(page, 10_016, form => {
    const [document, other] = form.questions.filter(({ answerType }) => answerType === 'SR');
    form.questions = [document, { ...other, resourceId: document.resourceId, isMandatory: true }];
  });
  await signIn(page, addresses.kelvo.phone);
  await page.evaluate(() => window.phone.push({ type: 'Escalation', formId: '10016', formInstanceId: '10035' }, true));
  for (const question of ['Read this first', 'Sheet to take along', 'Sheet to take along']) {
    const document = page.waitForEvent('popup');
    await card(page, question).getByRole('button', { name: 'View' }).click();
    await document;
    await expect(card(page, 'Sheet to take along').getByText('MR')).toHaveCount(question === 'Read this first' ? 0 : 1);
  }
  const [saved, ...others] = await savedForms(server);
  expect(saved.answers).toMatchObject([{ isMandatory: true }]);
  expect(others).toEqual([]);
});
