import { expect } from '@playwright/test';
import type { HazardBoard } from '../src/app/work/hazard';
import { addHazard } from './hazard-editor.ts';
import { SandboxServer } from './sandbox-server.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

test('a hazard is described, rated and shown to the site; one that waits on the phone takes no other one away', async ({
  page,
  browser,
  request,
  addresses,
}) => {
  const server = new SandboxServer(request, addresses.kelvo.phone);
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await page.getByText('Hazard Board').click();

  await addHazard(page, 'Loose planks');
  const card = page.locator('app-hazard-card', { hasText: 'Loose planks' });
  await expect(card).toContainText('Critical');
  await expect(card).toContainText('Unlikely');

  await server.fail({ path: '/api/formInstances', method: 'POST', status: 500 });
  await addHazard(page, 'Ice on the ramp');
  await addHazard(page, 'Wet paint');
  await expect(page.locator('app-hazard-card')).toHaveCount(7);
  const hazards = (await server.saves<HazardBoard>('/api/formInstances')).flatMap(({ answers }) => answers!);
  expect(hazards.map(({ answerText, repeatId, unitName }) => [answerText, repeatId, unitName])).toEqual([
    ['Loose planks', 5, 'Gloves'],
    ['Ice on the ramp', 6, 'Gloves'],
  ]);

  await server.fail();
  const colleague = await browser.newPage();
  await colleague.goto(addresses.kelvo.browser);
  await new SignInPage(colleague).signIn('daniel.okafor@harbourworks.example');
  await colleague.getByText('Hazard Board').click();
  await addHazard(colleague, 'Crane swings over the gate');

  await page.getByRole('button', { name: 'Back' }).click();
  for (const network of ['none', 'wifi'] as const) await page.evaluate(type => window.phone.network(type), network);
  await expect(page.getByText('1 form(s) have been uploaded to the server.')).toBeVisible({ timeout: 20_000 });
  await page.getByText('Hazard Board').click();
  await expect(page.locator('app-hazard-card')).toHaveCount(8);
  const { answers } = await server.read<HazardBoard>(
    `/api/formInstances/loadHazardBoard?siteId=${(await server.saves<HazardBoard>('/api/formInstances'))[0].siteId}`,
  );
  expect(answers!.slice(5).map(({ answerText }) => answerText)).toEqual([
    'Loose planks',
    'Crane swings over the gate',
    'Ice on the ramp',
    'Wet paint',
  ]);
});
