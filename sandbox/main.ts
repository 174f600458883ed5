import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { parseArgs } from 'node:util';
import { createAdaptorServer } from '@hono/node-server';
import { createOrigin } from './app.ts';
import { build, buildOnChange, compressApp, isBuilt } from './built-app.ts';
import { listAccounts } from './controls.ts';
import { demoPasswords, type Edition } from './demo-accounts.ts';
import { type EditionServer, startEditionServer } from './edition-server.ts';
import type { Platform } from './pages.ts';

const { values: options } = parseArgs({
  options: { port: { type: 'string', default: '4200' }, watch: { type: 'boolean', default: false } },
});

if (options.watch) {
  await buildOnChange();
} else if (!(await isBuilt()) && !(await build())) {
  console.error('The app does not build: the sandbox serves the last build that did, if there is one.');
}

const firstPort = Number(options.port);
const kelvo = startEditionServer('kelvo');
const ostrel = startEditionServer('ostrel');
const addresses: Record<Edition, Record<Platform, string>> = {
  kelvo: { browser: await listen(kelvo, 'browser', 0), phone: await listen(kelvo, 'phone', 1) },
  ostrel: { browser: await listen(ostrel, 'browser', 2), phone: await listen(ostrel, 'phone', 3) },
};
console.log(JSON.stringify(addresses));
for (const edition of ['kelvo', 'ostrel'] as const) {
  console.log(`
  ${edition === 'kelvo' ? 'Kelvo, for sites' : 'Ostrel, for food safety'}
    in the browser          ${addresses[edition].browser}
    on an emulated phone    ${addresses[edition].phone}
  Sign in with the password ${demoPasswords[edition]} as`);
  for (const { email, role, note } of listAccounts(edition)) {
    console.log(`    ${role.padEnd(14)}${email.padEnd(36)}${note}`);
  }
}
await compressApp();

async function listen(server: EditionServer, platform: Platform, offset: number): Promise<string> {
  const listener = createAdaptorServer({ fetch: createOrigin(server, platform).fetch });
  listener.listen(firstPort && firstPort + offset, '127.0.0.1');
  await once(listener, 'listening');
  return `http://localhost:${(listener.address() as AddressInfo).port}`;
}
