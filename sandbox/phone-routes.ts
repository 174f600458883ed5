import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { build } from 'esbuild';
import { Hono } from 'hono';
import { getMimeType } from 'hono/utils/mime';
import { projectFolder } from './built-app.ts';

/** The second part has the long vowels of Māori. */
const systemFont = [
  ['latin', 'U+0-FF, U+2000-206F, U+20AC, U+2122, U+2190-2193, U+2212'],
  ['latin-ext', 'U+100-24F'],
]
  .map(
    ([part, range]) => `@font-face {
  font-family: Roboto;
  font-weight: 100 900;
  src: url(roboto-${part}-wght-normal.woff2) format('woff2');
  unicode-range: ${range};
}`,
  )
  .join('\n');

/** The emulated phone's scripts as one, the SQL engine and the system's font. */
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

  routes.get('/roboto.css', c => c.body(systemFont, 200, { 'Content-Type': 'text/css' }));
  routes.get('/:name{roboto-[a-z-]+\\.woff2}', async c => {
    const fonts = join(projectFolder, 'node_modules/@fontsource-variable/roboto/files');
    return c.body(await readFile(join(fonts, c.req.param('name'))), 200, { 'Content-Type': 'font/woff2' });
  });
  return routes;
}
