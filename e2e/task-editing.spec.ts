import { expect } from '@playwright/test';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

test('a task with a photo is made once, though its reply was lost and an upload failed', async ({
  page,
  addresses,
  request,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText('Tasks', { exact: true }).click();
  await page.getByRole('button', { name: 'Add task' }).click();
  const editor = page.locator('app-add-edit-task');
  const next = editor.getByRole('button', { name: 'Next' });
  await expect(next).toBeDisabled();
  await editor.getByLabel('Task name').fill('Replace the ladder');
  // on the way to "Safety", and given up
  await editor.getByLabel('Tags', { exact: true }).fill('Saf');
  await next.click();
  await editor.getByRole('button', { name: 'Assign to me' }).click();
  await next.click();
  await editor.getByRole('button', { name: 'Add Files' }).click();
  await page.getByRole('button', { name: 'From Photo Gallery' }).click();
  await expect(editor.getByText('Images, videos and files (1)')).toBeVisible();
  await next.click();

  await server.fail(
    { method: 'POST', path: '/api/task', dropReply: true, times: 1 },
    { path: '/api/upload', status: 500, times: 1 },
  );
  const create = editor.getByRole('button', { name: 'Create Task' });
  await create.click();
  await expect(page.getByText('There was an error while uploading the selected images.')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await create.click();
  await expect(editor).toHaveCount(0);
  await expect(page.locator('app-task-row').filter({ hasText: 'Replace the ladder' })).toHaveCount(1);
  const sent = async (path: string) => (await server.requests(path)).length;
  expect([await sent('/api/upload'), await sent('/api/attachments/multiple')]).toEqual([2, 1]);
  expect(await server.saves('/api/tags')).toEqual([]);
});

test('whoever is picked stays picked when the list of people is renewed', async ({ page, addresses }) => {
  await page.goto(addresses.kelvo.browser);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  const menu = page.getByRole('button', { name: 'Menu', exact: true });
  await menu.click();
  await page.getByRole('navigation').getByText('Users', { exact: true }).click();
  await expect(page.getByRole('button', { name: 'Sina Leota' })).toBeVisible();
  let renew = () => {};
  const isPicked = new Promise<void>(resolve => (renew = resolve));
  await page.route('**/api/staffs?organisationId=*', async route => {
    const [first, ...others] = (await (await route.fetch()).json()) as object[];
    await isPicked;
    await route.fulfill({ json: [{ ...first, lastName: 'Renamed' }, ...others] });
  });
  await page.reload();
  await menu.click();
  await page.getByRole('navigation').getByText('Tasks', { exact: true }).click();
  await page.getByRole('button', { name: 'Add task' }).click();
  const editor = page.locator('app-add-edit-task');
  await editor.getByLabel('Task name').fill('Replace the ladder');
  await editor.getByRole('button', { name: 'Next' }).click();
  await editor.getByRole('button', { name: 'Select assignee' }).click();
  await page.getByRole('button', { name: 'People', exact: true }).click();

  const picker = page.locator('app-assignee-selection-modal');
  await picker.getByRole('button', { name: 'Sina Leota' }).click();
  renew();
  await expect(picker.getByRole('button', { name: 'Renamed' })).toBeVisible();
  await picker.getByRole('button', { name: 'Select', exact: true }).click();
  await expect(editor.getByText('Sina Leota')).toBeVisible();
});
