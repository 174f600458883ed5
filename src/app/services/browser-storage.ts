import { commit, openBrowserStore, resultOf } from './browser-database';

// Each text is a record of its own: a list of many megabytes in one would hold the page up.

export async function read(key: string): Promise<string[]> {
  const store = await openBrowserStore('values', 'readonly');
  const texts: string[] = [];
  for (;;) {
    const text = await resultOf<string | undefined>(store.get([key, texts.length]));
    if (text === undefined) return texts;
    texts.push(text);
  }
}

/** No texts remove the key. */
export async function write(key: string, texts: string[]): Promise<void> {
  const store = await openBrowserStore('values', 'readwrite');
  let request: IDBRequest = store.delete(IDBKeyRange.bound([key], [key, []]));
  for (const [index, text] of texts.entries()) {
    // a page that closes hears of no result
    if (index > 0 && !document.hidden) {
      await resultOf(request);
    }
    request = store.put(text, [key, index]);
  }
  await commit(store);
}
