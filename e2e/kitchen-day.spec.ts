import { setTimeout as wait } from 'node:timers/promises';
import { expect, type Page } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';
import type { FormInstance } from '../src/app/forms/engine/form';
import { card, choose } from './open-form.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';
import { untilStored } from './stored-lists.ts';

async function tick(page: Page, ...questions: string[]): Promise<void> {
  for (const question of questions) await card(page, question).getByRole('checkbox').click();
}

/** In a kitchen, whoever signs a form is known by their PIN. */
async function sign(page: Page, form: string, button = 'Save Final', name = 'Tevita Moala', pin = '1003') {
  await page.getByRole('button', { name: button }).click();
  await page.getByText(name).first().click();
  for (const digit of pin) await page.getByRole('button', { name: digit, exact: true }).click();
  await expect(page.getByText(`${form} has been saved`)).toBeVisible();
  await expect(page).toHaveURL(/checklist$/);
}

/** Of the day that the app shows. */
async function formsOnServer(server: SandboxServer): Promise<FormInstance[]> {
  const [{ query }] = await server.requests('/api/formInstances/formInstancesForPeriods');
  return server.read(
    `/api/formInstances?periodStart=${query['periodStartDaily']}&periodEnd=${query['periodEndDaily']}`,
  );
}

test('a kitchen’s day, from the first check to the last, partly without a network', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.ostrel.phone);
  const checklist = (name: string) => page.locator('app-checklist').getByRole('button', { name });
  // a day on which nobody has done anything yet
  await page.clock.install({ time: new Date('2026-06-10T07:40:00+12:00') });
  await page.goto(addresses.ostrel.phone);
  await new SignInPage(page).signIn('tevita.moala@fernandember.example', demoPasswords.ostrel);
  await expect(page.getByText('0/7 | 0%')).toBeVisible();

  await checklist('Due 8:00 AM Opening checks').click();
  await tick(page, 'Hand basins', 'Benches and boards');
  await choose(page, 'Everybody at work', 'YES');
  await choose(page, 'No sign of pests', 'YES');
  await sign(page, 'Opening checks');
  await expect(page.getByText('1/7 | 14%')).toBeVisible();

  await page.evaluate(() => window.phone.network('none'));
  await checklist('Due 10:00 PM Closing checks').click();
  await tick(page, 'Food covered', 'Gas and fryers', 'Bins emptied');
  await sign(page, 'Closing checks');
  await expect(page.getByText('2/7 | 29%')).toBeVisible();
  // what was signed outlives the app
  await page.reload();
  await expect(checklist('Closing checks Complete')).toBeVisible();

  await page.evaluate(() => window.phone.network('wifi'));
  await expect(page.getByText('1 form(s) have been uploaded to the server.')).toBeVisible();
  await expect(checklist('Closing checks Complete')).toBeVisible();
  const forms = await formsOnServer(server);
  expect(
    forms.map(({ formName, isComplete, answers }) => [
      formName,
      isComplete,
      answers!.map(answer => answer.answerText ?? answer.answerNumeric),
    ]),
  ).toEqual([
    ['Closing checks', true, [1, 1, 1]],
    ['Opening checks', true, [1, 1, 'Yes', 'Yes']],
  ]);
});

test('a kitchen on a bad line works with what its phone holds, and finds its checklist done once', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.ostrel.phone);
  const checklist = (name: string) => page.locator('app-checklist').getByRole('button', { name });
  await page.clock.install({ time: new Date('2026-06-10T07:40:00+12:00') });
  await page.goto(addresses.ostrel.phone);
  await new SignInPage(page).signIn('tevita.moala@fernandember.example', demoPasswords.ostrel);
  await checklist('Due 10:00 PM Closing checks').click();
  await tick(page, 'Food covered', 'Gas and fryers', 'Bins emptied');
  await sign(page, 'Closing checks');
  await untilStored(page, 'staffs', 'formInstances');

  let delay = 15_000;
  // in the browser, since a request that waits at the server keeps the app's own files waiting
  await page.route('**/api/**', async route => {
    await wait(delay);
    await route.continue();
  });
  const lists = page.waitForResponse(/formInstancesForPeriods/);
  await page.reload();
  await expect(page.getByText('1/7 | 14%')).toBeVisible({ timeout: 10_000 });
  await checklist('Due 8:00 AM Opening checks').click();
  await tick(page, 'Hand basins', 'Benches and boards');
  await choose(page, 'Everybody at work', 'YES');
  await choose(page, 'No sign of pests', 'YES');
  delay = 0;
  await sign(page, 'Opening checks');
  await lists;
  await expect(page.getByText('2/7 | 29%')).toBeVisible();
  // what the line was too slow for has waited on the phone
  const done = async () => (await formsOnServer(server)).map(({ formName, isComplete }) => [formName, isComplete]);
  await expect.poll(done, { timeout: 60_000 }).toContainEqual(['Opening checks', true]);
  expect(await done()).toHaveLength(2);
  await expect(checklist('Opening checks Complete')).toHaveCount(1);
  await page.unrouteAll({ behavior: 'ignoreErrors' });
});

test('two people close the kitchen together, and the checklist stays done', async ({ page, browser, addresses }) => {
  const others = await browser.newContext();
  const [tevita, marco] = [page, await others.newPage()];
  const open = (person: Page) =>
    person.locator('app-checklist').getByRole('button', { name: 'Due 10:00 PM Closing checks' }).click();
  for (const [person, name] of [
    [tevita, 'tevita.moala'],
    [marco, 'marco.bianchi'],
  ] as const) {
    await person.clock.install({ time: new Date('2026-06-10T21:40:00+12:00') });
    await person.goto(addresses.ostrel.phone);
    await new SignInPage(person).signIn(`${name}@fernandember.example`, demoPasswords.ostrel);
    await expect(person.getByRole('button', { name: 'Closing checks To do' })).toBeVisible();
  }
  await open(tevita);
  await expect(tevita.getByText('Wed 10 Jun 26, 10:00 PM')).toBeVisible();
  await tick(tevita, 'Food covered');
  await expect(tevita.getByText('1/3')).toBeVisible();
  // it was begun since his list was loaded
  await open(marco);
  await expect(marco.getByText('1/3')).toBeVisible();
  await tick(marco, 'Gas and fryers');
  await expect(marco.getByText('2/3')).toBeVisible();

  await tick(tevita, 'Gas and fryers', 'Bins emptied');
  await sign(tevita, 'Closing checks');
  await expect(tevita.getByRole('button', { name: 'Closing checks Complete' })).toBeVisible();
  await sign(marco, 'Closing checks', 'Save Draft', 'Marco Bianchi', '1002');
  await expect(marco.getByRole('button', { name: 'Closing checks Complete' })).toBeVisible();
});

test('whoever taps on a page of this morning reads what a colleague has answered since, and it stands', async ({
  page,
  browser,
  addresses,
}) => {
  const others = await browser.newContext();
  const [tevita, marco] = [page, await others.newPage()];
  for (const [person, name] of [
    [tevita, 'tevita.moala'],
    [marco, 'marco.bianchi'],
  ] as const) {
    await person.clock.install({ time: new Date('2026-06-10T07:40:00+12:00') });
    await person.goto(addresses.ostrel.phone);
    await new SignInPage(person).signIn(`${name}@fernandember.example`, demoPasswords.ostrel);
    await person.locator('app-checklist').getByRole('button', { name: 'Due 8:00 AM Opening checks' }).click();
    await tick(person, name === 'tevita.moala' ? 'Hand basins' : 'Benches and boards');
    await expect(person.getByText(name === 'tevita.moala' ? '1/4' : '2/4')).toBeVisible();
  }
  await choose(marco, 'Everybody at work', 'YES');
  await choose(marco, 'No sign of pests', 'NO');
  await sign(marco, 'Opening checks', 'Save Final', 'Marco Bianchi', '1002');

  await choose(tevita, 'No sign of pests', 'YES');
  await expect(tevita.getByText('No sign of pests Marco Bianchi: No Entered here: Yes')).toBeVisible();
  await tevita.getByRole('button', { name: 'Ok' }).click();
  await expect(card(tevita, 'No sign of pests').getByRole('radio', { name: 'NO', exact: true })).toBeChecked();
});

test('a checklist that gets a new version in its week is finished once, also without a network', async ({
  page,
  browser,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.ostrel.phone);
  const others = await browser.newContext();
  const [tevita, marco] = [page, await others.newPage()];
  const openWeek = async (person: Page, day: number, name: string) => {
    await person.clock.install({ time: new Date(`2026-06-${day}T09:40:00+12:00`) });
    await person.goto(addresses.ostrel.phone);
    await new SignInPage(person).signIn(`${name}@fernandember.example`, demoPasswords.ostrel);
    await person.getByRole('button', { name: 'This Week' }).click();
  };
  const schedule = (person: Page, status: string) =>
    person.locator('app-checklist').getByRole('button', { name: `Cleaning schedule ${status}` });
  await openWeek(tevita, 10, 'tevita.moala');
  await schedule(tevita, 'To do').click();
  await tick(tevita, 'Extraction hood');
  await sign(tevita, 'Cleaning schedule', 'Save Draft');

  await server.addVersion('Cleaning schedule');
  await openWeek(marco, 11, 'marco.bianchi');
  await expect(schedule(marco, 'Started')).toBeVisible();
  await untilStored(marco, 'formerForms');
  await marco.evaluate(() => window.phone.network('none'));
  await schedule(marco, 'Started').click();
  await tick(marco, 'Behind the cookline', 'Inside the ice machine');
  await sign(marco, 'Cleaning schedule', 'Save Final', 'Marco Bianchi', '1002');
  await marco.evaluate(() => window.phone.network('wifi'));
  await expect(marco.getByText('1 form(s) have been uploaded to the server.')).toBeVisible();

  await tevita.reload();
  await tevita.getByRole('button', { name: 'This Week' }).click();
  await expect(schedule(tevita, 'Complete')).toBeVisible();
});

test('whoever closes the kitchen after midnight closes it for the day that has ended', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.ostrel.phone);
  const button = (name: string) => page.getByRole('button', { name });
  await page.clock.install({ time: new Date('2026-06-10T23:59:00+12:00') });
  await page.goto(addresses.ostrel.phone);
  await new SignInPage(page).signIn('tevita.moala@fernandember.example', demoPasswords.ostrel);
  await expect(button('Closing checks To do')).toBeVisible();
  await page.clock.runFor('19:00');
  await expect(button('Thu, 11 Jun 26')).toBeVisible();

  await button('Closing checks To do').click();
  await button('Complete form for Wed 10 Jun').click();
  await expect(page.getByText('Wed 10 Jun 26, 10:00 PM')).toBeVisible();
  await tick(page, 'Food covered', 'Gas and fryers', 'Bins emptied');
  await sign(page, 'Closing checks');
  await expect(button('Wed, 10 Jun 26')).toBeVisible();
  await expect(button('Closing checks Complete')).toBeVisible();
  const saves = await server.saves<FormInstance>('/api/formInstances');
  const midnight = Date.parse('2026-06-11T00:00:00+12:00');
  expect(midnight - Number(saves.at(-1)!.answerDate)).toBeLessThan(60_000);

  // the phone lies there until the morning, with a form that nobody has begun
  await button('Opening checks To do').click();
  await expect(card(page, 'Hand basins')).toBeVisible();
  await page.evaluate(() => window.phone.pause());
  await page.clock.fastForward('07:00:00');
  await page.evaluate(() => window.phone.resume());
  await expect(button('Thu, 11 Jun 26')).toBeVisible();
  await expect(button('Closing checks To do')).toBeVisible();
});
