import { TestBed } from '@angular/core/testing';
import { type Observable, of, throwError } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { openStore, settled } from '../../../testing/stand-ins';
import { PopUpService } from '../../services/pop-up-service';
import { BulkAnswerEpics } from './bulk-answer-epics';
import { prepareBulkAnswers } from './bulk-answers';
import type { Answer, Form, FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormSaving, type SavedInstance } from './form-saving';

const question = (questionId: number) => ({ questionId, answerType: 'Short Text', isMandatory: true });
const form = { formId: 1, questions: [question(1), question(2)] } as unknown as Form;
const answer = (questionId: number, repeatId = 0, answerId?: number): Answer => ({ questionId, repeatId, answerId });
const instance = (formInstanceId: number, ...answers: Answer[]): FormInstance => ({
  formId: 1,
  localId: formInstanceId,
  formInstanceId,
  answers,
});

it('writes an answer into the rows of a report, each form once, and says how many could not be saved', async () => {
  const send = vi.fn((sent: FormInstance): Observable<SavedInstance> => of(sent));
  const showToast = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: FormSaving, useValue: { send } },
      { provide: PopUpService, useValue: { showToast } },
    ],
  });
  const store = openStore(TestBed.inject(BulkAnswerEpics).saveBulkAnswers);
  const [twice, once] = [instance(10, answer(2, 0, 5), answer(2, 1, 6)), instance(20, answer(1), answer(2, 0, 7))];
  store.dispatch(TestBed.inject(FormActions).formInstanceListLoadedFromEpic([twice, once], false));
  const save = async () => {
    const rows = [
      { fi: twice, answers: [answer(2, 0, 5)] },
      { fi: once, answers: [answer(2, 0, 7)] },
      { fi: twice, answers: [answer(2, 1, 6)] },
      { fi: instance(30), answers: [answer(1)] },
    ];
    const changed = { ...answer(2), answerText: 'Dry' };
    TestBed.inject(FormActions).saveBulkAnswers(changed, rows, null, form, [], 1, 'Pacific/Auckland');
    await settled();
  };
  await save();
  expect(send.mock.calls.map(([sent]) => sent)).toMatchObject([
    { formInstanceId: 10, isComplete: false, answers: [{ answerId: 5, answerText: 'Dry' }, { answerId: 6 }] },
    { formInstanceId: 20, isComplete: true, answers: [{ answerId: 7 }] },
  ]);
  expect(store.getState().formState.formInstances).toMatchObject([
    { answers: [{ answerText: 'Dry' }, { answerText: 'Dry' }] },
    { isComplete: true, answers: [{ questionId: 1 }, { answerText: 'Dry' }] },
  ]);
  expect(showToast).toHaveBeenLastCalledWith({ message: 'Bulk changes saved' }, 2000);

  send.mockClear();
  send.mockReturnValueOnce(throwError(() => new Error('refused')));
  showToast.mockClear();
  await save();
  expect(send).toHaveBeenCalledTimes(2);
  expect(showToast).not.toHaveBeenCalled();
  expect(store.getState().alertMessage).toMatch(/^1 of 2 records could not be saved/);
  // what failed stays selected
  expect(store.getState().formReportState.bulkSave).toBe('failed');

  const theirs = { ...answer(2, 0, 5), answerText: 'Wet' };
  const others = { replaced: [{ mine: answer(2), theirs }], hasOpenedQuestions: false };
  send.mockReturnValueOnce(of({ ...twice, answers: [theirs], others }));
  await save();
  expect(store.getState().alertMessage).toMatch(/^1 of 2 records keep what others have answered/);
  expect(store.getState().formState.formInstances).toMatchObject([{ answers: [{ answerText: 'Wet' }, {}] }, {}]);

  TestBed.inject(FormActions).saveBulkAnswers(answer(2), [], null, form, [], 1, '');
  await settled();
  expect(showToast).toHaveBeenLastCalledWith({ message: 'ERROR saving bulk changes' }, 2000);
  expect(store.getState().formReportState.bulkSave).toBe('failed');
});

it.each([
  ['stays', 'Short Text', { answerText: 'Wet', notes: 'Ice on the ramp' }, { answerText: 'Dry' }, 'Ice on the ramp'],
  ['gives way to another', 'Short Text', { notes: 'Ice' }, { answerText: 'Dry', notes: 'Gritted' }, 'Gritted'],
  ['goes with the value it explains', 'Yes/No + Reason', { answerText: 'No', notes: 'Ice' }, { answerText: 'Yes' }, ''],
])('a note %s when the answer is changed in bulk', (_, answerTypeIdentifier, held, changed, notes) => {
  const former = { ...answer(1, 0, 5), answerTypeIdentifier, ...held, attachments: [{ attachmentId: 7 }] };
  const [{ answers }] = prepareBulkAnswers({
    answer: { ...answer(1), answerTypeIdentifier, ...changed },
    instancesToUpdate: [{ fi: instance(10, former), answers: [former] }],
    form,
  } as Parameters<typeof prepareBulkAnswers>[0]);
  // the photo stays, too; the server's note does, where a colleague has written one meanwhile
  const changedParts = 'notes' in changed ? ['value', 'notes'] : ['value'];
  expect(answers).toMatchObject([{ notes, attachments: [{ attachmentId: 7 }], changedParts }]);
});

it.each([
  [1, true],
  [0, false],
])('a form whose last check is set to %d in bulk is complete: %s', (answerNumeric, isComplete) => {
  const check = { ...answer(1), answerTypeIdentifier: 'CheckBox', answerNumeric };
  const [changed] = prepareBulkAnswers({
    answer: check,
    instancesToUpdate: [{ fi: instance(10), answers: [answer(1)] }],
    form: { questions: [{ ...question(1), answerType: 'CheckBox' }] },
  } as Parameters<typeof prepareBulkAnswers>[0]);
  expect(changed.isComplete).toBe(isComplete);
});
