import { expect, type Page } from '@playwright/test';
import { test } from './sandbox-test.ts';

async function open(page: Page, editor: string, sample: string) {
  await page.getByRole('region', { name: editor }).getByRole('button', { name: sample, exact: true }).click();
}

const result = (page: Page) => page.getByRole('main').getByRole('status');

test('a reading beyond its threshold is saved once a note says why', async ({ page, addresses }) => {
  await page.goto(`${addresses.ostrel.browser}/gallery/editors`);
  await open(page, 'Numeric', 'Empty');
  const editor = page.locator('page-edit-field');
  const reading = editor.getByRole('status');
  const save = editor.getByRole('button', { name: 'Save' });
  await expect(reading).toHaveText('0.0');
  await page.keyboard.type('200');
  await expect(reading).toHaveText('20.0');
  await expect(editor.getByText('This value is outside the allowed range (-5 ~ 15)')).toBeVisible();
  await expect(save).toBeDisabled();

  for (const key of ['Delete', 'Delete', 'Delete', '6', '5']) {
    await editor.getByRole('button', { name: key, exact: true }).click();
  }
  await save.click();
  const sheet = page.locator('ion-modal', { hasText: 'Warning' });
  await sheet.getByRole('button', { name: 'Confirm' }).click();
  await expect(sheet).toBeHidden();
  await save.click();
  await sheet.getByRole('textbox').pressSequentially('Open since 8-30');
  await sheet.getByRole('button', { name: 'Confirm' }).click();
  await expect(sheet).toBeHidden();
  await expect(reading).toHaveText('6.5');
  await save.click();
  await expect(result(page)).toContainText('"value":6.5');
  await expect(result(page)).toContainText('"notes":"Open since 8-30"');
});

test('a note on a running temperature profile is saved, and nothing where nothing was added', async ({
  page,
  addresses,
}) => {
  await page.goto(`${addresses.ostrel.browser}/gallery/editors`);
  const editor = page.locator('page-edit-field');
  await open(page, 'Temperature profile', 'Running');
  await editor.getByRole('button', { name: 'Save' }).click();
  await expect(result(page)).toHaveText('Cancelled');

  await open(page, 'Temperature profile', 'Running');
  await editor.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Add a Note' }).click();
  const note = page.locator('app-note-input');
  await note.getByRole('textbox').fill('Moved to the blast chiller');
  await note.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(editor.getByText('Moved to the blast chiller')).toBeVisible();
  // whoever closes the editor is asked about it
  await editor.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'No' }).click();
  await editor.getByRole('button', { name: 'Save' }).click();
  await expect(result(page)).toContainText('"notes":"Moved to the blast chiller"');
  await expect(result(page)).toContainText('"serialNumber":"K30558"');
});

test('the moment that an editor proposes can be saved as it stands', async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/gallery/editors`);
  for (const sample of ['Date', 'Time', 'Date/Time']) {
    await open(page, 'Date and time', sample);
    await page.locator('page-edit-field').getByRole('button', { name: 'Save' }).click();
    await expect(result(page)).toContainText('"value":');
    await expect(page.locator('page-edit-field')).toHaveCount(0);
  }
});

test('a photo can be taken off a moment that stays as it is', async ({ page, addresses }) => {
  await page.goto(`${addresses.kelvo.browser}/gallery/editors`);
  await open(page, 'Date and time', 'Date/Time with a photo');
  const editor = page.locator('page-edit-field');
  await expect(editor.getByRole('button', { name: 'Save' })).toBeDisabled();
  await editor.getByRole('button', { name: 'Ice on the ramp.jpg' }).click();
  await page.getByRole('button', { name: 'Delete' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  await editor.getByRole('button', { name: 'Save' }).click();
  await expect(result(page)).toContainText('"attachmentToDelete":[{"attachmentId":1');
});

test('people, food and measures are chosen from long lists, or typed', async ({ page, addresses }) => {
  await page.goto(`${addresses.ostrel.browser}/gallery/editors`);
  const editor = page.locator('page-edit-field');
  const row = (name: string) => editor.getByRole('button', { name, exact: true });
  const search = editor.getByRole('searchbox');
  const save = editor.getByRole('button', { name: 'Save' });

  // whoever has left since stays in the answer, until they are taken out of it
  await open(page, 'People', 'Several staff');
  await search.fill('kiri tamihana 2000');
  await editor.getByRole('button', { name: 'Kiri Tamihana 2000' }).click();
  await save.click();
  await expect(result(page)).toContainText('"value":"5,2,9999,2000"');
  await open(page, 'People', 'Several staff');
  await editor.getByRole('button', { name: 'Not on the staff list' }).click();
  await save.click();
  await expect(result(page)).toContainText('"value":"5,2"');

  await open(page, 'Library items', 'Chosen food item');
  await expect(row('Cooked prawns 1501')).toBeInViewport();
  await search.fill('Soup of the day');
  await save.click();
  await expect(result(page)).toContainText('"value":{"name":"Soup of the day","resourceId":0}');

  // what was typed is in no list, and stays when something is added to it
  await open(page, 'Library items', 'Typed food item');
  await expect(save).toBeDisabled();
  await editor.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Add a Note' }).click();
  await page.getByRole('textbox').fill('From the farmers’ market');
  await page.getByRole('button', { name: 'Save' }).last().click();
  await save.click();
  await expect(result(page)).toContainText('"notes":"From the farmers’ market"');
  await expect(result(page)).not.toContainText('"value"');

  // a typed measure is another one than its namesake in the library
  await open(page, 'Library items', 'Control measures');
  await search.fill('Wear gloves');
  await search.press('Enter');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await search.fill('Wear|mask');
  await search.press('Enter');
  await expect(row('Wear-mask')).toHaveAttribute('aria-pressed', 'true');
  await row('Wear gloves').first().click();
  await row('Extra ventilation').click();
  await save.click();
  await expect(result(page)).toContainText('"value":"#v2|40000:Wear gloves|0:Wear-mask"');
});
