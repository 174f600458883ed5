import { expect, it } from 'vitest';
import type { Equipment } from '../../equipment/equipment';
import type { Action } from '../../store/action';
import type { ActionOfType } from '../../store/app-action';
import type { Answer, FormAndInstance, FormInstance, QuestionAndAnswer } from './form';
import { type FormState, formReducer } from './form-reducer';

type Fields<Type extends keyof ActionOfType> = Partial<ActionOfType[Type]>;
const reduce = <Type extends keyof ActionOfType>(state: Partial<FormState>, type: Type, fields: Fields<Type>) =>
  formReducer({ ...formReducer(undefined, { type: '' }), ...state }, { ...fields, type } as Action);

const instance = (formInstanceId: number, more: Partial<FormInstance> = {}) =>
  ({ formInstanceId, localId: formInstanceId, formId: 1, ...more }) as FormInstance;
const answer = (questionId: number, more: Partial<Answer> = {}): Answer => ({ questionId, repeatId: 0, ...more });

/** What is known after a list was loaded. */
const list = (held: FormInstance[], formInstances: FormInstance[], goneInstances: FormInstance[] = []) =>
  reduce({ formInstances: held }, 'FORM_INSTANCE_LIST_LOADED', { formInstances, goneInstances, periods: [] })
    .formInstances;

it('forgets what is gone from the server, unless it waits on the device by now', () => {
  const waiting = instance(2, { isSavedOffline: true });
  expect(list([instance(1), waiting], [], [instance(1), instance(2)])).toEqual([waiting]);
});

it('keeps its instances when a list brings none, and those on other pages of the calendar', () => {
  const formInstances = [instance(1), instance(2)];
  expect(list(formInstances, [])).toBe(formInstances);
  const loaded = [instance(2), instance(3)];
  expect(list(formInstances, loaded)).toEqual([formInstances[0], ...loaded]);
});

it('knows a form that was saved while the others load, and puts them beside it', () => {
  const formInstance = instance(3);
  const { formInstances } = reduce({ formInstances: null }, 'FORM_ANSWER_SAVED', { formInstance });
  expect(formInstances).toEqual([formInstance]);
  const loaded = [instance(1), instance(2)];
  expect(list(formInstances!, loaded)).toEqual([formInstance, ...loaded]);
});

it('writes bulk answers into loaded answers only', () => {
  const formInstances = [
    instance(1, { answers: [answer(10, { answerId: 5, answerText: 'No' }), answer(11)] }),
    instance(2),
  ];
  const changed = [answer(10, { answerId: 5, answerText: 'Yes' }), answer(12)];
  const updatedFormInstances = [instance(1, { answers: changed, isComplete: true }), instance(2, { answers: changed })];
  expect(reduce({ formInstances }, 'FORM_BULK_ANSWER_SAVED', { updatedFormInstances }).formInstances).toMatchObject([
    { isComplete: true, answers: [changed[0], answer(11), changed[1]] },
    { answers: undefined },
  ]);
});

it('puts saved answers on new rows of the open form and leaves the others alone', () => {
  const row = (questionId: number, more: Partial<QuestionAndAnswer> = {}) =>
    ({ questionId, repeatId: 0, answerType: 'Numeric', isMandatory: true, ...more }) as QuestionAndAnswer;
  const ofItem = (plantId: number) =>
    row(3, { answerType: 'Equipment Category', equipment: { plantId, status: 'active' } as Equipment });
  const rows = [row(1, { isDirty: true }), row(2), ofItem(70), ofItem(71)];
  const open = { form: {}, questionsAndAnswers: rows, localId: 4 } as FormAndInstance;
  const formInstance = instance(9, {
    localId: 4,
    answers: [
      answer(1, { answerNumeric: 5 }),
      answer(3, { answerTypeIdentifier: 'Equipment Category', answerText: '71' }),
    ],
  });
  const saved = reduce({ selectedFormAndInstance: open }, 'FORM_DYNAMIC_FORM_SAVED', {
    sent: open,
    formInstance,
    answersStillRequireSignOff: true,
  }).selectedFormAndInstance!;
  expect(saved).toMatchObject({ formInstanceId: 9, numAnsweredQuestions: 2, isDirty: true });
  expect(saved.questionsAndAnswers[0]).toMatchObject({
    answer: { answerNumeric: 5 },
    isDirty: false,
    isRequireUserSignOff: true,
  });
  expect(saved.questionsAndAnswers.map((row, place) => row === rows[place])).toEqual([false, true, true, false]);
  expect(rows[0]).toEqual(row(1, { isDirty: true }));
});

it('offers the organisation’s form categories by name, behind all of them', () => {
  const organisationDetails = { formCategories: [{ name: 'cleaning' }, { name: 'Safety' }] } as never;
  const names = (state: FormState) => state.formCategoryList?.map(({ name }) => name);
  expect(names(reduce({}, 'ORGANISATION_DETAIL_LOADED', { organisationDetails }))).toEqual([
    'All',
    'Safety',
    'cleaning',
  ]);
});
