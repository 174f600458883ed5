import { catchError, map, type Observable, of, switchMap, tap } from 'rxjs';
import { isSame } from '../services/same-list';
import { isRefusal, rebaseEdits } from '../services/saving';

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
  /** A new one that was sent, and not answered so far; with the ids of those that had its name before. */
  private unanswered?: { name: string; knownIds: Set<unknown> };

  private readonly idKey: keyof Item;
  private readonly nameOf: (item: Item) => string | null;

  constructor(idKey: keyof Item, nameOf: (item: Item) => string | null) {
    this.idKey = idKey;
    this.nameOf = nameOf;
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  save({ opened, edited }: Edit<Item>, held: Item[] | null, server: Server<Item>): Observable<Item | null> {
    const id = edited[this.idKey];
    if (!(Number(id) > 0)) return this.make({ opened, edited }, held, server);
    const isIt = (other: Item) => other[this.idKey] === id;
    return server.look().pipe(
      map(list => list && rebaseEdits({ opened, edited, current: list.find(isIt) ?? opened })),
      switchMap(item => (item ? send(item, { opened, edited }, isIt, server) : of(null))),
    );
  }

  private make(edit: Edit<Item>, held: Item[] | null, server: Server<Item>): Observable<Item | null> {
    const name = this.nameOf(edit.edited) ?? '';
    const isNamesake = (other: Item) => this.nameOf(other) === name;
    const former = this.unanswered?.name === name ? this.unanswered : undefined;
    const { knownIds } = (this.unanswered = former ?? {
      name,
      knownIds: new Set(held?.filter(isNamesake).map(other => other[this.idKey])),
    });
    const isIt = (other: Item) => isNamesake(other) && !knownIds.has(other[this.idKey]);
    const list$ = former ? server.look() : of([]);
    return list$.pipe(
      map(list => {
        const made = list?.find(isIt);
        return list && (made ? { ...edit.edited, [this.idKey]: made[this.idKey] } : edit.edited);
      }),
      switchMap(item => (item ? send(item, edit, isIt, server) : of(null))),
      tap(saved => {
        if (saved) this.unanswered = undefined;
      }),
    );
  }
}

/** A lost reply is no failure when the server has what the user has changed. */
const send = <Item extends object>(
  item: Item,
  { opened, edited }: Edit<Item>,
  isIt: (other: Item) => boolean,
  { look, post }: Server<Item>,
): Observable<Item | null> =>
  post(item).pipe(
    catchError((failure: unknown) => {
      if (isRefusal(failure)) throw failure;
      const fields = Object.keys(edited) as (keyof Item)[];
      const isThere = (saved: Item) =>
        fields.every(field => isSame(edited[field], opened[field]) || isSame(edited[field], saved[field]));
      return look().pipe(
        map(list => {
          const saved = list?.find(isIt);
          if (saved && isThere(saved)) return saved;
          throw failure;
        }),
      );
    }),
  );
