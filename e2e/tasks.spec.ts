import { expect } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

test('a task is done only with its form, can wait with a note that was hard to save, and is then completed', async ({
  page,
  addresses,
  request,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText('Tasks', { exact: true }).click();
  await page.getByText('All Tasks', { exact: true }).click();
  const open = (name: string) => page.locator('app-task-row').filter({ hasText: name }).click();
  const details = page.locator('app-task-details');
  const menu = page.locator('popover-menu');
  const update = details.getByRole('button', { name: 'Update status' });

  await open('Inspect the scaffold');
  await update.click();
  await menu.getByText('Completed').click();
  await expect(page.getByRole('alertdialog')).toContainText('Form is required to complete this task');
  await page.getByRole('button', { name: 'Ok' }).click();
  await details.getByRole('button', { name: 'Scaffold inspection' }).click();
  await page.getByText('YES', { exact: true }).first().click();
  await page.getByRole('button', { name: 'Save Draft' }).click();
  await expect(details.getByText('IN PROGRESS')).toBeVisible();
  await details.getByRole('button', { name: 'back' }).click();
  await expect(details).toHaveCount(0);

  await open('Repair the leak');
  await details.getByRole('button', { name: 'Add a note' }).click();
  await page.locator('app-note-input textarea').fill('Seal worn | ordered part 12');
  await page.goBack();
  await page.getByRole('alertdialog', { name: 'Unsaved Changes' }).getByRole('button', { name: 'Cancel' }).click();
  await server.fail({ method: 'POST', path: '/api/task', status: 500, times: 1 });
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'Ok' }).click();
  await details.getByRole('button', { name: 'back' }).click();
  await open('Repair the leak');
  await details.getByRole('button', { name: 'Try again' }).click();
  await expect(details.getByText('Not saved yet')).toHaveCount(0);
  await details.getByRole('button', { name: 'Edit note' }).click();
  await expect(page.locator('app-note-input textarea')).toHaveValue('Seal worn | ordered part 12');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await update.click();
  await menu.getByText('Completed').click();
  await expect(details.getByText('Task Completed')).toBeVisible();
  await details.getByRole('button', { name: 'More' }).click();
  await expect(menu.getByRole('button')).toHaveText([/Edit task/, /Add note/, /Upload files/]);
});

test("a kitchen's task is not opened again in the name of whoever has closed it", async ({ page, addresses }) => {
  await page.goto(addresses.ostrel.browser);
  await new SignInPage(page).signIn('tevita.moala@fernandember.example', demoPasswords.ostrel);
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText('Tasks (Actions)', { exact: true }).click();
  await page.getByText('All Tasks', { exact: true }).click();
  await page.locator('app-task-row').first().click();
  await page.locator('app-staff-roster').getByRole('button', { name: 'Aroha King' }).first().click();
  await expect(page.locator('app-pin-pad')).toBeVisible();
  await page.keyboard.type('1001');
  const details = page.locator('app-task-details');
  await details.getByRole('button', { name: 'back' }).click();
  await expect(details).toHaveCount(0);
  await page.evaluate(() => history.forward());
  await page.waitForTimeout(1000);
  await expect(details).toHaveCount(0);
  await expect(page).toHaveURL(/corrective-actions$/);
});
