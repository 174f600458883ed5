import { expect } from '@playwright/test';
import { test } from './sandbox-test.ts';

test('one of 5,000 people is found and picked', async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/gallery/lists`);
  await page.getByRole('button', { name: '5,000 people' }).click();
  const list = page.locator('app-item-select-list');
  await list.getByRole('searchbox').fill('kiri berg 49');
  await expect(list.getByRole('button', { name: 'Berg' })).toHaveText(['Kiri Berg 4940']);
  await list.getByRole('searchbox').fill('');
  await list.getByRole('button', { name: 'Aroha Reid 3', exact: true }).click();
  await expect(page.getByRole('status')).toHaveText('Aroha Reid 3');
});

test('a menu hands back the row that was tapped, and none that is disabled', async ({ page, addresses }) => {
  await page.goto(`${addresses.ostrel.browser}/gallery/panels`);
  await page.getByRole('button', { name: 'Actions' }).click();
  await expect(page.getByRole('button', { name: 'Lock the form' })).toBeDisabled();
  await page.getByRole('button', { name: 'Void the form' }).click();
  await expect(page.getByText('Chosen: Void the form')).toBeVisible();
});

test('a text that does not fit on three lines can be read to its end', async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/gallery/panels`);
  const long = page.getByRole('region', { name: 'Text of three lines and more' });
  const height = () => long.evaluate(element => element.clientHeight);
  const collapsed = await height();
  await long.getByRole('button', { name: 'Show more' }).click();
  await expect(long.getByRole('button', { name: 'Show less' })).toBeFocused();
  expect(await height()).toBeGreaterThan(collapsed);
  await long.getByText('Walk around the machine').click();
  await expect(long.getByRole('button', { name: 'Show more' })).toBeVisible();
  await expect(page.getByRole('region', { name: 'Short text' }).getByRole('button')).toHaveCount(0);
});

test('a form whose icon the app does not have shows the generic one', async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/gallery/pipes`);
  const drawing = (name: RegExp) =>
    page
      .getByRole('listitem')
      .filter({ hasText: name })
      .locator('app-form-icon')
      .evaluate(icon => getComputedStyle(icon).maskImage);
  expect(await drawing(/unknown/)).toContain('/form_type_generic.svg');
  expect(await drawing(/cooking/)).toContain('/skillet.svg');
});
