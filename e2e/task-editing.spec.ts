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
});
