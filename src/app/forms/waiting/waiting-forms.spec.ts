import { TestBed } from '@angular/core/testing';
import { firstValueFrom, Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { phone } from '../../../testing/phone';
import { openStore, settled } from '../../../testing/stand-ins';
import type { Answer, FormInstance } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { AppStore } from '../../store/app-store';
import { FormInstanceTable } from './form-instance-table';
import { WaitingForms } from './waiting-forms';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);

const answer = (questionId: number, answerText: string) => ({ questionId, repeatId: 0, answerText }) as Answer;
const form = (localId: number, whenCreatedInMobile: number, ...answers: Answer[]) =>
  ({ localId, whenCreatedInMobile, answers, isSavedOffline: true }) as FormInstance;

let store: AppStore;
let waitingForms: WaitingForms;

beforeEach(async () => {
  await phone.reset();
  store = openStore();
  await TestBed.inject(FormInstanceTable).open();
  waitingForms = TestBed.inject(WaitingForms);
});

it('keeps each form once, whatever its texts hold, with its newest answers', async () => {
  await waitingForms.save(form(7, 1, answer(1, 'Kim\'s "pre-start"; DROP TABLE FORM_INSTANCE'), answer(2, 'dry')));
  await waitingForms.save(form(7, 1, answer(2, 'wet')));
  const kept = form(7, 1, answer(1, 'Kim\'s "pre-start"; DROP TABLE FORM_INSTANCE'), answer(2, 'wet'));
  expect(await waitingForms.load()).toEqual([kept]);
  expect(store.getState().offlineState).toEqual([kept]);
});

it('keeps two forms apart that have the same number by chance', async () => {
  const other = { ...form(7, 2), formInstanceId: 900 };
  await waitingForms.save(form(7, 1, answer(1, 'first')));
  await waitingForms.save({ ...other, answers: [answer(1, 'second')] });
  await waitingForms.save({ ...other, answers: [answer(1, 'third')] });
  const texts = async () => (await waitingForms.load()).map(({ answers }) => answers![0].answerText).sort();
  expect(await texts()).toEqual(['first', 'third']);
  expect((await waitingForms.find(other))?.instance.localId).toBe(7);
  await waitingForms.remove((await waitingForms.find(other))!);
  expect(store.getState().offlineState).toHaveLength(1);
  expect(await texts()).toEqual(['first']);
});

it('adds the answers that only the state has to those of the save, and tells them apart', async () => {
  const known = { ...answer(1, 'from the server'), answerId: 5 };
  const loaded = { ...form(7, 1, known, { ...answer(2, 'old'), answerId: 6 }), formInstanceId: 900 };
  TestBed.inject(FormActions).formInstanceLoaded(loaded, null, null, 0);
  const { formInstanceId, answers } = await waitingForms.save(form(7, 1, answer(2, 'new')));
  expect(formInstanceId).toBe(900);
  expect(answers).toEqual([{ ...known, isFromServer: true }, answer(2, 'new')]);
});

it('keeps the signature of a draft, with its moment, through answers that nobody signs', async () => {
  const signature = { lastModifiedByStaffId: 4, whenLastModifiedInMobile: 1000 };
  await waitingForms.save({ ...form(7, 1, answer(1, 'dry')), ...signature, isSignedHere: true });
  const later = { ...form(7, 1, answer(2, 'wet')), whenLastModifiedInMobile: 2000, isSignedHere: false };
  expect(await waitingForms.save(later)).toMatchObject({ ...signature, isSignedHere: true });
});

it('lets nobody change or remove a form that was saved again since, or is gone', async () => {
  await waitingForms.save(form(7, 1, answer(1, 'old')));
  const read = (await waitingForms.find(form(7, 1)))!;
  await waitingForms.save(form(7, 1, answer(1, 'new')));
  expect(await waitingForms.replace(read)).toBe(false);
  expect(await waitingForms.remove(read)).toBe(false);
  expect((await waitingForms.find(form(7, 1)))?.instance.answers).toEqual([answer(1, 'new')]);

  await waitingForms.clear();
  expect(await waitingForms.replace(read)).toBe(false);
  expect(await waitingForms.load()).toEqual([]);
});

it('keeps the newest copy of what is being sent, whatever an older version of the app has called its own', async () => {
  const copies = () => [...phone.files].filter(([path]) => path.includes('forms-being-sent'));
  phone.files.set('file:///app/forms-being-sent/0b9e6c52-3f', JSON.stringify(form(7, 1, answer(1, 'older'))));
  const { signal } = new AbortController();
  let copy: string | undefined;
  for (const text of ['first', 'second']) {
    copy = await waitingForms.keepCopy([form(8, 2, answer(1, text))], signal, undefined, copy);
  }
  expect(copies()).toMatchObject([[expect.stringMatching(/\/2$/), expect.stringContaining('second')]]);
  expect(await waitingForms.load()).toEqual([form(7, 1, answer(1, 'older'))]);
});

it('reads incomplete rows as forms that wait, and leaves a damaged one alone', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  phone.database.run(`INSERT INTO FORM_INSTANCE VALUES (5, '{"formName":"Delivery"}', NULL), (6, '{"formNa', 2)`);
  expect(await waitingForms.load()).toEqual([{ formName: 'Delivery', localId: 5, isSavedOffline: true }]);
  expect(await waitingForms.remove((await waitingForms.find(form(5, 1)))!)).toBe(true);
  await waitingForms.save(form(6, 1));
  expect(phone.database.exec('SELECT whenAddedTime FROM FORM_INSTANCE WHERE formInstanceId = 6')[0].values).toEqual([
    [2],
  ]);
});

it('never takes a form for saved where there is no table', async () => {
  vi.restoreAllMocks();
  TestBed.resetTestingModule();
  openStore();
  const table = TestBed.inject(FormInstanceTable);
  expect(await table.open()).toBe(true);
  expect(await table.read()).toEqual([]);
  await expect(TestBed.inject(WaitingForms).save(form(1, 1))).rejects.toThrow('Database not available');
});

it('keeps forms from the moment on when a busy phone has opened its table, however late', async () => {
  TestBed.resetTestingModule();
  openStore();
  const opened = new Subject<void>();
  phone.opened = firstValueFrom(opened);
  vi.useFakeTimers();
  const isOpen = TestBed.inject(FormInstanceTable).open();
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  expect(await isOpen).toBe(false);
  await expect(TestBed.inject(WaitingForms).save(form(1, 1))).rejects.toThrow('Database not available');
  opened.next();
  await settled();
  expect(await TestBed.inject(WaitingForms).save(form(1, 1))).toMatchObject({ localId: 1 });
});
