import { commit, openBrowserStore, resultOf } from './browser-database';

/** A text that only this browser can read: its key cannot be taken out of the browser's database. */
interface Secret {
  key: CryptoKey;
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

export async function getItem(name: string): Promise<string | null> {
  const store = await openBrowserStore('secrets', 'readonly');
  const secret = await resultOf<Secret | undefined>(store.get(name));
  if (!secret) return null;
  const { key, iv, data } = secret;
  return new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, key, data));
}

export async function setItem(name: string, text: string): Promise<void> {
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const data = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, new TextEncoder().encode(text));
  const store = await openBrowserStore('secrets', 'readwrite');
  store.put({ key, iv, data } satisfies Secret, name);
  await commit(store);
}

export async function removeItem(name: string): Promise<void> {
  const store = await openBrowserStore('secrets', 'readwrite');
  store.delete(name);
  await commit(store);
}
