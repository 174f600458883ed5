import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { organisationId, startAppOnPhone } from '../../../testing/app-on-phone';
import { formServer } from '../../../testing/form-server';
import { phone } from '../../../testing/phone';
import { randomNumbers } from '../../../testing/random';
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
import { PopUpService } from '../../services/pop-up-service';
import type { AnswerEditResult } from '../engine/fill-answer';
import type { Answer, Form } from '../engine/form';
import { createPinnedInstance } from '../engine/form-instance-factory';
import { newest } from '../engine/instance-identity';
import { OpenFormNews } from '../engine/open-form-news';
import { SignedFormEpics } from '../screens/signed-form-epics';
import { SecondLook } from './second-look';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const SECOND = 1000;
const HOUR = 3600 * SECOND;
const [TOWER, GATE, DAY, SCAFFOLD, NAME, STATE, TIME] = [1, 2, 3, 4, 5, 6, 7];
const form: Form = {
  formId: 1,
  initialFormId: 1,
  name: 'Scaffold register',
  questions: [
    question(TOWER, 'Short Text'),
    question(GATE, 'Short Text'),
    question(DAY, 'Date'),
    question(SCAFFOLD, 'Section', { allowMultipleAnswers: true }),
    question(NAME, 'Short Text'),
    question(STATE, 'Short Text'),
    question(TIME, 'Time'),
  ],
};

interface Inspector extends Person {
  look: SecondLook;
  /** What the app has told them. */
  read: string[];
}
let sina: Inspector;
let daniel: Inspector;
let plays = 0;

beforeAll(prepareSeveralPhones);
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

/** Both have the register open; from then on, each request takes a second each way. */
async function start(edition: 'Kelvo' | 'Ostrel' = 'Kelvo'): Promise<void> {
  vi.clearAllTimers();
  vi.spyOn(Math, 'random').mockImplementation(randomNumbers((plays += 1)));
  vi.setSystemTime(new Date('2026-03-02T09:00'));
  formServer.reset();
  const ids = { formId: 1, initialFormId: 1, formInstanceId: 9, localId: 7, siteId: 3, organisationId };
  const former = { repeatId: 0, answerText: 'green', lastModifiedByStaffId: 8, staffInitials: 'KM' };
  const answers = [
    { ...former, questionId: TOWER, answerId: 1, whenLastModifiedInMobile: 5000 },
    { ...former, questionId: GATE, answerId: 2, whenLastModifiedInMobile: 5000 },
    { questionId: DAY, repeatId: 0, answerId: 3, answerNumeric: 1, useSystemTime: true },
  ] as Answer[];
  formServer.forms = [{ ...ids, pinnedInstance: true, isComplete: true, whenLastModified: 7, answers }];
  const looks: SecondLook[] = [];
  const people = await startPeople(2, form, edition, () => {
    Object.assign(TestBed.inject(PopUpService), { showToast: vi.fn() });
    Object.assign(TestBed.inject(NavController), { navigateBack: vi.fn() });
    looks.push(TestBed.inject(SecondLook));
    const { followUpSignedForm, tellOfOthers } = TestBed.inject(SignedFormEpics);
    return [looks.at(-1)!.lookAgain, TestBed.inject(OpenFormNews).renewRegister, followUpSignedForm, tellOfOthers];
  });
  [sina, daniel] = people.map((person, index) => {
    const read: string[] = [];
    person.app.store.select(({ alertMessage }) => alertMessage).subscribe(text => void (text && read.push(text)));
    return { ...person, look: looks[index], read };
  });
  for (const person of [sina, daniel]) await open(person);
  formServer.travel = () => new Promise(resolve => setTimeout(resolve, SECOND));
}

async function open({ app, look }: Inspector): Promise<void> {
  const register = look.withOwn(structuredClone(latest()));
  const pinnedFormInstance = createPinnedInstance(register, '1', Math.ceil(Math.random() * 1e6));
  void app.formOpening.open({ formId: 1 }, { pinnedFormInstance, page: null });
  await pass(SECOND / 4);
}
/** In the newest entry. */
const give = (person: Inspector, id: number, value?: string | number, more?: AnswerEditResult) =>
  answerRow(
    person,
    rowsOf(person).findLast(({ questionId }) => questionId === id)!,
    value as string,
    more,
  );
const add = (person: Inspector) =>
  person.app.formActions.dynamicFormSectionRepeat(
    rowsOf(person).findLast(({ questionId }) => questionId === SCAFFOLD)!,
    false,
  );
const sign = ({ app, staff }: Inspector) => app.formActions.saveDynamicFormWithAudit(staff, true, null, null);
const leave = ({ app }: Inspector) => app.formActions.unselectFormAndInstance();
const photo = (name: string) => ({ attachments: [{ value: phone.takePhoto(name), sourceType: 'camera' as const }] });

const latest = () => newest(formServer.forms)!;
const held = (id: number) => latest().answers!.find(({ questionId }) => questionId === id)!;
const signed = (id: number) => `${held(id).answerText} ${held(id).staffInitials}`;
const scaffolds = () =>
  latest().answers!.flatMap(({ answerText, questionId, repeatId }) => {
    const state = latest().answers!.find(answer => answer.questionId === STATE && answer.repeatId === repeatId);
    return questionId === NAME && answerText ? `${answerText}: ${state?.answerText}` : [];
  });
const countSaves = () => formServer.requests.filter(({ body, path }) => body && path.includes('formInstances')).length;

/** What both do, each step at its second; they leave, and their phones look again. */
async function play(...steps: [time: number, step: () => unknown][]): Promise<void> {
  let now = 0;
  for (const [time, step] of steps) {
    await pass((time - now) * SECOND);
    now = time;
    step();
  }
  await pass(10 * SECOND);
  [sina, daniel].forEach(leave);
  await pass(100 * SECOND);
}

it('keeps an answer that a colleague has undone, also while its page stays open, and sends it no more than once', async () => {
  await start();
  give(sina, TOWER, 'red');
  await pass(SECOND / 2);
  give(daniel, GATE, 'yellow');
  await pass(10 * SECOND);
  expect(held(TOWER).answerText).toBe('green');
  await pass(400 * SECOND);
  expect([signed(TOWER), signed(GATE)]).toEqual(['red P1', 'yellow P2']);
  const count = countSaves();
  await pass(HOUR);
  [sina, daniel].forEach(leave);
  await pass(HOUR);
  expect(countSaves()).toBe(count);
  expect([sina.read, daniel.read]).toEqual([[], []]);
});

it('leaves an answer as it is corrected, though the clock of the server is ahead of the phones', async () => {
  await start();
  formServer.ahead = 60 * SECOND;
  give(sina, TOWER, 'red', { notes: 'Loose board' });
  await pass(8 * SECOND);
  give(sina, GATE, 'yellow');
  await pass(8 * SECOND);
  leave(sina);
  await open(sina);
  await play([0, () => give(sina, TOWER, 'green', { notes: 'Mended' })]);
  expect([held(TOWER).answerText, held(TOWER).notes]).toEqual(['green', 'Mended']);
});

it('leaves an answer as a colleague corrects it, whose phone is a minute behind', async () => {
  await start();
  give(sina, TOWER, 'red');
  await pass(8 * SECOND);
  leave(daniel);
  await open(daniel);
  vi.setSystemTime(Date.now() - 60 * SECOND);
  give(daniel, TOWER, 'blue');
  vi.setSystemTime(Date.now() + 60 * SECOND);
  await play([8, () => give(sina, GATE, 'yellow')]);
  expect([held(TOWER).answerText, sina.read]).toEqual(['blue', []]);
});

it('keeps a date that was given in place of one that the app had filled in', async () => {
  await start();
  await play(
    [0, () => give(sina, DAY, 5e6)],
    [0.5, () => give(daniel, GATE, 'yellow')],
    [10, () => give(sina, TOWER, 'red')],
  );
  expect(held(DAY).answerNumeric).toBe(5e6);
});

it('keeps the photos and notes of both, and leaves out what one of them has replaced', async () => {
  await start();
  const first = { ...photo('left'), notes: 'Loose board' };
  await play(
    [0, () => give(sina, TOWER, undefined, first)],
    [1.5, () => give(daniel, TOWER, undefined, { ...photo('right'), notes: 'Third floor' })],
    [20, () => give(sina, GATE, 'yellow')],
    [30, () => give(sina, GATE, undefined, photo('blurred'))],
    [40, () => give(sina, GATE, undefined, { ...photo('sharp'), attachmentToDelete: held(GATE).attachments! })],
    [46.5, () => give(daniel, DAY, 5e6)],
  );
  expect(formServer.photosOf(latest()).sort()).toEqual(['left', 'right', 'sharp']);
  expect(held(TOWER).notes!.split('\n').sort()).toEqual(['Loose board', 'Third floor']);
});

it('leaves out a photo that a colleague has removed, though the next answer went up meanwhile', async () => {
  await start();
  give(sina, TOWER, undefined, photo('blurred'));
  await pass(10 * SECOND);
  leave(daniel);
  await open(daniel);
  await play(
    [0, () => give(daniel, TOWER, undefined, { attachmentToDelete: held(TOWER).attachments! })],
    [0.5, () => give(sina, GATE, 'yellow')],
    [10, () => give(sina, GATE, 'red')],
  );
  expect([formServer.photosOf(latest()), held(GATE).answerText]).toEqual([[], 'red']);
});

it.each<['Kelvo' | 'Ostrel', string, [number, () => unknown][], string[]]>([
  [
    'Ostrel',
    'who sign at the same moment',
    [
      [0, () => give(sina, TOWER, 'red')],
      [8, () => give(daniel, GATE, 'yellow')],
      [16, () => sign(sina)],
      [16.5, () => sign(daniel)],
    ],
    ['red P1', 'yellow P2'],
  ],
  [
    'Kelvo',
    'of whom one finds a scaffold as it was',
    [
      [0, () => give(sina, TOWER, 'green')],
      [0.5, () => give(daniel, GATE, 'yellow')],
      [10, () => sign(sina)],
    ],
    ['green P1', 'yellow P2'],
  ],
  [
    'Ostrel',
    'who find the same, though one of them has not signed yet',
    [
      [0, () => give(sina, TOWER, 'red')],
      [8, () => give(daniel, TOWER, 'red')],
      [16, () => sign(daniel)],
      [24, () => give(sina, GATE, 'yellow')],
    ],
    ['red P2', 'yellow null'],
  ],
])('keeps the initials of two people (%s) %s', async (edition, _, steps, answers) => {
  await start(edition);
  await play(...steps);
  expect([signed(TOWER), signed(GATE)]).toEqual(answers);
  expect([sina.read, daniel.read]).toEqual([[], []]);
});

it('has what waited on the phone signed by whoever opens it again', async () => {
  await start('Ostrel');
  await become(sina, false);
  give(sina, TOWER, 'red');
  await pass(SECOND);
  leave(sina);
  void sina.app.formOpening.open(sina.app.store.getState().offlineState[0], { page: null });
  await pass(SECOND);
  sign(sina);
  await pass(SECOND);
  leave(sina);
  await become(sina, true);
  await passWhile(sina.app.offlineUpload.upload(undefined, true));
  expect(signed(TOWER)).toBe('red P1');
});

it.each(['Kelvo', 'Ostrel'] as const)(
  'tells whose tag gave way to one of the same moment, once (%s)',
  async edition => {
    await start(edition);
    await play(
      [0, () => give(sina, TOWER, 'red')],
      [0.5, () => give(daniel, TOWER, 'yellow')],
      [10, () => sign(sina)],
      [20, () => sign(daniel)],
    );
    expect(signed(TOWER)).toBe('yellow P2');
    expect([sina.read, daniel.read]).toEqual([[expect.stringContaining('Entered here: red')], []]);
  },
);

it('keeps the tag of a scaffold that takes the number of another, which has moved', async () => {
  await start();
  await play(
    [0, () => add(daniel)],
    [0, () => give(daniel, NAME, 'North')],
    [0, () => give(daniel, STATE, 'yellow')],
    [0.5, () => add(sina)],
    [0.5, () => give(sina, NAME, 'South')],
    [3.7, () => give(sina, STATE, 'red')],
    [5, () => give(daniel, TOWER, 'blue')],
    [10, () => give(sina, GATE, 'blue')],
  );
  expect(scaffolds().sort()).toEqual(['North: yellow', 'South: red']);
});

it('keeps two scaffolds apart that were added before either was signed', async () => {
  await start('Ostrel');
  await play(
    [0, () => add(daniel)],
    [0, () => give(daniel, NAME, 'North')],
    [0.5, () => give(sina, TOWER, 'red')],
    [4.6, () => add(sina)],
    [4.6, () => give(sina, NAME, 'South')],
    [7.1, () => give(daniel, STATE, 'yellow')],
    [12.1, () => sign(daniel)],
  );
  expect(scaffolds().sort()).toEqual(['North: yellow', 'South: undefined']);
});

it.each([
  ['opened the register again', true],
  ['had no luck at first', false],
])(
  'leaves nothing of a scaffold that has moved in that of a colleague, where its author has %s',
  async (_, isAgain) => {
    await start();
    add(daniel);
    add(sina);
    give(sina, NAME, 'South');
    give(sina, STATE, 'red');
    await pass(SECOND / 2);
    give(daniel, NAME, 'North');
    await pass(5 * SECOND);
    [sina, daniel].forEach(leave);
    if (isAgain) await open(sina);
    leave(sina);
    let count = 0;
    formServer.outcome = path => (!isAgain && path.endsWith('saveAll') && !count++ ? 'unreachable' : 'answered');
    await pass(150 * SECOND);
    expect(scaffolds().sort()).toEqual([expect.stringMatching(/^North: (undefined)?$/), 'South: red']);
  },
);

it('still shows an answer to whoever has opened the register again before it was undone', async () => {
  await start();
  // the colleague's save has read the register before, and takes its time
  formServer.travel = (_path, body) =>
    new Promise(resolve => setTimeout(resolve, JSON.stringify(body ?? '').includes('yellow') ? 8 * SECOND : SECOND));
  give(sina, TOWER, 'red');
  await pass(SECOND / 2);
  give(daniel, GATE, 'yellow');
  await pass(8 * SECOND);
  leave(sina);
  await open(sina);
  await pass(10 * SECOND);
  expect(held(TOWER).answerText).toBe('green');
  await pass(310 * SECOND);
  expect([rowsOf(sina)[0].answer!.answerText, held(TOWER).answerText]).toEqual(['red', 'red']);
});

it('brings back what was undone after the app was closed', async () => {
  await start();
  const former = structuredClone(latest());
  give(daniel, TOWER, 'red');
  await pass(10 * SECOND);
  leave(daniel);
  formServer.forms.push({ ...former, formInstanceId: 500, localId: 500, whenLastModified: Date.now() });
  await passWhile(phone.startApp());
  vi.clearAllTimers();
  await passWhile(startAppOnPhone('wifi', [], () => [TestBed.inject(SecondLook).lookAgain]));
  // its first request fails
  let count = 0;
  formServer.outcome = path => (path.endsWith('saveAll') && (count += 1) === 1 ? 'unreachable' : 'answered');
  await pass(100 * SECOND);
  expect(held(TOWER).answerText).toBe('red');
});

it('sends a scaffold once that waited on the phone, took another number and was opened again', async () => {
  await start();
  await become(sina, false);
  add(sina);
  give(sina, NAME, 'South');
  give(sina, STATE, 'red', photo('crack'));
  await pass(SECOND);
  leave(sina);
  add(daniel);
  give(daniel, NAME, 'North');
  await pass(10 * SECOND);
  await become(sina, true);
  formServer.outcome = path => (path === '/api/upload' ? 'unreachable' : 'answered');
  await passWhile(sina.app.offlineUpload.upload(undefined, true));
  await become(sina, false);
  void sina.app.formOpening.open(sina.app.store.getState().offlineState[0], { page: null });
  await pass(SECOND);
  give(sina, TOWER, 'red');
  await pass(SECOND);
  leave(sina);
  formServer.outcome = () => 'answered';
  await become(sina, true);
  await passWhile(sina.app.offlineUpload.upload(undefined, true));
  expect(scaffolds()).toEqual(['North: undefined', 'South: red']);
});

it('keeps a scaffold that a colleague has written over, and whose last answer waited on the phone', async () => {
  await start();
  add(sina);
  give(sina, NAME, 'South');
  await pass(SECOND / 2);
  add(daniel);
  give(daniel, NAME, 'North');
  await pass(10 * SECOND);
  expect(scaffolds()).toEqual(['North: undefined']);
  await become(sina, false);
  give(sina, TOWER, 'red');
  await pass(SECOND);
  leave(sina);
  await become(sina, true);
  await passWhile(sina.app.offlineUpload.upload(undefined, true));
  expect(scaffolds()).toEqual(['North: undefined', 'South: undefined']);
});

it('leaves no empty scaffold where one was begun while the former answer was saved', async () => {
  await start();
  await play([0, () => add(sina)], [0, () => give(sina, TOWER, 'red')], [1, () => give(sina, NAME, 'South')]);
  const own = latest().answers!.filter(({ repeatId }) => repeatId);
  expect(new Set(own.map(({ repeatId }) => repeatId))).toEqual(new Set([1]));
});

it('keeps the next tag of a scaffold whose number a colleague has left', async () => {
  await start();
  const retag = () =>
    answerRow(
      sina,
      rowsOf(sina).find(row => row.questionId === STATE && row.repeatId === 1)!,
      'green',
    );
  await play(
    [0, () => give(daniel, TOWER, 'blue')],
    [1, () => add(daniel)],
    [1, () => give(daniel, NAME, 'North')],
    [1, () => give(daniel, STATE, 'yellow')],
    [5.3, () => add(sina)],
    [5.3, () => give(sina, NAME, 'South')],
    [6, () => give(sina, STATE, 'red')],
    [9.5, () => give(daniel, GATE, 'yellow')],
    [15, () => leave(sina)],
    [15, () => open(sina)],
    [16, retag],
    [22, () => expect(scaffolds().sort()).toEqual(['North: yellow', 'South: green'])],
  );
});
