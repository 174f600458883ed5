import { TestBed } from '@angular/core/testing';
import { Network } from '@capacitor/network';
import { vi } from 'vitest';
import type { Form, Question, QuestionAndAnswer } from '../app/forms/engine/form';
import { DynamicFormEpics } from '../app/forms/engine/dynamic-form-epics';
import { DynamicFormSavingEpics } from '../app/forms/engine/dynamic-form-saving-epics';
import { type AnswerEditResult, fillAnswer } from '../app/forms/engine/fill-answer';
import { createNewAnswer } from '../app/forms/engine/form-logic';
import { FormsBeingSaved } from '../app/forms/engine/forms-being-saved';
import { QuestionListEpics } from '../app/forms/engine/question-list-epics';
import type { Staff } from '../app/people/staff';
import { OfflineFormEpics } from '../app/forms/waiting/offline-form-epics';
import { AppActions } from '../app/store/app-actions';
import type { Epic } from '../app/store/app-store';
import { type AppOnPhone, startAppOnPhone } from './app-on-phone';
import { phone } from './phone';

// For tests with fake timers in which several people work on one form, each with the app on a phone of their own.

export interface Person {
  staff: Staff;
  app: AppOnPhone;
  saves: FormsBeingSaved;
  files: Map<string, string>;
  isConnected: boolean;
}

export const question = (questionId: number, answerType: string, more: Partial<Question> = {}): Question => ({
  questionId,
  sequence: questionId,
  questionText: `Question ${questionId}`,
  answerType,
  answerTypeId: 1,
  ...more,
});

export const pass = (time: number) => vi.advanceTimersByTimeAsync(time);

export async function passWhile<T>(work: Promise<T>): Promise<T> {
  let isOver = false;
  void work.finally(() => (isOver = true));
  while (!isOver) await pass(10);
  return work;
}

/** What the app loads later is there from the start, so that a seed always takes the same course. */
export async function prepareSeveralPhones(): Promise<void> {
  await Promise.all([
    import('../app/services/camera-util'),
    import('../app/services/file-storage'),
    import('../app/forms/waiting/safety-copies'),
    import('@capacitor-community/sqlite'),
    phone.reset(),
  ]);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
}

/** All phones are there first: the first one's app would not outlive another reset. */
export async function startPeople(
  count: number,
  form: Form,
  edition: 'Kelvo' | 'Ostrel' = 'Kelvo',
  epics: () => Epic[] = () => [],
): Promise<Person[]> {
  const phones: Pick<typeof phone, 'database' | 'files'>[] = [];
  while (phones.length < count) {
    await passWhile(phone.reset());
    phones.push({ database: phone.database, files: phone.files });
  }
  const people: Person[] = [];
  for (const own of phones) {
    Object.assign(phone, own);
    const staffId = people.length + 1;
    const staff = { staffId, initials: `P${staffId}`, firstName: `P${staffId}`, lastName: '' } as Staff;
    const app = await passWhile(startAppOnPhone('wifi', [], () => [...epicsOfForms(), ...epics()]));
    TestBed.inject(AppActions).loadAppName(edition);
    TestBed.inject(AppActions).loadDeviceDetails({ deviceId: `phone ${staffId}`, model: '', platform: '' });
    const { siteState, staffState, userState } = app.store.getState();
    userState.user!.staffId = staffId;
    staffState.staffList = [staff];
    siteState.selectedSite = { siteId: 3, name: 'Yard' } as never;
    app.store.dispatch(app.formActions.availableFormListLoaded([form]));
    people.push({ staff, app, saves: TestBed.inject(FormsBeingSaved), files: own.files, isConnected: true });
  }
  return people;
}

const epicsOfForms = (): Epic[] => {
  const opening = TestBed.inject(DynamicFormEpics);
  const saving = TestBed.inject(DynamicFormSavingEpics);
  return [
    TestBed.inject(OfflineFormEpics).uploadOfflineData,
    opening.openFormAndInstance,
    opening.loadFormInstanceForOpeningForm,
    opening.processFormInstanceForOpeningForm,
    saving.saveDynamicForm,
    saving.saveDynamicFormWithAudit,
    saving.dynamicFormSaved,
    TestBed.inject(QuestionListEpics).repeatDynamicFormSection,
  ];
};

/** The phone in memory is that of one person at a time: the others' are at rest. */
export async function become(person: Person, isConnected = person.isConnected): Promise<void> {
  const { app, files } = person;
  person.isConnected = isConnected;
  phone.files = files;
  const connectionType = isConnected ? 'wifi' : 'none';
  vi.mocked(Network.getStatus).mockResolvedValue({ connected: isConnected, connectionType });
  await app.networkService.isOnline();
}

/** Of the open form. */
export const rowsOf = ({ app }: Person) => app.store.getState().formState.selectedFormAndInstance!.questionsAndAnswers;

/** As an editor does it. */
export function answerRow({ app }: Person, row: QuestionAndAnswer, value?: string, more?: AnswerEditResult): void {
  const result = { value, notes: null, attachments: [], ...more };
  const answer = fillAnswer(result, row.answer ?? createNewAnswer(row), row, { equipment: [], staff: [] });
  app.formActions.saveDynamicForm({ ...row, answer });
}
