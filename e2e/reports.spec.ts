/*
 * Builds a report on a form, edits several of its records together, and checks the way back from a
 * form opened there. The first test goes from setting up the report, through a failed load, to a
 * bulk edit whose requests it reads from the sandbox. The second follows the page history through
 * form, report and form.
 */
import { expect } from '@playwright/test';
import type { FormInstance } from '../src/app/forms/engine/form';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

test('a report on a form shows its answers side by side, and changes many of them at once', async ({
  page,
  request,
  addresses,
}) => {
  const address = addresses.kelvo.browser;
  await page.goto(address);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText('Saved Forms').click();
  await page.getByRole('button', { name: 'Form reports' }).click();
  await page.getByRole('button', { name: 'Add a report' }).click();
  await page.locator('ion-select').click();
  await page.getByRole('radio', { name: 'Site opening walk' }).click();
  await page.getByRole('button', { name: 'Ok' }).click();
  await page.getByRole('checkbox', { name: 'Weather' }).click();
  await page.getByRole('button', { name: 'Next' }).click();
  await page.getByLabel('Number of previous days').fill('14');
  // Going back with unsaved input brings up a question. "No" stays on the page, and the Save that
  // follows keeps the 14 days.
  await page.goBack();
  await page.getByRole('alertdialog', { name: 'Unsaved Changes' }).getByRole('button', { name: 'No' }).click();
  await page.getByRole('button', { name: 'Save' }).click();

  const server = new SandboxServer(request, address);
  // Without a limit on times, the fault stays until the call without arguments below replaces it
  // with an empty list. Only then can "Try again" succeed.
  await server.fail({ path: '/api/formInstances', status: 500 });
  await page.getByRole('button', { name: /^Site opening walk/ }).click();
  await expect(page.getByText('Not all answers could be loaded')).toBeVisible();
  await server.fail();
  await page.getByRole('button', { name: 'Try again' }).click();
  // The header row has no Open button and so drops out. Places count from zero: the fourth row
  // must be there before the second and fourth are ticked.
  const rows = page.getByRole('row').filter({ has: page.getByRole('button', { name: /^Open/ }) });
  await expect(rows.nth(3)).toBeVisible();
  for (const place of [1, 3]) await rows.nth(place).getByRole('checkbox').check();
  const search = page.locator('app-report-form-instance-list').getByRole('searchbox');
  await search.fill('Hail');
  // The search hides the ticked rows, and bulk editing goes with them, so that nobody changes
  // records out of sight. Clearing it brings back both ticks.
  await expect(page.getByRole('button', { name: /^Bulk edit/ })).toHaveCount(0);
  await search.fill('');
  await page.getByRole('button', { name: 'Bulk edit 2 records' }).click();
  await page.getByRole('button', { name: 'Weather' }).last().click();
  await page.getByText('Wet and windy').last().click();
  await expect(page.getByText('Bulk changes saved')).toBeVisible();
  await expect(rows.filter({ hasText: 'Wet and windy' })).toHaveCount(2);
  await expect(page.getByRole('button', { name: /^Bulk edit/ })).toHaveCount(0);
  const saves = await server.saves<FormInstance>('/api/formInstances');
  // Two saves, each with a single answer: the bulk edit sends the changed answer alone, not the
  // rest of the form.
  expect(saves.map(({ answers }) => answers)).toEqual(
    Array(2).fill([
      expect.objectContaining({ answerText: 'Wet and windy', answerId: expect.any(Number), repeatId: 0 }),
    ]),
  );
});

test('a form of a report leads back to it, also where another form had led to the report', async ({
  page,
  addresses,
}) => {
  await page.goto(addresses.kelvo.browser);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByRole('button', { name: 'Add a form' }).click();
  await page.getByText('Delivery to site').click();
  await page.getByText('Start from new').click();
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByText('Create form report').click();
  await page.getByRole('button', { name: /^Open/ }).first().click();
  await expect(page.getByText(/^Completed for/)).toBeVisible();
  // Must lead to the report, not to the delivery form from which the report was made.
  await page.goBack();
  // also once the one that the form took the place of has slid out
  await expect(page.getByRole('columnheader', { name: 'Supplier' })).toHaveCount(1);
});
