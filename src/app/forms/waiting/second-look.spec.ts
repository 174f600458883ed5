import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { organisationId } from '../../../testing/app-on-phone';
import { formServer } from '../../../testing/form-server';
import { phone } from '../../../testing/phone';
import {
  answerRow,
  become,
  pass,
  passWhile,
  type Person,
  prepareSeveralPhones,
  question,
  rowsOf,
  startPeople,
} from '../../../testing/several-phones';
import { Logger } from '../../services/logger';
import { type Hazard, type HazardBoard, HazardUtil } from '../../work/hazard';
import { HazardEpics } from '../../work/hazard-epics';
import { DynamicFormSavingEpics } from '../engine/dynamic-form-saving-epics';
import type { AnswerEditResult } from '../engine/fill-answer';
import type { Answer, Form, FormInstance } from '../engine/form';
import { createPinnedInstance } from '../engine/form-instance-factory';
import { newest } from '../engine/instance-identity';
import { SecondLook } from './second-look';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const SECOND = 1000;
const HOUR = 3600 * SECOND;
const [STATE, WELL, TEXT] = [1, 2, 3];
const HAZARD_BOARD = 6;
const form: Form = {
  formId: 1,
  initialFormId: 1,
  name: 'Site walk',
  questions: [question(STATE, 'Short Text'), question(WELL, 'Yes/No/NA'), question(TEXT, 'Short Text')],
};

let people: Person[];
let actor: Person;

beforeAll(prepareSeveralPhones);
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

async function start(more: Partial<FormInstance> = {}): Promise<void> {
  vi.clearAllTimers();
  vi.setSystemTime(new Date('2026-03-02T09:00'));
  formServer.reset();
  const ids = { formInstanceId: 9, localId: 7, whenCreatedInMobile: 7, whenLastModified: 7 };
  const common = { formId: 1, initialFormId: 1, formName: form.name, organisationId, siteId: 3 };
  formServer.forms = [{ ...common, ...ids, answerDate: String(Date.now()), answers: [], ...more }];
  people = await startPeople(2, form, 'Kelvo', () => [
    TestBed.inject(SecondLook).lookAgain,
    TestBed.inject(DynamicFormSavingEpics).saveFormLevelBulletinAndNote,
    TestBed.inject(HazardEpics).saveHazard,
  ]);
  const globalConstant = { hazardBoardInitialFormId: HAZARD_BOARD } as never;
  people.forEach(({ app }) => app.store.dispatch({ type: 'GLOBAL_CONSTANT_LOADED', globalConstant, organisationId }));
  formServer.outcome = () => (actor.isConnected ? 'answered' : 'unreachable');
}

const latest = () => newest(formServer.forms.filter(({ formId }) => formId === 1))!;
const heldAnswer = (id: number) => latest().answers!.find(({ questionId }) => questionId === id);

function turnTo(person: Person, isConnected: boolean): Promise<void> {
  actor = person;
  return become(person, isConnected);
}

async function open(): Promise<void> {
  const { app, isConnected } = actor;
  const register = latest();
  const known = isConnected ? await passWhile(firstValueFrom(app.formService.loadNewestRegister(register, 9e3))) : null;
  const pinnedFormInstance = register.pinnedInstance
    ? createPinnedInstance(known ?? register, String(Date.now()), Math.ceil(Math.random() * 9999))
    : null;
  void app.formOpening.open(
    { formId: 1, formInstanceId: 9 },
    { page: null, pinnedFormInstance, forceFormInstanceLoad: isConnected && !pinnedFormInstance },
  );
  await pass(SECOND);
}

async function answer(questionId: number, value?: string, more?: AnswerEditResult): Promise<void> {
  answerRow(
    actor,
    rowsOf(actor).find(row => row.questionId === questionId)!,
    value,
    more,
  );
  await pass(3 * SECOND);
}

async function signNote(text: string): Promise<void> {
  actor.app.formActions.dynamicFormSaveFormLevelBulletinAndNote(text, null);
  await pass(SECOND);
  actor.app.formActions.saveDynamicFormWithAudit(actor.staff, true, null, null);
  await pass(3 * SECOND);
}

async function leave(): Promise<void> {
  actor.app.formActions.unselectFormAndInstance();
  await pass(SECOND);
}

/** Both come back into coverage at once. */
async function uploadTogether(): Promise<void> {
  for (const person of people) await turnTo(person, true);
  await passWhile(Promise.all(people.map(({ app }) => app.offlineUpload.upload(undefined, true))));
  await pass(SECOND);
}

/** On the board as the server has it. */
async function saveHazard(change: (board: HazardBoard) => Hazard): Promise<void> {
  const { app, staff } = actor;
  const hazardBoard = structuredClone(latest() as HazardBoard);
  app.store.dispatch({ type: 'HAZARD_BOARD_LOADED', hazardBoard });
  app.store.dispatch({ type: 'HAZARD_ANSWER_SAVE', staff, hazard: change(hazardBoard) });
  await pass(3 * SECOND);
}

const addHazard = (answerText: string) =>
  saveHazard(board => ({
    ...HazardUtil.createHazard(actor.staff.staffId, 1, board),
    answerText,
    unitSymbol: 'Ongoing',
  }));

const changeHazard = (change: Partial<Hazard>) =>
  saveHazard(({ answers }) => ({ ...answers![0], opened: answers![0], ...change }));

/** A phone sends what it did without a network and sleeps; what a colleague makes of it stands when it wakes. */
async function expectToStand(offline: () => Promise<void>, since: () => Promise<void>, isByAuthor: boolean) {
  const [sina, daniel] = people;
  await turnTo(sina, false);
  await offline();
  await turnTo(sina, true);
  await passWhile(sina.app.offlineUpload.upload(undefined, true));
  if (!isByAuthor) {
    await turnTo(sina, false);
    await pass(HOUR);
    await turnTo(daniel, true);
  }
  await since();
  const record = structuredClone(latest());
  await turnTo(sina, true);
  await pass(300 * SECOND);
  expect(latest()).toEqual(record);
}

it.each([
  ['a form', 'a colleague', false, false],
  ['a form', 'its author', false, true],
  ['a register', 'a colleague', true, false],
])('leaves %s as %s has corrected it since', async (_form, _by, pinnedInstance, isByAuthor) => {
  const [red, empty] = [
    [STATE, 'Red'],
    [TEXT, ''],
  ].map(([questionId, answerText], index) => ({
    ...{ answerId: index + 1, questionId, answerText, repeatId: 0, answerTypeIdentifier: 'Short Text' },
    whenLastModifiedInMobile: 5,
  })) as Answer[];
  await start({ pinnedInstance, answers: [red, empty] });
  await expectToStand(
    async () => {
      await open();
      await answer(STATE, 'Green');
      await answer(WELL, 'No');
      await answer(WELL, 'Yes');
      await answer(TEXT, 'Gate is open', { attachments: [{ value: phone.takePhoto('gate'), sourceType: 'camera' }] });
      await signNote('Ask Kim');
      await leave();
    },
    async () => {
      await open();
      await answer(STATE, 'Red', { notes: 'Loose board' });
      await answer(WELL, 'No', { notes: 'Kim has a fever' });
      await answer(TEXT, '', { attachmentToDelete: heldAnswer(TEXT)!.attachments! });
      await signNote(isByAuthor ? 'Ask Tom' : '');
      await leave();
      expect([STATE, WELL, TEXT].map(id => heldAnswer(id)!.answerText)).toEqual(['Red', 'No', '']);
      expect(heldAnswer(TEXT)!.attachments).toEqual([]);
    },
    isByAuthor,
  );
});

it.each([false, true])('leaves a hazard as it was corrected since (by its author: %s)', async isByAuthor => {
  await start({ initialFormId: HAZARD_BOARD });
  await expectToStand(
    () => addHazard('Ice on the ramp'),
    () => changeHazard({ answerText: 'Ice on the ramp, salted', unitSymbol: 'NotLive' }),
    isByAuthor,
  );
  expect(latest().answers).toMatchObject([{ answerText: 'Ice on the ramp, salted', unitSymbol: 'NotLive' }]);
});

it('keeps both hazards that went up at once, though one is closed right away', async () => {
  await start({ initialFormId: HAZARD_BOARD });
  for (const person of people) {
    await turnTo(person, false);
    await addHazard(`Hazard of ${person.staff.initials}`);
  }
  formServer.travel = () => new Promise(resolve => setTimeout(resolve, SECOND));
  await uploadTogether();
  const { answers } = latest();
  expect(answers).toHaveLength(1);
  await turnTo(people[answers![0].createdByStaffId! - 1], true);
  await changeHazard({ unitSymbol: 'NotLive' });
  await pass(300 * SECOND);
  const held = latest().answers as Hazard[];
  expect(held.map(({ answerText, unitSymbol }) => [answerText, unitSymbol]).sort()).toEqual([
    ['Hazard of P1', 'Ongoing'],
    ['Hazard of P2', 'NotLive'],
  ]);
});

it('reads a register after a long upload, not before it', async () => {
  await start({ pinnedInstance: true });
  const [sina, daniel] = people;
  const answers = () => [STATE, WELL, TEXT].map(id => heldAnswer(id)?.answerText);
  for (const person of people) {
    await turnTo(person, false);
    await open();
    await (person === sina ? answer(STATE, 'Green') : answer(WELL, 'Yes'));
    await leave();
  }
  formServer.travel = path => new Promise(resolve => setTimeout(resolve, path === '/api/upload' ? 25 * SECOND : 50));
  await uploadTogether();
  expect(answers()).toEqual([undefined, 'Yes', undefined]);

  // another form of hers, with a photo that takes its time
  await turnTo(sina, false);
  const other = { ...form, formId: 2, initialFormId: 2 };
  sina.app.store.dispatch(sina.app.formActions.availableFormListLoaded([form, other]));
  void sina.app.formOpening.open({ formId: 2 }, { page: null });
  await pass(SECOND);
  await answer(TEXT, 'Gate', { attachments: [{ value: phone.takePhoto('gate'), sourceType: 'camera' }] });
  await leave();
  await turnTo(sina, true);
  const uploaded = sina.app.offlineUpload.upload(undefined, true);
  await pass(32 * SECOND);
  await turnTo(daniel, true);
  await open();
  await answer(TEXT, 'Crane on site');
  await leave();
  await passWhile(uploaded);
  await turnTo(sina, true);
  await pass(300 * SECOND);
  expect(answers()).toEqual(['Green', 'Yes', 'Crane on site']);
});

it('adds to what a colleague has made of an answer since it was given here', async () => {
  await start({ pinnedInstance: true });
  const [sina, daniel] = people;
  await turnTo(sina, true);
  await open();
  await answer(STATE, 'Red', { notes: 'Loose board' });
  await turnTo(daniel, true);
  await open();
  await answer(STATE, 'Yellow', { notes: 'Loose board, Kim knows' });
  await turnTo(sina, true);
  await answer(STATE, undefined, { notes: 'Loose board\nThird floor' });
  expect(heldAnswer(STATE)).toMatchObject({ answerText: 'Yellow', notes: 'Loose board, Kim knows\nThird floor' });
});
