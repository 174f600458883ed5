import { HttpErrorResponse } from '@angular/common/http';
import { firstValueFrom, from, type Observable, timeout, TimeoutError } from 'rxjs';
import { replyUnless } from '../store/while-signed-in';

/** Uploads on a slow line take that long; the user may tap the overlay away. */
export const LONGEST_SAVE_MS = 600_000;
/** How long the user waits for one reply. */
export const PATIENCE_MS = 10_000;

/**
 * Makes one new record, however often that is tried: when the server has made it and only its reply was lost, or took
 * too long, the next try goes on with what is there.
 */
export class OneNewRecord<Saved extends object> {
  /** Names under which the server may have the record without the app knowing. */
  private readonly sentNames = new Set<string>();
  private sent: Promise<Saved | null> = Promise.resolve(null);

  /** Finds a record that the user has made since the editor opened, and under one of the names. */
  constructor(private readonly findMade: (names: ReadonlySet<string>) => Observable<Saved | undefined>) {}

  async find(signal: AbortSignal): Promise<Saved | null | undefined> {
    if (!this.sentNames.size) return null;
    const late = await replyUnless(signal, from(this.sent).pipe(timeout(PATIENCE_MS)));
    return late ?? replyUnless(signal, this.findMade(this.sentNames));
  }

  async send(name: string, request$: Observable<Saved | null>, signal: AbortSignal): Promise<Saved | null> {
    this.sentNames.add(name);
    // a promise, since a second look at a stream that has failed would send the record again
    const reply = firstValueFrom(request$);
    this.sent = reply.catch(() => null);
    try {
      return await replyUnless(signal, from(reply).pipe(timeout(PATIENCE_MS)));
    } catch (error) {
      if (isRefusal(error)) this.sentNames.delete(name);
      throw error;
    }
  }
}

/** Nothing was saved, or so the server or the app itself says. */
const isRefusal = (error: unknown) =>
  error instanceof HttpErrorResponse ? error.status >= 400 && error.status < 500 : !(error instanceof TimeoutError);

/** What the server or the app itself says; not what the browser does, which nobody understands. */
export function explainFailure(error: unknown, otherwise: string): string {
  const { error: reply, message } = error as { error?: { message?: string } | null; message?: string };
  const isTechnical = error instanceof HttpErrorResponse || error instanceof TimeoutError;
  return reply?.message || (!isTechnical && message) || otherwise;
}
