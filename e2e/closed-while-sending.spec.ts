import { expect, type Page } from '@playwright/test';
import type { Bulletin } from '../src/app/bulletins/bulletin';
import type { Task } from '../src/app/tasks/task';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

async function openFromMenu(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.getByRole('navigation').getByText(name, { exact: true }).click();
}

test('what was on its way when the app was closed arrives after the next start, or is offered again', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await openFromMenu(page, 'Tasks');
  await page.getByRole('button', { name: 'Add task' }).click();
  const editor = page.locator('app-add-edit-task');
  const next = editor.getByRole('button', { name: 'Next' });
  await editor.getByLabel('Task name').fill('Replace the ladder');
  await next.click();
  await editor.getByRole('button', { name: 'Assign to me' }).click();
  await next.click();
  await editor.getByRole('button', { name: 'Add Files' }).click();
  await page.getByRole('button', { name: 'Take a photo' }).click();
  await expect(editor.getByText('Images, videos and files (1)')).toBeVisible();
  await next.click();
  // the server has the task, but not its photo
  await page.route('**/api/upload?*', () => undefined);
  const upload = page.waitForRequest('**/api/upload?*');
  await editor.getByRole('button', { name: 'Create Task' }).click();
  await upload;
  await page.reload();
  await page.unroute('**/api/upload?*');
  const madeTasks = async () =>
    (await server.read<Task[]>('/api/tasks')).filter(({ message }) => message === 'Replace the ladder');
  await expect.poll(async () => (await madeTasks()).map(({ attachments }) => attachments?.length)).toEqual([1]);

  await openFromMenu(page, 'Messages');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  const text = page.getByRole('textbox', { name: 'Message' });
  await text.fill('The old ladder is out of use.');
  await page.route('**/api/bulletins/saveAll', () => undefined);
  const message = page.waitForRequest('**/api/bulletins/saveAll');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await message;
  await page.reload();
  await page.unroute('**/api/bulletins/saveAll');
  const question = page.getByRole('alertdialog', { name: 'Not sent' });
  await expect(question).toContainText(
    'We could not send your message "The old ladder is out of use." before the app was closed.',
  );
  await question.getByRole('button', { name: 'Open' }).click();
  await expect(text).toHaveValue('The old ladder is out of use.');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect.poll(() => server.saves('/api/bulletins/saveAll')).toHaveLength(1);
});

test('an action that was said to be done is so, though the app was closed while the server was asked', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('sina.leota@harbourworks.example');
  const openList = () => page.getByText('To Do List').click();
  await openList();
  const row = page.locator('app-action-row', { hasText: 'Fix the handrail' });
  await row.click();
  await page.getByLabel('Status:').click();
  await page.getByText('Done', { exact: true }).click();
  await page.route('**/api/bulletins?*', () => undefined);
  const reading = page.waitForRequest('**/api/bulletins?*');
  await page.locator('app-create-bulletin').getByRole('button', { name: 'Save' }).click();
  await reading;
  await expect(row).toContainText('Done | Not saved yet');
  await page.reload();
  await openList();
  await expect(row).toContainText('Done | Not saved yet');
  await page.unroute('**/api/bulletins?*');
  await page.reload();
  const action = async () =>
    (await server.read<Bulletin[]>('/api/bulletins')).find(({ message }) => message.startsWith('Fix the handrail'));
  await expect.poll(async () => (await action())?.status).toBe('Done');
  await openList();
  await expect(page.getByText("This Week's Tasks")).toBeVisible();
  await expect(row).toHaveCount(0);
});
