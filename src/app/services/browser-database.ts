const stores = ['values', 'secrets'] as const;

let opened: Promise<IDBDatabase> | undefined;

function open(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open('device', 1);
    request.onupgradeneeded = () => stores.forEach(store => request.result.createObjectStore(store));
    request.onsuccess = () => {
      // the browser may end the connection of a page that lives for days
      request.result.onclose = () => (opened = undefined);
      resolve(request.result);
    };
    request.onerror = () => {
      // a browser refuses a broken database once, and begins a new one the next time
      opened = undefined;
      reject(request.error);
    };
  });
}

/** A store of the browser's own database, in a transaction that lasts while requests follow one another. */
export async function openBrowserStore(
  name: (typeof stores)[number],
  mode: 'readonly' | 'readwrite',
): Promise<IDBObjectStore> {
  return (await (opened ??= open())).transaction(name, mode).objectStore(name);
}

export function resultOf<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

/** Resolves when everything asked of the store so far is on the disk. */
export function commit({ transaction }: IDBObjectStore): Promise<void> {
  // without it, the browser drops what a closing page has not heard the results of
  transaction.commit();
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error);
  });
}
