import { expect, type Page } from '@playwright/test';
import { test } from './sandbox-test.ts';

async function signIn(page: Page, email: string, password: string) {
  await page.getByPlaceholder('Email Address').fill(email);
  await page.getByPlaceholder('Password').fill(password);
  await page.getByPlaceholder('Password').press('Enter');
}

const question = (page: Page, title: string) => page.getByRole('alertdialog', { name: title });

test('a refused password is explained every time, and the right one opens the app', async ({ page, addresses }) => {
  await page.goto(addresses.kelvo.browser);
  for (const attempt of ['wrong-once', 'wrong-twice']) {
    await signIn(page, 'maya.reid@harbourworks.example', attempt);
    await question(page, 'Password is incorrect').getByRole('button', { name: 'Ok' }).click();
  }
  await signIn(page, 'maya.reid@harbourworks.example', 'kelvo-demo');
  await expect(page).toHaveURL(/home$/);
});

test('choosing another organisation asks before forms that wait on the phone are lost', async ({ page, addresses }) => {
  const choose = async (organisation: string) => {
    const choice = question(page, 'Select organisation');
    await choice.getByRole('radio', { name: organisation }).click();
    await choice.getByRole('button', { name: 'Ok' }).click();
  };
  await page.goto(addresses.kelvo.phone);
  await signIn(page, 'ines.carver@tideway.example', 'kelvo-demo');
  await choose('Tideway Roading');
  await expect(page).toHaveURL(/to-do-list$/);

  const waiting = JSON.stringify({ formName: 'Roller daily check', organisationId: 12 });
  await page.evaluate(
    form => window.phone.sql('ostrel.dbs', 'INSERT INTO FORM_INSTANCE VALUES (5, ?, 1)', [form]),
    waiting,
  );
  await page.reload();
  await choose('Harbour Works');
  await question(page, 'Warning').getByRole('button', { name: 'Cancel' }).click();
  await expect(question(page, 'Select organisation')).toBeVisible();
  expect(await page.evaluate(() => window.phone.sql('ostrel.dbs', 'SELECT * FROM FORM_INSTANCE'))).toHaveLength(1);
});
