import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdir, readFile, stat } from 'node:fs/promises';
import { join, resolve, sep } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { getMimeType } from 'hono/utils/mime';

export const projectFolder = join(import.meta.dirname, '..');
/** APP_FOLDER names a build made elsewhere, which is served as it is. */
const otherBuild = process.env['APP_FOLDER'];
const appFolder = resolve(otherBuild ?? join(projectFolder, 'dist/app'));
const sources = ['src', 'angular.json', 'package-lock.json', 'tsconfig.json', 'tsconfig.app.json'];

export type Encoding = 'br' | 'gzip';

/** The highest quality takes twenty times as long for a few per cent. */
const brotliOptions = { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } };
const compressions: Record<Encoding, (content: Buffer) => Promise<Buffer>> = {
  br: content => promisify(brotliCompress)(content, brotliOptions),
  gzip: promisify(gzip),
};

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

export async function isBuilt(): Promise<boolean> {
  if (otherBuild) return true;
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
