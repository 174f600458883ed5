import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, setOnline } from '../../../testing/stand-ins';
import { DynamicFormEpics } from './dynamic-form-epics';
import type { Form } from './form';
import { FormActions } from './form-actions';
import { FormOpening } from './form-opening';

it('starts a form with nothing that was meant for another, which did not open', () => {
  const navController = { provide: NavController, useValue: { navigateForward: vi.fn() } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, navController] });
  const epics = TestBed.inject(DynamicFormEpics);
  const store = openStore(
    epics.openFormAndInstance,
    epics.loadFormInstanceForOpeningForm,
    epics.processFormInstanceForOpeningForm,
  );
  const forms = [{ formId: 1, formCategory: 'Safety', questions: [] }] as unknown as Form[];
  store.dispatch(TestBed.inject(FormActions).availableFormListLoaded(forms));
  setOnline(false);

  const formOpening = TestBed.inject(FormOpening);
  const link = { parentTypeId: 4, parentId: 5, sourceTypeId: 20, sourceId: 7 };
  void formOpening.open({ formId: 2, formCategory: 'Incidents' }, { answerDate: '1', link });
  expect(store.getState().formState.selectedFormAndInstance).toBeNull();
  void formOpening.open({ formId: 1 });
  const { answerDate, ...open } = store.getState().formState.selectedFormAndInstance!;
  const noLink = { parentTypeId: null, parentId: null, sourceTypeId: null, sourceId: null };
  expect(open).toMatchObject({ formCategory: 'Safety', ...noLink });
  expect(Number(answerDate)).toBeGreaterThan(1);
});

it('leads back to where the first tap of two was', () => {
  const navController = { provide: NavController, useValue: { navigateForward: vi.fn() } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, navController] });
  const store = openStore();
  for (const previousPage of ['/taskDetail/5/0', '/dynamic-form']) {
    void TestBed.inject(FormOpening).open({ formId: 1 }, { previousPage });
  }
  expect(store.getState().previousPage).toBe('/taskDetail/5/0');
});
