// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { NEVER, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import { OfflineServiceProvider } from '../services/offline-service';
import { LoginActions } from '../signin/login-actions';
import type { User } from '../signin/user';
import type { Action } from '../store/action';
import { AppActions } from '../store/app-actions';
import type { AppStore } from '../store/app-store';
import { WorkflowActions } from './workflow-actions';
import type { WorkflowContainer } from './workflow-container';
import { WorkflowEpics } from './workflow-epics';

const permit = {
  workflowContainerId: 7,
  currentState: 'Submitted',
  childDetails: [{ formInstanceId: 30, formId: 3, status: 'Submitted' }],
  childApprovalTasks: [{ approvalTaskId: 1, entityId: 30, internalApprovers: '12,40' }],
} as WorkflowContainer;
const [submitted] = permit.childDetails;

const navigateForward = vi.fn(async () => true);
const presentOfflineAlert = vi.fn();
let store: AppStore;
let actions: Action[];

beforeEach(() => {
  navigateForward.mockClear();
  presentOfflineAlert.mockClear();
  actions = [];
  TestBed.configureTestingModule({
    providers: [deviceAndServer, { provide: NavController, useValue: { navigateForward } }],
  });
  TestBed.inject(OfflineServiceProvider).presentOfflineAlert = presentOfflineAlert;
  const epics = TestBed.inject(WorkflowEpics);
  store = openStore(epics.retrieveAndSelectWorkflowContainer, epics.selectWorkflowContainer, action$ => {
    action$.subscribe(action => actions.push(action));
    return NEVER;
  });
  TestBed.inject(LoginActions).userLoadedFromServer({ userId: 40, organisationId: 1 } as User);
});

const open = (formInstanceId?: number, force = true) =>
  TestBed.inject(WorkflowActions).retrieveAndSelectWorkflowContainer(7, formInstanceId, 3, force);

it.each([
  ['what waits for their decision, with its newest answers', permit, 30, 'workflow-review'],
  ['a void workflow', { ...permit, currentState: 'Void' }, 30, 'workflow-container'],
  ['a declined form', { ...permit, childDetails: [{ ...submitted, status: 'Declined' }] }, 30, 'workflow-container'],
  ['what others decide', { ...permit, childApprovalTasks: null }, 30, 'workflow-container'],
  ['a form that is not begun', permit, undefined, 'workflow-container'],
])('leads an approver to %s', async (_, container, formInstanceId, page) => {
  server.reply$ = of([container]);
  open(formInstanceId);
  await settled();
  const openAsApprover = !!formInstanceId && !!container.childApprovalTasks;
  const state = expect.objectContaining({ openAsApprover });
  expect(navigateForward.mock.calls).toEqual([[page, { state }]]);
  const opened = actions.filter(({ type }) => type === 'FORM_OPEN_FORM_AND_INSTANCE');
  expect(opened).toMatchObject(
    page === 'workflow-review' ? [{ forceFormInstanceLoad: true, attachedToWorkflowContainerId: 7 }] : [],
  );
  expect(store.getState().workflowContainerState.loadingWorkflowContainer).toBe(false);
});

it.each([
  ['there is no such workflow', () => (server.reply$ = of([]))],
  ['the server cannot be reached and the device has no copy', () => (server.reply$ = throwError(() => new Error()))],
  ['there is no network', () => setOnline(false)],
])('stays where it is and says so when %s', async (_, prepare) => {
  prepare();
  open(30);
  await settled();
  expect(navigateForward).not.toHaveBeenCalled();
  expect(presentOfflineAlert.mock.calls.length).toBe(server.requests.length ? 0 : 1);
  expect(actions.filter(({ type }) => type === 'UPDATE_ALERT_MESSAGE')).toHaveLength(server.requests.length);
  expect(store.getState().workflowContainerState.loadingWorkflowContainer).toBe(false);
});

it('leaves somebody alone who went elsewhere while it loaded', async () => {
  const reply$ = new Subject();
  server.reply$ = reply$;
  open(30);
  TestBed.inject(AppActions).setCurrentPage('formPage');
  reply$.next([permit]);
  await settled();
  expect(navigateForward).not.toHaveBeenCalled();
});

it('asks the server again only when it must, and keeps its reply for a time without one', async () => {
  server.reply$ = of([permit]);
  open(30);
  await settled();
  open(30, false);
  await settled();
  expect(server.requests).toHaveLength(1);
  server.reply$ = throwError(() => new Error('no reply'));
  open(30);
  await settled();
  expect(navigateForward).toHaveBeenCalledTimes(3);
});
