import { readFile } from 'node:fs/promises';
import { stripTypeScriptTypes } from 'node:module';
import { join } from 'node:path';
import { Hono } from 'hono';
import { projectFolder } from './built-app.ts';

/** The emulated phone's scripts and its SQL engine. */
export function phoneRoutes() {
  const routes = new Hono().basePath('/sandbox/phone');

  routes.get('/:name{sql-wasm-browser\\.(js|wasm)}', async c => {
    const name = c.req.param('name');
    const content = await readFile(join(projectFolder, 'node_modules/sql.js/dist', name));
    return c.body(content, 200, { 'Content-Type': name.endsWith('.js') ? 'text/javascript' : 'application/wasm' });
  });

  routes.get('/:name{[a-z-]+\\.ts}', async c => {
    const source = await readFile(join(import.meta.dirname, 'phone', c.req.param('name')), 'utf8');
    return c.body(stripTypeScriptTypes(source), 200, { 'Content-Type': 'text/javascript' });
  });
  return routes;
}
