import { expect, type Page } from '@playwright/test';

/** From the hazard board and back to it. */
export async function addHazard(page: Page, description: string): Promise<void> {
  const save = page.getByRole('button', { name: 'Save', exact: true });
  await page.getByRole('button', { name: 'New' }).click();
  await page.getByRole('button', { name: 'Description' }).click();
  await page.getByRole('searchbox').fill(description);
  await save.click();
  await page.getByRole('button', { name: 'Status' }).click();
  await page.getByRole('radio', { name: 'Live', exact: true }).click();
  await page.getByRole('button', { name: 'Impact - Consequence' }).click();
  await page.getByRole('button', { name: 'Critical' }).click();
  await page.getByRole('button', { name: 'Impact - Likelihood' }).click();
  await page.getByRole('button', { name: 'Unlikely', exact: true }).click();
  await page.getByRole('button', { name: 'Gloves' }).click();
  await save.click();
  await expect(page.locator('app-add-edit-hazard')).toHaveCount(0);
}
