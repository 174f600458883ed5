import { expect, type Page } from '@playwright/test';
import { test } from './sandbox-test.ts';

const region = (page: Page, name: string) => page.getByRole('region', { name, exact: true });

// a sheet that slides in moves away from under the pointer
test.use({ contextOptions: { reducedMotion: 'reduce' } });

test.beforeEach(async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/gallery/inputs`);
});

test('a field says what is wrong once the user has been there', async ({ page }) => {
  const name = region(page, 'Empty').getByLabel('Name');
  const message = region(page, 'Empty').getByText('This field is required');
  await name.focus();
  await expect(message).toBeHidden();
  await name.blur();
  await expect(message).toBeVisible();
  await name.fill('What?');
  await expect(region(page, 'Empty').getByText('cannot contain the following characters')).toBeVisible();
  await name.fill('Digger');
  await expect(name).toHaveAccessibleDescription('');
});

test('a number keeps the decimals it may have, and takes its unit from a sheet', async ({ page }) => {
  const empty = region(page, 'Empty');
  const told = empty.getByRole('status');
  const distance = empty.getByLabel('Distance');
  const weight = empty.getByLabel('Weight');
  const entries = [
    [distance, '12.349', '12.3'],
    [distance, '5,57', '5.5'],
    [distance, '-1,250.5', '-1250.5'],
    [weight, '5.57', '5'],
    [weight, '3,400', '3400'],
  ] as const;
  for (const [field, typed, kept] of entries) {
    await field.clear();
    await field.pressSequentially(typed);
    await field.blur();
    await expect(field).toHaveValue(kept);
    await expect(told).toContainText(`": ${kept},`);
  }
  await empty.getByRole('button', { name: 'Unit: miles' }).click();
  await page.getByRole('button', { name: 'km', exact: true }).click();
  await expect(told).toContainText('"Empty-distance": -1250.5,\n  "Empty-distance_unit": "km"');
});

test('the second tap of a double tap chooses nothing', async ({ page }) => {
  const supplier = region(page, 'Filled').getByRole('combobox', { name: 'Supplier' });
  await supplier.dblclick({ delay: 50 });
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(supplier).toHaveText('Harbour Hire 4711');
});

test('one of 5,000 entries is found and picked; closing the list changes nothing', async ({ page }) => {
  const supplier = region(page, 'Filled').getByRole('combobox', { name: 'Supplier' });
  await supplier.click();
  await page.getByRole('searchbox').fill('TUI CRANES 20');
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(supplier).toHaveText('Harbour Hire 4711');
  await supplier.click();
  await expect(page.getByRole('button', { name: 'Harbour Hire 4711' })).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('searchbox').fill('TUI CRANES 2040');
  await page.getByRole('searchbox').press('Tab');
  await page.keyboard.press('Enter');
  await expect(supplier).toHaveText('Tui Cranes 2040');
  await expect(region(page, 'Filled').getByRole('status')).toContainText('"Filled-supplier": 2040');
});

test('a date counts once it is confirmed, and a phone closes its sheet with the back button', async ({
  page,
  addresses,
}) => {
  await page.goto(`${addresses.kelvo.phone}/gallery/inputs`);
  const filled = region(page, 'Filled');
  const bought = filled.getByLabel('Date of purchase').first();
  const choose = async (day: string) => {
    await bought.click();
    // the calendar turns to its month while the sheet comes up
    await page.getByRole('button', { name: 'Select date' }).click({ trial: true });
    await page.getByRole('button', { name: day }).click();
    await expect(bought).toContainText(day);
  };
  await choose('12 March');
  await page.evaluate(() => window.phone.back());
  await expect(bought).toContainText('05 March 2025');
  await expect(filled.getByRole('status')).toContainText('"Filled-bought": "2025-03-05"');
  await choose('13 March');
  await page.getByRole('button', { name: 'Select date' }).click();
  const noon = Date.parse('2025-03-13T12:00:00+13:00');
  await expect(filled.getByRole('status')).toContainText(`"Filled-bought": ${noon}`);
  await filled.getByRole('button', { name: 'Clear Date of purchase' }).click();
  await expect(filled.getByRole('status')).toContainText('"Filled-bought": null');
});

test('an empty time starts at the present one', async ({ page }) => {
  await page.clock.setFixedTime('2026-12-21T14:05:30+13:00');
  const others = region(page, 'Other fields');
  await others.getByLabel('Due time').first().click();
  await expect(others.getByLabel('Due time').first()).toContainText('2:05 PM');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(others.getByLabel('Due time').first()).toContainText('No time selected');
  await others.getByLabel('Due time').first().click();
  await page.getByRole('button', { name: 'Select time' }).click();
  await expect(others.getByRole('status')).toContainText('"time": 845');
});

test('a picked place stands when the field is left, a typed address counts then', async ({ page }) => {
  const addresses = region(page, 'Addresses');
  const field = addresses.getByLabel('Site address');
  const told = addresses.getByRole('status').first();
  await field.pressSequentially('queen');
  await page.getByRole('option', { name: '12 Queen Street' }).click();
  await field.blur();
  await expect(field).toHaveValue('12 Queen Street, Northcote Point, Auckland 0627, New Zealand');
  await expect(told).toContainText('"country": "NZ"');
  await expect(told).toContainText('"lat": -36.8221');
  await field.fill('Behind the old mill');
  await expect(told).toContainText('12 Queen Street');
  await field.blur();
  await expect(told).toContainText('"address": "Behind the old mill",\n  "addressLocation": null');
});

test('a marker on the map knows the address under it', async ({ page }) => {
  const map = region(page, 'Map');
  const marker = map.locator('.map-marker');
  await marker.scrollIntoViewIfNeeded();
  await marker.dragTo(map.locator('.leaflet-container'), { targetPosition: { x: 200, y: 40 } });
  await expect(map.getByRole('status')).toHaveText('4 Princes Street, Northcote Point, Auckland 0627, New Zealand');
});

test('a form goes to the address that is still in the field, too', async ({ page }) => {
  await page.getByRole('button', { name: 'Email form' }).click();
  const email = page.getByRole('textbox', { name: 'Email address' });
  await expect(page.getByRole('button', { name: 'Send' })).toBeDisabled();
  const more = ['daniel@harbour.example', 'piotr@harbour.example'];
  for (const address of ['maya@harbour.example', 'wrong@harbour.example', ...more]) {
    await email.fill(address);
    await email.press('Enter');
  }
  await expect(page.getByRole('button', { name: 'Send' })).toBeInViewport({ ratio: 1 });
  await page.getByRole('button', { name: 'Remove wrong@harbour.example' }).click();
  await email.fill('sina@harbour.example');
  await page.getByRole('button', { name: 'Send' }).click();
  const sent = region(page, 'Addresses').getByRole('status').last();
  await expect(sent).toHaveText(JSON.stringify(['maya@harbour.example', ...more, 'sina@harbour.example'], null, 1));
});

test('the day worked on may be an earlier one, and is today again with one tap', async ({ page }) => {
  await page.clock.setFixedTime('2026-12-21T14:05:30+13:00');
  const dates = region(page, 'Dates');
  const chosen = dates.getByRole('status');
  const day = dates.getByRole('button').first();
  await page.reload();
  await day.click();
  await expect(page.getByRole('button', { name: '22 December' })).toBeDisabled();
  const earlier = page.getByRole('button', { name: '14 December' });
  // the calendar turns to its month only once it is drawn
  await expect(earlier).toBeInViewport({ ratio: 1 });
  await earlier.click();
  await expect(day).toHaveText('Mon, 14 Dec 26');
  await expect(earlier).toBeHidden();
  await dates.getByRole('button', { name: 'Back to Today' }).click();
  await expect(chosen).toContainText('"day": "2026-12-21"');
  await expect(dates.getByRole('button', { name: 'Back to Today' })).toBeHidden();
});

test('a period is chosen from a sheet', async ({ page }) => {
  await page.clock.setFixedTime('2026-12-21T14:05:30+13:00');
  await page.reload();
  await region(page, 'Dates').getByRole('button', { name: 'Last 7 days' }).first().click();
  await page.getByRole('button', { name: 'November 2026' }).click();
  await expect(region(page, 'Dates').getByRole('button', { name: 'November 2026' })).toBeVisible();
});
