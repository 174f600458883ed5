import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../../testing/stand-ins';
import { AppActions } from '../../store/app-actions';
import type { Answer, Form, FormInstance } from './form';
import { FormActions } from './form-actions';
import { createFormAndInstance, withNews, withRows } from './form-and-instance';
import { createPinnedInstance } from './form-instance-factory';
import { OpenFormNews } from './open-form-news';
import { buildQuestionList } from './question-list';

afterEach(() => vi.useRealTimers());

const answer = (questionId: number, answerText: string, more: Partial<Answer> = {}): Answer => ({
  questionId,
  repeatId: 0,
  answerText,
  ...more,
});

it('shows what others have answered on a page that was left open, under what has not reached the server', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const types = ['Short Text', 'Short Text', 'Short Text', 'CSH', 'Short Text'];
  const questions = types.map((answerType, index) => ({ questionId: index + 1, sequence: index, answerType }));
  const form = { formId: 1, questions } as Form;
  const instance: FormInstance = { formId: 1, localId: 4, formInstanceId: 500, actionRequired: 'loose' };
  const rows = buildQuestionList(form, [answer(1, 'a'), answer(2, 'b'), answer(3, 'c')], {} as never);
  const store = openStore();
  const formActions = TestBed.inject(FormActions);
  store.dispatch(formActions.formAndInstanceProcessed(withRows(createFormAndInstance(form, instance), rows)));
  TestBed.inject(AppActions).setOfflineData([
    { ...instance, answers: [answer(1, 'a', { isFromServer: true }), answer(2, 'waits')] },
  ]);
  formActions.saveDynamicForm({ ...rows[2], answer: answer(3, 'unsaved') });
  const theirs = [1, 2, 3].map(questionId => answer(questionId, 'theirs'));
  server.replies['/api/formInstances/detail'] = of({
    ...instance,
    actionRequired: 'mended',
    answers: [...theirs, answer(4, 'Yes')],
  });

  TestBed.inject(OpenFormNews)
    .load()
    .subscribe(news => store.dispatch(news));
  await settled();
  const open = store.getState().formState.selectedFormAndInstance!;
  expect(open.questionsAndAnswers.map(row => row.answer?.answerText)).toEqual([
    'theirs',
    'b',
    'unsaved',
    'Yes',
    undefined,
  ]);
  expect(open.questionsAndAnswers[4].shouldHide).toBe(false);
  expect(open.actionRequired).toBe('mended');
});

it('keeps a repeat that waits here apart from the one that a colleague has added meanwhile', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const types = ['Section', 'Short Text', 'Short Text'];
  const questions = types.map((answerType, index) => ({ questionId: index + 1, sequence: index, answerType }));
  const form = {
    formId: 1,
    questions: [{ ...questions[0], allowMultipleAnswers: true }, ...questions.slice(1)],
  } as Form;
  const instance: FormInstance = { formId: 1, localId: 4, formInstanceId: 500 };
  const [waits, theirs, remark] = [answer(2, 'waits'), answer(2, 'theirs'), answer(3, 'theirs')].map(one => ({
    ...one,
    repeatId: 1,
  }));
  const store = openStore();
  const open = withRows(createFormAndInstance(form, instance), buildQuestionList(form, [waits], {} as never));
  store.dispatch(TestBed.inject(FormActions).formAndInstanceProcessed({ ...open, isSavedOffline: true }));
  TestBed.inject(AppActions).setOfflineData([{ ...instance, answers: [waits] }]);
  server.replies['/api/formInstances/detail'] = of({ ...instance, answers: [theirs, remark] });
  TestBed.inject(OpenFormNews)
    .load()
    .subscribe(news => store.dispatch(news));
  await settled();
  const { questionsAndAnswers } = store.getState().formState.selectedFormAndInstance!;
  expect(questionsAndAnswers.flatMap(({ answer }) => answer?.answerText ?? [])).toEqual(['waits']);
});

it.each<[string, Partial<FormInstance>, Partial<Answer>, boolean | undefined]>([
  ['nobody has finished', {}, {}, true],
  ['a colleague has finished', { isComplete: true }, {}, undefined],
  ['still lacks initials', { isComplete: true }, { lastModifiedByStaffId: null }, true],
  ['was answered since', { isComplete: true }, { whenLastModifiedInMobile: 5 }, true],
])('wants a signature for what was entered in a form that %s', (_, news, more, wanted) => {
  const form = { formId: 1, questions: [{ questionId: 1, answerType: 'Short Text' }] } as Form;
  const answers = [answer(1, 'a', { lastModifiedByStaffId: 4, ...more })];
  const instance: FormInstance = { formId: 1, localId: 4, formInstanceId: 500 };
  const rows = buildQuestionList(form, answers, {} as never);
  const open = { ...withRows(createFormAndInstance(form, instance), rows), hasUnsignedChanges: true };
  const { hasUnsignedChanges, leftOut } = withNews(open, { ...instance, ...news, answers });
  expect([hasUnsignedChanges, leftOut]).toEqual(wanted ? [true, undefined] : [undefined, []]);
});

it.each([
  ['asks for the newest entries of a site’s register once it is open', false, 'Red'],
  ['asks for none where it opened with them', true, 'Green'],
])('%s', async (_, isNewest, expected) => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const form = { formId: 1, initialFormId: 1, questions: [{ questionId: 1, answerType: 'Short Text' }] } as Form;
  const listed: FormInstance = { formId: 1, initialFormId: 1, localId: 4, siteId: 3, answers: [answer(1, 'Green')] };
  const copy = { ...createPinnedInstance(listed, '1', 5), isNewest };
  server.replies['/api/formInstances/latest'] = of([{ ...listed, answers: [answer(1, 'Red')] }]);
  const store = openStore(TestBed.inject(OpenFormNews).renewRegister);
  const rows = buildQuestionList(form, copy.answers, {} as never);
  const open = withRows(createFormAndInstance(form, copy), rows);
  store.dispatch(TestBed.inject(FormActions).formAndInstanceProcessed(open));
  await vi.advanceTimersByTimeAsync(1);
  expect(server.requests).toEqual(isNewest ? [] : ['/api/formInstances/latest?siteId=3&pinned=1']);
  const shown = () => store.getState().formState.selectedFormAndInstance!.questionsAndAnswers[0].answer!.answerText;
  expect(shown()).toBe(expected);

  // on a screen that nobody touches
  server.replies['/api/formInstances/latest'] = of([{ ...listed, answers: [answer(1, 'Yellow')] }]);
  await vi.advanceTimersByTimeAsync(5 * 60_000);
  expect(shown()).toBe('Yellow');
});
