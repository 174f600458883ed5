/*
 * Checks which earlier answer is recorded as the one the user changed when a colleague's answer
 * arrives just before theirs. Each case opens a form showing Yes, lets No replace it, moves the
 * clock on and answers NA by card or popup. The store then has to name the answer the user had
 * been able to read.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { deviceAndServer, openStore, settled } from '../../../testing/stand-ins';
import { TaskEditors } from '../../tasks/task-editors';
import { AnswerPopup } from '../answers/answer-popup';
import { EditNote } from '../answers/edit-note';
import type { AnswerEditResult } from '../engine/fill-answer';
import type { Answer, Form, FormInstance, QuestionAndAnswer } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { createFormAndInstance, withRows } from '../engine/form-and-instance';
import { FormAnswering } from './form-answering';

const SECOND = 1000;
const answer = (answerText: string): Answer => ({ questionId: 1, repeatId: 0, answerText });

// With a reading time of 2000 ms, a tap after 1000 ms still counts as made on Yes, one after 3000
// ms on No. An open editor keeps the row it was given, so the delay does not matter there.
it.each([
  ['a tap on the card', 1, false, 'Yes'],
  ['a tap on the card', 3, false, 'No'],
  ['an editor that was open before', 3, true, 'Yes'],
])('takes for seen what was there to be read: %s, %d s after a colleague', async (_, seconds, isEdited, seen) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  let close!: (result: AnswerEditResult) => void;
  const edit = () => new Promise(resolve => (close = resolve));
  TestBed.configureTestingModule({
    providers: [
      ...deviceAndServer,
      FormAnswering,
      { provide: AnswerPopup, useValue: { edit } },
      { provide: EditNote, useValue: {} },
      { provide: TaskEditors, useValue: {} },
    ],
  });
  const store = openStore();
  const row = { questionId: 1, repeatId: 0, answerType: 'Yes/No', answer: answer('Yes') } as QuestionAndAnswer;
  const instance: FormInstance = { formId: 1, localId: 4, formInstanceId: 500 };
  const open = withRows(createFormAndInstance({ formId: 1 } as Form, instance), [row]);
  const formActions = TestBed.inject(FormActions);
  store.dispatch(formActions.formAndInstanceProcessed(open));
  // Has to exist before the colleague's answer arrives, since it notes replaced answers by
  // comparing successive states of the form.
  const answering = TestBed.inject(FormAnswering);
  const shown = () => store.getState().formState.selectedFormAndInstance!.questionsAndAnswers[0];

  // Runs synchronously as far as the popup's edit, so close is already set when it is called
  // below.
  const edited = isEdited && answering.editAnswer(row);
  store.dispatch(formActions.openFormRenewed({ ...instance, answers: [answer('No')] }));
  vi.setSystemTime(Date.now() + seconds * SECOND);
  const result = { value: 'NA', attachments: [] };
  if (isEdited) close(result);
  else void answering.applyChange({ question: shown(), updateData: { data: result } });
  await edited;
  await settled();
  expect(shown().answer).toMatchObject({ answerText: 'NA', changedFrom: [{ answerText: seen }] });
});
