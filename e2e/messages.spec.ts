/*
 * Drives two journeys in a real browser against the sandbox: sending a message to several people,
 * and raising a task from a form answer. In the first, the posted bodies are collected while the
 * sender works, and a second signed-in page then shows the recipient's side. In the second, the
 * form's save is slowed down so that the task has to be found while that save may still be under
 * way.
 */
import { expect, type Page } from '@playwright/test';
import { card, openNew } from './open-form.ts';
import { test } from './sandbox-test.ts';
import { SandboxServer } from './sandbox-server.ts';
import { SignInPage } from './sign-in-page.ts';

async function openMessages(page: Page, address: string, email: string): Promise<void> {
  await page.goto(address);
  await new SignInPage(page).signIn(email);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('navigation').getByText('Messages', { exact: true }).click();
}

test('a message goes once to each person, also at the second try, and is read by them', async ({
  page,
  addresses,
  browser,
}) => {
  const text = 'Bring the ladders in before the storm.';
  const posts: { targetUserId: number }[][] = [];
  // The request event also fires for a request that is aborted later, so a failed attempt counts
  // too. Each entry is one request's list of messages.
  page.on('request', request => request.url().endsWith('/saveAll') && posts.push(request.postDataJSON()));
  await openMessages(page, addresses.kelvo.phone, 'maya.reid@harbourworks.example');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByRole('textbox', { name: 'Message' }).fill(text);
  await page.getByRole('button', { name: 'Send to' }).click();
  await page.getByText('Select recipients').click();
  const picker = page.locator('app-assignee-selection-modal');
  await picker.getByText('Sina Leota').click();
  await picker.getByText('Daniel Okafor').click();
  await picker.getByText('Rohan Patel').click();
  await picker.getByRole('button', { name: 'Select', exact: true }).click();

  const send = page.getByRole('button', { name: 'Send', exact: true });
  await send.click();
  const question = page.getByRole('alertdialog', { name: 'No account' });
  await expect(question).toContainText(': Rohan Patel.');
  await question.getByRole('button', { name: 'Cancel' }).click();
  // its own "Send" leaves with it
  await expect(question).toHaveCount(0);
  await page.getByRole('button', { name: 'Remove Rohan Patel' }).click();
  // Aborts just the first request; a later one reaches the sandbox server.
  await page.route('**/api/bulletins/saveAll', route => route.abort(), { times: 1 });
  await send.click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ok' }).click();
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  // After the failure, Add has to bring back the typed text, not an empty message.
  await expect(page.getByRole('textbox', { name: 'Message' })).toHaveValue(text);
  // The second click of the pair must not post again, or the list of posts would gain a third
  // entry.
  await send.dblclick();
  await expect(page.locator('app-message-item', { hasText: text })).toHaveCount(2);
  // One aborted and one accepted request, two messages in each: Sina and Daniel, without Rohan,
  // who was removed.
  expect(posts.map(messages => messages.length)).toEqual([2, 2]);

  // A page made by the browser has a context of its own, so Sina's sign-in leaves Maya's session
  // alone.
  const other = await browser.newPage();
  await openMessages(other, addresses.kelvo.phone, 'sina.leota@harbourworks.example');
  const message = other.locator('app-message-item', { hasText: text });
  await expect(message.getByRole('img', { name: 'Unread' })).toBeVisible();
  await message.click();
  await other.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(message.getByRole('img', { name: 'Unread' })).toBeHidden();
});

test('an action raised on an answer is a task as soon as the answer is saved', async ({ page, addresses, request }) => {
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await expect(page).toHaveURL(/home$/);
  await openNew(page, 10_001);
  const question = card(page, 'Are you fit for work today?');
  await question.getByRole('radio', { name: 'No' }).click();
  await question.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Add Action' }).click();
  const editor = page.locator('app-add-simplified-task');
  await editor.getByRole('textbox', { name: 'Task name' }).fill('Send him home to rest');
  await editor.getByRole('button', { name: 'Assign to me' }).click();
  // Set before Create is pressed, so that the steps below run against a slow save. A task that
  // waited for a later reload of the form would not be listed there.
  await new SandboxServer(request, addresses.kelvo.browser).fail({
    method: 'POST',
    path: '/api/formInstances',
    delay: 3000,
  });
  await editor.getByRole('button', { name: 'Create' }).click();

  await question.getByText('Are you fit for work today?').click();
  await page.getByText('Existing Actions').click();
  await page.getByRole('button', { name: /^Send him home to rest To Do/ }).click();
  const task = page.locator('app-task-details');
  await expect(task).toContainText('Maya Reid');
  await expect(task).toContainText('Are you fit for work today?');
});
