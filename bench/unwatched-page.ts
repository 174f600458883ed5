import type { Browser, CDPSession } from '@playwright/test';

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

  static async open(browser: Browser, slowdown: number): Promise<UnwatchedPage> {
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
    await page.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
    return page;
  }

  async goto(url: string): Promise<void> {
    await this.send('Page.navigate', { url });
  }

  /** Types into the field, all at once. */
  async type(selector: string, text: string): Promise<void> {
    await this.evaluate(field => document.querySelector<HTMLElement>(field)!.focus(), selector);
    await this.send('Input.insertText', { text });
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
