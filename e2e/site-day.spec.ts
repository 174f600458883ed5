import { expect } from '@playwright/test';
import type { FormInstance } from '../src/app/forms/engine/form';
import type { HazardBoard } from '../src/app/work/hazard';
import { addHazard } from './hazard-editor.ts';
import { card } from './open-form.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

const HOUR = 3_600_000;

test('a day on a site, partly without a network, is on the server as it was lived', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  const open = (name: string) => page.getByRole('button', { name }).click();
  const sign = async (form: string, button = 'Save Final') => {
    await open(button);
    await expect(page.getByText(`${form} has been saved`)).toBeVisible();
    await expect(page.getByRole('button', { name: `${form} Complete` })).toBeVisible();
  };
  // a day on which nobody has done anything yet
  const start = new Date('2026-06-10T07:10:00+12:00').getTime();
  await page.clock.install({ time: start });
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await open('Check In');
  await page.getByRole('alertdialog', { name: 'Distance Warning' }).getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('CHECKED IN', { exact: true })).toBeVisible();

  await open('Hazard Board');
  await addHazard(page, 'Loose planks');
  await page.locator('app-hazard-board ion-back-button').click();

  await open('To Do List');
  await open('Site lock-up To do');
  for (const question of ['Power to temporary boards', 'Machines parked', 'Everybody has checked out']) {
    await card(page, question).getByRole('checkbox').click();
  }
  // in her pocket while she walks to the gate
  await page.evaluate(() => window.phone.pause());
  await page.clock.fastForward('05:00');
  const renewed = page.waitForResponse(/formInstances\/detail/);
  await page.evaluate(() => window.phone.resume());
  await page.clock.runFor(2000);
  await renewed;
  await sign('Site lock-up', 'back');

  await page.evaluate(() => window.phone.network('none'));
  await open('First aid and fire points To do');
  for (const question of ['First aid kit', 'Extinguishers']) {
    await card(page, question).getByRole('radio', { name: 'YES', exact: true }).click();
  }
  await sign('First aid and fire points');
  await open('Wed, 10 Jun 26');
  await open('Tuesday 9 June');
  await expect(page.getByRole('button', { name: 'Back to Today' })).toBeVisible();
  await open('Home');
  await open('Check Out');
  await expect(page.getByText('CHECKED OUT', { exact: true })).toBeVisible();

  // an incident that is reported from there is none of yesterday's
  await open('To Do List');
  await expect(page.getByRole('button', { name: 'Wed, 10 Jun 26' })).toBeVisible();

  await page.evaluate(() => window.phone.network('wifi'));
  // the lock-up, too, if it was still on its way when the network went
  await expect(page.getByText(/^[23] form\(s\) have been uploaded to the server\.$/)).toBeVisible();

  const [{ createdByStaffId, siteId }] = await server.saves<FormInstance>('/api/formInstances');
  const held = await server.read<FormInstance[]>(
    `/api/formInstances?staffId=${createdByStaffId}&periodStart=${start}&periodEnd=${start + HOUR}`,
  );
  const forms = held.map(({ formName, isComplete, answers }) => [formName, isComplete, answers!.length]);
  expect(forms.sort()).toEqual([
    ['Check In / Check Out', true, 4],
    ['First aid and fire points', true, 2],
    ['Site lock-up', true, 4],
  ]);
  const board = await server.read<HazardBoard>(`/api/formInstances/loadHazardBoard?siteId=${siteId}`);
  expect(board.answers!.filter(({ answerText }) => answerText === 'Loose planks')).toHaveLength(1);
});
