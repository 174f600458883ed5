import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import initSqlJs, { type Database } from 'sql.js';
import { beforeEach, expect, it, vi } from 'vitest';
import type { FormInstance } from '../forms/engine/form';
import { FormInstanceTable } from './form-instance-table';

let database: Database;

vi.mock('@capacitor-community/sqlite', () => ({
  CapacitorSQLite: {},
  SQLiteConnection: class {
    checkConnectionsConsistency = async () => ({ result: false });
    createConnection = async () => ({
      open: async () => undefined,
      execute: async (statement: string) => database.run(statement),
      run: async (statement: string, values?: number[]) => {
        database.run(statement, values);
        return { changes: { changes: database.getRowsModified() } };
      },
      query: async (statement: string) => {
        const rows = database.prepare(statement);
        const values = [];
        while (rows.step()) values.push(rows.getAsObject());
        return { values };
      },
    });
  },
}));

const instance = (localId: number, formName: string) => ({ localId, formName, isSavedOffline: true }) as FormInstance;

async function phone(): Promise<FormInstanceTable> {
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true);
  const table = TestBed.inject(FormInstanceTable);
  expect(await table.open()).toBe(true);
  return table;
}

beforeEach(async () => {
  database = new (await initSqlJs()).Database();
});

it('keeps each form once, whatever its texts hold, until it is deleted', async () => {
  const table = await phone();
  await table.save(instance(7, 'Kim\'s "pre-start"; DROP TABLE FORM_INSTANCE'));
  await table.save(instance(3, 'Hot work permit'));
  await table.save(instance(3, 'Hot work permit, signed'));
  expect(await table.read()).toEqual([
    instance(3, 'Hot work permit, signed'),
    instance(7, 'Kim\'s "pre-start"; DROP TABLE FORM_INSTANCE'),
  ]);
  expect(await table.delete([3, 8])).toBe(1);
  expect(await table.clear()).toBe(1);
  expect(await table.read()).toEqual([]);
});

it('reads incomplete rows as forms that wait, and leaves a damaged one alone', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const table = await phone();
  database.run(`INSERT INTO FORM_INSTANCE VALUES (5, '{"formName":"Delivery"}', 1), (6, '{"formNa', 2)`);
  expect(await table.read()).toEqual([instance(5, 'Delivery')]);
  expect(database.exec('SELECT formInstanceId FROM FORM_INSTANCE')[0].values).toEqual([[5], [6]]);
});

it('never takes a form for saved where there is no table', async () => {
  const table = TestBed.inject(FormInstanceTable);
  expect(await table.open()).toBe(true);
  expect(await table.read()).toEqual([]);
  await expect(table.save(instance(1, 'Delivery'))).rejects.toThrow('Database not available');
});
