import { map, type Observable, switchMap } from 'rxjs';
import { isSame } from './same-list';
import { answered, OneNewRecord, rebaseEdits, rebaseList, type RecordKind, unlessDone, type Versions } from './saving';
import type { AppStore } from '../store/app-store';
import { whileSignedIn } from '../store/while-signed-in';

interface Server<Item> {
  /** What the server has now, the record among it; null when it does not tell. */
  look: () => Observable<Item[] | null>;
  post: (item: Item) => Observable<Item | null>;
}

/** How lists that are kept as one text are joined, when several people have changed them. */
export type JoinedLists<Item> = { [Field in keyof Item]?: (versions: Versions<Item[Field]>) => Item[Field] };

export const joinedBy =
  (separator: string) =>
  ({ opened, edited, current }: Versions<string | null | undefined>): string => {
    const entriesOf = (list: string | null | undefined) =>
      (list ?? '').split(separator).flatMap(entry => entry.trim() || []);
    return rebaseList({
      opened: entriesOf(opened),
      edited: entriesOf(edited),
      current: entriesOf(current),
    }).join(separator);
  };

/** What the user has changed of a record, laid over what it is by now. */
export function rebaseRecord<Item extends object>(versions: Versions<Item>, lists: JoinedLists<Item>): Item {
  const { opened, edited, current } = versions;
  const rebased = rebaseEdits(versions);
  for (const field of Object.keys(lists) as (keyof Item)[]) {
    if (isSame(edited[field], opened[field])) continue;
    rebased[field] = lists[field]!({ opened: opened[field], edited: edited[field], current: current[field] });
  }
  return rebased;
}

/** For an editor whose record arrives late: its lists hold what the server has by then, and what was changed in them. */
export const rebaseChanges =
  <Item extends object>(lists: JoinedLists<Item>) =>
  (current: Item | null, former?: { source: Item | null; value: Partial<Item> }): Partial<Item> => {
    const { source: opened, value: changes = {} } = former ?? {};
    if (!current || !opened) return changes;
    const rebased = rebaseRecord({ opened, edited: { ...opened, ...changes }, current }, lists);
    return Object.fromEntries(
      Object.keys(changes).map(field => [field, rebased[field as keyof Item]]),
    ) as Partial<Item>;
  };

/**
 * Saves records that the server takes as a whole. What it has is looked at first, since others may have changed something
 * else in the record. Nothing is sent when the server does not tell, or the user has signed out by then.
 */
export class WholeRecords<Item extends object> {
  private readonly store: AppStore;
  private readonly idKey: keyof Item;
  private readonly nameOf: RecordKind<Item>['nameOf'];
  private readonly lists: JoinedLists<Item>;
  /** By what their editors began with. */
  private readonly newOnes = new WeakMap<Item, OneNewRecord<Item>>();

  constructor(store: AppStore, idKey: keyof Item, nameOf: RecordKind<Item>['nameOf'], lists: JoinedLists<Item> = {}) {
    this.store = store;
    this.idKey = idKey;
    this.nameOf = nameOf;
    this.lists = lists;
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  save(edited: Item, opened: Item, server: Server<Item>): Observable<Item | null> {
    const { idKey, nameOf } = this;
    const look = () => server.look().pipe(answered(), whileSignedIn(this.store));
    const idOf = (item: Item) => item[idKey];
    // a reply without a record says nothing of what was saved
    const post = (item: Item) => server.post(item).pipe(map(saved => (saved && idOf(saved) ? saved : null)));
    const changed = (Object.keys(edited) as (keyof Item)[]).filter(field => !isSame(edited[field], opened[field]));
    const put = (item: Item) => {
      const isDone = (saved: Item) =>
        idOf(saved) === idOf(item) && changed.every(field => isSame(item[field], saved[field]));
      const find = (list: Item[]) => list.find(isDone);
      return post(item).pipe(unlessDone(() => look().pipe(map(find))));
    };
    if (Number(idOf(edited)) > 0) {
      const isIt = (item: Item) => idOf(item) === idOf(edited);
      const rebase = (list: Item[]) => rebaseRecord({ opened, edited, current: list.find(isIt) ?? opened }, this.lists);
      return look().pipe(map(rebase), switchMap(put));
    }
    const record = this.newOnes.get(opened) ?? new OneNewRecord<Item>({ idOf, nameOf, askForAll: look });
    this.newOnes.set(opened, record);
    return record
      .find()
      .pipe(
        switchMap(made =>
          made ? put({ ...edited, [idKey]: idOf(made) }) : record.send(nameOf(edited) ?? '', post(edited)),
        ),
      );
  }
}
