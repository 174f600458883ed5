import { Injectable } from '@angular/core';
import type { SQLiteDBConnection } from '@capacitor-community/sqlite';
import { Capacitor } from '@capacitor/core';
import type { FormInstance } from '../forms/engine/form';
import { Logger, LogLevel } from './logger';

/** The same file in both editions. */
const DATABASE = 'ostrel.dbs';

interface Row {
  /** The instance's `localId`, not the server's id. */
  formInstanceId: number;
  stringifiedFormInstance: string;
  whenAddedTime: number;
}

/** The forms that wait on a phone until the server has them. A browser keeps none. */
@Injectable({ providedIn: 'root' })
export class FormInstanceTable {
  private readonly onPhone = Capacitor.isNativePlatform();
  private connection?: SQLiteDBConnection;

  /** False when forms cannot be kept on this phone; the app goes on without. */
  async open(): Promise<boolean> {
    if (!this.onPhone) return true;
    try {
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
      this.connection = connection;
      return true;
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'form-instance-table', 'open', 'Unable to open database', error);
      return false;
    }
  }

  async save(instance: FormInstance): Promise<void> {
    await this.database.run(
      'INSERT OR REPLACE INTO FORM_INSTANCE (formInstanceId, stringifiedFormInstance, whenAddedTime) VALUES (?, ?, ?)',
      [instance.localId, JSON.stringify(instance), Date.now()],
    );
  }

  /** A row that cannot be read is left out and stays in the table. */
  async read(): Promise<FormInstance[]> {
    if (!this.onPhone) return [];
    const { values = [] } = await this.database.query('SELECT * FROM FORM_INSTANCE');
    return values.flatMap(({ formInstanceId, stringifiedFormInstance }: Row) => {
      try {
        const instance: FormInstance = JSON.parse(stringifiedFormInstance);
        // earlier versions wrote rows without these two
        return { ...instance, localId: formInstanceId, isSavedOffline: true };
      } catch (error) {
        Logger.log(LogLevel.ERROR, 'form-instance-table', 'read', 'Could not parse form', formInstanceId, error);
        return [];
      }
    });
  }

  /** Answers how many there were. */
  async delete(localIds: number[]): Promise<number> {
    const places = localIds.map(() => '?').join();
    const { changes } = await this.database.run(
      `DELETE FROM FORM_INSTANCE WHERE formInstanceId IN (${places})`,
      localIds,
    );
    return changes?.changes ?? 0;
  }

  async clear(): Promise<number> {
    if (!this.onPhone) return 0;
    const { changes } = await this.database.run('DELETE FROM FORM_INSTANCE');
    return changes?.changes ?? 0;
  }

  private get database(): SQLiteDBConnection {
    if (!this.connection) throw new Error('Forms cannot be kept on this device: Database not available');
    return this.connection;
  }
}
