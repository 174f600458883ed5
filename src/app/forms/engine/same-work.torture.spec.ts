import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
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
  startPeople,
} from '../../../testing/several-phones';
import { Logger } from '../../services/logger';
import { Configuration } from '../../store/configuration';
import type { Form } from './form';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const SECOND = 1000;
const form: Form = {
  formId: 1,
  initialFormId: 1,
  name: 'Closing checks',
  isCheckList: true,
  formFrequencyIdentifier: 'Daily',
  questions: [1, 2, 3, 4, 5, 6].map(id => question(id, 'Short Text')),
};

beforeAll(prepareSeveralPhones);
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

const seeds = seedsToTry();

// to see one again: SEED=<its number> ROUNDS=1 npx vitest run same-work
it.each(seeds)('makes one record of what two people have begun (seed %i)', { timeout: 20_000 }, async seed => {
  const { chance, random } = chancesOf(seed);
  vi.spyOn(Math, 'random').mockImplementation(randomNumbers(seed));
  vi.clearAllTimers();
  vi.setSystemTime(new Date('2026-03-02T17:00'));
  formServer.reset();
  const people = await startPeople(2, form, 'Ostrel');
  let person = people[0];
  let isLossy = false;
  formServer.outcome = (_, body) => (!person.isConnected ? 'unreachable' : body && isLossy ? 'reply lost' : 'answered');
  formServer.travel = () => new Promise(resolve => setTimeout(resolve, random() * 2 * SECOND));

  const open = ({ app }: Person) => app.store.getState().formState.selectedFormAndInstance;
  const answers = new Map<number, string>();
  const answer = (questionId: number) => {
    const row = open(person)!.questionsAndAnswers.find(row => row.questionId === questionId)!;
    const value = `${questionId} by ${person.staff.initials}`;
    answers.set(questionId, value);
    answerRow(person, row, value);
  };
  const turnTo = async (next: Person) => {
    person = next;
    await become(person);
  };
  const isForTask = chance(0.3);
  const opening = isForTask
    ? { link: { sourceTypeId: Configuration.ACTION_PARENT_TYPE_ID, sourceId: 5 } }
    : { isDue: true };
  for (const next of people) {
    await turnTo(next);
    void next.app.formOpening.open({ formId: 1 }, { answerDate: String(Date.now()), page: null, ...opening });
    await pass(SECOND);
  }

  let finished = 0;
  const questions = [1, 2, 3, 4, 5, 6];
  for (let turn = 0; questions.length; turn += 1) {
    await turnTo(people[turn % 2]);
    await become(person, chance(0.7));
    isLossy = chance(0.3);
    for (const questionId of questions.splice(0, 1 + Math.floor(random() * 2))) {
      answer(questionId);
      await pass(random() * 5 * SECOND);
    }
    if (chance(0.2) && !finished) {
      finished += 1;
      person.app.formActions.saveDynamicFormWithAudit(person.staff, true, null, null);
    }
    await pass(200 * SECOND);
    isLossy = false;
  }
  for (const last of people) {
    last.isConnected = true;
    await turnTo(last);
    last.app.formActions.unselectFormAndInstance();
    await passWhile(last.app.offlineUpload.upload());
    await pass(60 * SECOND);
    expect(last.app.store.getState().offlineState).toEqual([]);
  }

  expect(formServer.forms).toHaveLength(1);
  const [record] = formServer.forms;
  expect(new Map(record.answers!.map(({ answerText, questionId }) => [questionId, answerText]))).toEqual(answers);
  expect(!!record.isComplete).toBe(finished > 0);
});
