import { type APIRequestContext, expect, type Page } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';
import type { FormInstance } from '../src/app/forms/engine/form';
import { card, choose, openNew } from './open-form.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

const preStart = 10_001;
const everyAnswerType = 10_016;
const openingChecks = 50_006;

async function startOnSite(page: Page, address: string, formId: number): Promise<void> {
  await page.goto(address);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await expect(page).toHaveURL(/home$/);
  await openNew(page, formId);
}

/** What each save of a form sent, in short. */
async function saves(request: APIRequestContext, address: string, path = '/api/formInstances') {
  const sent = await new SandboxServer(request, address).requests(path);
  return sent
    .filter(({ method }) => method === 'POST')
    .flatMap(({ query, body }) =>
      ([body].flat() as FormInstance[]).map(({ formInstanceId, isComplete, answers, saveHistory }) => ({
        isKnown: !!formInstanceId,
        isSigned: !!query.withAudit,
        isComplete: !!isComplete,
        answers: answers!.map(({ answerText, answerNumeric, signature }) => answerText ?? answerNumeric ?? !!signature),
        saves: (JSON.parse(saveHistory!) as { fromOffline: boolean }[]).map(({ fromOffline }) => fromOffline),
      })),
    );
}

test('every answer is saved at once, and the last one lets the form be finished', async ({
  page,
  request,
  addresses,
}) => {
  await startOnSite(page, addresses.kelvo.phone, preStart);
  await choose(page, 'fit for work', 'YES');
  await choose(page, 'hazard board', 'N/A');
  await card(page, 'What could go wrong').click();
  await page.getByRole('textbox', { name: 'What could go wrong' }).fill('Wind.\nWe stop at 40 km/h.');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByRole('button', { name: '3/4 Save Draft' })).toBeVisible();

  await card(page, 'Signature').click();
  const paper = page.getByLabel('Draw your signature here');
  // it has come to rest by then
  await paper.hover();
  const sheet = (await paper.boundingBox())!;
  await page.mouse.move(sheet.x + 40, sheet.y + 60);
  await page.mouse.down();
  await page.mouse.move(sheet.x + 140, sheet.y + 30, { steps: 5 });
  await page.mouse.up();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'Save Final' }).dblclick({ delay: 20 });
  await expect(page.getByText('Daily pre-start has been saved')).toBeVisible();
  await expect(page).toHaveURL(/to-do-list$/);

  const known = { isKnown: true, isSigned: false, isComplete: false };
  expect(await saves(request, addresses.kelvo.phone)).toMatchObject([
    { ...known, isKnown: false, answers: ['Yes'] },
    { ...known, answers: ['NA'] },
    { ...known, answers: ['Wind.\nWe stop at 40 km/h.'] },
    { ...known, answers: [true] },
    { isKnown: true, isSigned: true, isComplete: true, saves: [false, false, false, false, false] },
  ]);
});

test('a form that is filled in without a network goes up when it is back', async ({ page, request, addresses }) => {
  await startOnSite(page, addresses.kelvo.phone, preStart);
  await choose(page, 'fit for work', 'YES');
  await expect.poll(() => saves(request, addresses.kelvo.phone)).toHaveLength(1);
  await page.evaluate(() => window.phone.network('none'));
  await choose(page, 'hazard board', 'NO');
  await expect(page.getByText('No Network - your form has been saved locally')).toBeVisible();
  await page.getByRole('button', { name: '2/4 Save Draft' }).click();
  await expect(page).toHaveURL(/to-do-list$/);
  await expect(page.locator('app-dynamic-form')).toHaveCount(0);
  // it is listed as begun, and opens with its answers
  await page.getByRole('button', { name: 'Daily pre-start Started' }).first().click();
  // the former page leaves meanwhile
  await expect(page.getByRole('button', { name: '2/4 Save Draft' })).toHaveCount(1);
  await page.goBack();
  await expect(page).toHaveURL(/to-do-list$/);

  await page.evaluate(() => window.phone.network('wifi'));
  await expect(page.getByText('1 form(s) have been uploaded to the server.')).toBeVisible();
  expect(await saves(request, addresses.kelvo.phone, '/api/formInstances/saveAll')).toMatchObject([
    { isKnown: true, isComplete: false, answers: ['No'] },
  ]);
});

test('in a kitchen, whoever leaves a form signs for it with their PIN', async ({ page, request, addresses }) => {
  // a day whose opening checks nobody has done: later ones would go on with them
  await page.clock.install({ time: new Date('2026-06-10T07:40:00+12:00') });
  await page.goto(addresses.ostrel.phone);
  await new SignInPage(page).signIn('aroha.king@fernandember.example', demoPasswords.ostrel);
  await expect(page).toHaveURL(/checklist$/);
  await openNew(page, openingChecks);
  await card(page, 'Hand basins').getByRole('checkbox').click();
  await page.locator('app-dynamic-form ion-back-button').click();
  await page.getByText('Aroha King').click();
  for (const digit of '1001') await page.getByRole('button', { name: digit, exact: true }).click();
  await expect(page.getByText('Opening checks has been saved')).toBeVisible();
  await expect(page).toHaveURL(/checklist$/);
  expect(await saves(request, addresses.ostrel.phone)).toMatchObject([
    { isSigned: false, answers: [1] },
    { isSigned: true, isComplete: false, answers: [1] },
  ]);
});

test('whoever has signed sees that the form is being saved, also while earlier answers arrive', async ({
  page,
  request,
  addresses,
}) => {
  await startOnSite(page, addresses.kelvo.phone, preStart);
  await new SandboxServer(request, addresses.kelvo.phone).fail({ path: '/api/formInstances', delay: 2500 });
  const answerArrived = page.waitForResponse('**/api/formInstances');
  await choose(page, 'fit for work', 'YES');
  await page.getByRole('button', { name: '1/4 Save Draft' }).click();
  const wait = page.getByRole('dialog', { name: 'Loading' });
  await expect(wait).toBeVisible();
  await answerArrived;
  await expect(card(page, 'fit for work').getByText('MR')).toBeVisible();
  // it would take a moment to leave
  await page.waitForTimeout(500);
  await expect(wait).toBeVisible();

  await page.evaluate(() => window.phone.back());
  await expect(page).toHaveURL(/home$/);
  await expect(wait).toBeHidden();
  await expect(page.getByText('Daily pre-start has been saved')).toBeVisible();
});

test('a section opens or repeats with its questions, and an empty repeat goes', async ({
  page,
  request,
  addresses,
}) => {
  await startOnSite(page, addresses.kelvo.phone, everyAnswerType);
  const draft = (count: string) => page.getByRole('button', { name: `${count} Save Draft` });
  const scrollTo = (text: string) =>
    expect(async () => {
      await page.locator('cdk-virtual-scroll-viewport').evaluate(list => list.scrollBy(0, 300));
      await expect(page.getByText(text)).toBeInViewport({ timeout: 300 });
    }).toPass();
  await expect(draft('1/13')).toBeVisible();

  await scrollTo('Add a place');
  await card(page, 'Measured where?').click();
  await page.getByRole('textbox', { name: 'Measured where?' }).fill('Hall');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'Add a place' }).click();
  await expect(draft('2/15')).toBeVisible();
  // the second tap must not go on to what brings the section back
  await page.getByRole('button', { name: 'Delete this section' }).dblclick({ delay: 30 });
  await expect(draft('2/13')).toBeVisible();
  await page.getByRole('button', { name: 'Add a place' }).click();
  await expect(draft('2/15')).toBeVisible();

  await scrollTo('Section hidden');
  await card(page, 'Something is wrong').getByRole('checkbox').click();
  await expect(draft('2/16')).toBeVisible();
  await expect(card(page, 'How bad could it be?')).toBeVisible();
  await card(page, 'Something is wrong').getByRole('button', { name: 'More' }).click();
  // a list that still moves has another question on that card by then
  await page.locator('cdk-virtual-scroll-viewport').evaluate(list => list.scrollTo(0, 0));
  await page.getByRole('button', { name: 'Add Note' }).click();
  await page.getByRole('textbox', { name: 'Notes' }).fill('It leaks.');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect.poll(() => saves(request, addresses.kelvo.phone)).toHaveLength(3);

  await draft('2/16').click();
  await page.getByRole('alertdialog', { name: 'Empty Section' }).getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Every answer type has been saved')).toBeVisible();
  // the last one brings what the form has filled in by itself
  expect(await saves(request, addresses.kelvo.phone)).toMatchObject([
    { isSigned: false, answers: ['Hall'] },
    { isSigned: false, answers: ['Yes'] },
    { isSigned: false, answers: ['Yes'] },
    { isSigned: true, isComplete: false, answers: [expect.any(Number), expect.any(Number), expect.any(Number)] },
  ]);
});
