import { concat, map, type Observable, of, startWith, switchMap, takeWhile, tap } from 'rxjs';
import { rebaseEdits } from '../services/saving';

const ENDED = Symbol('the replies have ended');

/** What was asked for before a record was saved may not know of it: it is asked for again. */
export const askAgainAfter = <Reply>(saved$: Observable<unknown>, ask: () => Observable<Reply>): Observable<Reply> =>
  saved$.pipe(
    startWith(null),
    switchMap(() => concat(ask(), of(ENDED))),
    takeWhile((reply): reply is Reply => reply !== ENDED),
  );

interface Edit<Item> {
  /** As the record was when the user began. */
  opened: Item;
  edited: Item;
}

interface Server<Item> {
  /** What the server has now, the record among it; null when it does not tell. */
  look(): Observable<Item[] | null>;
  post(item: Item): Observable<Item | null>;
}

/**
 * Saves records that the server takes as a whole. What it has is looked at first: others may have changed something else
 * in the record, and a new one may be there already when its reply was lost and the user tries again. Nothing is sent when
 * the server does not tell.
 */
export class WholeRecords<Item extends object> {
  /** Sent, and not answered so far; with the ids of those that had its name before. */
  private unanswered?: { name: string; knownIds: Set<unknown> };

  private readonly idKey: keyof Item;
  private readonly nameOf: (item: Item) => string | null;

  constructor(idKey: keyof Item, nameOf: (item: Item) => string | null) {
    this.idKey = idKey;
    this.nameOf = nameOf;
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  save({ opened, edited }: Edit<Item>, held: Item[] | null, { look, post }: Server<Item>): Observable<Item | null> {
    const id = edited[this.idKey];
    if (!(Number(id) > 0)) return this.make(edited, held, { look, post });
    return look().pipe(
      map(list => {
        const current = list?.find(other => other[this.idKey] === id) ?? opened;
        return list && rebaseEdits({ opened, edited, current });
      }),
      switchMap(item => (item ? post(item) : of(null))),
    );
  }

  private make(item: Item, held: Item[] | null, { look, post }: Server<Item>): Observable<Item | null> {
    const name = this.nameOf(item) ?? '';
    const namesakes = (list: Item[] | null) => list?.filter(other => this.nameOf(other) === name) ?? [];
    const former = this.unanswered?.name === name ? this.unanswered : undefined;
    this.unanswered = former ?? { name, knownIds: new Set(namesakes(held).map(other => other[this.idKey])) };
    const item$ = former
      ? look().pipe(
          map(list => {
            const made = namesakes(list).find(other => !former.knownIds.has(other[this.idKey]));
            return list && (made ? { ...item, [this.idKey]: made[this.idKey] } : item);
          }),
        )
      : of(item);
    return item$.pipe(
      switchMap(found => (found ? post(found) : of(null))),
      tap(saved => {
        if (saved) this.unanswered = undefined;
      }),
    );
  }
}
