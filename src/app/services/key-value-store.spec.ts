import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { AppActions } from '../store/app-actions';
import * as browserStorage from './browser-storage';
import { KeyValueStore } from './key-value-store';

let store: KeyValueStore;

/** The same device after the app was started anew. */
function restart(): KeyValueStore {
  TestBed.resetTestingModule();
  return TestBed.inject(KeyValueStore);
}

beforeEach(() => {
  store = TestBed.inject(KeyValueStore);
});

it('keeps what was set, long lists too, until it is removed', async () => {
  const staffs = Array.from({ length: 333 }, (_, staffId) => ({ staffId, name: 'Zoë\n"Line" 2' }));
  void store.set('staffs', staffs);
  void store.set('siteId', 7);
  void store.set('gone', 1);
  void store.remove('gone');
  expect(await store.get('staffs')).toEqual(staffs);
  await store.flush();

  store = restart();
  expect(await store.get('staffs')).toEqual(staffs);
  expect(await store.get('siteId')).toBe(7);
  expect(await store.get('gone')).toBeNull();
});

it('writes a long list once after a burst of changes, and at once when the page is left', async () => {
  const write = vi.spyOn(browserStorage, 'write');
  const answered = (answers: number) => Array.from({ length: 60 }, (_, index) => index < answers);
  for (let answers = 1; answers <= 20; answers += 1) void store.set('formInstances', answered(answers));
  expect(await store.get('formInstances')).toEqual(answered(20));
  await new Promise(resolve => setTimeout(resolve, 20));
  expect(write).not.toHaveBeenCalled();

  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.waitFor(async () => expect(await restart().get('formInstances')).toEqual(answered(20)), 10_000);
  expect(write).toHaveBeenCalledOnce();
});

it('writes a value that changes while the former one is being written', async () => {
  void store.set('staffs', Array(200).fill('Maya'));
  const written = store.flush();
  void store.set('staffs', ['Tom']);
  await Promise.all([written, store.flush()]);
  expect(await restart().get('staffs')).toEqual(['Tom']);
});

it('reads a damaged value as none', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await browserStorage.write('sites', ['[{"siteId":1},{"si']);
  expect(await store.get('sites')).toBeNull();
});

it('keeps a value that finds no room readable, says so, and tries again', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const say = vi.spyOn(TestBed.inject(AppActions), 'showAlertMessage');
  const write = vi.spyOn(browserStorage, 'write').mockRejectedValueOnce(new DOMException('', 'QuotaExceededError'));
  void store.set('forms', ['opening checks']);
  await store.flush();
  expect(await store.get('forms')).toEqual(['opening checks']);
  expect(say).toHaveBeenCalledWith(expect.stringContaining('free some space'));
  await store.flush();
  expect(write).toHaveBeenCalledTimes(2);
  expect(await restart().get('forms')).toEqual(['opening checks']);
});
