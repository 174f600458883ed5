import { map, type Observable, switchMap } from 'rxjs';
import { isSame } from '../services/same-list';
import { answered, OneNewRecord, rebaseEdits, type RecordKind, unlessDone } from '../services/saving';
import type { AppStore } from '../store/app-store';
import { whileSignedIn } from '../store/while-signed-in';

interface Server<Item> {
  /** What the server has now, the record among it; null when it does not tell. */
  look: () => Observable<Item[] | null>;
  post: (item: Item) => Observable<Item | null>;
}

/**
 * Saves records that the server takes as a whole. What it has is looked at first, since others may have changed something
 * else in the record. Nothing is sent when the server does not tell, or the user has signed out by then.
 */
export class WholeRecords<Item extends object> {
  private readonly store: AppStore;
  private readonly idKey: keyof Item;
  private readonly nameOf: RecordKind<Item>['nameOf'];
  /** By what their editors began with. */
  private readonly newOnes = new WeakMap<Item, OneNewRecord<Item>>();

  constructor(store: AppStore, idKey: keyof Item, nameOf: RecordKind<Item>['nameOf']) {
    this.store = store;
    this.idKey = idKey;
    this.nameOf = nameOf;
  }

  /** Answers the saved record; null, as always, means that nothing was saved. */
  save(edited: Item, opened: Item, server: Server<Item>): Observable<Item | null> {
    const { idKey, nameOf } = this;
    const { post } = server;
    const look = () => server.look().pipe(answered(), whileSignedIn(this.store));
    const idOf = (item: Item) => item[idKey];
    const changed = (Object.keys(edited) as (keyof Item)[]).filter(field => !isSame(edited[field], opened[field]));
    const put = (item: Item) => {
      const isDone = (saved: Item) =>
        idOf(saved) === idOf(item) && changed.every(field => isSame(edited[field], saved[field]));
      const find = (list: Item[]) => list.find(isDone);
      return post(item).pipe(unlessDone(() => look().pipe(map(find))));
    };
    if (Number(idOf(edited)) > 0) {
      const isIt = (item: Item) => idOf(item) === idOf(edited);
      const rebase = (list: Item[]) => rebaseEdits({ opened, edited, current: list.find(isIt) ?? opened });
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
