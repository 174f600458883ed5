import { TestBed } from '@angular/core/testing';
import { Network } from '@capacitor/network';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type AppOnPhone, startAppOnPhone } from '../../../testing/app-on-phone';
import { formServer, type Outcome } from '../../../testing/form-server';
import { phone } from '../../../testing/phone';
import { chancesOf, randomNumbers, seedsToTry } from '../../../testing/random';
import type { Equipment } from '../../equipment/equipment';
import { EquipmentActions } from '../../equipment/equipment-actions';
import { EquipmentEpics } from '../../equipment/equipment-epics';
import { Logger } from '../../services/logger';
import type { Site } from '../../sites/site';
import { SiteActions } from '../../sites/site-actions';
import { AppActions } from '../../store/app-actions';
import type { Epic } from '../../store/app-store';
import { OfflineFormEpics } from '../waiting/offline-form-epics';
import { DynamicFormEpics } from './dynamic-form-epics';
import { DynamicFormSavingEpics } from './dynamic-form-saving-epics';
import { fillAnswer } from './fill-answer';
import type { Form, FormInstance, QuestionAndAnswer } from './form';
import { FormEpics } from './form-epics';
import { createNewAnswer, isHeaderQuestion } from './form-logic';
import { QuestionListEpics } from './question-list-epics';
import { rowKey, rowKeyOfAnswer } from './question-rows';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const STEPS = 150;
const SECOND = 1000;
const faults: Outcome[] = [
  'refused',
  'unreachable',
  'under maintenance',
  'refused after its work',
  'reply lost',
  'reply never comes',
];
const sites = [1, 2].map(siteId => ({ siteId, name: `Site ${siteId}` }) as Site);
const equipment = [1, 2].map(plantId => ({ plantId, name: `Fridge ${plantId}`, plantCategoryId: 9 }) as Equipment);
const days = ['2026-03-02', '2026-03-03'];

/** What somebody has entered in one row of a form. Changes are numbered. */
interface Entry {
  newest: number;
  /** What the app has written to the phone, or sent. */
  saved: number;
  /** An older one must not be found in the end. */
  least: number;
}

/** The note on the form as a whole is kept like an answer. */
const NOTE = 'note';

/** A form that is filled in once, at one site. */
interface Paper {
  form: Form;
  isBegun: boolean;
  entries: Map<string, Entry>;
  /** Photos and corrective actions by what they show or say, each with the change with which it came or went. */
  additions: Map<string, { row: string; change: number; isWanted: boolean; isDoubtful: boolean }>;
}

const question = (questionId: number, answerType = 'Short Text') => ({
  questionId,
  sequence: questionId,
  questionText: `Question ${questionId}`,
  answerType,
  answerTypeId: 1,
});

const newPaper = (formId: number): Paper => {
  const readings = { ...question(5, 'Equipment Category'), categoryId: 9 };
  const questions = [question(1), question(2), question(3, 'Section'), question(4), readings, question(6, 'Time')];
  const form = { formId, initialFormId: formId, name: `Form ${formId}`, formCategory: 'Safety', questions };
  return { form, isBegun: false, entries: new Map(), additions: new Map() };
};

beforeAll(async () => {
  // what the app loads later is there from the start, so that a seed always takes the same course
  await Promise.all([
    import('../../services/camera-util'),
    import('../../services/file-storage'),
    import('../waiting/safety-copies'),
    import('@capacitor-community/sqlite'),
    phone.reset(),
  ]);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
});
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

const seeds = seedsToTry();

// to see one again: SEED=<its number> ROUNDS=1 npx vitest run form-page.torture
it.each(seeds)('keeps every answer of a form page once and in its form (seed %i)', { timeout: 20_000 }, async seed => {
  const { chance, oneOf, random } = chancesOf(seed);
  vi.spyOn(Math, 'random').mockImplementation(randomNumbers(seed));
  vi.clearAllTimers();
  vi.setSystemTime(new Date(`${days[0]}T09:00`));
  await passWhile(phone.reset());
  formServer.reset();
  const papers = Array.from({ length: 8 }, (_, index) => newPaper(index + 1));
  let changes = 0;
  /** What the user was told. */
  let news = '';
  let app: AppOnPhone;
  let isConnected = true;

  const start = async (isOnline: boolean) => {
    isConnected = isOnline;
    phone.fate = () => 'lives';
    await passWhile(phone.startApp());
    const now = Date.now();
    vi.clearAllTimers();
    vi.setSystemTime(now);
    app = await passWhile(startAppOnPhone(isOnline ? 'wifi' : 'none', [], epicsOfForms));
    const { formActions, store } = app;
    store.select(({ alertMessage }) => alertMessage).subscribe(message => (news += message ?? ''));
    const forms = papers.map(({ form }) => form);
    store.dispatch(formActions.availableFormListLoaded(forms));
    TestBed.inject(EquipmentActions).equipmentListLoaded(equipment);
    changeSite();
    phone.fate = () => (chance(0.003) ? oneOf(['dies before', 'dies after']) : 'lives');
  };
  const changeSite = () => {
    const site = oneOf(sites);
    const actions = TestBed.inject(SiteActions);
    actions.selectSite(site);
    app.store.dispatch(actions.siteSelected(site));
    app.formActions.loadFormInstanceForPeriod('All', app.store.getState().formState.availableForms!, site);
  };
  const setOnline = async (isOnline: boolean) => {
    const status = { connected: isOnline, connectionType: isOnline ? ('wifi' as const) : ('none' as const) };
    vi.mocked(Network.getStatus).mockResolvedValue(status);
    isConnected = isOnline;
    await app.networkService.isOnline();
    // by which the app notices the end of a maintenance window
    app.networkService.get('https://server.example/api/globalConstants').subscribe({ error: () => undefined });
  };
  const formState = () => app.store.getState().formState;
  const paperOnShow = () => papers.find(({ form }) => form.formId === formState().selectedFormAndInstance?.form.formId);

  const open = () => {
    const { form, isBegun } = oneOf(papers);
    const instance = formState().formInstances?.find(({ formId }) => formId === form.formId);
    // nobody fills in again what they have filled in
    if (!instance && isBegun) return;
    void app.formOpening.open(instance ?? form, { forceFormInstanceLoad: chance(0.2), page: null });
  };
  /** What somebody enters names its form and the number of the change. */
  const enter = (paper: Paper, row: string) => {
    paper.isBegun = true;
    const change = (changes += 1);
    paper.entries.set(row, { saved: paper.entries.get(row)?.saved ?? 0, newest: change, least: change });
    return `${paper.form.name}: ${change}`;
  };
  const prepareAction = (paper: Paper, row: string) => {
    const message = `Action ${changes}`;
    paper.additions.set(message, { row, change: changes, isWanted: true, isDoubtful: false });
    return { message };
  };
  const answer = () => {
    const paper = paperOnShow();
    if (!paper) return open();
    const rows = formState().selectedFormAndInstance!.questionsAndAnswers;
    const row = oneOf(rows.filter(({ answerType }) => ['Short Text', 'Equipment Category'].includes(answerType)));
    const notes = enter(paper, rowKey(row));
    const change = { row: rowKey(row), change: changes, isDoubtful: false };
    const attachments = [];
    if (chance(0.2)) {
      const photo = `Photo ${notes}`;
      attachments.push({ value: phone.takePhoto(photo), sourceType: 'camera' as const });
      paper.additions.set(photo, { ...change, isWanted: true });
    }
    const removed = chance(0.2) ? (row.answer?.attachments ?? []).slice(0, 1) : [];
    for (const { fileName, value } of removed) {
      paper.additions.set(formServer.uploads.get(fileName!) ?? phone.files.get(value!)!, {
        ...change,
        isWanted: false,
      });
    }
    const bulletinCreation = chance(0.2) && !row.answer?.createBulletin ? prepareAction(paper, rowKey(row)) : null;
    const value = row.equipment ? 3.5 : notes;
    const edit = { value, notes, attachments, attachmentToDelete: removed, bulletinCreation };
    const filled = fillAnswer(edit, row.answer ?? createNewAnswer(row), row, { equipment, staff: [] });
    app.formActions.saveDynamicForm({ ...row, answer: filled });
  };
  const repeat = () => {
    const canBeRepeated = (row: QuestionAndAnswer) =>
      isHeaderQuestion(row.answerType) && row.canBeRepeated && row.lastRepeat;
    const section = formState().selectedFormAndInstance?.questionsAndAnswers.find(canBeRepeated);
    if (section) app.formActions.dynamicFormSectionRepeat(section, false);
  };
  const sign = () => {
    const paper = paperOnShow();
    if (!paper || formState().isSigning) return;
    paper.isBegun = true;
    if (chance(0.3)) {
      const note = enter(paper, NOTE);
      const hasAction = chance(0.5) && !formState().selectedFormAndInstance!.createBulletin;
      app.formActions.dynamicFormSaveFormLevelBulletinAndNote(note, hasAction ? prepareAction(paper, NOTE) : null);
    }
    app.formActions.saveDynamicFormWithAudit({ staffId: 4, initials: 'AB' } as never, chance(0.5), null, null);
  };
  const leave = () => void app.formActions.unselectFormAndInstance();
  const upload = () => {
    if (!paperOnShow() && app.store.getState().networkStatus) TestBed.inject(AppActions).uploadOfflineData();
  };
  const moves = [
    ...Array.from({ length: 12 }, () => answer),
    open,
    open,
    repeat,
    sign,
    leave,
    leave,
    upload,
    upload,
    changeSite,
    () => void TestBed.inject(AppActions).setSelectedDate(oneOf(days)),
    () => setOnline(chance(0.6)),
    () => phone.run.die(),
  ];

  formServer.outcome = () => {
    if (!isConnected) return 'unreachable';
    return chance(0.15) ? oneOf(faults) : 'answered';
  };
  const duration = (longest = 9) => (chance(0.2) ? random() * longest * SECOND : random() * SECOND);
  // what is sent arrives before anybody gives up on it
  formServer.travel = (_, body) => new Promise(resolve => setTimeout(resolve, duration(body ? 9 : 20)));
  await start(true);
  for (let step = 0; step < STEPS; step += 1) {
    await oneOf(moves)();
    await pass(duration());
    // a phone writes within moments, whatever the line
    for (let turn = 0; turn < 10; turn += 1) await pass(1);
    if (!phone.run.hasDied) {
      // by now, every answer that was given since the start is on the phone
      papers.forEach(({ entries }) => entries.forEach(entry => (entry.saved = entry.least)));
      continue;
    }
    papers.forEach(loseSight);
    await start(chance(0.7));
  }

  phone.fate = () => 'lives';
  formServer.outcome = () => 'answered';
  formServer.travel = undefined;
  isConnected = true;
  leave();
  // until everything that is under way has ended
  await pass(200 * SECOND);
  await setOnline(true);
  await pass(SECOND);
  // the first may find another one under way
  for (let attempt = 0; attempt < 2; attempt += 1) {
    upload();
    while (app!.store.getState().offlineUploadInProgress) await pass(SECOND);
  }
  expect(phone.database.exec('SELECT * FROM FORM_INSTANCE')).toEqual([]);
  papers.forEach(paper => expectOnServer(paper, news));
});

const pass = (time: number) => vi.advanceTimersByTimeAsync(time);

async function passWhile<T>(work: Promise<T>): Promise<T> {
  let isOver = false;
  void work.finally(() => (isOver = true));
  while (!isOver) await pass(10);
  return work;
}

const epicsOfForms = (): Epic[] => {
  const forms = TestBed.inject(FormEpics);
  const opening = TestBed.inject(DynamicFormEpics);
  const saving = TestBed.inject(DynamicFormSavingEpics);
  const list = TestBed.inject(QuestionListEpics);
  const waiting = TestBed.inject(OfflineFormEpics);
  return [
    forms.selectedDateChanged,
    waiting.uploadOfflineData,
    waiting.syncFormInstancesToOfflineStorageReducer,
    forms.loadFormInstancesForPeriod,
    opening.openFormAndInstance,
    TestBed.inject(EquipmentEpics).loadEquipmentListForForm,
    opening.loadFormInstanceForOpeningForm,
    opening.processFormInstanceForOpeningForm,
    saving.saveFormInstanceBeforeOpening,
    saving.listNewForm,
    saving.saveDynamicForm,
    saving.saveFormLevelBulletinAndNote,
    saving.saveDynamicFormWithAudit,
    saving.dynamicFormSaved,
    list.repeatDynamicFormSection,
  ];
};

/** By row, what was entered there. */
const textsOf = ({ actionRequired, answers }: FormInstance) =>
  new Map([[NOTE, actionRequired], ...answers!.map(answer => [rowKeyOfAnswer(answer), answer.notes] as const)]);

/** The last one, where a note was added to another. */
const numberOf = (text: string | null | undefined) => Number.parseInt(text?.split(': ').at(-1) || '0');

/** What was not written yet when the app died may have been lost. */
function loseSight({ entries, additions }: Paper): void {
  for (const entry of entries.values()) entry.least = Math.min(entry.least, entry.saved);
  for (const addition of additions.values()) addition.isDoubtful ||= addition.change > entries.get(addition.row)!.saved;
}

function expectOnServer({ form: { name }, entries, additions }: Paper, news: string): void {
  const forms = formServer.forms.filter(({ formName }) => formName === name);
  const isCertain = [...entries.values()].some(({ least }) => least);
  expect(forms.length, `copies of ${name}`).toBeOneOf(isCertain ? [1] : [0, 1]);
  if (!forms.length) return;
  const texts = textsOf(forms[0]);
  for (const [row, { least, newest }] of entries) {
    const text = texts.get(row);
    const number = numberOf(text);
    // an answer may give way to one that the page did not show, but not without a word
    const isTold = new RegExp(`Entered here: ${name}: ${least}\\b`).test(news);
    expect(
      (number >= least || isTold) && number <= newest,
      `${name}, ${row}: ${number}, not ${least} to ${newest}`,
    ).toBe(true);
    if (text) expect(text).toContain(name);
  }
  const shown = [...formServer.photosOf(forms[0]), ...formServer.actionsOf(forms[0])];
  expect(shown.length, `photos and actions of ${name}, each once: ${shown}`).toBe(new Set(shown).size);
  const wanted = [...additions].filter(([, { isDoubtful, isWanted }]) => isWanted && !isDoubtful);
  expect(shown.filter(one => !additions.get(one!)?.isDoubtful).sort(), `photos and actions of ${name}`).toEqual(
    wanted.map(([one]) => one).sort(),
  );
}
