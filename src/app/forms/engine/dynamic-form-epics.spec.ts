// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs from 'dayjs';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { deviceAndServer, holdState, openStore, server, settled } from '../../../testing/stand-ins';
import type { Bulletin } from '../../bulletins/bulletin';
import { BulletinActions } from '../../bulletins/bulletin-actions';
import type { Equipment } from '../../equipment/equipment';
import { EquipmentActions } from '../../equipment/equipment-actions';
import type { GlobalConstant } from '../../services/global-constant';
import { LoginActions } from '../../signin/login-actions';
import type { Site } from '../../sites/site';
import { SiteActions } from '../../sites/site-actions';
import { AppActions } from '../../store/app-actions';
import { Configuration } from '../../store/configuration';
import type { WorkflowContainer } from '../../workflow/workflow-container';
import { WorkflowActions } from '../../workflow/workflow-actions';
import { duplicateFormInstance } from './duplication';
import { DynamicFormEpics } from './dynamic-form-epics';
import type { Form, FormInstance } from './form';
import { FormActions, type FormRequest } from './form-actions';
import { QuestionListEpics } from './question-list-epics';

const fridge = (plantId: number, more: Partial<Equipment> = {}) =>
  ({ plantId, name: `Fridge ${plantId}`, plantCategoryId: 7, status: 'active', ...more }) as Equipment;
const readings = {
  formId: 3,
  questions: [
    { questionId: 3, sequence: 0, answerType: 'CheckBox', isMandatory: true },
    { questionId: 4, sequence: 1, answerType: 'Section', allowMultipleAnswers: true },
    { questionId: 5, sequence: 2, answerType: Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE, categoryId: 7 },
    { questionId: 6, sequence: 3, answerType: 'CSH' },
    { questionId: 7, sequence: 4, answerType: Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE, categoryId: 7 },
  ],
} as Form;
const reading = { answerTypeIdentifier: Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE, repeatId: 0 };
const ofFridge2 = { ...reading, questionId: 5, answerText: '2', answerNumeric: 3 };
const unticked = {
  questionId: 3,
  repeatId: 0,
  answerTypeIdentifier: 'CheckBox',
  answerNumeric: 0,
  lastModifiedByStaffId: 4,
};

function open(instance: Partial<FormInstance>, equipment: Equipment[]) {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const questions = TestBed.inject(QuestionListEpics);
  const store = openStore(
    TestBed.inject(DynamicFormEpics).processFormInstanceForOpeningForm,
    questions.repeatDynamicFormSection,
    questions.renewEquipmentRows,
    questions.toggleCSH,
  );
  TestBed.inject(EquipmentActions).equipmentListLoaded(equipment);
  const opened = { formInstanceId: 9, formId: 3, answers: [unticked, ofFridge2], ...instance } as FormInstance;
  store.dispatch(TestBed.inject(FormActions).formInstanceLoadedForOpeningForm(readings, opened, {} as FormRequest));
  const form = () => store.getState().formState.selectedFormAndInstance!;
  return {
    form,
    count: () => `${form().numAnsweredQuestions}/${form().numMandatoryQuestions}`,
    items: () =>
      form().questionsAndAnswers.flatMap(row => (row.equipment && !row.shouldHide ? row.equipment.name : [])),
  };
}

it.each([
  ['has moved to another category', [fridge(2, { plantCategoryId: 8 })], ['Fridge 2']],
  ['got a sensor', [fridge(2, { sensorActive: true, sensorId: 'A1' })], ['Fridge 2']],
  ['left the list', [fridge(3)], ['Fridge 3', 'Not on the equipment list']],
  ['got a neighbour', [fridge(2), fridge(3)], ['Fridge 2', 'Fridge 3']],
])('keeps a finished check finished whose item %s', (_, equipment, expected) => {
  const { count, items } = open({ isComplete: true }, equipment);
  expect(items()).toEqual(expected);
  expect(count()).toBe('1/1');
});

it.each([
  ['nobody has signed for the empty box', { lastModifiedByStaffId: null }],
  ['it was ticked before', { history: [{ oldNumeric: 1 }] }],
])('asks again for a tick that was taken away from a finished check: %s', (_, change) => {
  expect(open({ isComplete: true, answers: [{ ...unticked, ...change }, ofFridge2] }, [fridge(2)]).count()).toBe('1/2');
});

it('asks for all readings in what is repeated or opened of a finished check', () => {
  const { count, form } = open({ isComplete: true }, [fridge(2), fridge(3)]);
  const actions = TestBed.inject(FormActions);
  actions.dynamicFormSectionRepeat(form().questionsAndAnswers[1], false);
  expect(count()).toBe('1/3');
  const header = form().questionsAndAnswers.find(({ answerType }) => answerType === 'CSH')!;
  actions.saveDynamicForm({ ...header, answer: { questionId: 6, repeatId: 0, answerText: 'Yes' } });
  actions.toggleCSH(header);
  expect(count()).toBe('1/5');
});

it('has a fresh copy of a pinned form follow the register', () => {
  const { items } = open({ isPristinePinnedForm: true }, [fridge(2, { plantCategoryId: 8 }), fridge(3)]);
  expect(items()).toEqual(['Fridge 3']);
});

it('renews the rows of an open check with a list that comes late, and keeps what was entered', () => {
  const { count, form, items } = open({ answers: [] }, [fridge(1), fridge(2)]);
  const row = form().questionsAndAnswers[3];
  TestBed.inject(FormActions).saveDynamicForm({ ...row, answer: ofFridge2 });
  TestBed.inject(EquipmentActions).equipmentListLoaded([fridge(3), fridge(4, { status: 'archived' })]);
  expect(items()).toEqual(['Fridge 3', 'Fridge 4', 'Not on the equipment list']);
  expect(count()).toBe('1/3');
});

it('opens no empty form in place of one that a colleague has deleted', async () => {
  server.replies['/api/formInstances/detail'] = of({});
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(DynamicFormEpics).loadFormInstanceForOpeningForm);
  const request = { formInstanceId: 9, forceFormInstanceLoad: true } as FormRequest;
  store.dispatch(TestBed.inject(FormActions).formLoadedForOpeningForm({ formId: 3 } as Form, request));
  await settled();
  expect(store.getState().alertMessage).toMatch(/no longer be available/);
});

it.each([
  ['was deleted', of({}), [], /^This form instance seems to no longer be available$/],
  ['may be that of another organisation', of({}), [{}, {}], /no longer be available. It may belong to another/],
  ['is there, though no reply comes', of(null), [{}], /^This form could not be loaded$/],
])('says of a form that a notification is about that it %s', async (_, reply$, multipleUser, expected) => {
  server.replies['/api/formInstances/detail'] = reply$;
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(DynamicFormEpics).openFormInstanceFromNotification);
  store.dispatch(TestBed.inject(LoginActions).multipleUserLoadedFromDB(multipleUser as never));
  TestBed.inject(FormActions).openFormInstanceFromNotification(9);
  await settled();
  expect(store.getState().alertMessage).toMatch(expected);
});

it('says of an overdue form that is not there that it may be that of another organisation', async () => {
  vi.useFakeTimers();
  server.reply$ = of(null);
  const navController = { provide: NavController, useValue: { navigateForward: vi.fn() } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, navController] });
  const { openFormAndInstance, openFormFromNotification } = TestBed.inject(DynamicFormEpics);
  const store = openStore(openFormAndInstance, openFormFromNotification);
  store.dispatch(TestBed.inject(LoginActions).multipleUserLoadedFromDB([{}, {}] as never));
  TestBed.inject(FormActions).openFormFromNotification(9, null, '');
  await vi.advanceTimersByTimeAsync(2000);
  vi.useRealTimers();
  expect(store.getState().alertMessage).toMatch(/^This form could not be loaded. It may belong to another/);
});

const WORKFLOW = 7;
it.each([
  ['the workflow that it follows', WORKFLOW, null, 3, 2],
  ['the action that somebody raised on a form', null, 21, 3, 2],
  ['the selected site, for any other task', null, 22, 3, 1],
  ['the selected site, for a pre-start', null, 21, 4, 1],
])('files a new form under %s', async (_, workflow, task, initialFormId, expected) => {
  TestBed.configureTestingModule({ providers: [deviceAndServer] });
  const store = openStore(TestBed.inject(DynamicFormEpics).processFormInstanceForOpeningForm);
  const formActions = TestBed.inject(FormActions);
  const sites = [1, 2].map(siteId => ({ siteId, name: `Site ${siteId}` }) as Site);
  const tasks = [{ bulletinId: 21, formInstanceId: 9 }, { bulletinId: 22 }].map(
    bulletin => ({ ...bulletin, siteId: 2, message: '' }) as Bulletin,
  );
  store.dispatch(
    TestBed.inject(AppActions).globalConstantLoaded({ dailyPrestartInitialFormId: 4 } as GlobalConstant, 1),
  );
  store.dispatch(TestBed.inject(SiteActions).siteListLoaded(sites));
  store.dispatch(TestBed.inject(SiteActions).siteSelected(sites[0]));
  store.dispatch(TestBed.inject(BulletinActions).bulletinsLoaded(tasks, store.getState().bulletinState));
  const container = { workflowContainerId: WORKFLOW, siteId: 2 } as WorkflowContainer;
  TestBed.inject(WorkflowActions).workflowContainerLoaded(container);
  formActions.setNewInstanceSourceLink(task && Configuration.ACTION_PARENT_TYPE_ID, task);
  const form = { formId: 3, initialFormId, questions: [] } as unknown as Form;
  const request = { attachedToWorkflowContainerId: workflow } as FormRequest;
  store.dispatch(formActions.formInstanceLoadedForOpeningForm(form, null, request));
  const { siteId, siteName } = store.getState().formState.selectedFormAndInstance!;
  expect([siteId, siteName]).toEqual([expected, `Site ${expected}`]);
});

it('answers when something happened with the day of the new form, also while the list shows another', async () => {
  TestBed.configureTestingModule({ providers: [deviceAndServer] });
  const store = openStore(TestBed.inject(DynamicFormEpics).processFormInstanceForOpeningForm);
  const today = Date.now();
  TestBed.inject(AppActions).setSelectedDate('2026-01-01');
  TestBed.inject(FormActions).setAnswerDate(String(today));
  const questions = ['Date/Time', 'Date'].map((answerType, questionId) => ({ questionId, answerType }));
  const form = { formId: 3, questions } as Form;
  store.dispatch(TestBed.inject(FormActions).formInstanceLoadedForOpeningForm(form, null, {} as FormRequest));
  await settled();
  const rows = store.getState().formState.selectedFormAndInstance!.questionsAndAnswers;
  const [moment, day] = rows.map(({ answer }) => answer!.answerNumeric!);
  expect(Math.abs(moment - today)).toBeLessThan(120_000);
  // read some time zones away, it is the same day
  expect(day).toBe(new Date(today).setHours(12, 0, 0, 0));
});

it('answers when something happened in a repeat with the present day, also while the list shows yesterday', async () => {
  TestBed.configureTestingModule({ providers: [deviceAndServer] });
  const [forms, questions] = [TestBed.inject(DynamicFormEpics), TestBed.inject(QuestionListEpics)];
  const store = openStore(forms.processFormInstanceForOpeningForm, questions.repeatDynamicFormSection);
  TestBed.inject(AppActions).setCurrentDate('2026-01-01');
  TestBed.inject(AppActions).setSelectedDate('2026-01-01');
  const form = {
    formId: 3,
    questions: [
      { questionId: 1, answerType: 'Section', allowMultipleAnswers: true },
      { questionId: 2, answerType: 'Date/Time' },
    ],
  } as Form;
  store.dispatch(TestBed.inject(FormActions).formInstanceLoadedForOpeningForm(form, null, {} as FormRequest));
  await settled();
  const rows = () => store.getState().formState.selectedFormAndInstance!.questionsAndAnswers;
  TestBed.inject(FormActions).dynamicFormSectionRepeat(rows()[0], false);
  expect(Math.abs(rows()[3].answer!.answerNumeric! - Date.now())).toBeLessThan(120_000);
});

const [own, colleague] = [5, 6];
const globalConstant = { dailyPrestartInitialFormId: 3 };
const fromToday = (formInstanceId: number, createdByStaffId: number) =>
  ({ formInstanceId, formId: 3, createdByStaffId, answerDate: String(Date.now()) }) as FormInstance;

it.each([
  ['the colleague has done a shared checklist', {}, {}, [fromToday(8, colleague)], 8],
  ['the colleague has done their quiz', { formPurpose: 'Quiz' }, {}, [fromToday(8, colleague)], null],
  ['both have done their quiz', { formPurpose: 'Quiz' }, {}, [fromToday(8, colleague), fromToday(9, own)], 9],
  ['the colleague has done their pre-start', {}, { globalConstant }, [fromToday(8, colleague)], null],
  ['nobody shares checklists', {}, { appName: 'Kelvo' }, [fromToday(8, colleague)], null],
  ['it was begun before it got a new version', { formId: 4 }, {}, [fromToday(8, colleague)], 8],
])('leads from a reminder to what the user has to do today when %s', async (_, form, app, latest, expected) => {
  server.replies = {
    '/api/formInstances': of(latest),
    '/api/forms/detail/3': of({ formId: 3, initialFormId: 3, questions: [] }),
  };
  const navController = { provide: NavController, useValue: { navigateForward: vi.fn() } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, navController] });
  const state = {
    formState: { availableForms: [{ formId: 3, initialFormId: 3, ...form }], formInstances: [] },
    networkStatus: true,
    selectedDate: '2026-01-01',
    siteState: {},
    userState: { user: { staffId: own } },
    appName: 'Ostrel',
    ...app,
  };
  holdState(state, TestBed.inject(DynamicFormEpics).openFormFromNotification);
  const opened = vi.spyOn(TestBed.inject(FormActions), 'openFormAndInstance');
  TestBed.inject(FormActions).openFormFromNotification(3, null, '');
  await settled();
  expect(opened.mock.calls).toMatchObject([[{ formId: 3, formInstanceId: expected }]]);
});

it('starts a form from a template with what people see there, and the notes that its answers need', async () => {
  TestBed.configureTestingModule({ providers: [deviceAndServer] });
  const store = openStore(TestBed.inject(DynamicFormEpics).processFormInstanceForOpeningForm);
  const questions = [
    { questionId: 1, answerType: 'CSH', conditionalAnswerType: 'Yes/No', correctAnswer: 'Yes' },
    { questionId: 2, answerType: 'Short Text' },
    { questionId: 3, answerType: 'Section' },
    { questionId: 4, answerType: 'Numeric', upperWarning: 5 },
    { questionId: 5, answerType: 'BTR', upperWarning: 5 },
    { questionId: 6, answerType: 'Numeric', upperWarning: 5 },
  ].map((question, sequence) => ({ ...question, sequence }));
  const form = { formId: 3, questions } as Form;
  const answers = [
    { answerText: 'No' },
    { answerText: 'Ben cut his hand' },
    null,
    { answerNumeric: 9, notes: 'Door stood open' },
    { answerText: '{"values":[{"value":"9.0"}]}', notes: 'Door stood open' },
    { answerNumeric: 4, notes: 'Read by Ben' },
  ].map((answer, place) => {
    const { answerType: answerTypeIdentifier, questionId } = questions[place];
    return answer && { ...answer, questionId, repeatId: 0, answerTypeIdentifier };
  });
  const copy = duplicateFormInstance({ formId: 3, localId: 7, answers } as unknown as FormInstance, '1', 8);
  const request = { openingAndDuplicating: true } as FormRequest;
  store.dispatch(TestBed.inject(FormActions).formInstanceLoadedForOpeningForm(form, copy, request));
  await settled();
  const rows = store.getState().formState.selectedFormAndInstance!.questionsAndAnswers;
  const shown = rows.flatMap(({ answer, questionId }) => (answer ? [[questionId, answer.notes]] : []));
  expect(shown).toEqual([
    [1, null],
    [4, 'Door stood open'],
    [5, 'Door stood open'],
    [6, null],
  ]);
});

it.each([
  ['its day, also on the morning after', 'Daily', [-1, 0, 1], -1, -1],
  ['its day, also on the evening before', 'Daily', [-1, 0, 1], 1, 1],
  ['today, where it comes ahead of the end of the month', 'Monthly', [0], 1, 0],
])('fills in a checklist from a reminder for %s', async (_, formFrequencyIdentifier, begun, due, expected) => {
  const day = (distance: number) => dayjs().add(distance, 'day');
  const ofDay = (formInstanceId: number, distance: number) =>
    ({ formInstanceId, formId: 3, answerDate: String(+day(distance)) }) as FormInstance;
  server.replies['/api/formInstances'] = of(begun.map(at => ofDay(at + 8, at)));
  const navController = { provide: NavController, useValue: { navigateForward: vi.fn() } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, navController] });
  const availableForms = [{ formId: 3, initialFormId: 3, formFrequencyIdentifier }];
  const formState = { availableForms, formInstances: [] };
  const state = { formState, networkStatus: true, siteState: {}, userState: {}, appName: 'Ostrel' };
  holdState(state, TestBed.inject(DynamicFormEpics).openFormFromNotification);
  const actions = TestBed.inject(FormActions);
  const [opened, dated] = [vi.spyOn(actions, 'openFormAndInstance'), vi.spyOn(actions, 'setAnswerDate')];
  actions.openFormFromNotification(3, null, '', +day(due));
  await settled();
  expect(opened.mock.lastCall![0].formInstanceId).toBe(expected + 8);
  expect(dayjs(Number(dated.mock.lastCall![0])).isSame(day(expected), 'day')).toBe(true);
});
