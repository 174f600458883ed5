import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir, readFile, stat } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';
import { brotliCompress, gzip } from 'node:zlib';
import { getMimeType } from 'hono/utils/mime';

export const projectFolder = join(import.meta.dirname, '..');
const appFolder = join(projectFolder, 'dist/app');
const sources = ['src', 'angular.json', 'package-lock.json', 'tsconfig.json', 'tsconfig.app.json'];

const compressions = { br: promisify(brotliCompress), gzip: promisify(gzip) };
export type Encoding = keyof typeof compressions;

/** A file of the production build. */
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
  const path = join(appFolder, name);
  const status = path.startsWith(appFolder + sep) ? await stat(path).catch(() => undefined) : undefined;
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

/** Compresses the whole app, so that the first visitor does not wait for it. */
export async function compressApp(): Promise<void> {
  for (const name of await readdir(appFolder, { recursive: true }).catch(() => [])) {
    const file = await findBuiltFile(name);
    if (file) {
      await compressFile(file, 'br');
    }
  }
}

export async function isBuilt(): Promise<boolean> {
  const built = await lastChange('dist/app/index.html');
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
  const [code] = await once(startBuild(), 'close');
  return code === 0;
}

/** Builds the app, and again after every change for as long as this process runs; resolves after the first success. */
export async function buildOnChange(): Promise<void> {
  const builder = startBuild('--watch');
  process.on('exit', () => builder.kill());
  for (const signal of ['SIGINT', 'SIGTERM']) {
    process.on(signal, () => process.exit());
  }
  while (!(await isBuilt())) {
    await setTimeout(500);
  }
}

/** What the build says goes to the error stream, since the sandbox's own output is read by programs. */
const startBuild = (...options: string[]) =>
  spawn(process.execPath, [join(projectFolder, 'node_modules/@angular/cli/bin/ng.js'), 'build', ...options], {
    cwd: projectFolder,
    stdio: ['ignore', process.stderr, process.stderr],
  });
