import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { type Observable, of, throwError } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server, setOnline } from '../../../testing/stand-ins';
import { LoginActions } from '../../signin/login-actions';
import type { User } from '../../signin/user';
import { AppActions } from '../../store/app-actions';
import { DynamicFormEpics } from './dynamic-form-epics';
import type { Form } from './form';
import { FormActions } from './form-actions';
import { FormOpening, type Opening } from './form-opening';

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

const form = { formInstanceId: 30, formId: 1, userId: 12, isLocked: false };
const workflow = (currentState: string, status = currentState, more = {}) =>
  of([{ workflowContainerId: 7, currentState, childDetails: [{ ...form, status, ...more }], childApprovalTasks: [] }]);

it.each<[string, Observable<unknown>, string, Opening?]>([
  ['a permit that was sent for approval', workflow('Submitted'), 'read-only-dynamic-form'],
  ['the same for its action', workflow('Submitted'), 'read-only-dynamic-form', { isForAction: true }],
  [
    'a permit that somebody has approved',
    workflow('Approved', 'Approved', { isLocked: true }),
    'read-only-dynamic-form',
  ],
  ['their own permit that was declined', workflow('Declined', 'Declined', { userId: 40 }), 'dynamic-form'],
  ["a colleague's that was declined", workflow('Declined'), 'read-only-dynamic-form'],
  ['the same for its action', workflow('Declined'), 'dynamic-form', { isForAction: true }],
  ['a permit that nobody was asked to approve', workflow('New'), 'dynamic-form'],
  ['a void permit', workflow('Void', 'New'), 'read-only-dynamic-form'],
  ['a permit of which nobody can tell', throwError(() => new Error('no reply')), 'read-only-dynamic-form'],
])('opens %s on the right page', async (_, reply$, page, opening) => {
  const navigateForward = vi.fn();
  const navController = { provide: NavController, useValue: { navigateForward } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, navController] });
  openStore();
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 40 } as User);
  server.replies['/api/workflowContainer'] = reply$;
  const permit = { formId: 1, formInstanceId: 30, workflowContainerId: 7, isComplete: true };
  await TestBed.inject(FormOpening).open(permit, opening);
  const navigation = page === 'dynamic-form' ? undefined : { state: { isLocked: true } };
  expect(navigateForward).toHaveBeenLastCalledWith(page, navigation);
  await TestBed.inject(FormOpening).open({ ...permit, isComplete: false });
  expect(navigateForward).toHaveBeenLastCalledWith('dynamic-form', undefined);
});

it('sends a permit that was signed without a network before it opens, and leads to its workflow', async () => {
  const navigateForward = vi.fn();
  const navController = { provide: NavController, useValue: { navigateForward } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, navController] });
  const store = openStore();
  const formActions = TestBed.inject(FormActions);
  const permit = { formId: 1, localId: 5, isComplete: true, isSavedOffline: true };
  const forms = [{ formId: 1, questions: [], approvalTemplate: { isActive: true } }] as unknown as Form[];
  store.dispatch(formActions.availableFormListLoaded(forms));
  TestBed.inject(AppActions).setOfflineData([permit]);
  const opening = TestBed.inject(FormOpening).open(permit, { previousPage: 'home' });
  const sent = { ...permit, formInstanceId: 30, workflowContainerId: 7, isSavedOffline: false };
  formActions.updateFormInstance(sent, null, 0, null);
  await opening;
  expect(store.getState()).toMatchObject({
    previousPage: 'home',
    workflowContainerState: { selectedWorkflowContainerId: 7 },
  });
  expect(navigateForward).not.toHaveBeenCalled();
});
