import { TestBed } from '@angular/core/testing';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { organisationId } from '../../../testing/app-on-phone';
import { formServer } from '../../../testing/form-server';
import { chancesOf, randomNumbers, seedsToTry } from '../../../testing/random';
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
import type { Form, QuestionAndAnswer } from '../engine/form';
import { createPinnedInstance } from '../engine/form-instance-factory';
import { newest } from '../engine/instance-identity';
import { SecondLook } from './second-look';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const SECOND = 1000;
const [WEATHER, PLACE, NAME, STATE] = [1, 2, 3, 4];
const form: Form = {
  formId: 1,
  initialFormId: 1,
  name: 'Site walk',
  questions: [
    question(WEATHER, 'Short Text', { isMandatory: true }),
    question(PLACE, 'Section', { allowMultipleAnswers: true }),
    question(NAME, 'Short Text'),
    question(STATE, 'Short Text'),
  ],
};

beforeAll(prepareSeveralPhones);
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

const seeds = seedsToTry();

// to see one again: SEED=<its number> ROUNDS=1 npx vitest run second-look
it.each(seeds)('keeps what a team sends that comes back together (seed %i)', { timeout: 20_000 }, async seed => {
  const { chance, oneOf, random } = chancesOf(seed);
  vi.spyOn(Math, 'random').mockImplementation(randomNumbers(seed));
  vi.clearAllTimers();
  vi.setSystemTime(new Date('2026-03-02T21:00'));
  formServer.reset();
  formServer.keepsMilliseconds = chance(0.5);
  const common = { formId: 1, initialFormId: 1, formName: form.name, organisationId, siteId: 3 };
  const answerDate = String(Date.now());
  const pinnedInstance = chance(0.3);
  const ids = { formInstanceId: 9, localId: 7, whenCreatedInMobile: 7, whenLastModified: 7 };
  formServer.forms = [{ ...common, ...ids, answerDate, pinnedInstance, answers: [] }];
  const edition = chance(0.5) ? 'Kelvo' : 'Ostrel';
  const people = await startPeople(3, form, edition, () => [TestBed.inject(SecondLook).lookAgain]);

  const places = new Map<string, string>();
  const weathers: string[] = [];
  let isComplete = false;
  const open = async ({ app, isConnected, staff }: Person) => {
    const copy = pinnedInstance
      ? createPinnedInstance(newest(formServer.forms)!, answerDate, 10 * staff.staffId + Number(isConnected))
      : null;
    const forceFormInstanceLoad = isConnected && !copy;
    const opening = { page: null, pinnedFormInstance: copy, forceFormInstanceLoad };
    void app.formOpening.open({ formId: 1, formInstanceId: 9 }, opening);
    await pass(5 * SECOND);
  };
  const answer = async (person: Person, row: QuestionAndAnswer, value: string) => {
    answerRow(person, row, value);
    await pass(SECOND);
  };
  const fillIn = async (person: Person) => {
    const { app, staff } = person;
    const lastRow = (id: number) => rowsOf(person).findLast(({ questionId }) => questionId === id)!;
    await open(person);
    const isFinished = chance(0.4);
    if (isFinished || chance(0.3)) {
      weathers.push(`weather of ${staff.initials}`);
      await answer(person, lastRow(WEATHER), weathers.at(-1)!);
    }
    for (let count = Math.floor(random() * 3); count > 0; count -= 1) {
      app.formActions.dynamicFormSectionRepeat(lastRow(PLACE), false);
      const name = `place ${count} of ${staff.initials}`;
      await answer(person, lastRow(NAME), name);
      places.set(name, chance(0.6) ? `state of ${name}` : '');
      if (places.get(name)) await answer(person, lastRow(STATE), places.get(name)!);
    }
    if (chance(0.3) || isFinished) {
      app.formActions.saveDynamicFormWithAudit(staff, isFinished, null, null);
      await pass(60 * SECOND);
      isComplete ||= isFinished;
    }
    app.formActions.unselectFormAndInstance();
  };
  /** Of what has come through by now. */
  const correct = async (person: Person) => {
    await open(person);
    const nameOf = ({ repeatId }: QuestionAndAnswer) =>
      rowsOf(person).find(row => row.questionId === NAME && row.repeatId === repeatId)?.answer?.answerText;
    const isGiven = (row: QuestionAndAnswer) =>
      !!row.answer?.answerText && (row.questionId === WEATHER || (row.questionId === STATE && !!nameOf(row)));
    const given = rowsOf(person).filter(isGiven);
    if (given.length) {
      const row = oneOf(given);
      const value = oneOf(['', 'corrected']);
      if (row.questionId === WEATHER) weathers.splice(0, weathers.length, value);
      else places.set(nameOf(row)!, value);
      await answer(person, row, value);
    }
    await pass(30 * SECOND);
    person.app.formActions.unselectFormAndInstance();
  };

  for (const person of people) {
    await become(person, false);
    await fillIn(person);
  }
  formServer.travel = () => new Promise(resolve => setTimeout(resolve, random() * 2 * SECOND));
  for (const person of people) await become(person, true);
  await passWhile(Promise.all(people.map(({ app }) => app.offlineUpload.upload())));
  if (chance(0.5)) {
    // one of them goes on with it while the phones of the others sleep
    const colleague = oneOf(people);
    for (const person of people) await become(person, person === colleague);
    await become(colleague);
    await pass(oneOf([SECOND, 300 * SECOND]));
    await correct(colleague);
    for (const person of people) {
      await become(person, true);
      await pass(10 * SECOND);
    }
  }
  await pass(200 * SECOND);

  const { answers, isComplete: isDone } = newest(formServer.forms)!;
  const texts = new Map(
    answers!.map(({ answerText, questionId, repeatId }) => [`${questionId}-${repeatId}`, answerText]),
  );
  const held = answers!.flatMap(({ answerText, questionId, repeatId }) =>
    questionId === NAME && answerText ? [[answerText, texts.get(`${STATE}-${repeatId}`) ?? ''] as const] : [],
  );
  expect(held).toHaveLength(places.size);
  expect(new Map(held)).toEqual(places);
  expect(weathers.length ? weathers : ['']).toContain(texts.get(`${WEATHER}-0`) ?? '');
  // a draft is complete, too, where a colleague has answered what it lacked
  if (isComplete && !pinnedInstance && texts.get(`${WEATHER}-0`)) expect(isDone).toBe(true);
  people.forEach(({ app }) => expect(app.store.getState().offlineState).toEqual([]));
});

it('lists a form as finished that a colleague has finished since it went up', async () => {
  formServer.reset();
  const ids = { formInstanceId: 9, localId: 7, whenCreatedInMobile: 7 };
  formServer.forms = [{ ...ids, formId: 1, organisationId, siteId: 3, answerDate: String(Date.now()), answers: [] }];
  const [person] = await startPeople(1, form, 'Ostrel', () => [TestBed.inject(SecondLook).lookAgain]);
  const { app, staff } = person;
  await become(person, false);
  void app.formOpening.open({ formId: 1, formInstanceId: 9 }, { page: null });
  await pass(SECOND);
  app.formActions.saveDynamicFormWithAudit(staff, false, null, null);
  await pass(60 * SECOND);
  app.formActions.unselectFormAndInstance();

  await become(person, true);
  await passWhile(app.offlineUpload.upload());
  Object.assign(formServer.forms[0], { isComplete: true, whenLastModified: Date.now() });
  await pass(40 * SECOND);
  expect(app.store.getState().formState.formInstances).toMatchObject([{ formInstanceId: 9, isComplete: true }]);
});
