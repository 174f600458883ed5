import type { PreferencesPlugin } from '@capacitor/preferences';
import { install, type Native } from './android-bridge.ts';
import { names, read, remove, removeAll, write } from './storage.ts';

const preferences: Native<Pick<PreferencesPlugin, 'get' | 'set' | 'remove' | 'keys' | 'clear'>> = {
  get: async ({ key }) => ({ value: (await read<string>('preferences', key)) ?? null }),
  set: async ({ key, value }) => void (await write('preferences', key, value)),
  remove: async ({ key }) => void (await remove('preferences', key)),
  keys: async () => ({ keys: await names('preferences') }),
  clear: async () => void (await removeAll('preferences')),
};
install('Preferences', preferences);

/** The phone's key store. This one encrypts nothing: it holds the passwords of demo accounts only. */
install('SecureStorage', {
  internalGetItem: async ({ prefixedKey }: { prefixedKey: string }) => ({
    data: (await read<string>('secrets', prefixedKey)) ?? null,
  }),
  internalSetItem: async ({ prefixedKey, data }: { prefixedKey: string; data: string }) =>
    void (await write('secrets', prefixedKey, data)),
  internalRemoveItem: async ({ prefixedKey }: { prefixedKey: string }) => {
    const success = (await names('secrets')).includes(prefixedKey);
    await remove('secrets', prefixedKey);
    return { success };
  },
  internalGetPrefixedKeys: async ({ prefix }: { prefix: string }) => ({
    keys: (await names('secrets')).filter(name => name.startsWith(prefix)),
  }),
  internalClearItemsWithPrefix: async ({ prefix }: { prefix: string }) => {
    const matches = (await names('secrets')).filter(name => name.startsWith(prefix));
    await Promise.all(matches.map(name => remove('secrets', name)));
  },
});
