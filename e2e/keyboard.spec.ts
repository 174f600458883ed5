import { expect } from '@playwright/test';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

test('whatever closes gives the focus and the page back, also a question and the page it was about', async ({
  page,
  addresses,
}) => {
  await page.goto(addresses.kelvo.browser);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');

  const menuButton = page.getByRole('button', { name: 'Menu', exact: true });
  const menu = page.getByRole('navigation');
  await menuButton.press('Enter');
  await expect(menu).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(menuButton).toBeFocused();

  await menuButton.press('Enter');
  await menu.getByRole('link', { name: 'Sites' }).press('Enter');
  const site = page.getByRole('button', { name: 'Yard and Workshop' });
  await site.press('Enter');
  await page.getByRole('button', { name: 'Name *' }).press('Enter');
  // nobody types before the editor has opened
  await expect(page.getByLabel('Site Name')).toBeFocused();
  await page.getByLabel('Site Name').fill('Yard');
  await page.getByLabel('Site Name').press('Enter');
  await expect(page.getByRole('button', { name: 'Name * Yard', exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).press('Enter');
  await page.getByRole('alertdialog', { name: 'Unsaved Changes' }).getByRole('button', { name: 'Yes' }).press('Enter');
  // by its role it is found only where a screen reader finds it
  await expect(site).toBeFocused();
});
