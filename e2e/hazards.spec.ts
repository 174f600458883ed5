import { expect } from '@playwright/test';
import type { HazardBoard } from '../src/app/work/hazard';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

test('a hazard is described, rated and shown to the site; one that could not be sent waits on the phone', async ({
  page,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByText('Hazard Board').click();

  const save = page.getByRole('button', { name: 'Save', exact: true });
  const add = async (description: string) => {
    await page.getByRole('button', { name: 'New' }).click();
    await page.getByRole('button', { name: 'Description' }).click();
    await page.getByRole('searchbox').fill(description);
    await save.click();
    await page.getByRole('button', { name: 'Status' }).click();
    await page.getByRole('radio', { name: 'Live', exact: true }).click();
    await page.getByRole('button', { name: 'Impact - Consequence' }).click();
    await page.getByRole('button', { name: 'Critical' }).click();
    await page.getByRole('button', { name: 'Impact - Likelihood' }).click();
    await page.getByRole('button', { name: 'Unlikely', exact: true }).click();
    await page.getByRole('button', { name: 'Gloves' }).click();
    await save.click();
    await expect(page.locator('app-add-edit-hazard')).toHaveCount(0);
  };

  await add('Loose planks');
  const card = page.locator('app-hazard-card', { hasText: 'Loose planks' });
  await expect(card).toContainText('Critical');
  await expect(card).toContainText('Unlikely');

  await server.fail({ path: '/api/formInstances', method: 'POST', status: 500 });
  await add('Ice on the ramp');
  await add('Wet paint');
  await expect(page.locator('app-hazard-card')).toHaveCount(7);
  const sent = await server.requests('/api/formInstances');
  const hazards = sent.filter(({ method }) => method === 'POST').flatMap(({ body }) => (body as HazardBoard).answers!);
  expect(hazards.map(({ answerText, repeatId, unitName }) => [answerText, repeatId, unitName])).toEqual([
    ['Loose planks', 5, 'Gloves'],
    ['Ice on the ramp', 6, 'Gloves'],
  ]);
});
