import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from '@playwright/test';
import { startSandbox } from '../sandbox/start.ts';
import { findChromium } from '../scripts/find-chromium.ts';
import { UnwatchedPage } from './unwatched-page.ts';

/** How much slower than this machine the measured phone is. */
const SLOWDOWN = 4;
const ROUNDS = 3;
/** What each reply takes where a phone has one bar of signal. */
const BAD_LINE_MS = 4000;

const aims = {
  'Sign-in page can be used after (ms)': 1000,
  'Kilobytes over the wire until then': 300,
  'Longest task of the start (ms)': 50,
  'From SIGN IN to the first page, largest organisation (ms)': undefined,
  'Longest task while its lists load (ms)': 50,
  'Longest task when the sites open (ms)': 50,
  'Longest task when the settings open (ms)': 50,
  'Longest task when 3,000 tasks open (ms)': 50,
  'Longest task when 2,000 people open (ms)': 50,
  'Longest task when 5,000 pieces of equipment open (ms)': 50,
  'Longest task while somebody searches them (ms)': 50,
  'Checklists of a kitchen open after (ms)': 300,
  'Form of 300 questions ready after (ms)': 300,
  'Answer shown after (ms)': 50,
  'Longest task while its questions scroll by (ms)': 50,
  'Its review ready after (ms)': 300,
  'Longest task while its answers scroll by (ms)': 50,
  'First page after a restart on a bad line, not slowed down (ms)': 1000,
  'The to-do list there after (ms)': 1000,
  'Messages there after (ms)': 1000,
  'Tasks there after (ms)': 1000,
  'Saved Forms there after (ms)': 1000,
};
type Measures = Record<keyof typeof aims, number>;

const sandbox = await startSandbox(0);
try {
  const rounds: Measures[] = [];
  const { kelvo, ostrel } = sandbox.addresses;
  while (rounds.length < ROUNDS)
    rounds.push({
      ...(await measure(kelvo.browser)),
      ...(await measureChecklists(ostrel.browser)),
      ...(await measureForm(kelvo.phone)),
      ...(await measureReview(kelvo.phone)),
      ...(await measureRestart(kelvo.phone)),
    });
  for (const [name, aim] of Object.entries(aims)) {
    const values = rounds.map(round => round[name as keyof Measures]).sort((one, other) => one - other);
    const median = Math.round(values[Math.floor(ROUNDS / 2)]);
    console.log(name.padEnd(60), String(median).padStart(5), aim ? `  (aim ${aim})` : '');
  }
} finally {
  sandbox.close();
}

async function measure(address: string) {
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await UnwatchedPage.open(browser, SLOWDOWN);
    await page.goto(address);
    const usableAfter = await page.until(() => document.querySelector('input[type=email]') && performance.now());
    const bytes = await page.evaluate(countBytes);
    // by the time a person has typed, the other pages are there, too
    await wait(5000);
    const startTask = await page.evaluate(longestTaskSince, 0);

    const { signIn, firstPageAt } = await signInToLargest(page);
    return {
      'Sign-in page can be used after (ms)': usableAfter,
      'Kilobytes over the wire until then': bytes / 1000,
      'Longest task of the start (ms)': startTask,
      'From SIGN IN to the first page, largest organisation (ms)': firstPageAt - signIn,
      'Longest task while its lists load (ms)': await page.evaluate(longestTaskSince, signIn),
      'Longest task when the sites open (ms)': await openFromMenu(page, 'Sites'),
      'Longest task when the settings open (ms)': await openFromMenu(page, 'Settings'),
      'Longest task when 3,000 tasks open (ms)': await openFromMenu(page, 'Tasks'),
      'Longest task when 2,000 people open (ms)': await openFromMenu(page, 'Users'),
      'Longest task when 5,000 pieces of equipment open (ms)': await openFromMenu(page, 'Equipment'),
      'Longest task while somebody searches them (ms)': await searchEquipment(page),
    };
  } finally {
    await browser.close();
  }
}

async function signInToLargest(page: UnwatchedPage, email = 'grace.tan@meridian.example', password = 'kelvo-demo') {
  await page.type('input[type=email]', email);
  await page.type('input[type=password]', password);
  await page.until(() => document.querySelector('form ion-button[expand=block]:not([disabled])') !== null);
  const signIn = await page.evaluate(tap, 'form ion-button', 'SIGN IN');
  const firstPageAt = await page.until(() => !document.querySelector('app-login') && performance.now());
  await wait(8000);
  return { signIn, firstPageAt };
}

async function measureChecklists(address: string) {
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await UnwatchedPage.open(browser, SLOWDOWN);
    await page.goto(address);
    await page.until(() => document.querySelector('input[type=email]') !== null);
    await signInToLargest(page, 'clara.voss@longtable.example', 'ostrel-demo');
    await openFromMenu(page, 'Settings');
    await page.evaluate(tap, 'ion-router-outlet > :not(.ion-page-hidden) ion-menu-button', '');
    await wait(1000);
    const opened = await page.evaluate(tap, 'app-main-menu ion-item', 'Checklists');
    const openAt = await page.until(
      () => !!document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('app-checklist') && performance.now(),
    );
    return { 'Checklists of a kitchen open after (ms)': openAt - opened };
  } finally {
    await browser.close();
  }
}

async function measureForm(address: string) {
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await UnwatchedPage.open(browser, SLOWDOWN);
    const opened = await openAudit(page, address, 'button.saved');
    const readyAt = await page.until(
      () =>
        !!document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('app-dynamic-form app-question-row') &&
        performance.now(),
    );
    await wait(2000);
    const answerTime = await page.evaluate(answerQuestion);
    await wait(2000);
    const scrolled = await page.evaluate(scrollThrough, 'app-dynamic-form cdk-virtual-scroll-viewport');
    return {
      'Form of 300 questions ready after (ms)': readyAt - opened,
      'Answer shown after (ms)': answerTime,
      'Longest task while its questions scroll by (ms)': await page.evaluate(longestTaskSince, scrolled),
    };
  } finally {
    await browser.close();
  }
}

/** Returns when it was tapped. One of them is in a workflow. */
async function openAudit(page: UnwatchedPage, address: string, row: string): Promise<number> {
  await page.goto(address);
  await page.until(() => document.querySelector('input[type=email]') !== null);
  // the forms of all sites are listed where the phone does not tell on which it is
  await page.evaluate(() => window.phone.position(null));
  await signInToLargest(page);
  await openFromMenu(page, 'Saved Forms');
  await page.type('ion-searchbar input', 'Quarterly audit');
  await page.until(() => document.querySelector('button.saved')?.textContent.includes('Quarterly audit') ?? false);
  await wait(2000);
  return page.evaluate(tap, row, 'Quarterly audit');
}

/** By somebody who is to approve it. */
async function measureReview(address: string) {
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const page = await UnwatchedPage.open(browser, SLOWDOWN);
    const opened = await openAudit(page, address, 'button.saved:has([src*=folder])');
    const readyAt = await page.until(
      () =>
        !!document.elementFromPoint(innerWidth / 2, innerHeight - 20)?.closest('workflow-review-read-only-answer') &&
        performance.now(),
    );
    const scrolled = await page.evaluate(scrollThrough, 'workflow-review ion-content');
    return {
      'Its review ready after (ms)': readyAt - opened,
      'Longest task while its answers scroll by (ms)': await page.evaluate(longestTaskSince, scrolled),
    };
  } finally {
    await browser.close();
  }
}

/** Of a phone that holds everything. */
async function measureRestart(address: string) {
  const browser = await chromium.launch({ executablePath: findChromium() });
  const slowDown = (delay?: number) =>
    fetch(`${address}/sandbox/faults`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(delay ? [{ path: '/api/*', delay }] : []),
    });
  try {
    const page = await UnwatchedPage.open(browser, 1);
    await page.goto(address);
    await page.until(() => document.querySelector('input[type=email]') !== null);
    // forms were filled in at all of its sites
    await page.evaluate(() => window.phone.position(null));
    await signInToLargest(page);
    await slowDown(BAD_LINE_MS);
    await page.goto(address);
    const firstPageAt = await page.until(
      () => document.querySelector('ion-router-outlet > .ion-page:not(app-login)') && performance.now(),
    );
    return {
      'First page after a restart on a bad line, not slowed down (ms)': firstPageAt,
      'The to-do list there after (ms)': await rowsFromMenu(page, 'To Do', 'app-to-do-list app-work-row'),
      'Messages there after (ms)': await rowsFromMenu(page, 'Messages', 'app-messages .slot'),
      'Tasks there after (ms)': await rowsFromMenu(page, 'Tasks', 'app-task-row'),
      'Saved Forms there after (ms)': await rowsFromMenu(page, 'Saved Forms', 'button.saved'),
    };
  } finally {
    await slowDown();
    await browser.close();
  }
}

/** How long its first row takes after the tap. */
async function rowsFromMenu(page: UnwatchedPage, name: string, row: string): Promise<number> {
  await page.evaluate(tap, 'ion-router-outlet > :not(.ion-page-hidden) ion-menu-button', '');
  await page.until(() => document.querySelector('app-main-menu ion-item') !== null);
  const opened = await page.evaluate(tap, 'app-main-menu ion-item', name);
  return (await page.until(row => document.querySelector(row) && performance.now(), row)) - opened;
}

async function answerQuestion(): Promise<number> {
  const choice = document.querySelector('app-yes-no-component [aria-checked=false]') as HTMLElement;
  const start = performance.now();
  choice.click();
  while (choice.ariaChecked !== 'true') await new Promise(requestAnimationFrame);
  return performance.now() - start;
}

/** As fast as a finger can. */
async function scrollThrough(selector: string): Promise<number> {
  const start = performance.now();
  const page = document.querySelector(selector)!;
  const list = page.shadowRoot?.querySelector('.inner-scroll') ?? page;
  while (list.scrollTop + list.clientHeight < list.scrollHeight - 1) {
    list.scrollBy(0, 250);
    await new Promise(requestAnimationFrame);
  }
  return start;
}

async function openFromMenu(page: UnwatchedPage, name: string): Promise<number> {
  await page.evaluate(tap, 'ion-router-outlet > :not(.ion-page-hidden) ion-menu-button', '');
  await wait(1000);
  const opened = await page.evaluate(tap, 'app-main-menu ion-item', name);
  await wait(3000);
  return page.evaluate(longestTaskSince, opened);
}

async function searchEquipment(page: UnwatchedPage): Promise<number> {
  const start = await page.evaluate(() => performance.now());
  for (const letter of 'crane') {
    await page.type('equipment-list input', letter);
    await wait(300);
  }
  return page.evaluate(longestTaskSince, start);
}

/** Returns when it was. */
function tap(selector: string, text: string): number {
  const start = performance.now();
  const elements = [...document.querySelectorAll<HTMLElement>(selector)];
  elements.find(element => element.textContent.includes(text))!.click();
  return start;
}

function countBytes(): number {
  const files = performance.getEntries() as PerformanceResourceTiming[];
  return files.reduce((sum, { transferSize = 0 }) => sum + transferSize, 0);
}

function longestTaskSince(start: number): Promise<number> {
  return new Promise(resolve => {
    const none = setTimeout(resolve, 500, 0);
    new PerformanceObserver(list => {
      clearTimeout(none);
      const tasks = list.getEntries().filter(({ startTime }) => startTime >= start);
      resolve(Math.max(0, ...tasks.map(({ duration }) => duration)));
    }).observe({ type: 'longtask', buffered: true });
  });
}
