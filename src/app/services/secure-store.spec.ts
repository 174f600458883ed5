import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { commit, openBrowserStore, resultOf } from './browser-database';
import { SecureStore } from './secure-store';

it('keeps a password in the browser so that only the app can read it', async () => {
  const store = TestBed.inject(SecureStore);
  await store.set('loginCredential', { id: 'maya@example.com', password: 'kauri 42' });
  expect(await store.get('loginCredential')).toEqual({ id: 'maya@example.com', password: 'kauri 42' });

  const stored = await resultOf((await openBrowserStore('secrets', 'readonly')).get('loginCredential'));
  expect(new TextDecoder().decode(stored.data)).not.toContain('kauri');
  await expect(crypto.subtle.exportKey('raw', stored.key)).rejects.toThrow();
});

it('removes a password that is still being encrypted', async () => {
  const store = TestBed.inject(SecureStore);
  void store.set('drovexApiPassword', 'secret');
  void store.remove('drovexApiPassword');
  expect(await store.get('drovexApiPassword')).toBeNull();
});

it('reads a damaged entry as none', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const secrets = await openBrowserStore('secrets', 'readwrite');
  secrets.put({ data: 'x' }, 'loginCredential');
  await commit(secrets);
  expect(await TestBed.inject(SecureStore).get('loginCredential')).toBeNull();
});
