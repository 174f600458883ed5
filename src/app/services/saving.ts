import { HttpErrorResponse } from '@angular/common/http';
import {
  catchError,
  firstValueFrom,
  from,
  map,
  type MonoTypeOperatorFunction,
  type Observable,
  of,
  type OperatorFunction,
  switchMap,
  tap,
  throwError,
  timeout,
  TimeoutError,
} from 'rxjs';
import { isSame } from './same-list';

/** Uploads on a slow line take that long; the user may tap the overlay away. */
export const LONGEST_SAVE_MS = 600_000;
/** How long the user waits for one reply. */
export const PATIENCE_MS = 10_000;

/** Of which the app may not have heard the outcome. */
export interface Tries {
  /** Under which the server may have the record. */
  names: string[];
  /** Of the records that were there before. */
  knownIds: unknown[];
}

/** By what a record is recognised that the server has made without the app hearing of it. */
export interface RecordKind<Saved> {
  idOf: (record: Saved) => unknown;
  nameOf: (record: Saved) => string | null | undefined;
  /** Whether the user has made it, where records tell. */
  isOwn?: (record: Saved) => boolean;
  /** Those that were there before, where the app knows them all. */
  listKnown?: () => readonly Saved[] | null;
  /** What the server has now; null when it does not say. */
  askForAll: () => Observable<Saved[] | null>;
}

/** Nobody can tell what the server has. */
export class Unanswered extends Error {
  override readonly message = 'The server has not answered. Please try again: nothing will be saved twice.';
}

interface Refused {
  error?: { Error?: { message?: string } | string; message?: string } | null;
}

/** Why the server refuses, in its own words. */
export function reasonOf(failure: unknown): string | undefined {
  const body = (failure as Refused | null)?.error;
  // without a reply, or with one that is no JSON, the browser's own words stand there
  const { Error: reason, message } = body instanceof Error ? {} : (body ?? {});
  return (typeof reason === 'string' ? reason : reason?.message) || message;
}

/** What the user reads when nothing was saved, as far as anybody knows. */
export function tellUnsaved(failure: unknown, otherwise: string): string {
  if (failure instanceof Unanswered) return failure.message;
  const reason = reasonOf(failure);
  return reason ? `${otherwise}: ${reason}` : otherwise;
}

/** For what has to be known before anything is saved: no news is no answer. */
export const answered = <Reply>(): OperatorFunction<Reply | null, Reply> =>
  switchMap(reply => (reply === null ? throwError(() => new Unanswered()) : of(reply)));

/** For what the user waits for. A reply that comes later is found at the next try. */
export const inTime = <Reply>(): MonoTypeOperatorFunction<Reply> =>
  timeout({ each: PATIENCE_MS, with: () => throwError(() => new Unanswered()) });

/** A lost reply is no failure when a look at the server shows that all is done. */
export const unlessDone = <Reply, Done>(
  look: () => Observable<Done | undefined>,
): OperatorFunction<Reply, Reply | Done> =>
  catchError((failure: unknown) =>
    (isRefusal(failure) ? of(undefined) : look()).pipe(
      switchMap(done => (done ? of(done) : throwError(() => failure))),
    ),
  );

/**
 * Makes one new record, however often that is tried: when the server has made it and only its reply was lost, or took
 * too long, the app goes on with what is there.
 */
export class OneNewRecord<Saved> {
  private readonly kind: RecordKind<Saved>;
  /** A later run of the app can go on with them. */
  tries: Tries = { names: [], knownIds: [] };
  private sent: Promise<Saved | null> = Promise.resolve(null);

  constructor(kind: RecordKind<Saved>) {
    this.kind = kind;
  }

  /** What an earlier try has made. */
  find(): Observable<Saved | undefined> {
    const { names, knownIds } = this.tries;
    if (!names.length) return of(undefined);
    const { idOf, nameOf, isOwn = () => true } = this.kind;
    const known = new Set(knownIds);
    const isMade = (record: Saved) =>
      !known.has(idOf(record)) && names.includes(nameOf(record)?.trim() ?? '') && isOwn(record);
    return from(this.sent).pipe(
      switchMap(late => (late ? of(late) : this.askForAll().pipe(map(list => list.find(isMade))))),
    );
  }

  /** For a record that is not there yet. */
  send(name: string, request$: Observable<Saved | null>): Observable<Saved | null> {
    const { tries } = this;
    const held = this.kind.listKnown?.();
    const knownIds$ = (held ? of(held) : this.askForAll()).pipe(map(list => list.map(this.kind.idOf)));
    return (tries.names.length ? of(tries.knownIds) : knownIds$).pipe(
      switchMap(knownIds => {
        this.tries = { names: [...tries.names, name.trim()], knownIds };
        // a promise, since it goes on when nobody waits any more
        const reply = firstValueFrom(request$);
        this.sent = reply.catch(() => null);
        return reply;
      }),
      tap({ error: failure => isRefusal(failure) && (this.tries = tries) }),
      unlessDone(() => this.find()),
    );
  }

  private askForAll(): Observable<readonly Saved[]> {
    return this.kind.askForAll().pipe(
      catchError(() => of(null)),
      answered(),
    );
  }
}

/** Nothing was saved, or so the server or the app itself says. */
export const isRefusal = (error: unknown) =>
  error instanceof HttpErrorResponse ? error.status >= 400 && error.status < 500 : !(error instanceof TimeoutError);

/** What the server or the app itself says; not what the browser does, which nobody understands. */
export function explainFailure(error: unknown, otherwise: string): string {
  const { message } = error as { message?: string };
  const isTechnical = error instanceof HttpErrorResponse || error instanceof TimeoutError;
  return reasonOf(error) || (!isTechnical && message) || otherwise;
}

export interface Versions<Saved> {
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

/** For a list that several people keep: whatever each of them has added or taken away counts. */
export const rebaseList = <Entry>({ opened, edited, current }: Versions<readonly Entry[]>): Entry[] => [
  ...current.filter(entry => edited.includes(entry) || !opened.includes(entry)),
  ...edited.filter(entry => !opened.includes(entry) && !current.includes(entry)),
];

/** The same for records: each is known by its id, whatever else of it has changed. */
export function rebaseRecords<Entry>(
  { opened, edited, current }: Versions<readonly Entry[] | null | undefined>,
  idOf: (entry: Entry) => unknown,
): Entry[] {
  const known = new Map([...(edited ?? []), ...(current ?? [])].map(entry => [idOf(entry), entry]));
  const idsOf = (entries: readonly Entry[] | null | undefined) => (entries ?? []).map(idOf);
  const ids = rebaseList({ opened: idsOf(opened), edited: idsOf(edited), current: idsOf(current) });
  return ids.map(id => known.get(id)!);
}
