import { expect, type Page } from '@playwright/test';
import { test } from './sandbox-test.ts';

async function open(page: Page, people: string, purpose: string) {
  await page.getByRole('region', { name: people }).getByRole('button', { name: purpose }).click();
}

const result = (page: Page) => page.getByRole('main').getByRole('status');
const dots = (page: Page, filled: number) => page.getByRole('img', { name: `${filled} of 4 digits` });

test('one of 2,000 people signs by PIN, and is at hand the next time', async ({ page, addresses }) => {
  await page.goto(`${addresses.ostrel.browser}/gallery/signing`);
  await open(page, '2000 people', 'Sign');
  await page.getByRole('searchbox').fill('priya');
  await expect(page.getByRole('button', { name: 'Priya Reid No PIN' })).toBeDisabled();
  await page.getByRole('searchbox').fill('jonas ngata');
  await page.getByRole('button', { name: 'Jonas Ngata', exact: true }).click();

  // PINs count up from 1001: the 24th person has 1024
  await expect(dots(page, 0)).toBeVisible();
  await page.keyboard.type('1023');
  await expect(page.getByRole('alert')).toHaveText('Wrong PIN. Please try again.');
  for (const digit of '1024') await page.getByRole('button', { name: digit, exact: true }).click();
  await expect(page.getByText('RECORD SIGNED & SAVED!')).toBeVisible();
  // too late to go back
  await page.keyboard.press('Escape');
  await expect(result(page)).toHaveText('Jonas Ngata');

  await open(page, '10 people', 'Authorise');
  await expect(page.getByRole('heading', { name: 'Recent' })).toHaveCount(0);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(result(page)).toHaveText('Cancelled');
  await open(page, '2000 people', 'Authorise');
  await page.getByRole('region', { name: 'Recent' }).getByRole('button', { name: 'Jonas Ngata' }).click();
  await expect(dots(page, 0)).toBeVisible();
  await page.keyboard.type('1024');
  await expect(result(page)).toHaveText('Jonas Ngata');
});

test('a new PIN is taken once both entries agree', async ({ page, addresses }) => {
  await page.goto(`${addresses.ostrel.browser}/gallery/signing`);
  await page.getByRole('button', { name: 'Set up' }).click();
  await expect(page.getByText('Enter new PIN')).toBeVisible();
  await page.keyboard.type('1234');
  await expect(page.getByText('Enter the PIN again to confirm')).toBeVisible();
  // back to the first entry, which is full: the next digit only leads on
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(dots(page, 4)).toBeVisible();
  await page.keyboard.type('9');
  await expect(dots(page, 0)).toBeVisible();
  await page.keyboard.type('1235');
  await expect(page.getByRole('alert')).toHaveText('The PINs do not match. Please try again.');
  // back at the first entry nothing is wrong yet
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByRole('alert')).toBeEmpty();
  await page.keyboard.type('9');
  await page.keyboard.type('1234');
  await expect(result(page)).toHaveText('1234');
});

test.describe('on a touch screen', () => {
  test.use({ hasTouch: true });

  test('quick thumbs that overlap lose no digit', async ({ page, addresses }) => {
    await page.goto(`${addresses.kelvo.browser}/gallery/signing`);
    await page.getByRole('button', { name: 'Enter a site' }).click();
    await expect(dots(page, 0)).toBeVisible();
    // an overlay that has just opened takes no taps yet
    await page.getByRole('button', { name: '1', exact: true }).click({ trial: true });
    const screen = await page.context().newCDPSession(page);
    /** Those keys are held down from now on. */
    const hold = async (digits: string) => {
      const boxes = await Promise.all(
        [...digits].map(name => page.getByRole('button', { name, exact: true }).boundingBox()),
      );
      const touchPoints = boxes.map((box, index) => ({ x: box!.x + 30, y: box!.y + 30, id: Number(digits[index]) }));
      await screen.send('Input.dispatchTouchEvent', { type: digits ? 'touchStart' : 'touchEnd', touchPoints });
    };
    for (const digits of ['1', '12', '2', '23', '3', '34', '4', '']) await hold(digits);
    await expect(result(page)).toHaveText('1234');
  });
});
