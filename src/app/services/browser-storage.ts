import { inBrowserDatabase } from './browser-database';

export function read(key: string): Promise<string[] | undefined> {
  return inBrowserDatabase<string[] | undefined>('values', 'readonly', store => store.get(key));
}

export async function write(key: string, texts: string[]): Promise<void> {
  await inBrowserDatabase('values', 'readwrite', store => store.put(texts, key));
}

export async function remove(key: string): Promise<void> {
  await inBrowserDatabase('values', 'readwrite', store => store.delete(key));
}
