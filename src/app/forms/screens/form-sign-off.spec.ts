import { TestBed } from '@angular/core/testing';
import { AlertController } from '@ionic/angular/alert-controller';
import { expect, it, vi } from 'vitest';
import { openStore } from '../../../testing/stand-ins';
import { Modals } from '../../services/modals';
import { PositionService } from '../../services/position-service';
import { LocalSettingsService } from '../../settings/local-settings-service';
import type { Form, QuestionAndAnswer } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { createFormAndInstance, withRows } from '../engine/form-and-instance';
import { FormSignOff } from './form-sign-off';

const row = (questionId: number, answerType: string, answerText?: string) =>
  ({
    questionId,
    answerType,
    isMandatory: true,
    repeatId: 0,
    lastRepeat: true,
    answer: answerText ? { questionId, repeatId: 0, answerText } : null,
  }) as QuestionAndAnswer;

it('saves a form as complete whose only open questions stand in repeats that are left empty', async () => {
  const alert = { present: async () => undefined, onDidDismiss: async () => ({ role: 'proceed' }) };
  TestBed.configureTestingModule({
    providers: [
      FormSignOff,
      { provide: AlertController, useValue: { create: async () => alert } },
      { provide: LocalSettingsService, useValue: { getAllowLocationChecks: async () => false } },
      { provide: Modals, useValue: { open: async () => ({ data: { staffId: 4 } }) } },
      { provide: PositionService, useValue: {} },
    ],
  });
  const store = openStore();
  const actions = TestBed.inject(FormActions);
  const questions = [row(1, 'Section'), row(2, 'Short Text', 'Kitchen'), row(3, 'Short Text', 'Ladder')];
  const form = { formId: 1, questions } as unknown as Form;
  const open = withRows(createFormAndInstance(form, { formId: 1, localId: 7 }), [
    ...questions.slice(0, 2),
    { ...questions[2], lastRepeat: false },
    { ...row(3, 'Short Text'), repeatId: 1 },
    { ...row(1, 'Section'), repeatId: 1, canBeDeleted: true },
    { ...row(2, 'Short Text'), repeatId: 1 },
  ]);
  store.dispatch(actions.formAndInstanceProcessed(open));
  const save = vi.spyOn(actions, 'saveDynamicFormWithAudit');

  await TestBed.inject(FormSignOff).saveFromButton();
  expect(save).toHaveBeenCalledWith({ staffId: 4 }, true, null, null);
  expect(store.getState().formState.selectedFormAndInstance?.questionsAndAnswers).toEqual(questions);
});
