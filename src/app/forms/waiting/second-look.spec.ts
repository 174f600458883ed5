import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { organisationId } from '../../../testing/app-on-phone';
import { formServer } from '../../../testing/form-server';
import { phone } from '../../../testing/phone';
import {
  become,
  pass,
  passWhile,
  type Person,
  prepareSeveralPhones,
  question,
  startPeople,
} from '../../../testing/several-phones';
import { HazardActions } from '../../work/hazard-actions';
import { HazardEpics } from '../../work/hazard-epics';
import { type Hazard, type HazardBoard, HazardUtil } from '../../work/hazard';
import { Logger } from '../../services/logger';
import { DynamicFormSavingEpics } from '../engine/dynamic-form-saving-epics';
import { type AnswerEditResult, fillAnswer } from '../engine/fill-answer';
import type { Answer, Form } from '../engine/form';
import { createPinnedInstance } from '../engine/form-instance-factory';
import { createNewAnswer } from '../engine/form-logic';
import { SecondLook } from './second-look';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const SECOND = 1000;
const HOUR = 3600 * SECOND;
const [STATE, WELL, TEXT] = [1, 2, 3];
const form: Form = {
  formId: 1,
  initialFormId: 1,
  name: 'Site walk',
  questions: [question(STATE, 'Short Text'), question(WELL, 'Yes/No/NA'), question(TEXT, 'Short Text')],
};

let people: Person[];
let actor: Person;
let hazards: HazardActions[];

beforeAll(prepareSeveralPhones);
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

async function start(answers: Partial<Answer>[] = [], more = {}) {
  vi.clearAllTimers();
  vi.setSystemTime(new Date('2026-03-02T09:00'));
  formServer.reset();
  hazards = [];
  const ids = { formInstanceId: 9, localId: 7, whenCreatedInMobile: 7, whenLastModified: 7 };
  const held = answers.map((answer, index) => ({
    ...{ answerId: index + 1, repeatId: 0, answerTypeIdentifier: 'Short Text', whenLastModifiedInMobile: 5 },
    ...answer,
  }));
  formServer.forms = [
    {
      ...{ formId: 1, initialFormId: 1, formName: form.name, organisationId, siteId: 3, ...ids },
      ...{ answerDate: String(Date.now()), answers: held as Answer[], ...more },
    },
  ];
  people = await startPeople(2, form, 'Kelvo', () => {
    const secondLook = TestBed.inject(SecondLook);
    hazards.push(TestBed.inject(HazardActions));
    const forgetAnsweredAgain = (secondLook as unknown as Record<string, never>)['forgetAnsweredAgain'];
    return [
      secondLook.lookAgain,
      ...(forgetAnsweredAgain ? [forgetAnsweredAgain] : []),
      TestBed.inject(DynamicFormSavingEpics).saveFormLevelBulletinAndNote,
      TestBed.inject(HazardEpics).saveHazard,
    ];
  });
  [actor] = people;
  formServer.outcome = () => (actor.isConnected ? 'answered' : 'unreachable');
}

const latest = () =>
  formServer.forms.reduce((one, other) => (other.whenLastModified! > one.whenLastModified! ? other : one));
const heldAnswer = (questionId: number) => latest().answers!.find(answer => answer.questionId === questionId);

async function turnTo(person: Person, isConnected: boolean): Promise<void> {
  actor = person;
  actor.isConnected = isConnected;
  await become(person);
}

async function open(isFresh = true): Promise<void> {
  const { app } = actor;
  const register = latest();
  const newest = actor.isConnected
    ? await passWhile(firstValueFrom(app.formService.loadNewestRegister(register, 9e3)))
    : register;
  const copy = register.pinnedInstance
    ? createPinnedInstance(newest!, String(Date.now()), Math.ceil(Math.random() * 9999))
    : null;
  void app.formOpening.open(
    { formId: 1, formInstanceId: 9 },
    { page: null, pinnedFormInstance: copy, forceFormInstanceLoad: isFresh && actor.isConnected && !copy },
  );
  await pass(SECOND);
}

async function answer(questionId: number, result: AnswerEditResult): Promise<void> {
  const row = actor.app.store
    .getState()
    .formState.selectedFormAndInstance!.questionsAndAnswers.find(row => row.questionId === questionId)!;
  const filled = fillAnswer(
    { notes: null, attachments: [], attachmentToDelete: [], ...result },
    row.answer ?? createNewAnswer(row),
    row,
    { equipment: [], staff: [] },
  );
  actor.app.formActions.saveDynamicForm({ ...row, answer: filled });
  await pass(3 * SECOND);
}

async function note(text: string): Promise<void> {
  actor.app.formActions.dynamicFormSaveFormLevelBulletinAndNote(text, null);
  await pass(SECOND);
}

async function sign(): Promise<void> {
  actor.app.formActions.saveDynamicFormWithAudit(actor.staff, true, null, null);
  await pass(3 * SECOND);
}

async function leave(): Promise<void> {
  actor.app.formActions.unselectFormAndInstance();
  await pass(SECOND);
}

async function upload(person = actor): Promise<void> {
  await turnTo(person, true);
  await passWhile(person.app.offlineUpload.upload(undefined, true));
}

/** What a phone does without a network, what then goes up, and what a colleague makes of it while the phone sleeps. */
async function play(offline: () => Promise<void>, since: () => Promise<void>): Promise<void> {
  const [sina, daniel] = people;
  await turnTo(sina, false);
  await open();
  await offline();
  await leave();
  await upload(sina);
  await turnTo(sina, false);
  await pass(HOUR);
  await turnTo(daniel, true);
  await open();
  await since();
  await leave();
  await pass(HOUR);
  await turnTo(sina, true);
  await pass(300 * SECOND);
}

it.each([false, true])('leaves what a colleague has set again (register: %s)', async pinnedInstance => {
  await start([{ questionId: STATE, answerText: 'Red' }], { pinnedInstance });
  await play(
    () => answer(STATE, { value: 'Green' }),
    async () => {
      expect(heldAnswer(STATE)!.answerText).toBe('Green');
      await answer(STATE, { value: 'Red', notes: 'Loose board' });
    },
  );
  expect(heldAnswer(STATE)).toMatchObject({ answerText: 'Red', notes: 'Loose board' });
});

it.each([false, true])(
  'leaves a colleague who gives a reason for what was taken back here (register: %s)',
  async pinnedInstance => {
    await start([], { pinnedInstance });
    await play(
      async () => {
        await answer(WELL, { value: 'No' });
        await answer(WELL, { value: 'Yes' });
      },
      () => answer(WELL, { value: 'No', notes: 'Kim has a fever' }),
    );
    expect(heldAnswer(WELL)).toMatchObject({ answerText: 'No', notes: 'Kim has a fever' });
  },
);

it.each([false, true])('leaves empty what a colleague has emptied (register: %s)', async pinnedInstance => {
  await start([{ questionId: TEXT, answerText: '' }], { pinnedInstance });
  await play(
    async () => {
      await answer(TEXT, { value: 'Gate is open' });
      await answer(STATE, { value: 'Green', attachments: [{ value: phone.takePhoto('face'), sourceType: 'camera' }] });
      await note('Ask Kim');
      await sign();
    },
    async () => {
      expect(heldAnswer(STATE)!.attachments).toHaveLength(1);
      await answer(TEXT, { value: '' });
      await answer(STATE, { attachmentToDelete: heldAnswer(STATE)!.attachments! });
      await note('');
      await sign();
    },
  );
  expect(heldAnswer(TEXT)!.answerText).toBe('');
  expect(heldAnswer(STATE)!.attachments ?? []).toHaveLength(0);
  if (!pinnedInstance) expect(latest().actionRequired ?? '').toBe('');
});

it('leaves what its author corrects right after the upload', async () => {
  await start();
  const [sina] = people;
  await turnTo(sina, false);
  await open();
  await answer(STATE, { value: 'Green' });
  await note('Ask Kim');
  await sign();
  await leave();
  await upload();
  await pass(SECOND);
  await open(false);
  await note('Ask Tom');
  await sign();
  await leave();
  const { actionRequired } = latest();
  expect(actionRequired).toContain('Ask Tom');
  await pass(300 * SECOND);
  expect(latest().actionRequired).toBe(actionRequired);
});

it.each([false, true])('leaves a hazard that was changed since (by its author right away: %s)', async isByAuthor => {
  await start([], { initialFormId: 6 });
  for (const { app } of people) {
    app.store.dispatch({ type: 'GLOBAL_CONSTANT_LOADED', globalConstant: { hazardBoardInitialFormId: 6 } } as never);
  }
  const load = () =>
    actor.app.store.dispatch(
      hazards[people.indexOf(actor)].hazardBoardLoaded({
        ...structuredClone(formServer.forms[0] as HazardBoard),
        isSavedOffline: false,
      }),
    );
  const save = async (hazard: Hazard) => {
    hazards[people.indexOf(actor)].hazardAnswerSave(actor.staff, hazard);
    await pass(3 * SECOND);
  };
  const [maya, daniel] = people;
  await turnTo(maya, false);
  load();
  const added = HazardUtil.createHazard(1, 1, formServer.forms[0] as HazardBoard);
  await save({ ...added, answerText: 'Ice on the ramp', unitSymbol: 'Ongoing' });
  await upload(maya);
  await pass(3 * SECOND);
  if (!isByAuthor) {
    await turnTo(maya, false);
    await turnTo(daniel, true);
  }
  load();
  const [ice] = formServer.forms[0].answers as Hazard[];
  await save({ ...ice, opened: ice, answerText: 'Ice on the ramp, salted', unitSymbol: 'NotLive' });
  expect(formServer.forms[0].answers).toMatchObject([{ unitSymbol: 'NotLive' }]);
  await turnTo(maya, true);
  await pass(300 * SECOND);
  expect(formServer.forms[0].answers).toHaveLength(1);
  expect(formServer.forms[0].answers).toMatchObject([{ answerText: 'Ice on the ramp, salted', unitSymbol: 'NotLive' }]);
});

it.each([false, true])('keeps both hazards that went up at once (one is closed right away: %s)', async isClosed => {
  await start([], { initialFormId: 6 });
  for (const { app } of people) {
    app.store.dispatch({ type: 'GLOBAL_CONSTANT_LOADED', globalConstant: { hazardBoardInitialFormId: 6 } } as never);
  }
  const load = (index: number) =>
    people[index].app.store.dispatch(
      hazards[index].hazardBoardLoaded({
        ...structuredClone(formServer.forms[0] as HazardBoard),
        isSavedOffline: false,
      }),
    );
  const save = async (index: number, hazard: Hazard) => {
    hazards[index].hazardAnswerSave(people[index].staff, hazard);
    await pass(3 * SECOND);
  };
  for (const index of [0, 1]) {
    await turnTo(people[index], false);
    load(index);
    const added = HazardUtil.createHazard(index + 1, 1, formServer.forms[0] as HazardBoard);
    await save(index, { ...added, answerText: `Hazard ${index}`, unitSymbol: 'Ongoing' });
  }
  formServer.travel = () => new Promise(resolve => setTimeout(resolve, SECOND));
  for (const person of people) await turnTo(person, true);
  await passWhile(Promise.all(people.map(({ app }) => app.offlineUpload.upload(undefined, true))));
  expect(formServer.forms[0].answers).toHaveLength(1);
  if (isClosed) {
    const [hazard] = formServer.forms[0].answers as Hazard[];
    const index = hazard.createdByStaffId! - 1;
    await turnTo(people[index], true);
    await pass(SECOND);
    load(index);
    await save(index, { ...hazard, opened: hazard, unitSymbol: 'NotLive' });
    expect(formServer.forms[0].answers).toMatchObject([{ unitSymbol: 'NotLive' }]);
  }
  await pass(300 * SECOND);
  const held = formServer.forms[0].answers as Hazard[];
  expect(held.map(({ answerText }) => answerText).sort()).toEqual(['Hazard 0', 'Hazard 1']);
  expect(held.filter(({ unitSymbol }) => unitSymbol === 'NotLive')).toHaveLength(Number(isClosed));
});

it('reads a register after a long upload, not before it', async () => {
  await start([{ questionId: STATE, answerText: 'Red' }], { pinnedInstance: true });
  const [sina, daniel] = people;
  const newest = () => {
    const registers = formServer.forms.filter(({ pinnedInstance }) => pinnedInstance);
    return registers.reduce((one, other) => (other.whenLastModified! > one.whenLastModified! ? other : one));
  };
  for (const person of people) {
    await turnTo(person, false);
    await open();
    await answer(person === sina ? STATE : WELL, { value: person === sina ? 'Green' : 'Yes' });
    await leave();
  }
  formServer.travel = path => new Promise(resolve => setTimeout(resolve, path === '/api/upload' ? 25 * SECOND : 50));
  for (const person of people) await turnTo(person, true);
  await passWhile(Promise.all(people.map(({ app }) => app.offlineUpload.upload(undefined, true))));
  const textOf = (id: number) => newest().answers!.find(({ questionId }) => questionId === id)?.answerText;
  expect([textOf(STATE), textOf(WELL)]).toEqual(['Red', 'Yes']);

  // another form of hers, with a photo that takes its time
  await turnTo(sina, false);
  const other = { ...form, formId: 2, initialFormId: 2 };
  sina.app.store.dispatch(sina.app.formActions.availableFormListLoaded([form, other]));
  void sina.app.formOpening.open({ formId: 2 }, { page: null });
  await pass(SECOND);
  await answer(TEXT, { value: 'Gate', attachments: [{ value: phone.takePhoto('gate'), sourceType: 'camera' }] });
  await leave();
  await turnTo(sina, true);
  const uploaded = sina.app.offlineUpload.upload(undefined, true);
  await pass(32 * SECOND);
  await turnTo(daniel, true);
  await open();
  await answer(TEXT, { value: 'Crane on site' });
  await leave();
  await passWhile(uploaded);
  await turnTo(sina, true);
  await pass(300 * SECOND);
  expect([textOf(STATE), textOf(WELL), textOf(TEXT)]).toEqual(['Green', 'Yes', 'Crane on site']);
});
