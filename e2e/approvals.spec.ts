import { expect, type Page } from '@playwright/test';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

const permit = 'WF-0001 Hot work permit';

async function signIn(page: Page, address: string, name: string): Promise<void> {
  await page.goto(address);
  await new SignInPage(page).signIn(`${name}@harbourworks.example`);
  await expect(page).toHaveURL(/home$/);
}

async function openPermit(page: Page, name = permit): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('navigation').getByText('Messages', { exact: true }).click();
  await page.getByRole('button', { name }).first().click();
}

test('a declined permit is corrected, and nobody approves answers or dates that they have not read', async ({
  addresses,
  browser,
  page: approver,
}) => {
  const [other, worker] = await Promise.all([1, 2].map(() => browser.newPage()));
  const decisions: string[] = [];
  approver.on('request', request => request.url().endsWith('/approve') && decisions.push(request.postData()!));
  const address = addresses.kelvo.phone;
  await Promise.all([
    signIn(approver, address, 'maya.reid').then(() => openPermit(approver)),
    signIn(other, address, 'daniel.okafor').then(() => openPermit(other)),
    // a browser has on its disk what was just read, also when its page closes
    signIn(worker, addresses.kelvo.browser, 'sina.leota'),
  ]);
  const approve = approver.getByRole('button', { name: 'Approve', exact: true });
  await expect(approve).toBeEnabled();

  await other.getByRole('button', { name: 'Decline', exact: true }).click();
  const question = other.locator('workflow-review-approval-reason');
  await question.getByRole('textbox').fill('On which level?');
  await question.getByRole('button', { name: 'Decline', exact: true }).click();
  await other.getByRole('button', { name: 'Continue' }).click();
  await expect(other.getByRole('button', { name: `${permit} (Declined)` }).first()).toBeVisible();

  await openPermit(worker);
  await worker.getByRole('button', { name: /^Declined Hot work permit/ }).click();
  await expect(worker.getByRole('definition').getByText('On which level?')).toBeVisible();
  await worker.getByRole('button', { name: 'Re-Submit' }).click();
  await worker.getByText('Work and place').click();
  await worker.getByRole('textbox').fill('Level 3, south side');
  await worker.getByRole('button', { name: 'Save', exact: true }).click();
  await worker.getByRole('button', { name: 'Save Final' }).click();
  const send = worker.locator('workflow-approval-settings').getByRole('button', { name: 'Continue' });
  await expect(send).toBeEnabled();
  await worker.goBack();
  const unsent = worker.getByRole('alertdialog', { name: 'Not sent for approval' });
  await unsent.getByRole('button', { name: 'Ok' }).click();
  // the next start says so once more
  await worker.reload();
  await unsent.getByRole('button', { name: 'Open' }).click();
  await worker.getByRole('button', { name: 'Save Final' }).click();
  await send.click();
  await worker.locator('workflow-approval-confirmation').getByRole('button', { name: 'Continue' }).click();

  const message = approver.getByRole('alertdialog');
  await approve.dblclick();
  await expect(message).toContainText('The answers and the dates have changed');
  await message.getByRole('button', { name: 'Ok' }).click();
  await expect(message).toHaveCount(0);
  await expect(approver.getByText('Level 3, south side')).toBeVisible();
  await approver.route('**/api/workflowContainer?**', async route => {
    const response = await route.fetch();
    const [container] = await response.json();
    await route.fulfill({ response, json: [{ ...container, endDate: new Date('2030-03-01T12:00').getTime() }] });
  });
  await approve.dblclick();
  await expect(message).toContainText('The dates have changed');
  await message.getByRole('button', { name: 'Ok' }).click();
  expect(decisions).toEqual([]);
  await approve.dblclick();
  await expect(approver.locator('workflow-review-decision-summary')).toContainText('1 Mar 30 - 12:00 PM');
  await approver.getByRole('button', { name: 'Continue' }).click();
  expect(decisions).toHaveLength(1);
  await expect(approver.getByRole('button', { name: `${permit} (Approved)` }).first()).toBeVisible();
});

test('nobody corrects or voids a permit that was corrected and approved since they opened it', async ({
  addresses,
  browser,
  page: approver,
  request,
}) => {
  const [other, worker, atDesk] = await Promise.all([1, 2, 3].map(() => browser.newPage()));
  const address = addresses.kelvo.phone;
  const open = async (page: Page, name: string) => {
    await signIn(page, address, name);
    await openPermit(page, 'WF-0002');
  };
  await Promise.all([
    signIn(approver, address, 'maya.reid'),
    open(other, 'daniel.okafor'),
    open(worker, 'sina.leota'),
    open(atDesk, 'sina.leota'),
  ]);
  const question = other.locator('workflow-review-approval-reason');
  const askToVoid = async () => {
    await other.getByRole('button', { name: 'More' }).click();
    await other.getByRole('button', { name: 'Void this workflow' }).click();
  };
  await askToVoid();
  await question.getByRole('textbox').fill('Nobody corrects it');
  for (const page of [worker, atDesk]) await page.getByRole('button', { name: /^Declined Hot work permit/ }).click();

  await worker.getByRole('button', { name: 'Re-Submit' }).click();
  await worker.getByRole('button', { name: 'Save Final' }).click();
  await worker.locator('workflow-approval-settings').getByRole('button', { name: 'Continue' }).click();
  await expect(worker.locator('workflow-approval-confirmation')).toBeVisible();
  await openPermit(approver, 'WF-0002');
  await approver.getByRole('button', { name: 'Approve', exact: true }).click();
  await expect(approver.locator('workflow-review-decision-summary')).toBeVisible();

  await question.getByRole('button', { name: 'Void', exact: true }).click();
  const refusal = other.getByRole('alertdialog', { name: 'Not voided' });
  await refusal.getByRole('button', { name: 'Ok' }).click();
  await expect(other.locator('workflow-container')).toContainText('Approved');
  await askToVoid();
  await expect(question.getByRole('textbox')).toHaveValue('Nobody corrects it');
  expect(await new SandboxServer(request, address).saves('/api/workflowContainer/status')).toEqual([]);

  await atDesk.getByRole('button', { name: 'Re-Submit' }).click();
  await expect(atDesk.locator('workflow-container')).toContainText('Approved');
});

test('a follow-on form is begun once, also by somebody who comes back to its workflow', async ({ page, addresses }) => {
  await signIn(page, addresses.kelvo.browser, 'sina.leota');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('navigation').getByText('Messages', { exact: true }).click();
  await page.getByRole('button', { name: 'WF-0003' }).first().click();
  await page.getByRole('button', { name: 'To Do Toolbox talk' }).click();
  await page.getByText('Points raised').click();
  await page.getByRole('textbox').fill('Ladders');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'Save Draft' }).click();
  await expect(page.locator('app-dynamic-form')).toHaveCount(0);

  await page.goBack();
  await page.getByRole('button', { name: /(To Do|Draft) Toolbox talk/ }).click();
  await expect(page.locator('app-question-row', { hasText: 'Points raised' })).toContainText('Ladders');

  await page.route('**/api/workflowContainer?**', route => route.abort());
  await page.goBack();
  await expect(page.getByRole('button', { name: 'Draft Toolbox talk' })).toBeVisible();
});

test('a workflow that a message leads to is shown in place of the one that is open', async ({ page, addresses }) => {
  await signIn(page, addresses.kelvo.phone, 'sina.leota');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('navigation').getByText('To Do - Checklists', { exact: true }).click();
  await page.getByRole('button', { name: 'WF-0002' }).click();
  const workflow = page.locator('workflow-container');
  await expect(workflow).toContainText('Hot work permit WF-0002');
  await page.evaluate(() => window.phone.push({ body: 'Your permit is approved' }, true));
  await page.locator('app-messages').getByRole('button', { name: 'WF-0004' }).first().click();
  await expect(workflow).toContainText('Hot work permit WF-0004');
});
