import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { Hono } from 'hono';
import { buildGallery, compressFile, type Encoding, findBuiltFile, projectFolder } from './built-app.ts';
import type { Edition } from './demo-accounts.ts';

export type Platform = 'browser' | 'phone';

/** Plays the native side, from before the app begins; and the font that every phone has. */
const phone = `<script src="/sandbox/phone/phone.js"></script>
<link rel="stylesheet" href="/sandbox/phone/roboto.css">`;

/** On a phone the SQL engine is no part of the page. */
const withSqlEngine = (page: string) => page.replaceAll(/(default|script)-src/g, "$& 'wasm-unsafe-eval'");

/** The built app, as an edition's web server gives it out. */
export function pageRoutes(edition: Edition, platform: Platform) {
  const routes = new Hono();

  routes.get('/environment.json', async c => {
    const record = JSON.parse(await readFile(join(projectFolder, 'editions', edition, 'environment.json'), 'utf8'));
    const { origin } = new URL(c.req.url);
    const servers = ['testUrl_local', 'testUrl_test', 'testUrl', 'demoUrl', 'prodUrl'];
    return c.json({
      ...record,
      ...Object.fromEntries(servers.map(name => [name, origin])),
      identity: { ...record.identity, emulator: origin },
      maps: { ...record.maps, tiles: `${origin}/maps/{z}/{x}/{y}.svg`, geocoder: `${origin}/maps` },
    });
  });

  routes.get('*', async c => {
    const path = decodeURI(new URL(c.req.url).pathname);
    // an address without a file's ending is a page, which the app's own router shows
    const isPage = !extname(path);
    const isGallery = isPage && /^\/gallery(\/|$)/.test(path);
    if (isGallery) await buildGallery();
    const file = await findBuiltFile(isPage ? `${isGallery ? '/gallery' : ''}/index.html` : path);
    if (!file) {
      return isPage ? c.text('The app is not built yet.', 503) : c.notFound();
    }
    const isHashed = /^(\/gallery)?\/\w+-[\w-]{8}\.(js|css)$/.test(path);
    c.header('Cache-Control', isHashed ? 'public, max-age=31536000, immutable' : 'no-cache');
    c.header('Content-Type', file.type);
    if (isPage && platform === 'phone') {
      return c.body(withSqlEngine(file.content.toString()).replace('<head>', `<head>${phone}`));
    }
    c.header('ETag', `"${file.version}"`);
    if (c.req.header('if-none-match') === `"${file.version}"`) {
      return c.body(null, 304);
    }
    const accepted = c.req.header('accept-encoding') ?? '';
    const encoding = (['br', 'gzip'] satisfies Encoding[]).find(encoding => accepted.includes(encoding));
    if (!encoding || !/^text|javascript|json|svg/.test(file.type)) {
      return c.body(new Uint8Array(file.content));
    }
    c.header('Content-Encoding', encoding);
    c.header('Vary', 'Accept-Encoding');
    return c.body(new Uint8Array(await compressFile(file, encoding)));
  });
  return routes;
}
