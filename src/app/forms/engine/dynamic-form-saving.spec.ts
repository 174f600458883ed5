import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { AnalyticService } from '../../notifications/analytic-service';
import { LoginActions } from '../../signin/login-actions';
import type { User } from '../../signin/user';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { TasksActions } from '../../tasks/tasks-actions';
import { openStore, settled } from '../../../testing/stand-ins';
import { DynamicFormSavingEpics } from './dynamic-form-saving-epics';
import type { Answer, Form, FormAndInstance, FormInstance, QuestionAndAnswer } from './form';
import { FormActions } from './form-actions';
import { createFormAndInstance, withRows } from './form-and-instance';
import { createPinnedInstance } from './form-instance-factory';
import { mergeForm } from './form-merge';
import { FormSaving, type SavedInstance, type SaveTerms } from './form-saving';
import { FormService } from './form-service';
import { answersToSign } from './form-signing';
import { withMovedRepeats } from './others-repeats';
import { withSectionsShown } from './question-rows';

/** Saves under way, each with what was sent. */
let saves: { sent: FormInstance; form: FormAndInstance; reply: Subject<SavedInstance> }[];
let store: AppStore;
let formActions: FormActions;

const staff = { staffId: 4, initials: 'AB', firstName: 'Ana', lastName: 'Bell' } as never;

const row = (questionId: number, more: Partial<QuestionAndAnswer> = {}): QuestionAndAnswer => ({
  questionId,
  repeatId: 0,
  sequence: questionId,
  questionText: '',
  answerType: 'Short Text',
  answerTypeId: 1,
  isMandatory: true,
  ...more,
});

beforeEach(() => {
  saves = [];
  const send = (sent: FormInstance, { form }: SaveTerms) => {
    const reply = new Subject<SavedInstance>();
    saves.push({ sent, form: form!, reply });
    return reply;
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: AnalyticService, useValue: {} },
      { provide: FormSaving, useValue: { send } },
      { provide: FormService, useValue: { getAnswerDate: () => 'today' } },
    ],
  });
  formActions = TestBed.inject(FormActions);
  const epics = TestBed.inject(DynamicFormSavingEpics);
  store = openStore(
    epics.listNewForm,
    epics.saveDynamicForm,
    epics.saveFormLevelBulletinAndNote,
    epics.saveDynamicFormWithAudit,
    epics.dynamicFormSaved,
  );
});

function open(localId: number, formInstanceId: number | null = null): void {
  const form = { formId: localId, name: `Form ${localId}`, questions: [row(1), row(2), row(3)] } as unknown as Form;
  const instance: FormInstance = { formId: localId, localId, formInstanceId, whenCreatedInMobile: localId };
  store.dispatch(formActions.formAndInstanceProcessed(withRows(createFormAndInstance(form, instance), form.questions)));
}

async function answer(questionId: number, answerText: string, more: Partial<Answer> = {}): Promise<void> {
  formActions.saveDynamicForm(row(questionId, { answer: { ...more, questionId, repeatId: 0, answerText } }));
  await settled();
}

const shown = () => store.getState().formState.selectedFormAndInstance!;
const sentTexts = ({ answers }: FormInstance) =>
  answers!.map(({ questionId, answerText }) => `${questionId} ${answerText}`);

async function reply(save: (typeof saves)[number], formInstanceId: number): Promise<void> {
  const answers = save.sent.answers!.map(answer => ({ ...answer, answerId: formInstanceId * 10 + answer.questionId }));
  save.reply.next({ ...save.sent, formInstanceId, answers });
  save.reply.complete();
  await settled();
}

it('sends the next answer of a form with the ids that the former save has brought, and counts it at once', async () => {
  open(7);
  await answer(1, 'a');
  await answer(2, 'b');
  expect(saves).toHaveLength(1);
  expect(shown()).toMatchObject({ numAnsweredQuestions: 2, isDirty: true });
  await reply(saves[0], 500);
  expect(saves[1].sent).toMatchObject({ formInstanceId: 500, localId: 7 });
  expect(sentTexts(saves[1].sent)).toEqual(['2 b']);
  await reply(saves[1], 500);
  expect(store.getState().formState.formInstances).toMatchObject([{ formInstanceId: 500, answers: [{}, {}] }]);
});

it('skips the saves that find everything saved, and sends a note that was written meanwhile', async () => {
  open(7);
  for (const [index, text] of ['a', 'b', 'c', 'd'].entries()) await answer((index % 3) + 1, text);
  formActions.dynamicFormSaveFormLevelBulletinAndNote('loose', null);
  await reply(saves[0], 500);
  expect(saves[1].sent).toMatchObject({ actionRequired: 'loose', answers: [{}, {}, {}] });
  formActions.saveDynamicFormWithAudit(staff, false, null, null);
  await reply(saves[1], 500);
  expect(saves).toHaveLength(3);
  expect(saves[2].sent.lastModifiedByStaffId).toBe(4);
});

it('replaces a note of its own that has reached the server, though no reply has told so', async () => {
  open(7, 500);
  for (const note of ['loose', 'mended']) {
    formActions.dynamicFormSaveFormLevelBulletinAndNote(note, null);
    formActions.saveDynamicFormWithAudit(staff, false, null, null);
    await settled();
    const { reply, sent } = saves.at(-1)!;
    reply.next({ ...sent, isSavedOffline: true });
    reply.complete();
    await settled();
  }
  const [first, second] = saves.map(({ sent }) => sent);
  expect(mergeForm(second, first).instance.actionRequired).toMatch(/^mended \|/);
});

it('writes a late reply into its own form, whose page has closed meanwhile', async () => {
  open(7);
  await answer(1, 'a');
  await answer(2, 'b');
  formActions.unselectFormAndInstance();
  open(8);
  await answer(1, 'other');
  expect(saves).toHaveLength(2);
  await reply(saves[0], 500);
  expect(shown()).toMatchObject({ localId: 8, formInstanceId: null });
  expect(saves[2].sent).toMatchObject({ formInstanceId: 500, formId: 7 });
  expect(sentTexts(saves[2].sent)).toEqual(['2 b']);
});

it('keeps an answer that was changed while it was saved, and what was not saved, for the next save', async () => {
  open(7);
  await answer(1, 'a');
  await answer(1, 'a, changed');
  await reply(saves[0], 500);
  expect(shown().questionsAndAnswers[0]).toMatchObject({
    isDirty: true,
    answer: { answerId: 5001, answerText: 'a, changed' },
  });
  saves[1].reply.error(new Error('refused'));
  await settled();
  await answer(2, 'b');
  expect(sentTexts(saves[2].sent)).toEqual(['1 a, changed', '2 b']);
});

it('asks once for an action on an answer that is changed while it is saved, and on the form as a whole', async () => {
  const action = { bulletinId: 9, message: 'Mend the hose' };
  open(7);
  formActions.dynamicFormSaveFormLevelBulletinAndNote(null, { message: 'Call the plumber' });
  await answer(1, 'No', { createBulletin: true, bulletinMessage: 'Mend the hose' });
  await answer(1, 'No!', shown().questionsAndAnswers[0].answer!);
  const [saved] = saves[0].sent.answers!;
  saves[0].reply.next({
    ...saves[0].sent,
    formInstanceId: 500,
    createBulletin: false,
    answers: [{ ...saved, answerId: 1, createBulletin: undefined, bulletins: [action] }],
  });
  saves[0].reply.complete();
  await settled();
  expect(saves.map(({ sent }) => [sent.createBulletin, sent.answers![0].createBulletin])).toEqual([
    [true, true],
    [false, undefined],
  ]);
  expect(shown().questionsAndAnswers[0].answer).toMatchObject({ answerText: 'No!', bulletins: [action] });
});

it('lists a new form before the first reply, for whoever comes back to it', async () => {
  open(7);
  await answer(1, 'a');
  formActions.unselectFormAndInstance();
  expect(store.getState().formState.formInstances).toMatchObject([{ localId: 7, formInstanceId: null }]);
  await reply(saves[0], 500);
  expect(store.getState().formState.formInstances).toMatchObject([{ localId: 7, formInstanceId: 500, answers: [{}] }]);
});

it('sends a pinned form whole each time, with the reading of every item, and keeps it in the place of the former one', async () => {
  TestBed.inject(AppActions).loadAppName('Ostrel');
  const readings = [31, 32, 33].map(plantId => ({
    questionId: 5,
    repeatId: 0,
    answerTypeIdentifier: 'Equipment Category',
    answerText: `${plantId}`,
    answerNumeric: 3,
    // the former one still waits on the phone with its action
    createBulletin: plantId === 31,
  }));
  const former = {
    formId: 7,
    initialFormId: 7,
    localId: 4,
    formInstanceId: 400,
    pinnedInstance: true,
    answers: readings,
  };
  store.dispatch(formActions.pinnedFormListLoaded([former]));
  const instance = createPinnedInstance(former, '1', 7);
  const rows = instance.answers!.map(answer =>
    row(5, { answer, equipment: { plantId: Number(answer.answerText) } as never }),
  );
  const form = { formId: 7, initialFormId: 7, name: 'Fridges', questions: rows } as unknown as Form;
  store.dispatch(formActions.formAndInstanceProcessed(withRows(createFormAndInstance(form, instance), rows)));
  formActions.saveDynamicForm({ ...rows[1], answer: { ...readings[1], answerNumeric: 8 } });
  await settled();
  // it was opened before
  expect(saves[0].sent.answerDate).toBe('today');
  expect(saves[0].sent.answers).toMatchObject([
    { answerText: '31', answerNumeric: 3, isDirty: false, createBulletin: false },
    { answerText: '32', answerNumeric: 8, isDirty: true },
    { answerText: '33', answerNumeric: 3, isDirty: false },
  ]);
  saves[0].reply.next({ ...saves[0].sent, formInstanceId: 500 });
  saves[0].reply.complete();
  await settled();
  expect(store.getState().formState.pinnedFormInstances).toMatchObject([
    { formInstanceId: 500, answers: [{ answerNumeric: 3 }, { answerNumeric: 8 }, { answerNumeric: 3 }] },
  ]);
  // whoever signs has given that one reading
  formActions.saveDynamicFormWithAudit(staff, true, null, null);
  await settled();
  expect(saves[1].sent.answers!.map(({ staffInitials }) => staffInitials)).toEqual([undefined, 'AB', undefined]);
});

it('wants a note signed that was changed while the former one was signed', async () => {
  const sign = async () => {
    formActions.saveDynamicFormWithAudit(staff, false, null, null);
    await settled();
  };
  open(7, 500);
  formActions.dynamicFormSaveFormLevelBulletinAndNote('loose', null);
  await sign();
  formActions.dynamicFormSaveFormLevelBulletinAndNote('mended', null);
  await reply(saves[0], 500);
  expect(shown()).toMatchObject({ actionRequired: 'mended', hasUnsignedChanges: true });
  await sign();
  expect(saves[1].sent.actionRequired).toMatch(/^mended \| .* Ana Bell$/);
  await reply(saves[1], 500);
  expect(shown().hasUnsignedChanges).toBe(false);
});

it.each<[string, Partial<Answer>[], boolean | undefined]>([
  ['nothing signed where all that was entered gave way', [{}], undefined],
  ['a photo signed that was added to what stands', [{ attachments: [{ attachmentId: 4, isAddedHere: true }] }], true],
  ['an answer signed that was given before', [{ questionId: 2 }, {}], true],
])('wants %s', async (_, answers, hasUnsignedChanges) => {
  open(7, 500);
  const theirs = {
    questionId: 1,
    repeatId: 0,
    answerText: 'No',
    lastModifiedByStaffId: 9,
    whenLastModifiedInMobile: 1,
  };
  for (const { questionId = 1, ...more } of answers) {
    await answer(questionId, 'Yes', { ...more, whenLastModifiedInMobile: 5000 });
    const { reply, sent } = saves.at(-1)!;
    const { instance, others } = mergeForm(sent, { ...sent, answers: [theirs] });
    reply.next({ ...instance, answers: [theirs, ...instance.answers!], others });
    reply.complete();
    await settled();
  }
  expect(shown().hasUnsignedChanges).toBe(hasUnsignedChanges);
});

it('signs everything that is not saved yet', async () => {
  open(7, 500);
  await answer(1, 'a');
  saves[0].reply.error(new Error('refused'));
  await settled();
  formActions.saveDynamicFormWithAudit(staff, false, null, null);
  await settled();
  expect(saves[1].sent).toMatchObject({
    isComplete: false,
    lastModifiedByStaffId: 4,
    answers: [{ answerText: 'a', staffInitials: 'AB', staffName: 'Ana Bell' }],
  });
});

it.each<[string, Partial<Answer>, string]>([
  ['a note', { notes: 'Asked again at noon' }, 'Aroha King'],
  ['an action', { createBulletin: true }, 'Aroha King'],
  ['another value', { answerText: 'No' }, 'Ana Bell'],
  ['the same value once more', {}, 'Ana Bell'],
])('signs a colleague’s answer after %s in the name of whoever answered', async (_, change, name) => {
  const given = { questionId: 1, repeatId: 0, answerId: 5001, answerText: 'Yes' };
  const answered = { ...given, lastModifiedByStaffId: 9, staffName: 'Aroha King' };
  const form = { formId: 7, name: 'Opening checks' } as Form;
  const rows = [row(1, { answer: answered })];
  TestBed.inject(AppActions).loadAppName('Ostrel');
  const opened = createFormAndInstance(form, { formId: 7, localId: 7, formInstanceId: 500 });
  store.dispatch(formActions.formAndInstanceProcessed(withRows(opened, rows)));
  await answer(1, change.answerText ?? 'Yes', { ...answered, ...change });
  await reply(saves[0], 500);
  formActions.saveDynamicFormWithAudit(staff, true, null, null);
  await settled();
  const names = saves.flatMap(({ sent }) => sent.answers!.map(({ staffName }) => staffName));
  expect(names.at(-1)).toBe(name);
});

it('signs for nothing that stands in a closed section, and keeps what was typed there', () => {
  const moment = { answerType: 'Time', answer: { questionId: 3, repeatId: 0, useSystemTime: true, answerNumeric: 9 } };
  const rows = (answerText: string) =>
    withSectionsShown([
      row(1, { answerType: 'CSH', answer: { questionId: 1, repeatId: 0, answerText }, isDirty: true }),
      row(2, { answer: { questionId: 2, repeatId: 0, answerText: 'Fish' }, isDirty: true }),
      row(3, moment),
      row(4, { answer: { questionId: 4, repeatId: 0, answerId: 8, answerText: 'Ice' }, isRequireUserSignOff: true }),
    ]);
  const signed = (answerText: string, isPinnedForm: boolean) =>
    answersToSign({ questionsAndAnswers: rows(answerText), isPinnedForm } as FormAndInstance, staff).map(
      ({ questionId, staffName }) => `${questionId} ${staffName ?? '-'}`,
    );
  expect(signed('Yes', false)).toEqual(['1 Ana Bell', '2 Ana Bell', '3 Ana Bell', '4 Ana Bell']);
  expect(signed('No', false)).toEqual(['1 Ana Bell', '2 -']);
  expect(signed('No', true)).toEqual(['1 Ana Bell', '2 -', '4 -']);
});

const [earlier, later] = [1000, 10_000];
const begunElsewhere = { saveHistory: '[{"deviceId":"other"}]' };
it.each<[string, number, Partial<FormAndInstance>, boolean, number | undefined]>([
  ['whoever signs a form that was begun just now', 9, { whenCreatedInMobile: later }, false, 4],
  ['whoever signs it later on their own device', 4, { whenCreatedInMobile: earlier }, false, 4],
  ['nobody who signs it later on the device of somebody else', 9, { whenCreatedInMobile: earlier }, false, undefined],
  ['nobody who adds to what was begun elsewhere', 4, begunElsewhere, false, undefined],
  ['whoever finishes what was begun elsewhere', 4, begunElsewhere, true, 4],
])('names as the creator %s', async (_, staffId, begun, isComplete, creator) => {
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 8, staffId } as User);
  open(7, 500);
  const form = { ...shown(), whenCreatedInMobile: later, ...begun, whenOpened: later };
  store.dispatch(formActions.formAndInstanceProcessed(form));
  formActions.saveDynamicFormWithAudit(staff, isComplete, null, null);
  await settled();
  expect(saves[0].sent).toMatchObject({ createdByStaffId: creator, lastModifiedByStaffId: 4 });
});

it('is done with a form whose repeat was moved while it was signed', async () => {
  open(7, 500);
  store.dispatch(formActions.dynamicFormQuestionRepeated([row(1), row(3), row(3, { repeatId: 1 })], 0));
  formActions.saveDynamicForm(row(3, { repeatId: 1, answer: { questionId: 3, repeatId: 1, answerText: 'mine' } }));
  await settled();
  formActions.saveDynamicFormWithAudit(staff, false, null, null);
  saves[0].reply.error(new Error('refused'));
  await settled();
  const moved = [{ questionIds: [3], from: 1, to: 2 }];
  formActions.repeatsMoved(saves[1].sent, moved);
  const answers = [{ questionId: 3, repeatId: 2, answerText: 'mine', answerId: 9, lastModifiedByStaffId: 4 }];
  saves[1].reply.next({ ...saves[1].sent, answers, sent: withMovedRepeats(saves[1].form, moved) });
  await settled();
  expect(shown()).toMatchObject({ hasUnsignedChanges: false, questionsAndAnswers: [{}, {}, { answer: answers[0] }] });
});

it.each<[string, Partial<Answer>, number | undefined]>([
  ['by its new answer', { answerText: 'Yes', displayValue: 'Yes', notes: 'Bought' }, 9],
  ['by the photo of it', { tempAttachments: [{} as never] }, 9],
  ['not by a note on why it has to wait', { notes: 'Out of stock' }, undefined],
  ['not by another one, or by the same answer', { createBulletin: true }, undefined],
  ['not by a photo that is taken away', { attachmentToDelete: [{} as never] }, undefined],
  ['not by an answer that is taken back', { answerText: '', displayValue: '' }, undefined],
])('completes an action %s', async (_, change, completedActionId) => {
  const opened = { questionId: 1, repeatId: 0, answerId: 5001, answerText: 'No', displayValue: 'No' };
  Object.assign(TestBed.inject(FormService), { answerToHighlight: opened, relatedActionId: 9 });
  open(7, 500);
  await answer(1, change.answerText ?? 'No', { ...opened, ...change });
  expect(saves[0].sent.answers![0].completedActionId).toBe(completedActionId);

  const loadTask = vi.spyOn(TestBed.inject(TasksActions), 'loadTask');
  saves[0].reply.next(saves[0].sent);
  await settled();
  expect(loadTask.mock.calls).toEqual(completedActionId ? [[completedActionId]] : []);
});
