import { expect, type Page } from '@playwright/test';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

/** As the browser's own buttons do it: the page's address alone would start the app anew, on its first page. */
const goTo = (page: Page, path: string) =>
  page.evaluate(path => {
    history.pushState({}, '', path);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);

test('a note that somebody leaves on a form is found under what has to be done, and leads back to the form', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.browser);
  await page.goto(addresses.kelvo.browser);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await expect(page).toHaveURL(/home$/);
  await goTo(page, '/bluenote');
  await expect(page.getByRole('heading', { name: 'No Action Required' })).toBeVisible();

  await goTo(page, '/saved-form-instance-list');
  await page.getByRole('button', { name: 'Excavator daily check' }).first().click();
  await page.getByRole('button', { name: 'Action Required' }).click();
  await page.getByRole('textbox', { name: 'Notes' }).fill('The left track is loose.');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  // the app may be closed before anybody signs
  const note = { actionRequired: 'The left track is loose.' };
  await expect.poll(() => server.saves('/api/formInstances')).toMatchObject([note]);
  await page.getByRole('button', { name: 'Save Final' }).click();
  await expect(page).toHaveURL(/saved-form-instance-list$/);
  // it still slides out
  await expect(page.locator('app-dynamic-form')).toHaveCount(0);

  await goTo(page, '/bluenote');
  await page.getByRole('button', { name: /Excavator daily check .* The left track is loose/ }).click();
  await expect(page).toHaveURL(/dynamic-form$/);
  await expect(page.getByRole('button', { name: /^Action Required The left track is loose/ })).toBeVisible();
  await page.locator('app-dynamic-form').getByRole('button', { name: 'back' }).click();
  await expect(page).toHaveURL(/bluenote$/);
  await expect(page.locator('app-dynamic-form')).toHaveCount(0);

  // what somebody reports in confidence is not read out there
  await goTo(page, '/home');
  await page.getByRole('button', { name: 'Report Incident' }).click();
  await page.getByRole('button', { name: 'Action Required' }).click();
  await page.getByRole('textbox', { name: 'Notes' }).fill('He was drunk.');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'Save Draft' }).click();
  await expect(page).toHaveURL(/home$/);
  await goTo(page, '/bluenote');
  await expect(page.getByRole('button', { name: /Report an incident .* Confidential$/ })).toBeVisible();
});
