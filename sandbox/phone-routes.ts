import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { build } from 'esbuild';
import { Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { projectFolder } from './built-app.ts';

/** The emulated phone's scripts as one, and the SQL engine. */
export function phoneRoutes() {
  const routes = new Hono().basePath('/sandbox/phone');

  routes.get('/phone.js', async c => {
    const { outputFiles } = await build({
      entryPoints: [join(import.meta.dirname, 'phone/phone.ts')],
      bundle: true,
      write: false,
    });
    return c.body(outputFiles[0].text, 200, { 'Content-Type': 'text/javascript' });
  });

  routes.get('/:name{sql-wasm-browser\\.(js|wasm)}', async c => {
    const name = c.req.param('name');
    const content = await readFile(join(projectFolder, 'node_modules/sql.js/dist', name));
    return c.body(content, 200, { 'Content-Type': getMimeType(name)! });
  });
  return routes;
}
