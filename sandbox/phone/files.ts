import type { Directory, FileInfo, FilesystemPlugin } from '@capacitor/filesystem';
import { install, type Native, NativeError } from './android-bridge.ts';
import { move, readAll, remove, write } from './storage.ts';

interface Entry {
  type: FileInfo['type'];
  created: number;
  modified: number;
  /** What makes up a file, in order; each lies on disk by itself, so that appending to a long file stays cheap. */
  parts: { name: string; content: Blob }[];
}

const appFolder = '/data/user/0/app';
const cardFolder = '/storage/emulated/0';
const folders: Record<Directory, string> = {
  DATA: `${appFolder}/files`,
  LIBRARY: `${appFolder}/files`,
  LIBRARY_NO_CLOUD: `${appFolder}/files`,
  CACHE: `${appFolder}/cache`,
  TEMPORARY: `${appFolder}/cache`,
  DOCUMENTS: `${cardFolder}/Documents`,
  EXTERNAL: `${cardFolder}/Android/data/app/files`,
  EXTERNAL_CACHE: `${cardFolder}/Android/data/app/cache`,
  EXTERNAL_STORAGE: cardFolder,
};

/** By absolute path. */
const entries = new Map<string, Entry>();
const loaded = load();

async function load(): Promise<void> {
  const contents = await readAll<ArrayBuffer>('file parts');
  for (const [path, { parts, ...entry }] of await readAll<Omit<Entry, 'parts'> & { parts: string[] }>('files')) {
    entries.set(path, { ...entry, parts: parts.map(name => ({ name, content: new Blob([contents.get(name)!]) })) });
  }
}

interface Place {
  path: string;
  directory?: Directory;
}

/** A place is a path in one of the folders, or an address as earlier calls answered it. */
function absolute({ path, directory }: Place): string {
  const full = directory ? `${folders[directory]}/${path}` : decodeURI(path.replace(/^file:\/\//, ''));
  return `/${full.split('/').filter(Boolean).join('/')}`;
}

const addressOf = (path: string) => `file://${encodeURI(path)}`;
const parentOf = (path: string) => path.slice(0, path.lastIndexOf('/'));
const isFolder = (path: string) => Object.values(folders).includes(path) || entries.get(path)?.type === 'directory';
const within = (folder: string) => [...entries.keys()].filter(path => path.startsWith(`${folder}/`));

const missing = (method: string, path: string) =>
  new NativeError(`'${method}' failed because file at '${path}' does not exist.`, 'OS-PLUG-FILE-0008');

async function find(method: string, place: Place): Promise<[string, Entry]> {
  await loaded;
  const path = absolute(place);
  const entry = entries.get(path);
  if (!entry) {
    throw missing(method, path);
  }
  return [path, entry];
}

const recordOf = (entry: Entry) => ({ ...entry, parts: entry.parts.map(({ name }) => name) });

async function keep(path: string, entry: Entry): Promise<void> {
  entries.set(path, entry);
  await write('files', path, recordOf(entry));
}

async function drop(path: string): Promise<void> {
  const parts = entries.get(path)?.parts ?? [];
  entries.delete(path);
  await remove('files', path);
  await Promise.all(parts.map(({ name }) => remove('file parts', name)));
}

async function makeFolder(path: string, recursive = false): Promise<void> {
  if (!isFolder(path)) {
    await provideFolder(parentOf(path), recursive);
    await keep(path, { type: 'directory', created: Date.now(), modified: Date.now(), parts: [] });
  }
}

async function provideFolder(path: string, create = false): Promise<void> {
  if (create) {
    await makeFolder(path, true);
  } else if (!isFolder(path)) {
    throw new NativeError('Missing parent directory.', 'OS-PLUG-FILE-0011');
  }
}

async function append(path: string, data: string, encoding: string | undefined, entry?: Entry): Promise<void> {
  const bytes = encoding ? data : Uint8Array.from(atob(data.split(',').at(-1)!), character => character.charCodeAt(0));
  const part = { name: crypto.randomUUID(), content: new Blob([bytes]) };
  await write('file parts', part.name, await part.content.arrayBuffer());
  const now = Date.now();
  await keep(path, {
    type: 'file',
    created: entry?.created ?? now,
    modified: now,
    parts: [...(entry?.parts ?? []), part],
  });
}

const contentOf = (entry: Entry) => new Blob(entry.parts.map(({ content }) => content));

async function toBase64(content: Blob): Promise<string> {
  const reader = new FileReader();
  reader.readAsDataURL(content);
  await new Promise(resolve => (reader.onload = resolve));
  return (reader.result as string).split(',')[1];
}

const describe = (path: string, entry: Entry): FileInfo => ({
  name: path.slice(path.lastIndexOf('/') + 1),
  type: entry.type,
  size: contentOf(entry).size,
  ctime: entry.created,
  mtime: entry.modified,
  uri: addressOf(path),
});

export const filesystem: Native<Omit<FilesystemPlugin, 'readFileInChunks' | 'downloadFile'>> = {
  checkPermissions: () => ({ publicStorage: 'granted' }),
  requestPermissions: () => ({ publicStorage: 'granted' }),
  getUri: place => ({ uri: addressOf(absolute(place)) }),

  readFile: async ({ encoding, offset = 0, length, ...place }) => {
    const [, entry] = await find('readFile', place);
    const content = contentOf(entry).slice(offset, length && offset + length);
    return { data: encoding ? await content.text() : await toBase64(content) };
  },

  writeFile: async ({ data, encoding, recursive, ...place }) => {
    await loaded;
    const path = absolute(place);
    await provideFolder(parentOf(path), recursive);
    await drop(path);
    await append(path, data as string, encoding);
    return { uri: addressOf(path) };
  },

  appendFile: async ({ data, encoding, ...place }) => {
    await loaded;
    const path = absolute(place);
    await provideFolder(parentOf(path));
    await append(path, data, encoding, entries.get(path));
  },

  deleteFile: async place => drop((await find('deleteFile', place))[0]),

  mkdir: async ({ recursive, ...place }) => {
    await loaded;
    const path = absolute(place);
    if (isFolder(path)) {
      throw new NativeError(`Directory at '${path}' already exists, cannot be overwritten.`, 'OS-PLUG-FILE-0010');
    }
    await makeFolder(path, recursive);
  },

  rmdir: async ({ recursive, ...place }) => {
    const [folder] = await find('rmdir', place);
    const contents = within(folder);
    if (contents.length && !recursive) {
      throw new NativeError('Cannot delete directory with children.', 'OS-PLUG-FILE-0012');
    }
    await Promise.all([...contents, folder].map(drop));
  },

  readdir: async place => {
    await loaded;
    const folder = absolute(place);
    if (!isFolder(folder)) {
      throw missing('readdir', folder);
    }
    const children = within(folder).filter(path => parentOf(path) === folder);
    return { files: children.map(path => describe(path, entries.get(path)!)) };
  },

  stat: async place => describe(...(await find('stat', place))),

  rename: async ({ from, to, directory, toDirectory = directory }) => {
    const [source] = await find('rename', { path: from, directory });
    const target = absolute({ path: to, directory: toDirectory });
    if (source === target) {
      return;
    }
    const replaced = entries.get(target)?.parts ?? [];
    for (const path of [source, ...within(source)]) {
      const entry = entries.get(path)!;
      const newPath = target + path.slice(source.length);
      entries.set(newPath, entry);
      entries.delete(path);
      await move('files', path, newPath, recordOf(entry));
    }
    await Promise.all(replaced.map(({ name }) => remove('file parts', name)));
  },

  copy: async ({ from, to, directory, toDirectory = directory }) => {
    const [, entry] = await find('copy', { path: from, directory });
    const target = absolute({ path: to, directory: toDirectory });
    await drop(target);
    await append(target, await toBase64(contentOf(entry)), undefined);
    return { uri: addressOf(target) };
  },
};
install('Filesystem', filesystem);

/** On a phone a server inside the app gives out its files, and tells their type by their name. */
const types: Partial<Record<string, string>> = { jpg: 'image/jpeg', jpeg: 'image/jpeg', png: 'image/png' };
const addresses = new WeakMap<Entry, string>();
window.Capacitor.convertFileSrc = uri => {
  const path = absolute({ path: uri });
  const entry = entries.get(path);
  if (!entry) {
    return uri;
  }
  const type = types[path.split('.').at(-1)!];
  const address = addresses.get(entry) ?? URL.createObjectURL(new Blob([contentOf(entry)], { type }));
  addresses.set(entry, address);
  return address;
};
