import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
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
import { SecondLook } from '../waiting/second-look';
import type { Answer, Form, QuestionAndAnswer } from './form';
import { instanceOf } from './form-and-instance';
import { createPinnedInstance } from './form-instance-factory';
import { freeLocalId, newest } from './instance-identity';
import { OpenFormNews } from './open-form-news';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const TURNS = 30;
const SECOND = 1000;
const [WEATHER, SCAFFOLD, NAME, STATE, TIME] = [1, 2, 3, 4, 5];
const form: Form = {
  formId: 1,
  initialFormId: 1,
  name: 'Scaffold register',
  questions: [
    question(WEATHER, 'Short Text'),
    question(SCAFFOLD, 'Section', { allowMultipleAnswers: true }),
    question(NAME, 'Short Text'),
    question(STATE, 'Short Text'),
    question(TIME, 'Time'),
  ],
};

/** Of the weather, or of a scaffold by its name. */
interface Change {
  seen: string;
  given: string[];
}

interface Keeper extends Person {
  /** What has not gone up yet. */
  changes: Map<string, Change>;
}

beforeAll(prepareSeveralPhones);
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

const seeds = seedsToTry();

// to see one again: SEED=<its number> ROUNDS=1 npx vitest run registers.torture
it.each(seeds)('keeps what two people entered in one register (seed %i)', { timeout: 20_000 }, async seed => {
  const { chance, oneOf, random } = chancesOf(seed);
  vi.spyOn(Math, 'random').mockImplementation(randomNumbers(seed));
  vi.clearAllTimers();
  vi.setSystemTime(new Date('2026-03-02T21:00'));
  const expected = new Map([
    ['weather', 'dry'],
    ['Tower', 'green'],
  ]);
  let count = 0;
  let person: Keeper;

  const first: Answer[] = [
    [WEATHER, 0, 'dry'],
    [NAME, 0, 'Tower'],
    [STATE, 0, 'green'],
  ].map(([questionId, repeatId, answerText]) => ({
    ...{ answerId: Number(questionId), questionId: Number(questionId), repeatId: Number(repeatId) },
    ...{ answerText: String(answerText), answerTypeIdentifier: 'Short Text', whenLastModifiedInMobile: 1 },
  }));
  formServer.reset();
  formServer.keepsMilliseconds = chance(0.5);
  const common = { formId: 1, initialFormId: 1, formName: form.name, organisationId, siteId: 3, pinnedInstance: true };
  formServer.forms = [
    { ...common, formInstanceId: 9, localId: 7, whenLastModified: 1, isComplete: true, answers: first },
  ];
  const latest = () => formServer.forms.toSorted((one, other) => other.whenLastModified! - one.whenLastModified!)[0];

  const people: Keeper[] = (
    await startPeople(2, form, 'Kelvo', () => [
      TestBed.inject(OpenFormNews).renewRegister,
      TestBed.inject(SecondLook).lookAgain,
    ])
  ).map(one => ({ ...one, changes: new Map() }));
  for (const { app } of people) app.store.dispatch(app.formActions.pinnedFormListLoaded(structuredClone([latest()])));
  person = people[0];
  const isSlow = chance(0.5);
  let isLossy = false;
  formServer.outcome = (_, body) => (!person.isConnected ? 'unreachable' : body && isLossy ? 'reply lost' : 'answered');
  formServer.travel = () => new Promise(resolve => setTimeout(resolve, random() * (isSlow ? 4 : 0.1) * SECOND));

  const open = () => person.app.store.getState().formState.selectedFormAndInstance;
  const openRegister = async () => {
    const { app } = person;
    const { formState, offlineState } = app.store.getState();
    let [listed] = formState.pinnedFormInstances;
    if (offlineState.length) return void app.formOpening.open(offlineState[0], { page: null });
    const begun = person.saves.findCopy(listed);
    if (begun) return void app.formOpening.open(begun.form, { pinnedFormInstance: instanceOf(begun), page: null });
    const isStale = !person.isConnected || chance(0.4);
    if (!isStale) listed = (await passWhile(firstValueFrom(app.formService.loadNewestRegister(listed, 9e3))))!;
    const copy = createPinnedInstance(listed, String(Date.now()), freeLocalId(formServer.forms, []));
    void app.formOpening.open({ formId: 1 }, { pinnedFormInstance: copy, page: null });
  };
  const give = (row: QuestionAndAnswer, key: string, value: string) => {
    const { changes } = person;
    const shown = row.answer?.answerText ?? '';
    const change = changes.get(key);
    const isOwn = change?.given.includes(shown);
    changes.set(key, isOwn ? { ...change!, given: [...change!.given, value] } : { seen: shown, given: [value] });
    answer(row, value);
  };
  const answer = (row: QuestionAndAnswer, value: string) => answerRow(person, row, value);
  const nameOf = (rows: readonly QuestionAndAnswer[], repeatId: unknown) =>
    rows.find(row => row.questionId === NAME && row.repeatId === repeatId)?.answer?.answerText;
  const change = async () => {
    const rows = open()?.questionsAndAnswers;
    if (!rows) return openRegister();
    const row = oneOf(rows.filter(({ questionId }) => questionId === WEATHER || questionId === STATE));
    const key = row.questionId === WEATHER ? 'weather' : nameOf(rows, row.repeatId);
    if (key) give(row, key, `${(count += 1)}`);
  };
  const add = async () => {
    const section = open()?.questionsAndAnswers.findLast(row => row.questionId === SCAFFOLD);
    if (!section) return openRegister();
    if (!section.canBeRepeated) return;
    person.app.formActions.dynamicFormSectionRepeat(section, false);
    await pass(100);
    const rows = open()!.questionsAndAnswers;
    const [name, state] = [NAME, STATE].map(id => rows.findLast(row => row.questionId === id)!);
    if (name.answer) return;
    const scaffold = `scaffold ${(count += 1)}`;
    answer(name, scaffold);
    await pass(chance(0.5) ? 100 : 20 * SECOND);
    const shown = open()!.questionsAndAnswers.find(
      row => row.questionId === STATE && nameOf(open()!.questionsAndAnswers, row.repeatId) === scaffold,
    );
    give(shown ?? state, scaffold, `${(count += 1)}`);
  };
  const sign = async () => {
    if (!open() || person.app.store.getState().formState.isSigning) return;
    person.app.formActions.saveDynamicFormWithAudit(person.staff, true, null, null);
    while (person.app.store.getState().formState.isSigning) await pass(SECOND);
    person.app.formActions.unselectFormAndInstance();
  };
  const leave = () => void person.app.formActions.unselectFormAndInstance();
  const setOnline = async (isOnline: boolean) => {
    await rest();
    await become(person, isOnline);
  };
  /** Until everything has ended that is under way. */
  const rest = async () => {
    isLossy = false;
    await pass(300 * SECOND);
    if (!person.isConnected) return;
    await passWhile(person.app.offlineUpload.upload(undefined, true));
    await pass(SECOND);
    const { alertMessage, offlineState } = person.app.store.getState();
    expect(offlineState).toEqual([]);
    // nobody's own answers are news to them
    expect(alertMessage ?? '').not.toContain(`(${person.staff.initials}`);
    for (const [key, { seen, given }] of person.changes) {
      const held = expected.get(key);
      if (held === undefined || held === seen || given.includes(held)) expected.set(key, given.at(-1)!);
    }
    person.changes.clear();
  };
  const expectOnServer = () => {
    const answers = latest().answers!;
    const texts = new Map(
      answers.map(({ answerText, questionId, repeatId }) => [`${questionId}-${repeatId}`, answerText]),
    );
    const held = answers.flatMap(({ answerText, questionId, repeatId }) =>
      questionId === NAME ? [[answerText!, texts.get(`${STATE}-${repeatId}`) ?? ''] as const] : [],
    );
    expect(new Map([['weather', texts.get(`${WEATHER}-0`)], ...held])).toEqual(expected);
    expect(held.length).toBe(expected.size - 1);
  };
  const takeTurn = async (next: Keeper, steps: (() => unknown)[]) => {
    person = next;
    isLossy = chance(0.1);
    await become(person);
    for (const step of steps) {
      await step();
      await pass(chance(0.5) ? random() * 3 * SECOND : 1);
    }
    await rest();
    if (person.isConnected) expectOnServer();
  };
  const moves = [change, change, change, add, sign, sign, leave, () => setOnline(chance(0.6))];
  for (let turn = 0; turn < TURNS; turn += 1) {
    await takeTurn(
      oneOf(people),
      Array.from({ length: 1 + Math.floor(random() * 5) }, () => oneOf(moves)),
    );
  }
  for (const last of people) await takeTurn(last, [leave, () => setOnline(true)]);
});

it.each(seeds)('keeps what two people do in one register at the same time (seed %i)', async seed => {
  const { chance, oneOf, random } = chancesOf(seed);
  const wait = (longest: number) => new Promise<void>(resolve => setTimeout(resolve, random() * longest * SECOND));
  vi.spyOn(Math, 'random').mockImplementation(randomNumbers(seed));
  vi.clearAllTimers();
  vi.setSystemTime(new Date('2026-03-02T21:00'));
  formServer.reset();
  formServer.travel = () => wait(1);
  const expected = new Map(['Tower', 'North', 'South', 'East'].map(name => [name, 'green']));
  const first = [...expected].flatMap(([name, state], repeatId) => [
    { questionId: NAME, repeatId, answerText: name },
    { questionId: STATE, repeatId, answerText: state },
  ]);
  const answers = first.map((answer, index) => ({ ...answer, answerId: index + 1, whenLastModifiedInMobile: 1 }));
  const ids = { formId: 1, initialFormId: 1, formInstanceId: 9, localId: 7, whenCreatedInMobile: 7, siteId: 3 };
  formServer.forms = [
    {
      ...ids,
      organisationId,
      pinnedInstance: true,
      isComplete: true,
      whenLastModified: 1,
      answers: answers as Answer[],
    },
  ];
  const people = await startPeople(2, form, 'Kelvo', () => [TestBed.inject(SecondLook).lookAgain]);

  const visit = async (person: Person, scaffolds: string[]) => {
    const { formActions, formOpening, formService, store } = person.app;
    await wait(4);
    const newest = await firstValueFrom(formService.loadNewestRegister(formServer.forms[0], 9e3));
    const copy = createPinnedInstance(newest!, String(Date.now()), freeLocalId(formServer.forms, []));
    void formOpening.open({ formId: 1 }, { pinnedFormInstance: copy, page: null });
    await wait(4);
    const tag = (name: string) => {
      const rows = rowsOf(person);
      const { repeatId } = rows.find(({ answer, questionId }) => questionId === NAME && answer?.answerText === name)!;
      const state = `red ${random()}`;
      answerRow(
        person,
        rows.find(row => row.questionId === STATE && (row.repeatId || 0) === (repeatId || 0))!,
        state,
      );
      expected.set(name, state);
    };
    for (let count = 0; count < 3; count += 1) {
      tag(oneOf(scaffolds));
      await wait(4);
    }
    if (chance(0.5)) {
      const added = `scaffold of ${person.staff.initials}`;
      formActions.dynamicFormSectionRepeat(
        rowsOf(person).findLast(row => row.questionId === SCAFFOLD)!,
        false,
      );
      await wait(1);
      answerRow(
        person,
        rowsOf(person).findLast(row => row.questionId === NAME)!,
        added,
      );
      await wait(4);
      tag(added);
      await wait(4);
    }
    if (chance(0.7)) formActions.saveDynamicFormWithAudit(person.staff, true, null, null);
    while (store.getState().formState.isSigning) await wait(1);
    formActions.unselectFormAndInstance();
  };
  void visit(people[0], ['Tower', 'North']);
  void visit(people[1], ['South', 'East']);
  await pass(200 * SECOND);
  const held = newest(formServer.forms)!.answers!;
  const stateOf = (repeatId: number) =>
    held.find(answer => answer.questionId === STATE && answer.repeatId === repeatId)?.answerText;
  const names = held.filter(({ answerText, questionId }) => questionId === NAME && answerText);
  expect(names.map(({ answerText, repeatId }) => [answerText, stateOf(repeatId)]).sort()).toEqual([...expected].sort());
});

it.each([
  ['a register', true],
  ['a form', false],
])('keeps what two people add to %s at the same moment', async (_, pinnedInstance) => {
  vi.setSystemTime(new Date('2026-03-02T21:00'));
  formServer.reset();
  formServer.travel = () => new Promise(resolve => setTimeout(resolve, SECOND));
  const ids = { formId: 1, initialFormId: 1, formInstanceId: 9, localId: 7, whenCreatedInMobile: 7, siteId: 3 };
  formServer.forms = [{ ...ids, organisationId, pinnedInstance, whenLastModified: 1, answers: [] }];
  const people = await startPeople(2, form, 'Kelvo', () => [TestBed.inject(OpenFormNews).renewRegister]);
  const give = (person: Person, questionId: number, value: string) =>
    answerRow(
      person,
      rowsOf(person).findLast(row => row.questionId === questionId && row.addedAs)!,
      value,
    );
  for (const { app, staff } of people) {
    const copy = pinnedInstance ? createPinnedInstance(formServer.forms[0], '1', 10 + staff.staffId) : null;
    void app.formOpening.open({ formId: 1, formInstanceId: 9 }, { pinnedFormInstance: copy, page: null });
  }
  await pass(10 * SECOND);
  for (const person of people) {
    person.app.formActions.dynamicFormSectionRepeat(
      rowsOf(person).find(row => row.questionId === SCAFFOLD)!,
      false,
    );
    await pass(100);
    give(person, NAME, `scaffold of ${person.staff.initials}`);
  }
  // a register asks for news meanwhile
  await pass(360 * SECOND);
  for (const person of people) {
    give(person, STATE, `tag of ${person.staff.initials}`);
    await pass(20 * SECOND);
  }
  const { answers } = newest(formServer.forms)!;
  const textsOf = (id: number) =>
    answers!.flatMap(({ answerText, questionId, repeatId }) => (questionId === id ? [[repeatId, answerText]] : []));
  expect(textsOf(NAME).sort()).toEqual([
    [1, 'scaffold of P2'],
    [2, 'scaffold of P1'],
  ]);
  expect(textsOf(STATE).sort()).toEqual([
    [1, 'tag of P2'],
    [2, 'tag of P1'],
  ]);
});

describe('on a slow line, on a page that does not show yet what a colleague has added', () => {
  const answerLast = (person: Person, id: number, value: string) =>
    answerRow(
      person,
      rowsOf(person).findLast(row => row.questionId === id)!,
      value,
    );
  const add = (person: Person) =>
    person.app.formActions.dynamicFormSectionRepeat(
      rowsOf(person).findLast(row => row.questionId === SCAFFOLD)!,
      false,
    );
  const textsOnServer = () =>
    formServer.forms[0].answers!.flatMap(({ repeatId, answerText }) => (answerText ? `${repeatId} ${answerText}` : []));
  let person: Person;

  beforeEach(async () => {
    vi.setSystemTime(new Date('2026-03-02T21:00'));
    formServer.reset();
    formServer.travel = () => new Promise(resolve => setTimeout(resolve, 3 * SECOND));
    const ids = { formId: 1, initialFormId: 1, formInstanceId: 9, localId: 7, whenCreatedInMobile: 7, siteId: 3 };
    formServer.forms = [{ ...ids, organisationId, whenLastModified: 1, answers: [] }];
    [person] = await startPeople(1, form);
    void person.app.formOpening.open({ formId: 1, formInstanceId: 9 }, { page: null });
    await pass(10 * SECOND);
    const theirs = { repeatId: 1, createdByStaffId: 2, whenLastModifiedInMobile: Date.now() };
    formServer.forms[0].answers = [
      { ...theirs, questionId: NAME, answerId: 1, answerText: 'Tower' },
      { ...theirs, questionId: STATE, answerId: 2, answerText: 'green' },
      { ...theirs, questionId: TIME, answerId: 3, answerNumeric: 1 },
    ];
  });

  it('keeps two entries that somebody adds in a row, where the page closes at once', async () => {
    for (const scaffold of ['North', 'South']) {
      add(person);
      for (const id of [NAME, STATE]) {
        await pass(SECOND);
        answerLast(person, id, scaffold);
      }
    }
    person.app.formActions.unselectFormAndInstance();
    await pass(60 * SECOND);
    expect(textsOnServer()).toEqual(['1 Tower', '1 green', '3 North', '3 North', '2 South', '2 South']);
  });

  it('keeps an entry apart that is still empty when the other one arrives', async () => {
    add(person);
    answerLast(person, WEATHER, 'dry');
    await pass(20 * SECOND);
    const time = rowsOf(person).find(({ questionId, repeatId }) => questionId === TIME && repeatId === 1);
    expect(time?.answer?.answerNumeric).toBe(1);
    answerLast(person, NAME, 'North');
    await pass(20 * SECOND);
    expect(textsOnServer().sort()).toEqual(['0 dry', '1 Tower', '1 green', '2 North']);
  });
});
