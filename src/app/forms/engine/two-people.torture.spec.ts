import { TestBed } from '@angular/core/testing';
import { ignoreElements, map, merge, tap } from 'rxjs';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { organisationId } from '../../../testing/app-on-phone';
import { formServer, type Outcome } from '../../../testing/form-server';
import { phone } from '../../../testing/phone';
import { chancesOf, randomNumbers, seedsToTry } from '../../../testing/random';
import {
  become,
  pass,
  type Person as Owner,
  prepareSeveralPhones,
  question,
  startPeople,
} from '../../../testing/several-phones';
import type { Equipment } from '../../equipment/equipment';
import { EquipmentActions } from '../../equipment/equipment-actions';
import { EquipmentEpics } from '../../equipment/equipment-epics';
import { Logger } from '../../services/logger';
import { actionsOfType } from '../../store/actions-of-type';
import { AppActions } from '../../store/app-actions';
import type { Epic } from '../../store/app-store';
import { withoutRemoved } from './answer-files';
import { fillAnswer } from './fill-answer';
import type { Answer, Form, QuestionAndAnswer } from './form';
import { createNewAnswer, isHeaderQuestion } from './form-logic';
import { describeOthers } from './form-merge';
import { OpenFormNews } from './open-form-news';
import { QuestionListEpics } from './question-list-epics';
import { rowKey, rowKeyOfAnswer } from './question-rows';

vi.mock('@capacitor-community/sqlite', async () => (await import('../../../testing/phone')).sqlitePlugin);
vi.mock('@capacitor/filesystem', async () => (await import('../../../testing/phone')).filesystemPlugin);
vi.mock('@capacitor/network', () => ({ Network: { addListener: vi.fn(), getStatus: vi.fn() } }));
vi.mock('../../services/turns', async () => (await import('../../../testing/phone')).turnsUntilDeath);

const TURNS = 40;
const SECOND = 1000;
const ID = 500;
const silences: Outcome[] = ['refused', 'unreachable', 'reply never comes'];
const equipment = [1, 2].map(plantId => ({ plantId, name: `Fridge ${plantId}`, plantCategoryId: 9 }) as Equipment);

const [FIRST, TIME, CONDITION, CONDITIONAL, SECTION, REPEATED, REMARK, REPEATED_TIME, READINGS] = [
  1, 2, 3, 4, 5, 6, 7, 8, 10,
];
const isMandatory = true;
const form: Form = {
  formId: 1,
  initialFormId: 1,
  name: 'Closing checks',
  questions: [
    question(FIRST, 'Short Text', { isMandatory }),
    question(TIME, 'Time'),
    question(CONDITION, 'CSH'),
    question(CONDITIONAL, 'Short Text', { isMandatory }),
    question(SECTION, 'Section', { allowMultipleAnswers: true }),
    question(REPEATED, 'Short Text', { isMandatory }),
    question(REMARK, 'Short Text'),
    question(REPEATED_TIME, 'Time'),
    question(9, 'Section'),
    question(READINGS, 'Equipment Category', { categoryId: 9 }),
  ],
};

/** An answer as people see it. */
interface Shown {
  value?: string;
  notes?: string;
  photos: Set<string>;
  /** When it was changed last. */
  when?: number | null;
}

/** What somebody did to one row. */
interface Change {
  /** What they saw there before. */
  seen: Shown;
  value?: string;
  notes?: string;
  seenNotes: string[];
  /** Notes from before they gave a value: those may have gone up alone. */
  earlyNotes: string[];
  added: string[];
  removed: string[];
  /** By the person who made it. */
  isSigned: boolean;
}

interface Diary {
  /** What they have read of answers that gave way. */
  told: string;
  /** By row, what has not gone up yet. */
  changes: Map<string, Change>;
  /** Whether the form was complete when they signed it; unknown until a form that waits has gone up. */
  signed?: { isComplete?: boolean };
}

type Person = Diary & Owner & ReturnType<typeof servicesOf>;

const servicesOf = () => ({
  appActions: TestBed.inject(AppActions),
  equipmentActions: TestBed.inject(EquipmentActions),
  news: TestBed.inject(OpenFormNews),
});

/** What the server is to hold of one row. */
interface Expected extends Shown {
  /** Who changed it last. */
  giver: string;
  /** Whose initials it may bear: those who have signed since. Others need not have seen it. */
  signers: Set<string>;
}

beforeAll(prepareSeveralPhones);
beforeEach(() => void vi.spyOn(Logger, 'log').mockReturnValue());

const seeds = seedsToTry();

// to see one again: SEED=<its number> ROUNDS=1 npx vitest run two-people
it.each(seeds)('keeps what two people did to one form (seed %i)', { timeout: 20_000 }, async seed => {
  const { chance, oneOf, random } = chancesOf(seed);
  vi.spyOn(Math, 'random').mockImplementation(randomNumbers(seed));
  vi.clearAllTimers();
  vi.setSystemTime(new Date('2026-03-02T21:00'));
  const edition = oneOf(['Kelvo', 'Ostrel'] as const);
  const expected = new Map<string, Expected>();
  let isComplete = false;
  let count = 0;

  formServer.reset();
  formServer.keepsMilliseconds = chance(0.5);
  const common = { formId: 1, initialFormId: 1, formName: form.name, organisationId, answerDate: String(Date.now()) };
  formServer.forms = [{ ...common, formInstanceId: ID, localId: 7, whenCreatedInMobile: 7, answers: [] }];
  const own: (Diary & ReturnType<typeof servicesOf>)[] = [];
  const owners = await startPeople(2, form, edition, () => {
    const diary = { told: '', changes: new Map(), ...servicesOf() };
    own.push(diary);
    const list = TestBed.inject(QuestionListEpics);
    return [TestBed.inject(EquipmentEpics).loadEquipmentListForForm, list.toggleCSH, ...writersOf(diary)];
  });
  const people: Person[] = owners.map((owner, index) => Object.assign(own[index], owner));
  people.forEach(({ equipmentActions }) => equipmentActions.equipmentListLoaded(equipment));
  let person = people[0];
  const isSlow = chance(0.5);
  /** What becomes of each question, for as long as a turn lasts. */
  let silence: Outcome | null = null;
  // without an answer to what the server has, nothing goes out; others arrive before anybody gives up on them
  formServer.outcome = (_, body) => {
    if (!person.isConnected) return 'unreachable';
    return !body && silence ? silence : 'answered';
  };
  formServer.travel = () => new Promise(resolve => setTimeout(resolve, random() * (isSlow ? 4.5 : 0.1) * SECOND));

  const open = () => person.app.store.getState().formState.selectedFormAndInstance;
  const openForm = () =>
    person.app.formOpening.open(
      { formId: 1, formInstanceId: ID },
      { forceFormInstanceLoad: person.isConnected, page: null },
    );
  const answer = async (): Promise<void> => {
    const rows = open()?.questionsAndAnswers.filter(
      ({ answerType, shouldHide }) => !shouldHide && !['Section', 'Time'].includes(answerType),
    );
    if (!rows) return void openForm();
    const row = oneOf(rows);
    if (person.saves.count && !row.isDirty && person.changes.has(rowKey(row))) {
      // whoever goes on with an answer has seen what became of it
      while (person.saves.count) await pass(SECOND);
      return answer();
    }
    noteArrival();
    const text = `<${(count += 1)}>`;
    const change: Change = person.changes.get(rowKey(row)) ?? {
      seen: shownOf(row.answer),
      seenNotes: [],
      earlyNotes: [],
      added: [],
      removed: [],
      isSigned: false,
    };
    const isHeader = row.questionId === CONDITION;
    const value = isHeader ? Number(row.answer?.answerText !== 'Yes') : row.equipment ? count : text;
    const [givesValue, givesNote, givesPhoto] = [!row.answer || isHeader || chance(0.7), chance(0.3), chance(0.2)].map(
      (isGiven, part) => isGiven && (!part || !isHeader),
    );
    const removed = chance(0.2) && row.answer ? (withoutRemoved(row.answer).attachments ?? []).slice(0, 1) : [];
    const photo = `photo ${text}`;
    const result = {
      ...(givesValue && { value }),
      notes: givesNote ? text : null,
      attachments: givesPhoto ? [{ value: phone.takePhoto(photo), sourceType: 'camera' as const }] : [],
      attachmentToDelete: removed,
    };
    if (givesValue) change.value = isHeader ? (value ? 'Yes' : 'No') : String(value);
    if (givesNote) {
      change.notes = text;
      change.seenNotes.push(row.answer?.notes ?? '');
      if (change.value === undefined) change.earlyNotes.push(text);
    }
    if (givesPhoto) change.added.push(photo);
    for (const { fileName, value: path } of removed) {
      change.removed.push(formServer.uploads.get(fileName!) ?? phone.files.get(path!)!);
    }
    const filled = fillAnswer(result, row.answer ?? createNewAnswer(row), row, { equipment, staff: [] });
    if (!givesValue && !givesNote && !givesPhoto && !removed.length) return;
    const isSigned = change.isSigned && !givesValue;
    person.changes.set(rowKey(row), { ...change, isSigned });
    person.app.formActions.saveDynamicForm({ ...row, answer: filled });
    if (isHeader) person.app.formActions.toggleCSH(row);
  };
  const repeat = () => {
    const canBeRepeated = (row: QuestionAndAnswer) =>
      isHeaderQuestion(row.answerType) && row.allowMultipleAnswers && row.canBeRepeated && row.lastRepeat;
    const section = open()?.questionsAndAnswers.find(canBeRepeated);
    if (section) person.app.formActions.dynamicFormSectionRepeat(section, false);
  };
  const sign = async () => {
    const shown = open();
    if (!shown || person.app.store.getState().formState.isSigning) return;
    person.changes.forEach(change => (change.isSigned = true));
    const hasAll = shown.numAnsweredQuestions >= shown.numMandatoryQuestions;
    person.app.formActions.saveDynamicFormWithAudit(person.staff, hasAll, null, null);
    // nothing can be tapped meanwhile
    while (person.app.store.getState().formState.isSigning) await pass(SECOND);
    const waits = person.app.store.getState().offlineState.length;
    person.signed = waits ? {} : { isComplete: isDone(outcome()) };
  };
  const leave = () => void person.app.formActions.unselectFormAndInstance();
  const setOnline = async (isOnline: boolean) => {
    await rest();
    await become(person, isOnline);
  };
  const moves = [
    answer,
    answer,
    answer,
    answer,
    answer,
    answer,
    repeat,
    sign,
    sign,
    leave,
    () => setOnline(chance(0.6)),
  ];

  /** What a colleague has given stands where the person did not know it. */
  const outcomeOf = (row: string, { added, isSigned, notes, removed, seen, value }: Change): Expected => {
    const held = expected.get(row);
    const photos = new Set([...(held?.photos ?? []), ...added]);
    removed.forEach(photo => photos.delete(photo));
    const { initials } = person.staff;
    if (held && isGivenSince(held, seen)) {
      // nobody signs for a note that they have not seen
      const giver = notes || added.length || removed.length ? '' : held.giver;
      const signers = new Set([...held.signers, ...(added.length ? [initials] : [])]);
      return { ...held, photos, giver, signers };
    }
    const signers = new Set(isSigned || edition === 'Kelvo' ? [initials] : []);
    // whoever adds something to a signed answer leaves it to its author
    const author = value === undefined ? held : undefined;
    const isAuthorKnown = !!author && isSignedByGiver(row, author);
    return {
      value: value ?? held?.value,
      notes: held?.notes,
      photos,
      // nobody signs for a note that they have not seen
      giver: !author ? initials : isAuthorKnown || author.giver === initials ? author.giver : '',
      signers: isAuthorKnown ? author!.signers : new Set([...(author?.signers ?? []), ...signers]),
    };
  };
  const outcome = () =>
    new Map([...expected, ...[...person.changes].map(([row, change]) => [row, outcomeOf(row, change)] as const)]);

  /** What a person did has gone up, as a whole. */
  const noteArrival = () => {
    const { app, changes, isConnected, saves, signed, staff } = person;
    if (!isConnected || saves.count || app.store.getState().offlineState.length) return;
    if (signed) expected.forEach((held, row) => isSignedByGiver(row, held) || held.signers.add(staff.initials));
    const after = outcome();
    const answers = new Map(formServer.forms[0].answers!.map(one => [rowKeyOfAnswer(one), one]));
    for (const [row, { earlyNotes, notes, seenNotes, value }] of changes) {
      const [former, now] = [expected.get(row)?.notes ?? '', after.get(row)!];
      const isLost = value !== undefined && value !== now.value;
      if (value && row !== `${CONDITION}-0`) {
        const told = person.told.match(new RegExp(`Entered here: ${value}(?!\\d).*`, 'g')) ?? [];
        // once, and once more with a note that was written meanwhile
        expect(told, `${value} is told to have given way`).toHaveLength(isLost ? new Set(told).size || 1 : 0);
      }
      const { notes: note, when } = shownOf(answers.get(row));
      Object.assign(now, { notes: note, when });
      if (!notes) expect(now.notes, `note of ${row}`).toBe(former);
      else if (!isLost) expect(now.notes, `note of ${row}`).toContain(notes);
      // a note that came with a lost value replaces none
      const isWritten = !isLost || earlyNotes.some(early => now.notes!.includes(early));
      if (!isWritten || !seenNotes.some(seen => seen.includes(former)))
        expect(now.notes, `note of ${row}`).toContain(former);
    }
    after.forEach((now, row) => expected.set(row, now));
    if (signed) isComplete = signed.isComplete ?? isDone(expected);
    Object.assign(person, { changes: new Map(), signed: undefined, told: '' });
  };
  /** Until everything has ended that is under way. */
  const rest = async () => {
    await pass(300 * SECOND);
    noteArrival();
  };
  const takeTurn = async (next: Person, steps: (() => unknown)[], isHeard = true) => {
    person = next;
    silence = isHeard ? null : oneOf(silences);
    await become(person);
    if (chance(0.3)) {
      // the phone has lain there for hours, with the form open
      await pass(random() * 10 * 3600 * SECOND);
      person.news.load().subscribe(news => person.app.store.dispatch(news));
      if (chance(0.7)) await pass(30 * SECOND);
    }
    for (const step of steps) {
      await step();
      await pass(chance(0.5) ? random() * 3 * SECOND : 1);
    }
    await rest();
    if (person.isConnected && !open()) {
      person.appActions.uploadOfflineData(undefined, true);
      await rest();
    }
    if (person.isConnected) expectOnServer(expected, isComplete);
  };

  for (let turn = 0; turn < TURNS; turn += 1) {
    await takeTurn(
      oneOf(people),
      Array.from({ length: 1 + Math.floor(random() * 5) }, () => oneOf(moves)),
      chance(0.8),
    );
  }
  for (const last of people) await takeTurn(last, [leave, () => setOnline(true)]);
  people.forEach(({ app, changes }) => {
    expect(app.store.getState().offlineState).toEqual([]);
    expect(changes.size).toBe(0);
  });
});

/** Note in the diary what the app says. */
const writersOf = (diary: Diary): Epic[] => [
  action$ =>
    action$.pipe(
      actionsOfType('FORM_REPEATS_MOVED'),
      tap(({ moved }) => {
        const rows = [...diary.changes].map(([row, change]) => {
          const [questionId, repeatId] = row.split('-').map(Number);
          const repeat = moved.find(one => one.from === repeatId && one.questionIds.includes(questionId));
          return [repeat ? `${questionId}-${repeat.to}` : row, change] as const;
        });
        diary.changes = new Map(rows);
      }),
      ignoreElements(),
    ),
  action$ =>
    merge(
      action$.pipe(
        actionsOfType('FORM_DYNAMIC_FORM_SAVED', 'FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT'),
        map(({ others, sent }) => others && describeOthers(others, sent.form.questions, { equipment, staff: [] })),
      ),
      action$.pipe(
        actionsOfType('UPDATE_ALERT_MESSAGE'),
        map(({ alertMessage }) => alertMessage),
      ),
    ).pipe(
      tap(text => (diary.told += text ?? '')),
      ignoreElements(),
    ),
];

/** Whether all mandatory questions are answered. */
function isDone(expected: Map<string, Expected>): boolean {
  const rows = new Set(expected.keys());
  const condition = expected.get(`${CONDITION}-0`)?.value;
  const ofSection = [...rows].map(row => row.split('-').map(Number)).filter(([id]) => id === REPEATED || id === REMARK);
  const wanted = [
    `${FIRST}-0`,
    ...(condition === 'Yes' ? [`${CONDITIONAL}-0`] : []),
    ...[0, ...ofSection.map(([, repeat]) => repeat)].map(repeat => `${REPEATED}-${repeat}`),
    ...equipment.map(({ plantId }) => `${READINGS}-0-${plantId}`),
  ];
  return wanted.every(row => rows.has(row));
}

const valueOf = ({ answerNumeric, answerText, answerTypeIdentifier }: Answer) =>
  answerTypeIdentifier === 'Equipment Category' ? String(answerNumeric ?? '') : (answerText ?? '');

/** Nobody signs for what stands in a closed section, and of two choices, both may have given the same. */
const isSignedByGiver = (row: string, { giver, signers }: Expected) =>
  signers.has(giver) && ![`${CONDITION}-0`, `${CONDITIONAL}-0`].includes(row);

const shownOf = (answer: Answer | null | undefined): Shown => ({
  value: answer ? valueOf(answer) : undefined,
  notes: answer?.notes ?? '',
  photos: new Set((answer?.attachments ?? []).map(({ fileName }) => formServer.uploads.get(fileName!) ?? '')),
  when: answer?.whenLastModifiedInMobile,
});

/** Whoever adds a note or a photo gives no value. */
const isGivenSince = (held: Shown, seen: Shown) =>
  held.value !== seen.value ||
  (held.when !== seen.when &&
    (held.notes ?? '') === seen.notes &&
    String([...held.photos].sort()) === String([...seen.photos].sort()));

function expectOnServer(expected: Map<string, Expected>, isComplete: boolean): void {
  const [held] = formServer.forms;
  const isAutomatic = ({ questionId }: Answer) => questionId === TIME || questionId === REPEATED_TIME;
  const answers = new Map(held.answers!.filter(one => !isAutomatic(one)).map(one => [rowKeyOfAnswer(one), one]));
  const shown = [...answers].map(([row, one]) => [
    row,
    valueOf(one),
    one.notes || '',
    (one.attachments ?? []).map(({ fileName }) => formServer.uploads.get(fileName!)).sort(),
  ]);
  const wanted = [...expected].map(([row, { value, notes, photos }]) => [
    row,
    value ?? '',
    notes ?? '',
    [...photos].sort(),
  ]);
  expect(shown.sort()).toEqual(wanted.sort());
  for (const [row, one] of expected) {
    const { staffInitials } = answers.get(row)!;
    const possible = isSignedByGiver(row, one) ? [...one.signers] : [...one.signers, undefined];
    expect(possible, `initials of ${row}`).toContain(staffInitials ?? undefined);
  }
  // a repeat that nobody has touched is none
  const repeats = new Set([0, ...[...answers.values()].map(({ repeatId }) => repeatId)]);
  expect(held.answers!.filter(({ repeatId }) => !repeats.has(repeatId))).toEqual([]);
  expect(!!held.isComplete, 'complete').toBe(isComplete);
}
