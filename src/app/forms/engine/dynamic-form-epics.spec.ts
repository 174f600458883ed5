// @vitest-environment happy-dom
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, openStore, server, settled } from '../../../testing/stand-ins';
import type { Equipment } from '../../equipment/equipment';
import { EquipmentActions } from '../../equipment/equipment-actions';
import { Configuration } from '../../store/configuration';
import { DynamicFormEpics } from './dynamic-form-epics';
import type { Form, FormInstance } from './form';
import { FormActions } from './form-actions';

const known = [{ plantId: 1, name: 'Oven' }] as Equipment[];

it.each([
  ['opens', 'was added since', of([...known, { plantId: 2, name: 'Fridge' }]), null],
  ['does not open', 'was removed', of(known), /removed from the system/],
  ['does not open', 'nobody tells of', throwError(() => new HttpErrorResponse({ status: 500 })), /at the moment/],
])('%s a form with a reading of an item that %s', async (_, _item, reply$, alert) => {
  server.reply$ = reply$;
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(DynamicFormEpics).processFormInstanceForOpeningForm);
  TestBed.inject(EquipmentActions).equipmentListLoadedFromEpic(known);
  const answerTypeIdentifier = Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE;
  const answers = [{ questionId: 5, repeatId: 0, answerTypeIdentifier, answerText: '2' }];
  const instance = { formInstanceId: 9, formId: 3, answers } as FormInstance;
  const form = { formId: 3, questions: [] } as unknown as Form;
  store.dispatch(TestBed.inject(FormActions).formInstanceLoadedForOpeningForm(form, instance, null, false, false));
  await settled();
  const { alertMessage, formState } = store.getState();
  expect(formState.selectedFormAndInstance?.formInstanceId).toBe(alert ? undefined : 9);
  expect(alertMessage ?? '').toMatch(alert ?? /^$/);
});
