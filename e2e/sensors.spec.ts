import { expect } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

test('a fridge gets a sensor, which then tells its temperature on its page and on the dashboard', async ({
  page,
  addresses,
}) => {
  await page.goto(addresses.ostrel.phone);
  await new SignInPage(page).signIn('aroha.king@fernandember.example', demoPasswords.ostrel);
  const openFromMenu = async (name: string) => {
    await page.getByRole('button', { name: 'Menu', exact: true }).click();
    await page.getByRole('navigation').getByText(name, { exact: true }).click();
  };
  const fridge = page.locator('equipment-row').filter({ hasText: 'Salad bench' });
  const back = page.getByRole('button', { name: 'Back', exact: true });
  await openFromMenu('Equipment');
  await fridge.click();
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByText('Add sensor').click();
  await page.getByRole('button', { name: 'Next' }).click();
  await expect(page.getByLabel('Page 2 of 3')).toBeVisible();
  await page.getByRole('button', { name: 'Next' }).click();
  await page.evaluate(() => window.phone.camera(false));
  await page.getByRole('button', { name: 'Scan code' }).click();
  await page.getByRole('alertdialog', { name: 'Camera not available' }).getByRole('button').click();
  await expect(page.getByLabel('Security code')).toBeVisible();
  await page.evaluate(() => {
    window.phone.camera(true);
    window.phone.scan('M10231:77');
  });
  await back.click();

  await expect(page.getByLabel('Security code')).toHaveValue('77');
  await page.getByRole('button', { name: 'Connect sensor to hub' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('This sensor is in another piece of equipment');
  await page.getByRole('button', { name: 'Ok' }).click();
  await page.getByLabel('Sensor ID').fill('K77001');
  await page.getByRole('button', { name: 'Connect sensor to hub' }).click();
  await page.getByRole('button', { name: 'Back to equipment details' }).click();
  await expect(page.getByText('Checking for sensor reading')).toBeVisible();

  const at = Date.now() - 60_000;
  const readings = [4.2, 3.1].map((value, index) => ({ sensorId: 'K77001', value, at: at + index }));
  await page.request.post(`${addresses.ostrel.phone}/sandbox/readings`, { data: readings });
  await back.click();
  await fridge.click();
  await expect(page.getByRole('button', { name: /^Salad bench \(K77001\): lowest 3.1 ℃/ })).toBeVisible();
  await back.click();

  const server = new SandboxServer(page.request, addresses.ostrel.phone);
  await server.fail({ path: '/api/sensorAdmins', status: 500 }, { path: '/api/dashboardStatistics', status: 500 });
  await openFromMenu('Dashboard');
  const today = page.getByRole('listitem').filter({ hasText: 'Today' });
  await expect(page.getByRole('alert')).toContainText('Some of the figures could not be loaded.');
  await expect(today).toContainText('–');
  await server.fail();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('alert')).toHaveCount(0);
  await expect(today).toContainText('%');
  await expect(page.getByRole('listitem').filter({ hasText: 'Salad bench (K77001)' }).first()).toContainText('3.1°C');

  await openFromMenu('Equipment');
  await fridge.click();
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByText('Remove sensor').click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('(K77001)')).toHaveCount(0);
  await back.click();
  await openFromMenu('Dashboard');
  await expect(page.getByRole('listitem').filter({ hasText: 'Walk-in chiller' }).first()).toContainText('°C');
});
