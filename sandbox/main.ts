import { parseArgs } from 'node:util';
import { build, buildOnChange, isBuilt } from './built-app.ts';
import { listAccounts } from './controls.ts';
import { demoPasswords } from './demo-accounts.ts';
import { startSandbox } from './start.ts';

const { values: options } = parseArgs({
  options: { port: { type: 'string', default: '4200' }, watch: { type: 'boolean', default: false } },
});

const { addresses } = await startSandbox(Number(options.port)).catch(error => {
  if (error.code === 'EADDRINUSE') {
    console.error(
      `Port ${error.port} is taken. Choose others with "-- --port N", or any free ones with "-- --port 0".`,
    );
    process.exit(1);
  }
  throw error;
});

if (options.watch) {
  await buildOnChange();
} else {
  if (!(await isBuilt()) && !(await build())) {
    console.error('The app does not build: the sandbox serves the last build that did, if there is one.');
  }
  console.log(JSON.stringify(addresses));
}
for (const edition of ['kelvo', 'ostrel'] as const) {
  console.log(`
  ${edition === 'kelvo' ? 'Kelvo, for sites' : 'Ostrel, for food safety'}
    in the browser          ${addresses[edition].browser}
    on an emulated phone    ${addresses[edition].phone}
    pieces of the UI kit    ${addresses[edition].browser}/gallery
  Sign in with the password ${demoPasswords[edition]} as`);
  for (const { email, role, note } of listAccounts(edition)) {
    console.log(`    ${role.padEnd(14)}${email.padEnd(36)}${note}`);
  }
}
console.log(`
  To see the phone as one, make its window narrow. In its console, window.phone.network('none') takes the network away.`);
if (options.watch) console.log('  Changes are built as you save them; reload the page to see them.');
