import { readFile } from 'node:fs/promises';
import { stripTypeScriptTypes } from 'node:module';
import { join } from 'node:path';
import { Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { projectFolder } from './built-app.ts';

/** Capacitor's half of the bridge, and the SQL engine. */
const libraries = {
  'native-bridge.js': '@capacitor/android/capacitor/src/main/assets/native-bridge.js',
  'sql-wasm-browser.js': 'sql.js/dist/sql-wasm-browser.js',
  'sql-wasm-browser.wasm': 'sql.js/dist/sql-wasm-browser.wasm',
};

/** The emulated phone's scripts, as the browser understands them. */
export function phoneRoutes() {
  const routes = new Hono().basePath('/sandbox/phone');

  for (const [name, file] of Object.entries(libraries)) {
    routes.get(`/${name}`, async c => {
      const content = await readFile(join(projectFolder, 'node_modules', file));
      return c.body(content, 200, { 'Content-Type': getMimeType(name)! });
    });
  }

  routes.get('/:name{[a-z-]+\\.ts}', async c => {
    const source = await readFile(join(import.meta.dirname, 'phone', c.req.param('name')), 'utf8');
    return c.body(stripTypeScriptTypes(source), 200, { 'Content-Type': 'text/javascript' });
  });
  return routes;
}
