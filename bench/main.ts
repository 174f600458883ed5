import { chromium, type Page } from '@playwright/test';
import { findChromium } from '../scripts/find-chromium.ts';
import { startSandbox } from '../sandbox/start.ts';

/** How much slower than this machine the measured phone is. */
const SLOWDOWN = 4;

const sandbox = await startSandbox(0);
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage();
  const wire = await slowDownAndCount(page);
  await watchLongTasks(page);

  const start = performance.now();
  await page.goto(sandbox.addresses.kelvo.browser, { waitUntil: 'commit' });
  await page.getByRole('textbox', { name: 'Email Address' }).fill('grace.tan@meridian.example');
  print('Sign-in page can be used after', `${since(start)} ms`, 'aim 1000');
  print('Bytes over the wire until then', `${Math.round(wire.bytes / 1000)} kB`, 'aim 300');
  await page.waitForTimeout(2000);
  print('Longest task of the start', `${await longestTask(page)} ms`, 'aim 50');

  await page.getByRole('textbox', { name: 'Password' }).fill('kelvo-demo');
  const tap = performance.now();
  await page.getByRole('button', { name: 'SIGN IN' }).click();
  await page.waitForURL(/\/(home|to-do-list)$/);
  print('From SIGN IN to the first page, largest organisation', `${since(tap)} ms`);
  await page.waitForTimeout(8000);
  print('Longest task while its lists load', `${await longestTask(page)} ms`, 'aim 50');
} finally {
  await browser.close();
  sandbox.close();
}

async function slowDownAndCount(page: Page): Promise<{ bytes: number }> {
  const wire = { bytes: 0 };
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN });
  await session.send('Network.enable');
  session.on('Network.loadingFinished', ({ encodedDataLength }) => (wire.bytes += encodedDataLength));
  return wire;
}

async function watchLongTasks(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const seen = { longest: 0 };
    Object.assign(window, { longTasks: seen });
    new PerformanceObserver(list => {
      seen.longest = Math.max(seen.longest, ...list.getEntries().map(({ duration }) => duration));
    }).observe({ type: 'longtask', buffered: true });
  });
}

/** Since the last time it was asked. */
function longestTask(page: Page): Promise<number> {
  return page.evaluate(() => {
    const { longTasks } = window as unknown as { longTasks: { longest: number } };
    const { longest } = longTasks;
    longTasks.longest = 0;
    return longest;
  });
}

function since(start: number): number {
  return Math.round(performance.now() - start);
}

function print(what: string, value: string, aim = ''): void {
  console.log(what.padEnd(55), value.padStart(10), aim && `  (${aim})`);
}
