import { expect, type Page } from '@playwright/test';
import type { Equipment } from '../src/app/equipment/equipment';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

const row = (page: Page, name: string) => page.locator('equipment-row').filter({ hasText: name });

async function openEquipment(page: Page) {
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText('Equipment', { exact: true }).click();
}

test('a machine is found by its name or on the way through its categories', async ({ page, addresses }) => {
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await openEquipment(page);
  const search = page.locator('equipment-list').getByRole('searchbox');
  // what is typed before the search has begun stays in the field
  const typed = await search.evaluate((field: HTMLInputElement) => {
    const type = (text: string) => {
      field.value = text;
      field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    };
    return new Promise(resolve => {
      type('E');
      setTimeout(() => resolve(field.value));
      type('EX');
    });
  });
  expect(typed).toBe('EX');
  await search.fill('EXCA');
  await expect(page.locator('equipment-row')).toHaveText([/Excavator 8 t/, /Excavator 20 t/]);

  await page.getByText('Categories').click();
  await search.fill('');
  // the second tap must not go on to what stands in the same place now
  const { x, y } = (await row(page, 'Hand tools').boundingBox())!;
  await page.mouse.click(x, y + 80);
  await page.mouse.click(x, y + 80);
  await expect(page.getByRole('heading', { name: 'Plant' })).toBeVisible();
  await row(page, 'Lifting').click();
  await expect(row(page, 'Tower crane')).toContainText('TC160-0417');

  await page.getByRole('button', { name: /Sort by/ }).click();
  await page.getByRole('switch', { name: 'Show System ID' }).click();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(row(page, 'Tower crane')).toContainText('EQ-0002');
  await page.reload();
  await openEquipment(page);
  await expect(row(page, 'Tower crane')).toContainText('EQ-0002');
});

test('a new machine is entered by hand, page by page', async ({ page, request, addresses }) => {
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await openEquipment(page);
  await page.getByRole('button', { name: 'Add new equipment' }).click();
  await page.getByText('Enter manually').click();
  const editor = page.locator('add-edit-equipment');
  const next = editor.getByRole('button', { name: 'Next' });
  await editor.getByLabel('Make').fill('North');
  await editor.getByLabel('Model').fill('X1');
  await editor.getByRole('button', { name: /^Select category/ }).click();
  await row(page, 'Concrete curing').last().click();
  await page.getByRole('button', { name: 'Select Concrete curing' }).click();
  await next.click();

  // the wrong one, with limits that no excavator has
  await editor.getByRole('button', { name: 'Previous' }).click();
  await editor.getByLabel('Model').fill('X1*');
  await editor.getByRole('button', { name: /^Select category/ }).click();
  await page.getByRole('button', { name: 'All categories' }).last().click();
  await row(page, 'Plant').last().click();
  await row(page, 'Earthmoving').click();
  await page.getByRole('button', { name: 'Select Earthmoving' }).click();
  await expect(editor).toContainText('Equipment name cannot contain the following characters');
  await expect(next).toBeDisabled();
  await editor.getByLabel('Model').fill('X1');
  await expect(editor.getByRole('button', { name: /^Select category/ })).toContainText('Plant \\ Earthmoving');
  // typed, and not chosen from the list
  await editor.getByLabel('Tags', { exact: true }).fill('Hired for June');
  await next.click();

  await editor.getByRole('button', { name: 'Add photo' }).click();
  await page.getByText('Take Photo').click();
  await expect(editor.getByAltText('Equipment photo preview')).toBeVisible();
  const server = new SandboxServer(request, addresses.kelvo.phone);
  const saved = (await server.read<Equipment[]>('/api/plants')).find(({ name }) => name === 'North X1');
  expect(saved).toMatchObject({ plantCategoryName: 'Earthmoving', entityLimit: null });
  // it is sent again at the end
  await server.fail({ path: '/api/upload', status: 500, times: 1 });
  await next.click();
  await new SignInPage(page).question('Error').getByRole('button', { name: 'OK' }).click();

  await editor.getByRole('button', { name: 'Use', exact: true }).click();
  await editor.getByLabel('Hour meter').fill('12.5');
  await next.click();

  await page.evaluate(() => window.phone.scan('https://kelvo.example/?deep_link_sub1=NEW-1&deep_link_sub10=1'));
  await editor.getByRole('button', { name: 'Scan QR code' }).click();
  await expect(editor).toContainText('NEW-1');
  await editor.getByRole('button', { name: 'Done' }).click();
  await expect(editor).toBeHidden();
  await expect(row(page, 'North X1').locator('img')).toBeVisible();
  await row(page, 'North X1').click();
  await expect(page.locator('app-equipment-details')).toContainText('Hired for June');

  await page.getByRole('button', { name: 'Edit all details' }).click();
  await editor.getByLabel('Name').fill('North X1 hired');
  await server.fail({ method: 'POST', path: '/api/plants', dropReply: true, times: 1 });
  await next.click();
  await expect(editor.getByRole('heading', { name: 'Photo' })).toBeVisible();
});

test('a code that is on nothing yet is put on an item, and leads to it from then on', async ({ page, addresses }) => {
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await openEquipment(page);
  const details = page.locator('app-equipment-details');
  const scan = async () => {
    await page.evaluate(() => window.phone.scan('https://go.example/join?deep_link_sub1=NEW77&deep_link_sub10=1'));
    await page.getByRole('button', { name: 'Scan QR code', exact: true }).click();
    await page.getByRole('button', { name: 'Continue scanning' }).click();
  };
  await scan();
  await page.getByRole('button', { name: 'Assign to existing equipment' }).click();
  await page.locator('equipment-selection-modal').locator(row(page, 'Drop saw')).click();

  await page.route('**/api/plants?fromMobile=1', route => route.fulfill({ json: null }), { times: 1 });
  await details.getByRole('button', { name: 'Assign QR code' }).click();
  await page.getByRole('alertdialog', { name: 'Assignment Failed' }).getByRole('button', { name: 'OK' }).click();
  await details.getByRole('button', { name: 'Assign QR code' }).click();
  await expect(page.getByText('Assigned QR Code NEW77 successfully!')).toBeVisible();
  await expect(details).toHaveCount(0);

  await scan();
  await expect(details.getByRole('heading', { name: 'Drop saw' })).toBeVisible();
  await expect(details).toContainText('NEW77');
  await expect(details.getByRole('button', { name: 'Assign QR code' })).toHaveCount(0);
});
