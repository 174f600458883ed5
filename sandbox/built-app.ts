import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir, readFile, rename, rm, stat } from 'node:fs/promises';
import { join, resolve, sep } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { getMimeType } from 'hono/utils/mime';

export const projectFolder = join(import.meta.dirname, '..');
/** APP_FOLDER names a build made elsewhere, which is served as it is. */
const otherBuild = process.env['APP_FOLDER'];
const appFolder = resolve(otherBuild ?? join(projectFolder, 'dist/app'));
const galleryFolder = join(projectFolder, 'dist/gallery');
const sources = ['src', 'angular.json', 'package-lock.json', 'tsconfig.json', 'tsconfig.app.json'];

export type Encoding = 'br' | 'gzip';

const brotli = (content: Buffer, quality: number): Promise<Buffer> =>
  promisify(brotliCompress)(content, { params: { [constants.BROTLI_PARAM_QUALITY]: quality } });
/** In haste, or every journey's first page would wait for it. */
const compressions: Record<Encoding, (content: Buffer) => Promise<Buffer>> = {
  br: content => brotli(content, 5),
  gzip: promisify(gzip),
};

/** A file of the app's production build, or of the gallery. */
export interface BuiltFile {
  type: string;
  /** Changes with every build that changes the file. */
  version: string;
  content: Buffer;
  /** Made when first asked for. */
  compressed: Partial<Record<Encoding, Promise<Buffer>>>;
}

const files = new Map<string, BuiltFile>();

export async function findBuiltFile(name: string): Promise<BuiltFile | undefined> {
  const folder = name.startsWith('/gallery/') ? galleryFolder : appFolder;
  const path = join(folder, name.replace(/^\/gallery\//, ''));
  const status = path.startsWith(folder + sep) ? await stat(path).catch(() => undefined) : undefined;
  if (!status?.isFile()) {
    return undefined;
  }
  const version = `${status.mtimeMs}-${status.size}`;
  const known = files.get(path);
  if (known?.version === version) {
    return known;
  }
  const file = {
    type: getMimeType(path) ?? 'application/octet-stream',
    version,
    content: await readFile(path),
    compressed: {},
  };
  files.set(path, file);
  return file;
}

export function compressFile(file: BuiltFile, encoding: Encoding): Promise<Buffer> {
  return (file.compressed[encoding] ??= compressions[encoding](file.content));
}

/** Makes all files as small as a real server has them, a tenth smaller than in haste. It takes seconds. */
export async function compressWell(): Promise<void> {
  const names = await readdir(appFolder, { recursive: true });
  const files = await Promise.all(names.map(findBuiltFile));
  await Promise.all(
    files.map(file => file && (file.compressed.br = brotli(file.content, constants.BROTLI_MAX_QUALITY))),
  );
}

export const isBuilt = async (): Promise<boolean> => !!otherBuild || isNewer('dist/app/index.html', sources);

async function isNewer(result: string, sources: string[]): Promise<boolean> {
  const built = await lastChange(result);
  const changes = await Promise.all(sources.map(lastChange));
  return changes.every(change => change < built);
}

/** Epoch milliseconds of the newest file; 0 when there is none. */
async function lastChange(source: string): Promise<number> {
  const path = join(projectFolder, source);
  const status = await stat(path).catch(() => undefined);
  if (!status?.isDirectory()) {
    return status?.mtimeMs ?? 0;
  }
  const names = await readdir(path);
  return Math.max(status.mtimeMs, ...(await Promise.all(names.map(name => lastChange(join(source, name))))));
}

/** Builds the app; true when it succeeded. */
export async function build(): Promise<boolean> {
  console.error('Building the app …');
  const [code] = await once(startBuild('build'), 'close');
  return code === 0;
}

let galleryBuild: Promise<void> | undefined;

/** Brings the gallery up to date. It takes seconds, so it happens when somebody looks at it. */
export const buildGallery = (): Promise<void> =>
  (galleryBuild ??= buildChangedGallery().finally(() => (galleryBuild = undefined)));

async function buildChangedGallery(): Promise<void> {
  if (await isNewer('dist/gallery/index.html', [...sources, 'sandbox/gallery'])) return;
  const newFolder = `${galleryFolder}-${process.pid}`;
  const [code] = await once(startBuild('run', 'app:gallery', '--output-path', newFolder), 'close');
  if (code !== 0) throw new Error('The gallery does not build');
  await rm(galleryFolder, { recursive: true, force: true });
  // fails where another sandbox was faster
  await rename(join(newFolder, 'browser'), galleryFolder).catch(() => undefined);
  await rm(newFolder, { recursive: true });
}

/** Builds the app, and again after every change for as long as this process runs; resolves after the first success. */
export async function buildOnChange(): Promise<void> {
  if (!(await isBuilt())) console.log('Building the app …');
  const builder = startBuild('build', '--watch');
  let builds = 0;
  createInterface({ input: builder.stdout }).on('line', line => {
    if (line.includes('generation complete') && builds++) console.log('The change is built: reload the page.');
  });
  process.on('exit', () => builder.kill());
  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.on(signal, () => process.exit());
  }
  while (!(await isBuilt())) {
    await setTimeout(500);
  }
}

/** Only what is wrong with the sources shows; the build's other output is long. */
function startBuild(...command: string[]) {
  const builder = spawn(process.execPath, [join(projectFolder, 'node_modules/@angular/cli/bin/ng.js'), ...command], {
    cwd: projectFolder,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  builder.stdout.resume();
  return builder;
}
