/*
 * Runs FormSignOff against the real store and form actions, with each dialog answered in advance:
 * the alert says "proceed" and the modal returns staff member 4. The tests put a form into the
 * store, press save and look at the arguments of the save action, or at its absence. They cover
 * the removal of empty repeats, the limited wait for equipment and a form that is left without a
 * signature.
 */
import { TestBed } from '@angular/core/testing';
import { AlertController } from '@ionic/angular/alert-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server } from '../../../testing/stand-ins';
import { EquipmentActions } from '../../equipment/equipment-actions';
import { Modals } from '../../services/modals';
import { PositionService } from '../../services/position-service';
import { LocalSettingsService } from '../../settings/local-settings-service';
import { SignedForms } from '../../workflow/signed-forms';
import type { Form, QuestionAndAnswer } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { createFormAndInstance, withRows } from '../engine/form-and-instance';
import { FormSignOff } from './form-sign-off';

/**
 * Each row is mandatory and stands alone as the last of its repeats. Without a text the answer is
 * null, which makes the row an open question.
 */
const row = (questionId: number, answerType: string, answerText?: string) =>
  ({
    questionId,
    answerType,
    isMandatory: true,
    repeatId: 0,
    lastRepeat: true,
    answer: answerText ? { questionId, repeatId: 0, answerText } : null,
  }) as QuestionAndAnswer;

const navigateBack = vi.fn();

beforeEach(() => {
  const alert = { present: async () => undefined, onDidDismiss: async () => ({ role: 'proceed' }) };
  // FormSignOff is listed because it is not provided in root. Location checks are switched off, so
  // the position service is never asked and can be an empty object, and both coordinates are saved
  // as null.
  TestBed.configureTestingModule({
    providers: [
      deviceAndServer,
      FormSignOff,
      { provide: NavController, useValue: { navigateBack } },
      { provide: AlertController, useValue: { create: async () => alert } },
      { provide: LocalSettingsService, useValue: { getAllowLocationChecks: async () => false } },
      { provide: Modals, useValue: { open: async () => ({ data: { staffId: 4 } }) } },
      { provide: PositionService, useValue: {} },
    ],
  });
});

it('saves a form as complete whose only open questions stand in repeats that are left empty', async () => {
  const store = openStore();
  const actions = TestBed.inject(FormActions);
  const questions = [row(1, 'Section'), row(2, 'Short Text', 'Kitchen'), row(3, 'Short Text', 'Ladder')];
  const form = { formId: 1, questions } as unknown as Form;
  // Adds two empty repeats: one of the ladder question alone, and one of the whole section with
  // its short text. The first ladder row gives up lastRepeat, since its repeat now follows it.
  const open = withRows(createFormAndInstance(form, { formId: 1, localId: 7 }), [
    ...questions.slice(0, 2),
    { ...questions[2], lastRepeat: false },
    { ...row(3, 'Short Text'), repeatId: 1 },
    { ...row(1, 'Section'), repeatId: 1, canBeDeleted: true },
    { ...row(2, 'Short Text'), repeatId: 1 },
  ]);
  store.dispatch(actions.formAndInstanceProcessed(open));
  // The spy lets the real action run; it just records the arguments.
  const save = vi.spyOn(actions, 'saveDynamicFormWithAudit');

  await TestBed.inject(FormSignOff).saveFromButton();
  expect(save).toHaveBeenCalledWith({ staffId: 4 }, true, null, null);
  // With the repeats gone, the rows equal the original three, so the ladder row must have got its
  // lastRepeat back as well.
  expect(store.getState().formState.selectedFormAndInstance?.questionsAndAnswers).toEqual(questions);
});

it('signs once the register of equipment is renewed, which it does not wait for long', async () => {
  // The limit on the wait is a timer, so the test moves the clock itself.
  vi.useFakeTimers();
  const store = openStore();
  const [actions, equipmentActions] = [TestBed.inject(FormActions), TestBed.inject(EquipmentActions)];
  const form = { formId: 1, questions: [row(1, 'Equipment Category')] } as unknown as Form;
  store.dispatch(actions.formAndInstanceProcessed(createFormAndInstance(form, { formId: 1, localId: 7 })));
  // Nothing is really saved, so the form stays unsigned and the second round can sign it again.
  const save = vi.spyOn(actions, 'saveDynamicFormWithAudit').mockReturnValue(undefined as never);
  // Two ways to end the wait. In the first round the renewal never finishes: after 2000 ms nothing
  // is saved, and a further 3000 ms pass the limit of 3000. In the second the list arrives, and
  // advancing by 0 ms merely lets the pending promises run.
  for (const renew of [
    () => vi.advanceTimersByTimeAsync(3000),
    async () => void (equipmentActions.equipmentListLoaded([]), await vi.advanceTimersByTimeAsync(0)),
  ]) {
    save.mockClear();
    equipmentActions.loadEquipmentList(7);
    // Not awaited, because it cannot finish until the clock is moved below.
    void TestBed.inject(FormSignOff).saveFromButton();
    await vi.advanceTimersByTimeAsync(2000);
    expect(save).not.toHaveBeenCalled();
    await renew();
    expect(save).toHaveBeenCalledOnce();
  }
  vi.useRealTimers();
});

it("leaves a colleague's declined permit unsigned after work on its action: nobody would correct it any more", async () => {
  const store = openStore();
  const actions = TestBed.inject(FormActions);
  const save = vi.spyOn(actions, 'saveDynamicFormWithAudit').mockReturnValue(undefined as never);
  const permit = { formId: 1, formInstanceId: 30, localId: 5, workflowContainerId: 7, isComplete: true };
  // The declined permit belongs to user 12.
  const childDetails = [{ ...permit, status: 'Declined', userId: 12 }];
  server.replies['/api/workflowContainer'] = of([{ workflowContainerId: 7, childDetails, childApprovalTasks: [] }]);
  const form = { formId: 1, questions: [row(1, 'Short Text', 'Pier 4')] } as unknown as Form;
  store.dispatch(actions.formAndInstanceProcessed(createFormAndInstance(form, permit)));

  // The permit is not locked, so a lock is not what keeps it from being signed.
  expect(await TestBed.inject(SignedForms).isLocked(permit, true)).toBe(false);
  await TestBed.inject(FormSignOff).saveFromButton();
  expect(save).not.toHaveBeenCalled();
  // Going back without a save marks the branch for forms that the user only helped with; the other
  // early exits of saveFromButton stay on the page.
  expect(navigateBack).toHaveBeenCalledOnce();
});
