import { expect } from '@playwright/test';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

test('a worker reads what a playlist holds next, and proves it once', async ({ page, request, addresses }) => {
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Resources', { exact: true }).click();
  await page.getByText('Playlists').click();
  await page.getByRole('button', { name: 'Leading a site' }).click();
  const item = page.getByRole('button', { name: 'Emergency response plan' });
  await expect(item).toContainText('Last Played: Never');
  await item.click();

  const complete = page.getByRole('button', { name: 'Mark as complete' });
  await expect(complete).toBeDisabled();
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'View file' }).click();
  await (await opened).close();
  const proofs: unknown[] = [];
  page.on('request', request => request.url().endsWith('/api/staffTrainings') && proofs.push(request.postDataJSON()));
  // the server keeps the proof, but its answer never arrives
  await new SandboxServer(request, addresses.kelvo.phone).fail({ path: '/api/staffTrainings', dropReply: true });
  await complete.dblclick();
  await expect(page.getByText('Congratulations, Emergency response plan has been added')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Completed' })).toBeDisabled();
  expect(proofs).toEqual([
    { staffId: expect.any(Number), resourceId: expect.any(Number), playlistItemId: expect.any(Number) },
  ]);

  await page.getByRole('button', { name: 'back' }).click();
  await expect(item).not.toContainText('Never');
});
