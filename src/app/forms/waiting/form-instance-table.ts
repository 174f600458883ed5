import { Injectable } from '@angular/core';
import type { SQLiteDBConnection } from '@capacitor-community/sqlite';
import { Capacitor } from '@capacitor/core';
import { firstValueFrom, from, timeout } from 'rxjs';
import type { FormInstance } from '../engine/form';
import { Logger, LogLevel } from '../../services/logger';

/** The same file in both editions. */
const DATABASE = 'ostrel.dbs';
const ROWS_AT_ONCE = 20;
const OPENING_LIMIT = 20_000;

interface Row {
  /** The key: the instance's `localId`, not the server's id, or another number where a different form has that row. */
  formInstanceId: number;
  stringifiedFormInstance: string;
  whenAddedTime: number;
}

/** A form as it waits. The time of its last save tells whether it has changed since. */
export interface WaitingForm {
  key: number;
  instance: FormInstance;
  whenAddedTime: number;
}

/** The rows in which forms wait on a phone until the server has them. A browser keeps none. */
@Injectable({ providedIn: 'root' })
export class FormInstanceTable {
  private readonly onPhone = Capacitor.isNativePlatform();
  /** Whoever needs the table before it is open waits for it. */
  private connection: Promise<SQLiteDBConnection | undefined> = Promise.resolve(undefined);

  /** False when forms cannot be kept on this phone; the app goes on without. */
  async open(): Promise<boolean> {
    if (!this.onPhone) return true;
    const opening = this.connect();
    this.connection = firstValueFrom(from(opening).pipe(timeout(OPENING_LIMIT))).catch(error => {
      Logger.log(LogLevel.ERROR, 'form-instance-table', 'open', 'Unable to open database', error);
      // one that only takes longer than anybody waits is used from then on
      opening.then(
        () => (this.connection = opening),
        () => undefined,
      );
      return undefined;
    });
    return !!(await this.connection);
  }

  private async connect(): Promise<SQLiteDBConnection> {
    const { CapacitorSQLite, SQLiteConnection } = await import('@capacitor-community/sqlite');
    const sqlite = new SQLiteConnection(CapacitorSQLite);
    // closes what a reloaded page has left open
    await sqlite.checkConnectionsConsistency();
    const connection = await sqlite.createConnection(DATABASE, false, 'no-encryption', 1, false);
    await connection.open();
    await connection.execute(
      `CREATE TABLE IF NOT EXISTS FORM_INSTANCE (
        formInstanceId INTEGER PRIMARY KEY, stringifiedFormInstance TEXT, whenAddedTime INTEGER)`,
    );
    return connection;
  }

  /** A row that cannot be read is left out and stays in the table. */
  async read(): Promise<WaitingForm[]> {
    if (!this.onPhone) return [];
    return (await this.readRows()).flatMap(row => parse(row) ?? []);
  }

  async find(key: number): Promise<WaitingForm | undefined> {
    const [row] = await this.query('SELECT * FROM FORM_INSTANCE WHERE formInstanceId = ?', [key]);
    return row && parse(row);
  }

  async isTaken(key: number): Promise<boolean> {
    return !!(await this.query('SELECT 1 FROM FORM_INSTANCE WHERE formInstanceId = ?', [key])).length;
  }

  /** As they are stored, for somebody who looks into a problem. */
  async readTexts(): Promise<string[]> {
    return (await this.readRows()).map(({ stringifiedFormInstance }) => stringifiedFormInstance);
  }

  async put({ key, instance, whenAddedTime }: WaitingForm): Promise<void> {
    await this.run(
      'INSERT OR REPLACE INTO FORM_INSTANCE (formInstanceId, stringifiedFormInstance, whenAddedTime) VALUES (?, ?, ?)',
      [key, JSON.stringify(instance), whenAddedTime],
    );
  }

  /** False when the form was saved again since, or is gone. */
  async replace({ key, instance, whenAddedTime }: WaitingForm): Promise<boolean> {
    const changes = await this.run(
      'UPDATE FORM_INSTANCE SET stringifiedFormInstance = ? WHERE formInstanceId = ? AND whenAddedTime IS ?',
      [JSON.stringify(instance), key, whenAddedTime],
    );
    return changes > 0;
  }

  /** False when the form was saved again since, or is gone. */
  async delete({ key, whenAddedTime }: WaitingForm): Promise<boolean> {
    const changes = await this.run('DELETE FROM FORM_INSTANCE WHERE formInstanceId = ? AND whenAddedTime IS ?', [
      key,
      whenAddedTime,
    ]);
    return changes > 0;
  }

  /** Answers how many there were. */
  async clear(): Promise<number> {
    if (!this.onPhone) return 0;
    return this.run('DELETE FROM FORM_INSTANCE');
  }

  /** All at once may be more than a phone can hand over: a form with many signatures takes half a megabyte. */
  private async readRows(): Promise<Row[]> {
    const rows: Row[] = [];
    let page: Row[];
    do {
      const last = rows.at(-1)?.formInstanceId ?? Number.MIN_SAFE_INTEGER;
      page = await this.query('SELECT * FROM FORM_INSTANCE WHERE formInstanceId > ? ORDER BY formInstanceId LIMIT ?', [
        last,
        ROWS_AT_ONCE,
      ]);
      rows.push(...page);
    } while (page.length === ROWS_AT_ONCE);
    return rows;
  }

  private async query(statement: string, values?: unknown[]): Promise<Row[]> {
    return (await (await this.database()).query(statement, values)).values ?? [];
  }

  private async run(statement: string, values?: unknown[]): Promise<number> {
    return (await (await this.database()).run(statement, values)).changes?.changes ?? 0;
  }

  private async database(): Promise<SQLiteDBConnection> {
    const connection = await this.connection;
    if (!connection) throw new Error('Forms cannot be kept on this device: Database not available');
    return connection;
  }
}

function parse({ formInstanceId: key, stringifiedFormInstance, whenAddedTime }: Row): WaitingForm | undefined {
  try {
    const instance: FormInstance = JSON.parse(stringifiedFormInstance);
    // earlier versions wrote rows without these two
    return { key, instance: { ...instance, localId: instance.localId || key, isSavedOffline: true }, whenAddedTime };
  } catch (error) {
    Logger.log(LogLevel.ERROR, 'form-instance-table', 'parse', 'Could not parse form', key, error);
    return undefined;
  }
}
