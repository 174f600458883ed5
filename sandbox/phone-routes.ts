import { readFile } from 'node:fs/promises';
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
    // loaded here, since it takes longer than the whole sandbox
    const { default: typescript } = await import('typescript');
    const { outputText } = typescript.transpileModule(source, {
      compilerOptions: {
        target: typescript.ScriptTarget.ESNext,
        module: typescript.ModuleKind.ESNext,
        verbatimModuleSyntax: true,
      },
    });
    return c.body(outputText, 200, { 'Content-Type': 'text/javascript' });
  });
  return routes;
}
