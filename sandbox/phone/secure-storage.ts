import { install } from './android-bridge.ts';
import { names, read, remove, write } from './storage.ts';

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
