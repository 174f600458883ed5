import { concat, map, type Observable, of, startWith, switchMap, takeWhile, tap } from 'rxjs';

const ENDED = Symbol('the replies have ended');

/** What was asked for before a record was saved may not know of it: it is asked for again. */
export const askAgainAfter = <Reply>(saved$: Observable<unknown>, ask: () => Observable<Reply>): Observable<Reply> =>
  saved$.pipe(
    startWith(null),
    switchMap(() => concat(ask(), of(ENDED))),
    takeWhile((reply): reply is Reply => reply !== ENDED),
  );

interface Server<Item> {
  load(): Observable<Item[] | null>;
  post(item: Item): Observable<Item | null>;
}

/** Makes each new record once: the server may have one already when its reply was lost and the user tries again. */
export class NewRecords<Item extends object> {
  /** Sent, and not answered so far; with the ids of those that had its name before. */
  private unanswered?: { name: string; knownIds: Set<unknown> };

  private readonly idKey: keyof Item;
  private readonly nameOf: (item: Item) => string | null;

  constructor(idKey: keyof Item, nameOf: (item: Item) => string | null) {
    this.idKey = idKey;
    this.nameOf = nameOf;
  }

  save(item: Item, held: Item[] | null, { load, post }: Server<Item>): Observable<Item | null> {
    if (Number(item[this.idKey]) > 0) return post(item);
    const name = this.nameOf(item) ?? '';
    const namesakes = (list: Item[] | null) => list?.filter(other => this.nameOf(other) === name) ?? [];
    const former = this.unanswered?.name === name ? this.unanswered : undefined;
    this.unanswered = former ?? { name, knownIds: new Set(namesakes(held).map(other => other[this.idKey])) };
    const made$ = former
      ? load().pipe(map(list => namesakes(list).find(other => !former.knownIds.has(other[this.idKey]))))
      : of(undefined);
    return made$.pipe(
      switchMap(made => post(made ? { ...item, [this.idKey]: made[this.idKey] } : item)),
      tap(saved => {
        if (saved) this.unanswered = undefined;
      }),
    );
  }
}
