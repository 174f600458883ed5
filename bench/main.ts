import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from '@playwright/test';
import { compressWell } from '../sandbox/built-app.ts';
import { startSandbox } from '../sandbox/start.ts';
import { findChromium } from '../scripts/find-chromium.ts';
import { type Time, UnwatchedPage } from './unwatched-page.ts';

/** How much slower than this machine the measured phone is. */
const SLOWDOWN = 4;
const ROUNDS = Number(process.env['ROUNDS'] ?? 3);
/** What each reply takes where a phone has one bar of signal. */
const BAD_LINE_MS = 4000;
const FIRST_PAGE = 'ion-router-outlet > .ion-page:not(app-login)';

const aims = {
  'Sign-in page can be used after (ms)': 650,
  'Kilobytes over the wire until then': 270,
  'Longest task of the start (ms)': 150,
  'From SIGN IN to the first page, largest organisation (ms)': 600,
  'Longest task while its lists load (ms)': undefined,
  'Requests from SIGN IN until all of them are there': 25,
  'Longest task when the sites open (ms)': 100,
  'Longest task when the settings open (ms)': 100,
  'Longest task when 3,000 tasks open (ms)': 100,
  'Longest task when 2,000 people open (ms)': 100,
  'Longest task when 5,000 pieces of equipment open (ms)': 100,
  'Longest task while somebody searches them (ms)': 50,
  'Checklists of a kitchen drawn after (ms)': 300,
  'Form of 300 questions drawn after (ms)': 300,
  'Answer shown after (ms)': 50,
  'Longest task while its questions scroll by (ms)': 50,
  'Its review drawn after (ms)': 300,
  'Longest task while its answers scroll by (ms)': 50,
  'First page after a restart on a bad line, not slowed down (ms)': 1000,
  'The to-do list there after (ms)': 1000,
  'Messages there after (ms)': 1000,
  'Tasks there after (ms)': 1000,
  'Saved Forms there after (ms)': 1000,
};
type Measures = Partial<Record<keyof typeof aims, Time>>;

const sandbox = await startSandbox(0);
const { kelvo, ostrel } = sandbox.addresses;

/**
 * Each begins with a new browser. Their names choose some of them: `npx node bench/main.ts sites form`, since it takes
 * the Node that `npm install` brings.
 */
const sections: Record<string, (page: UnwatchedPage) => Promise<Measures>> = {
  start: measureStart,
  'sign-in': measureSignIn,
  sites: async page => ({ 'Longest task when the sites open (ms)': await measureOpening(page, 'Sites') }),
  settings: async page => ({ 'Longest task when the settings open (ms)': await measureOpening(page, 'Settings') }),
  tasks: async page => ({ 'Longest task when 3,000 tasks open (ms)': await measureOpening(page, 'Tasks') }),
  people: async page => ({ 'Longest task when 2,000 people open (ms)': await measureOpening(page, 'Users') }),
  equipment: async page => ({
    'Longest task when 5,000 pieces of equipment open (ms)': await measureOpening(page, 'Equipment'),
    'Longest task while somebody searches them (ms)': await page.longestTask(() => searchEquipment(page)),
  }),
  checklists: measureChecklists,
  form: measureForm,
  review: measureReview,
  restart: measureRestart,
};

try {
  const wanted = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(sections);
  const unknown = wanted.find(name => !sections[name]);
  if (unknown) throw new Error(`No ${unknown} here, only ${Object.keys(sections).join(', ')}`);
  await compressWell();
  const rounds: Measures[] = [];
  while (rounds.length < ROUNDS) {
    const round: Measures = {};
    for (const name of wanted) Object.assign(round, await inNewBrowser(sections[name]));
    rounds.push(round);
  }
  console.log("By the clock, and of work by the page's thread, which a busy machine changes less:");
  for (const [name, aim] of Object.entries(aims)) {
    const times = rounds.flatMap(round => round[name as keyof Measures] ?? []);
    if (!times.length) continue;
    const [clock, thread] = [median(times.map(time => time.clock)), median(times.map(time => time.thread))];
    console.log(
      name.padEnd(62),
      String(clock).padStart(5),
      String(thread || '').padStart(6),
      aim ? `  (aim ${aim})` : '',
    );
  }
} finally {
  sandbox.close();
}

function median(values: number[]): number {
  const sorted = values.sort((one, other) => one - other);
  return Math.round(sorted[Math.floor(sorted.length / 2)]);
}

async function inNewBrowser<T>(work: (page: UnwatchedPage) => Promise<T>): Promise<T> {
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    return await work(await UnwatchedPage.open(browser));
  } finally {
    await browser.close();
  }
}

async function measureStart(page: UnwatchedPage): Promise<Measures> {
  await page.slowDown(SLOWDOWN);
  let usableAfter: Time;
  let bytes = 0;
  const startTask = await page.longestTask(async () => {
    usableAfter = await openApp(page, kelvo.browser);
    bytes = await page.evaluate(countBytes, usableAfter.clock);
    // by the time a person has typed, the other pages are there, too
    await wait(5000);
  });
  return {
    'Sign-in page can be used after (ms)': usableAfter!,
    'Kilobytes over the wire until then': { clock: bytes / 1000, thread: 0 },
    'Longest task of the start (ms)': startTask,
  };
}

async function measureSignIn(page: UnwatchedPage): Promise<Measures> {
  await openApp(page, kelvo.browser);
  await page.settle();
  await page.slowDown(SLOWDOWN);
  await page.evaluate(() => performance.clearResourceTimings());
  let firstPageAfter: Time;
  const listTask = await page.longestTask(async () => {
    firstPageAfter = await signIn(page);
    await wait(8000);
  });
  await page.slowDown(1);
  await page.settle();
  return {
    'From SIGN IN to the first page, largest organisation (ms)': firstPageAfter!,
    'Longest task while its lists load (ms)': listTask,
    'Requests from SIGN IN until all of them are there': { clock: await page.evaluate(countRequests), thread: 0 },
  };
}

async function measureOpening(page: UnwatchedPage, name: string): Promise<Time> {
  await openSignedIn(page, kelvo.browser);
  await page.slowDown(SLOWDOWN);
  await openMenu(page);
  return page.longestTask(() => chooseFromMenu(page, name));
}

async function measureChecklists(page: UnwatchedPage): Promise<Measures> {
  await openSignedIn(page, ostrel.browser, 'clara.voss@longtable.example', 'ostrel-demo');
  await page.slowDown(SLOWDOWN);
  await openMenu(page);
  await chooseFromMenu(page, 'Settings');
  return {
    'Checklists of a kitchen drawn after (ms)': await rowsFromMenu(page, 'Checklists', 'app-checklist app-work-row'),
  };
}

async function measureForm(page: UnwatchedPage): Promise<Measures> {
  const drawnAfter = await openAudit(page, 'button.saved', 'app-dynamic-form app-question-row');
  await wait(2000);
  const answerTime = await page.evaluate(answerQuestion);
  await wait(2000);
  return {
    'Form of 300 questions drawn after (ms)': drawnAfter,
    'Answer shown after (ms)': { clock: answerTime, thread: 0 },
    'Longest task while its questions scroll by (ms)': await page.longestTask(() =>
      page.evaluate(scrollThrough, 'app-dynamic-form cdk-virtual-scroll-viewport'),
    ),
  };
}

/** By somebody who is to approve it. */
async function measureReview(page: UnwatchedPage): Promise<Measures> {
  const drawnAfter = await openAudit(page, 'button.saved:has([src*=folder])', 'workflow-review-read-only-answer');
  return {
    'Its review drawn after (ms)': drawnAfter,
    'Longest task while its answers scroll by (ms)': await page.longestTask(() =>
      page.evaluate(scrollThrough, 'workflow-review ion-content'),
    ),
  };
}

/** How long its first row takes after the tap. One of them is in a workflow. */
async function openAudit(page: UnwatchedPage, saved: string, row: string): Promise<Time> {
  await openSignedIn(page, kelvo.phone);
  await page.slowDown(SLOWDOWN);
  await openMenu(page);
  await chooseFromMenu(page, 'Saved Forms');
  await page.type('ion-searchbar input', 'Quarterly audit');
  await page.until(() => document.querySelector('button.saved')?.textContent.includes('Quarterly audit') ?? false);
  await wait(2000);
  return timeUntilDrawn(page, () => page.tap(saved, 'Quarterly audit'), row);
}

/** Of a phone that holds everything. */
async function measureRestart(page: UnwatchedPage): Promise<Measures> {
  const slowDownLine = (delay?: number) =>
    fetch(`${kelvo.phone}/sandbox/faults`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(delay ? [{ path: '/api/*', delay }] : []),
    });
  await openSignedIn(page, kelvo.phone);
  await slowDownLine(BAD_LINE_MS);
  try {
    return {
      'First page after a restart on a bad line, not slowed down (ms)': await timeUntilDrawn(
        page,
        () => page.goto(kelvo.phone),
        FIRST_PAGE,
      ),
      'The to-do list there after (ms)': await rowsFromMenu(page, 'To Do', 'app-to-do-list app-work-row'),
      'Messages there after (ms)': await rowsFromMenu(page, 'Messages', 'app-messages .slot'),
      'Tasks there after (ms)': await rowsFromMenu(page, 'Tasks', 'app-task-row'),
      'Saved Forms there after (ms)': await rowsFromMenu(page, 'Saved Forms', 'button.saved'),
    };
  } finally {
    await slowDownLine();
  }
}

function openApp(page: UnwatchedPage, address: string): Promise<Time> {
  return timeUntilDrawn(page, () => page.goto(address), 'input[type=email]');
}

/** Returns how long the first page takes. */
async function signIn(page: UnwatchedPage, email = 'grace.tan@meridian.example', password = 'kelvo-demo') {
  await page.type('input[type=email]', email);
  await page.type('input[type=password]', password);
  return timeUntilDrawn(page, () => page.tap('form button:enabled', 'SIGN IN'), FIRST_PAGE);
}

/** In the largest organisation, if nobody else is named; all its lists are there. */
async function openSignedIn(page: UnwatchedPage, address: string, ...account: string[]): Promise<void> {
  await openApp(page, address);
  // the forms of all sites are listed where the phone does not tell on which it is
  await page.evaluate(() => void window.phone?.position(null));
  await signIn(page, ...account);
  await page.settle();
}

async function openMenu(page: UnwatchedPage): Promise<void> {
  await page.tap('ion-router-outlet > :not(.ion-page-hidden) ion-menu-button');
  await wait(1000);
}

/** Returns once all is there. */
async function chooseFromMenu(page: UnwatchedPage, name: string): Promise<void> {
  await page.tap('app-main-menu ion-item', name);
  await wait(3000);
}

async function rowsFromMenu(page: UnwatchedPage, name: string, row: string): Promise<Time> {
  await openMenu(page);
  return timeUntilDrawn(page, () => page.tap('app-main-menu ion-item', name), row);
}

/** From a tap, or from the opening of the app, with which a page's clock and its thread begin. */
async function timeUntilDrawn(page: UnwatchedPage, start: () => Promise<Time | void>, selector: string): Promise<Time> {
  const before = (await start()) ?? { clock: 0, thread: 0 };
  const clock = await page.until(drawn, selector);
  return { clock: clock - before.clock, thread: (await page.threadTime()) - before.thread };
}

/** When it is in the window, though its page may still slide in. */
function drawn(selector: string): number | false {
  const isDrawn = [...document.querySelectorAll(selector)].some(
    element =>
      element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
      element.getBoundingClientRect().top < innerHeight,
  );
  return isDrawn && performance.now();
}

/** As somebody types. */
async function searchEquipment(page: UnwatchedPage): Promise<void> {
  for (const letter of 'crane') {
    await page.type('equipment-list input', letter);
    await wait(300);
  }
}

async function answerQuestion(): Promise<number> {
  const choice = document.querySelector('app-yes-no-component [aria-checked=false]') as HTMLElement;
  const start = performance.now();
  choice.click();
  while (choice.ariaChecked !== 'true') await new Promise(requestAnimationFrame);
  return performance.now() - start;
}

/** As fast as a finger can. */
async function scrollThrough(selector: string): Promise<void> {
  const page = document.querySelector(selector)!;
  const list = page.shadowRoot?.querySelector('.inner-scroll') ?? page;
  while (list.scrollTop + list.clientHeight < list.scrollHeight - 1) {
    list.scrollBy(0, 250);
    await new Promise(requestAnimationFrame);
  }
}

function countRequests(): number {
  return performance.getEntriesByType('resource').filter(({ name }) => name.includes('/api/')).length;
}

function countBytes(until: number): number {
  const files = performance.getEntries() as PerformanceResourceTiming[];
  return files.reduce((sum, { startTime, transferSize = 0 }) => sum + (startTime < until ? transferSize : 0), 0);
}
