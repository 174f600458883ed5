import { expect } from '@playwright/test';
import { card, openNew } from './open-form.ts';
import { test } from './sandbox-test.ts';
import { SignInPage } from './sign-in-page.ts';

function luminance(colour: string): number {
  const [red, green, blue] = [1, 3, 5].map(start => {
    const share = parseInt(colour.slice(start, start + 2), 16) / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(one: string, other: string): number {
  const [light, dark] = [luminance(one), luminance(other)].sort((a, b) => b - a);
  return (light + 0.05) / (dark + 0.05);
}

test('text of every colour can be read, in both editions, by day and in the dark', async ({ page, addresses }) => {
  const ionic = ['primary', 'success', 'danger', 'medium'].map(name => `--ion-color-${name}`);
  const own = ['muted', 'answered', 'mandatory', 'note', 'action', 'late', 'duplicate'].map(name => `--app-${name}`);
  const pairs = [
    ...['--ion-text-color', ...ionic, ...own].flatMap(text => [
      [text, '--app-surface'],
      [text, '--ion-background-color'],
    ]),
    ...[...ionic, '--ion-color-warning'].map(colour => [`${colour}-contrast`, colour]),
  ];
  await page.goto(addresses.kelvo.browser);
  for (const theme of ['kelvo', 'ostrel', 'kelvo dark', 'ostrel dark']) {
    const colours = await page.evaluate(
      ([theme, pairs]) => {
        document.body.className = theme;
        const style = getComputedStyle(document.body);
        return pairs.map(pair => pair.map(name => style.getPropertyValue(name)));
      },
      [theme, pairs] as const,
    );
    const faint = pairs.filter((_, index) => !(contrast(colours[index][0], colours[index][1]) >= 4.5));
    expect(faint, theme).toEqual([]);
  }
});

test('a long question leaves the answer in its card', async ({ page, addresses }) => {
  const question = 'Is the way in clear?';
  await page.route('**/api/**', async route => {
    const response = await route.fetch();
    const body = await response.text();
    await route.fulfill({ response, body: body.replaceAll(question, `${question} ${'And is it lit? '.repeat(20)}`) });
  });
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto(addresses.kelvo.phone);
  await new SignInPage(page).signIn('maya.reid@harbourworks.example');
  await expect(page).toHaveURL(/home$/);
  await openNew(page, 10_016);
  const frame = card(page, question).locator('app-card-frame');
  await frame.scrollIntoViewIfNeeded();
  const answer = (await frame.getByRole('radio', { name: 'YES' }).boundingBox())!;
  const { y, height } = (await frame.boundingBox())!;
  expect(answer.y + answer.height).toBeLessThan(y + height);
});

test.describe('on a phone on its side', () => {
  test.use({ viewport: { width: 740, height: 340 } });

  test('what is due today makes room for what is due this week', async ({ page, addresses }) => {
    await page.goto(addresses.kelvo.phone);
    await new SignInPage(page).signIn('maya.reid@harbourworks.example');
    await page.getByRole('button', { name: 'To Do List' }).click();
    const [today, week] = ["Today's Tasks", "This Week's Tasks"].map(heading =>
      page.locator('app-work-section', { hasText: heading }),
    );
    const weekBegins = (await week.boundingBox())!.x;
    await expect.poll(async () => (await today.boundingBox())!.width).toBeLessThan(weekBegins);
  });
});

test.describe('in a wide window', () => {
  test.use({ viewport: { width: 1440, height: 900 } });

  test('a dialog is as high as what it holds', async ({ page, addresses }) => {
    await page.goto(addresses.kelvo.browser);
    await new SignInPage(page).signIn('maya.reid@harbourworks.example');
    await page.getByRole('button', { name: 'Menu', exact: true }).click();
    await page.getByRole('navigation').getByText('Sites', { exact: true }).click();
    await page.locator('app-site-finder').getByRole('button', { name: 'Onewa Road Drainage' }).click();
    await page.getByRole('button', { name: 'Name *' }).click();

    const field = page.getByLabel('Site Name');
    await expect(field).toBeFocused();
    const save = page.locator('page-edit-field').getByRole('button', { name: 'Save' });
    expect((await save.boundingBox())!.y - (await field.boundingBox())!.y).toBeLessThan(120);
  });
});
