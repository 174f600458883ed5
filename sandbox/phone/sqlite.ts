import type { CapacitorSQLitePlugin } from '@capacitor-community/sqlite';
import type { Database, SqlJsStatic, SqlValue } from 'sql.js';
import { install, type Native } from './android-bridge.ts';
import { read, write } from './storage.ts';

/** The database files, each read from disk when it is first needed. */
const databases = new Map<string, Promise<Database>>();
/** Names of the databases to which the app has a connection; true once it is open. */
const connections = new Map<string, boolean>();

let engine: Promise<SqlJsStatic> | undefined;

async function loadEngine(): Promise<SqlJsStatic> {
  const script = document.createElement('script');
  script.src = '/sandbox/phone/sql-wasm-browser.js';
  document.head.append(script);
  await new Promise((resolve, reject) => Object.assign(script, { onload: resolve, onerror: reject }));
  return window.initSqlJs({ locateFile: name => `/sandbox/phone/${name}` });
}

declare global {
  interface Window {
    initSqlJs: (config: { locateFile(name: string): string }) => Promise<SqlJsStatic>;
  }
}

function databaseFile(name: string): Promise<Database> {
  let database = databases.get(name);
  if (!database) {
    engine ??= loadEngine();
    database = Promise.all([engine, read<Uint8Array>('databases', name)]).then(
      ([{ Database }, content]) => new Database(content),
    );
    databases.set(name, database);
  }
  return database;
}

/** Answers the rows. */
export async function sql(name: string, statement: string, values: SqlValue[] = []): Promise<object[]> {
  const { rows } = await run(name, statement, values);
  return rows;
}

/** All of the statements or none. What they changed is on disk when this resolves. */
async function run(name: string, statements: string, values: SqlValue[] = []) {
  const database = await databaseFile(name);
  const count = (counter: string) => database.exec(`SELECT ${counter}`)[0].values[0][0] as number;
  const changesBefore = count('total_changes()');
  database.run('BEGIN');
  try {
    const rows = database
      .exec(statements, values)
      .flatMap(({ columns, values }) =>
        values.map(row => Object.fromEntries(columns.map((column, index) => [column, row[index]]))),
      );
    database.run('COMMIT');
    const result = { rows, changes: count('total_changes()') - changesBefore, lastId: count('last_insert_rowid()') };
    if (!/^\s*SELECT/i.test(statements)) {
      await write('databases', name, database.export());
    }
    return result;
  } catch (error) {
    database.run('ROLLBACK');
    throw error;
  }
}

function checkOpen(name: string): void {
  if (!connections.get(name)) {
    throw new Error(connections.has(name) ? `database ${name} not opened` : noConnection(name));
  }
}

const noConnection = (name: string) => `No available connection for database ${name}`;

type Supported =
  'createConnection' | 'checkConnectionsConsistency' | 'closeConnection' | 'open' | 'execute' | 'run' | 'query';

const sqlite: Native<Pick<CapacitorSQLitePlugin, Supported>> = {
  createConnection: ({ database = '' }) => {
    if (connections.has(database)) {
      throw new Error(`Connection ${database} already exists`);
    }
    connections.set(database, false);
  },
  checkConnectionsConsistency: ({ dbNames = [] }) => {
    const result = dbNames.length > 0 && dbNames.every(name => connections.has(name));
    if (!result) {
      connections.clear();
    }
    return { result };
  },
  closeConnection: ({ database = '' }) => {
    if (!connections.delete(database)) {
      throw new Error(noConnection(database));
    }
  },
  open: async ({ database = '' }) => {
    if (!connections.has(database)) {
      throw new Error(noConnection(database));
    }
    await databaseFile(database);
    connections.set(database, true);
  },
  execute: async ({ database = '', statements = '' }) => {
    checkOpen(database);
    const { changes } = await run(database, statements);
    return { changes: { changes } };
  },
  run: async ({ database = '', statement = '', values }) => {
    checkOpen(database);
    const { changes, lastId, rows } = await run(database, statement, values);
    return { changes: { changes, lastId, values: rows } };
  },
  query: async ({ database = '', statement = '', values }) => {
    checkOpen(database);
    return { values: await sql(database, statement, values) };
  },
};
install('CapacitorSQLite', sqlite);
