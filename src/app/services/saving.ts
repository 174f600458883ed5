import { HttpErrorResponse } from '@angular/common/http';
import { firstValueFrom, from, type Observable, timeout, TimeoutError } from 'rxjs';
import type { AppState } from '../store/app-state';
import type { AppStore } from '../store/app-store';
import { replyUnless } from '../store/while-signed-in';
import { isSame } from './same-list';

/** Uploads on a slow line take that long; the user may tap the overlay away. */
export const LONGEST_SAVE_MS = 600_000;
/** How long the user waits for one reply. */
export const PATIENCE_MS = 10_000;

interface Made {
  createdByUserId?: number | null;
}

/** Of which the app may not have heard the outcome. */
export interface Tries {
  /** Under which the server may have the record. */
  names: string[];
  /** Of the records that were there before. */
  knownIds: (number | null | undefined)[] | null;
}

/** How records of a kind are told apart. */
interface RecordKind<Saved> {
  idOf: (record: Saved) => number | null | undefined;
  nameOf: (record: Saved) => string | null | undefined;
  /** As the app has them; null when it does not know them yet. */
  listKnown: (state: AppState) => readonly Saved[] | null;
  askForAll: () => Observable<Saved[]>;
}

/**
 * Makes one new record, however often that is tried: when the server has made it and only its reply was lost, or took
 * too long, the next try goes on with what is there.
 */
export class OneNewRecord<Saved extends Made> {
  private readonly store: AppStore;
  private readonly kind: RecordKind<Saved>;
  /** A later run of the app can go on with them. */
  tries: Tries = { names: [], knownIds: null };
  private sent: Promise<Saved | null> = Promise.resolve(null);

  constructor(store: AppStore, kind: RecordKind<Saved>) {
    this.store = store;
    this.kind = kind;
  }

  /** What an earlier try has made. */
  async find(signal: AbortSignal): Promise<Saved | null | undefined> {
    const { names, knownIds } = this.tries;
    if (!names.length) return null;
    const late = await replyUnless(signal, from(this.sent).pipe(timeout(PATIENCE_MS)));
    if (late || !knownIds) return late;
    const { user } = this.store.getState().userState;
    const known = new Set(knownIds);
    return (await replyUnless(signal, this.kind.askForAll())).find(
      record =>
        !known.has(this.kind.idOf(record)) &&
        record.createdByUserId === user?.userId &&
        names.includes(this.kind.nameOf(record)?.trim() ?? ''),
    );
  }

  async send(name: string, request$: Observable<Saved | null>, signal: AbortSignal): Promise<Saved | null> {
    const { names } = this.tries;
    const knownIds = names.length
      ? this.tries.knownIds
      : (this.kind.listKnown(this.store.getState())?.map(this.kind.idOf) ?? null);
    this.tries = { names: [...names, name.trim()], knownIds };
    // a promise, since a second look at a stream that has failed would send the record again
    const reply = firstValueFrom(request$);
    this.sent = reply.catch(() => null);
    try {
      return await replyUnless(signal, from(reply).pipe(timeout(PATIENCE_MS)));
    } catch (error) {
      if (isRefusal(error)) this.tries = { names, knownIds };
      throw error;
    }
  }
}

/** Nothing was saved, or so the server or the app itself says. */
export const isRefusal = (error: unknown) =>
  error instanceof HttpErrorResponse ? error.status >= 400 && error.status < 500 : !(error instanceof TimeoutError);

/** What the server or the app itself says; not what the browser does, which nobody understands. */
export function explainFailure(error: unknown, otherwise: string): string {
  const { error: reply, message } = error as { error?: { message?: string } | null; message?: string };
  const isTechnical = error instanceof HttpErrorResponse || error instanceof TimeoutError;
  return reply?.message || (!isTechnical && message) || otherwise;
}

interface Versions<Saved> {
  /** As it was when the user began. */
  opened: Saved;
  edited: Saved;
  /** As the server has it by now. */
  current: Saved;
}

/** For a record that is sent back whole: what others have changed stays wherever the user has changed nothing. */
export function rebaseEdits<Saved extends object>({ opened, edited, current }: Versions<Saved>): Saved {
  const isEdited = ([field, value]: [string, unknown]) => !isSame(value, opened[field as keyof Saved]);
  return { ...current, ...Object.fromEntries(Object.entries(edited).filter(isEdited)) };
}
