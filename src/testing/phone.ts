import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import initSqlJs, { type Database } from 'sql.js';
import { vi } from 'vitest';

/** A new one each time: what waits for it is let go with it. */
const never = () => new Promise<never>(() => undefined);

declare const setImmediate: (callback: () => void) => void;

/** Everything happens first that waits for nothing. A timer would put the test to sleep, from which a busy machine wakes it late. */
export const nextTurn = () => new Promise<void>(resolve => setImmediate(resolve));

/** Whether the app lives through a step that reaches outside it, and if not, whether the step still happened. */
export type Fate = 'lives' | 'dies before' | 'dies after';

/** One run of the app. Once it has died, nothing that it still does has an effect. */
export class AppRun {
  hasDied = false;
  private announceDeath!: () => void;
  readonly death = new Promise<void>(resolve => (this.announceDeath = resolve));

  async step<T>(work: () => T | Promise<T>): Promise<T> {
    const fate = this.hasDied ? 'dies before' : phone.fate();
    if (fate === 'dies before') this.die();
    const result = this.hasDied ? never() : await work();
    if (fate === 'dies after') this.die();
    return this.hasDied ? never() : result;
  }

  die(): void {
    this.hasDied = true;
    this.announceDeath();
  }
}

/** That of the test's browser waits for timers. */
class FileReaderWithoutSleep {
  result = '';
  onload!: () => void;

  readAsDataURL(file: Blob): void {
    void file.text().then(text => {
      this.result = `data:${file.type};base64,${btoa(text)}`;
      this.onload();
    });
  }
}

/** A phone in memory: its database and its files outlive the app. */
export const phone = {
  database: undefined as unknown as Database,
  /** By path, the contents as text. */
  files: new Map<string, string>(),
  photosTaken: 0,
  /** Once the database opens. */
  opened: Promise.resolve(),
  run: new AppRun(),
  fate: (): Fate => 'lives',
  /** Whether a write finds no room. */
  isFull: () => false,
  /** Whether a file that is there can be read now. */
  isReadable: (_path: string) => true,

  /** As if new. */
  async reset(): Promise<void> {
    phone.database = new (await initSqlJs()).Database();
    phone.files = new Map();
    phone.photosTaken = 0;
    phone.opened = Promise.resolve();
    phone.fate = () => 'lives';
    phone.isFull = () => false;
    phone.isReadable = () => true;
    await phone.startApp();
    vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
    vi.stubGlobal('fetch', async (path: string) => {
      const content = await phone.run.step(() => phone.files.get(path));
      if (content !== undefined && !phone.isReadable(path)) throw new TypeError('Failed to fetch');
      return content === undefined ? new Response(null, { status: 404 }) : new Response(content);
    });
    vi.stubGlobal('FileReader', FileReaderWithoutSleep);
  },

  async startApp(): Promise<void> {
    phone.run.die();
    // what the former run had begun comes to nothing before the new one acts: a number of turns, not of milliseconds,
    // which a busy machine would use up in one
    for (let turn = 0; turn < 10; turn += 1) await nextTurn();
    phone.run = new AppRun();
    // it would keep all that it held
    await App.removeAllListeners();
  },

  takePhoto(content: string): string {
    const path = `file:///camera/${(phone.photosTaken += 1)}.jpeg`;
    phone.files.set(path, content);
    return path;
  },

  /** The system soon clears the camera's folder. */
  forgetPhotos(): void {
    for (const path of phone.files.keys()) if (path.startsWith('file:///camera/')) phone.files.delete(path);
  },
};

/** Stands in for `services/turns`: what a dead run has begun never ends, and must not hold up the next one. */
export const turnsUntilDeath = {
  Turns: class {
    private last: Promise<unknown> = Promise.resolve();

    take<T>(step: () => Promise<T>): Promise<T> {
      const result = this.last.then(step);
      this.last = Promise.race([result.catch(() => undefined), phone.run.death]);
      return result;
    }
  },
};

function checkRoom(): void {
  if (phone.isFull()) throw new Error('database or disk is full');
}

/** Stand in for the plugins of the same names. */
export const sqlitePlugin = {
  CapacitorSQLite: {},
  SQLiteConnection: class {
    checkConnectionsConsistency = async () => ({ result: false });
    createConnection = async () => {
      const { run } = phone;
      const { database } = phone;
      return {
        open: () => phone.opened,
        execute: async (statement: string) => database.run(statement),
        run: (statement: string, values?: (string | number)[]) =>
          run.step(() => {
            checkRoom();
            database.run(statement, values);
            return { changes: { changes: database.getRowsModified() } };
          }),
        query: (statement: string, values?: (string | number)[]) =>
          run.step(() => {
            const rows = database.prepare(statement, values);
            const found = [];
            while (rows.step()) found.push(rows.getAsObject());
            return { values: found };
          }),
      };
    };
  },
};

interface Place {
  path: string;
  directory?: string;
}

const uriOf = ({ path, directory }: Place) => (directory ? `file:///${directory}/${path}` : path);

/** Does something with a file that must be there. */
const withFile = <T>(place: Place, work: (uri: string) => T) =>
  phone.run.step(() => {
    const uri = uriOf(place);
    if (!phone.files.has(uri)) throw Object.assign(new Error('does not exist'), { code: 'OS-PLUG-FILE-0008' });
    return work(uri);
  });

export const filesystemPlugin = {
  Directory: { LibraryNoCloud: 'app' },
  Encoding: { UTF8: 'utf8' },
  Filesystem: {
    getUri: async (place: Place) => ({ uri: uriOf(place) }),
    readFile: (place: Place) => withFile(place, uri => ({ data: phone.files.get(uri) })),
    stat: (place: Place) => withFile(place, uri => ({ uri })),
    deleteFile: (place: Place) => withFile(place, uri => void phone.files.delete(uri)),
    mkdir: async () => undefined,
    readdir: (place: Place) =>
      phone.run.step(() => {
        const folder = uriOf(place).replace(/\/*$/, '/');
        const names = [...phone.files.keys()].filter(uri => uri.startsWith(folder));
        return { files: names.map(uri => ({ name: uri.slice(folder.length) })) };
      }),
    writeFile: ({ data, encoding, ...place }: Place & { data: string; encoding?: string }) =>
      phone.run.step(() => {
        checkRoom();
        phone.files.set(uriOf(place), encoding ? data : atob(data.split(',')[1]));
        return { uri: uriOf(place) };
      }),
    rename: ({ from, to, directory }: { from: string; to: string; directory: string }) =>
      withFile({ path: from, directory }, uri => {
        phone.files.set(uriOf({ path: to, directory }), phone.files.get(uri)!);
        phone.files.delete(uri);
      }),
  },
};
