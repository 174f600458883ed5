/*
 * Takes a temperature from a simulated Bluetooth probe into a form answer and on to the server.
 * The probe lives in the page and is steered through a handle, while the test uses the editor as a
 * cook would and finally reads the saved answer from the sandbox.
 */
import { expect } from '@playwright/test';
import { demoPasswords } from '../sandbox/demo-accounts.ts';
import type { FormInstance } from '../src/app/forms/engine/form';
import { card, openNew } from './open-form.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

const cookingTemperatures = 50_008;

test('a probe is found by itself, and its button puts a temperature into the form', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.ostrel.phone);
  await page.goto(addresses.ostrel.phone);
  await new SignInPage(page).signIn('aroha.king@fernandember.example', demoPasswords.ostrel);
  await page.getByRole('button', { name: 'Menu' }).waitFor();
  // A handle keeps the probe in the page, as its methods could not be copied out to the test.
  const probe = await page.evaluateHandle(() => window.phone.probe('Thermapen 12'));
  await probe.evaluate(probe => probe.temperature(76.54));
  await openNew(page, cookingTemperatures);
  const temperature = card(page, 'Core temperature');
  await temperature.click();

  const editor = page.locator('app-bluetooth-temperature-answer');
  await expect(editor.getByText('Thermapen 12')).toBeVisible();
  await expect(editor.getByRole('status')).toHaveText('76.5°C');
  // The press takes over the reading, which is why Close now asks about unsaved changes. "No"
  // keeps the editor open.
  await probe.evaluate(probe => probe.press());
  await editor.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('alertdialog', { name: 'Unsaved Changes' }).getByRole('button', { name: 'No' }).click();
  await editor.getByRole('button', { name: 'Select Food Item' }).click();
  await page.getByRole('button', { name: 'Beef brisket' }).click();
  await editor.getByRole('button', { name: 'Save' }).click();

  await expect(temperature).toContainText('Beef brisket: 76.5°C');
  // Until a save has arrived there is no form, and the empty object lets the poll go on.
  const saved = async () => {
    const [form] = await server.saves<FormInstance>('/api/formInstances');
    return JSON.parse(form?.answers?.[0].answerText ?? '{}');
  };
  await expect.poll(saved).toMatchObject({
    model: 'Thermapen 12',
    resourceName: 'Beef brisket',
    serialNumber: 'Thermape',
    values: [{ value: '76.5' }],
  });
});
