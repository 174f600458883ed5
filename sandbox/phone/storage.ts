const open = (name: string, onCreate?: (database: IDBDatabase) => void) =>
  new Promise<IDBDatabase>((resolve, reject) => {
    const opening = indexedDB.open(name);
    opening.onupgradeneeded = () => onCreate?.(opening.result);
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error);
  });

/** What is on the phone's disk, by area and name. */
const disk = open('emulated-phone', database => database.createObjectStore('disk'));
let erased = false;

async function onDisk<T>(mode: IDBTransactionMode, step: (disk: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  if (erased && mode === 'readwrite') {
    return undefined as T;
  }
  const transaction = (await disk).transaction('disk', mode);
  const request = step(transaction.objectStore('disk'));
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error);
  });
}

const inArea = (area: string) => IDBKeyRange.bound([area], [area, []]);

export const read = <T>(area: string, name: string): Promise<T | undefined> =>
  onDisk('readonly', disk => disk.get([area, name]));

export const write = (area: string, name: string, value: unknown): Promise<unknown> =>
  onDisk('readwrite', disk => disk.put(value, [area, name]));

export const remove = (area: string, name: string): Promise<unknown> =>
  onDisk('readwrite', disk => disk.delete([area, name]));

/** In one step: a page that closes meanwhile leaves the one name or the other. */
export const move = (area: string, from: string, to: string, value: unknown): Promise<unknown> =>
  onDisk('readwrite', disk => {
    disk.put(value, [area, to]);
    return disk.delete([area, from]);
  });

export async function readAll<T>(area: string): Promise<Map<string, T>> {
  const [keys, values] = await Promise.all([
    onDisk('readonly', disk => disk.getAllKeys(inArea(area))),
    onDisk('readonly', disk => disk.getAll(inArea(area))),
  ]);
  return new Map(keys.map((key, index) => [(key as string[])[1], values[index]]));
}

export const names = async (area: string): Promise<string[]> =>
  (await onDisk('readonly', disk => disk.getAllKeys(inArea(area)))).map(key => (key as string[])[1]);

/** Empties all that the page has stored, its own browser storage too; what it still writes afterwards is lost. */
export async function erase(): Promise<void> {
  erased = true;
  localStorage.clear();
  for (const { name } of await indexedDB.databases()) {
    const database = await open(name!);
    const stores = [...database.objectStoreNames];
    if (stores.length) {
      const transaction = database.transaction(stores, 'readwrite');
      stores.forEach(store => transaction.objectStore(store).clear());
      await new Promise(resolve => (transaction.oncomplete = resolve));
    }
    database.close();
  }
}
