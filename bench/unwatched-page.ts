import { setTimeout as wait } from 'node:timers/promises';
import type { Browser, CDPSession } from '@playwright/test';

/** Milliseconds by the clock, and of work by the page's thread, which a busy machine changes less. */
export interface Time {
  clock: number;
  thread: number;
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  ts: number;
  /** Microseconds by the clock, and of the thread. */
  dur?: number;
  tdur?: number;
}

const MARK = 'the measured page';
const TASK = 'ThreadControllerImpl::RunTask';
/** What awaited it runs right after it, and keeps the page from everything else just as long. */
const ITS_PROMISES = 'BlinkScheduler_PerformMicrotaskCheckpoint';

/**
 * A page that nobody debugs. In Playwright's own pages, the browser finds out where each error was made, for which it
 * parses the whole app once more while it starts.
 */
export class UnwatchedPage {
  private readonly session: CDPSession;
  private readonly sessionId: string;
  private readonly answers = new Map<number, (answer: { result: unknown; error?: { message: string } }) => void>();

  private constructor(session: CDPSession, sessionId: string) {
    this.session = session;
    this.sessionId = sessionId;
    session.on('Target.receivedMessageFromTarget', ({ message }) => {
      const answer = JSON.parse(message);
      this.answers.get(answer.id)?.(answer);
    });
  }

  static async open(browser: Browser): Promise<UnwatchedPage> {
    const session = await browser.newBrowserCDPSession();
    const { browserContextId } = await session.send('Target.createBrowserContext');
    const { targetId } = await session.send('Target.createTarget', {
      url: 'about:blank',
      browserContextId,
      width: 390,
      height: 844,
    });
    const { sessionId } = await session.send('Target.attachToTarget', { targetId });
    const page = new UnwatchedPage(session, sessionId);
    await page.send('Performance.enable', {});
    return page;
  }

  async slowDown(rate: number): Promise<void> {
    await this.send('Emulation.setCPUThrottlingRate', { rate });
  }

  /** Until the page has had nothing to do for a while. */
  async settle(): Promise<void> {
    let worked: number;
    do {
      const before = await this.threadTime();
      await wait(2000);
      worked = (await this.threadTime()) - before;
    } while (worked > 50);
  }

  async goto(url: string): Promise<void> {
    await this.send('Page.navigate', { url });
  }

  /** Types into the field, all at once. */
  async type(selector: string, text: string): Promise<void> {
    await this.evaluate(field => document.querySelector<HTMLElement>(field)!.focus(), selector);
    await this.send('Input.insertText', { text });
  }

  /** Taps the first such element with the text, as soon as a finger could, and returns when that was. */
  async tap(selector: string, text = ''): Promise<Time> {
    const { clock, ...place } = await this.until(findPlace, selector, text);
    const thread = await this.threadTime();
    const tap = { ...place, button: 'left', clickCount: 1 };
    await this.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...tap });
    await this.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...tap });
    return { clock, thread };
  }

  /** Runs in the page, and sees nothing but what it is given. */
  evaluate<T, Given extends unknown[]>(work: (...given: Given) => T, ...given: Given): Promise<Awaited<T>> {
    return this.run(`(${work})(...${JSON.stringify(given)})`);
  }

  /** What the page answers as soon as it has an answer; it looks before each frame that it draws. */
  until<T, Given extends unknown[]>(look: (...given: Given) => T | false | null, ...given: Given): Promise<T> {
    return this.run(`new Promise(resolve => {
      const lookAgain = () => {
        const found = (${look})(...${JSON.stringify(given)});
        if (found) resolve(found);
        else requestAnimationFrame(lookAgain);
      };
      lookAgain();
    })`);
  }

  /** The longest task of the page's thread meanwhile, also the one that a tap begins with. */
  async longestTask(work: () => Promise<unknown>): Promise<Time> {
    const events: TraceEvent[] = [];
    const collect = ({ value }: { value: object[] }) => void events.push(...(value as TraceEvent[]));
    this.session.on('Tracing.dataCollected', collect);
    await this.session.send('Tracing.start', {
      traceConfig: { includedCategories: ['toplevel', 'blink.user_timing'] },
    });
    await work();
    // the browser's own windows are pages, too
    await this.evaluate(mark => void performance.mark(mark), MARK);
    const complete = new Promise(resolve => this.session.once('Tracing.tracingComplete', resolve));
    await this.session.send('Tracing.end');
    await complete;
    this.session.off('Tracing.dataCollected', collect);

    const { pid, tid } = events.find(({ name }) => name === MARK)!;
    const ofThread = events
      .filter(event => event.pid === pid && event.tid === tid && [TASK, ITS_PROMISES].includes(event.name))
      .sort((one, other) => one.ts - other.ts);
    const longest = { clock: 0, thread: 0 };
    let task = { clock: 0, thread: 0, end: 0 };
    for (const { name, ts, dur = 0, tdur = 0 } of ofThread) {
      // also within a task promises are kept
      if (ts < task.end) continue;
      if (name === TASK) task = { clock: 0, thread: 0, end: 0 };
      task = { clock: task.clock + dur / 1000, thread: task.thread + tdur / 1000, end: ts + dur };
      longest.clock = Math.max(longest.clock, task.clock);
      longest.thread = Math.max(longest.thread, task.thread);
    }
    return longest;
  }

  /** Milliseconds that the page's thread has worked so far. */
  async threadTime(): Promise<number> {
    const { metrics } = await this.send<{ metrics: { name: string; value: number }[] }>('Performance.getMetrics', {});
    return metrics.find(({ name }) => name === 'ThreadTime')!.value * 1000;
  }

  private async run<T>(expression: string): Promise<T> {
    const { result, exceptionDetails } = await this.send<{
      result: { value: T };
      exceptionDetails?: { exception: { description: string } };
    }>('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true });
    if (exceptionDetails) throw new Error(exceptionDetails.exception.description);
    return result.value;
  }

  private async send<Result>(method: string, params: object): Promise<Result> {
    const id = this.answers.size;
    const answer = new Promise<{ result: unknown; error?: { message: string } }>(resolve =>
      this.answers.set(id, resolve),
    );
    const message = JSON.stringify({ id, method, params });
    await this.session.send('Target.sendMessageToTarget', { sessionId: this.sessionId, message });
    const { result, error } = await answer;
    if (error) throw new Error(`${method}: ${error.message}`);
    return result as Result;
  }
}

/** Null while something lies over it, or there is none. */
function findPlace(selector: string, text: string) {
  const elements = [...document.querySelectorAll(selector)];
  const element = elements.find(({ textContent }) => textContent.includes(text));
  if (!element) return null;
  element.scrollIntoView({ block: 'nearest' });
  const { height, left, top, width } = element.getBoundingClientRect();
  const [x, y] = [left + width / 2, top + height / 2];
  return element.contains(document.elementFromPoint(x, y)) ? { x, y, clock: performance.now() } : null;
}
