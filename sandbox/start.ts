import { once } from 'node:events';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createAdaptorServer } from '@hono/node-server';
import { createOrigin } from './app.ts';
import type { Edition } from './demo-accounts.ts';
import { type EditionServer, startEditionServer } from './edition-server.ts';
import type { Platform } from './pages.ts';

export interface Sandbox {
  addresses: Record<Edition, Record<Platform, string>>;
  close(): void;
}

/** Serves both editions at four ports in a row from `firstPort`, or at any free ones when that is 0. */
export async function startSandbox(firstPort: number): Promise<Sandbox> {
  const listeners: Server[] = [];
  const listen = async (server: EditionServer, platform: Platform, offset: number): Promise<string> => {
    const listener = createAdaptorServer({ fetch: createOrigin(server, platform).fetch }) as Server;
    listeners.push(listener);
    listener.listen(firstPort && firstPort + offset, '127.0.0.1');
    await once(listener, 'listening');
    return `http://localhost:${(listener.address() as AddressInfo).port}`;
  };
  const kelvo = startEditionServer('kelvo');
  const ostrel = startEditionServer('ostrel');
  return {
    addresses: {
      kelvo: { browser: await listen(kelvo, 'browser', 0), phone: await listen(kelvo, 'phone', 1) },
      ostrel: { browser: await listen(ostrel, 'browser', 2), phone: await listen(ostrel, 'phone', 3) },
    },
    close: () => listeners.forEach(listener => listener.close().closeAllConnections()),
  };
}
