import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { defer, type Observable, of, Subject, throwError } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import { PopUpService } from '../services/pop-up-service';
import type { Action } from '../store/action';
import type { AppStore } from '../store/app-store';
import type { ReportDefinition } from './form-report';
import { FormReportActions } from './form-report-actions';
import { FormReportEpics } from './form-report-epics';

const report = (formReportId: number) => ({
  formReportId,
  reportDetail: { formId: formReportId * 10, selectedQuestions: [] },
});
const stored = (formReportId: number) => ({
  formReportId,
  reportDetail: JSON.stringify(report(formReportId).reportDetail),
});
const add = () =>
  TestBed.inject(FormReportActions).addFormReport(7, 8, report(5).reportDetail as unknown as ReportDefinition);
const remove = () => TestBed.inject(FormReportActions).formReportDelete(3, 8);
/** A list for who asks, and something else for who sends a new one. */
const listAnd = (reports: object[], added$: Observable<unknown>) =>
  defer(() => (server.requests.at(-1)!.includes('?') ? of(reports) : added$));
const lost$ = throwError(() => new HttpErrorResponse({ status: 0 }));
const showToast = vi.fn();
let store: AppStore;

beforeEach(async () => {
  TestBed.configureTestingModule({ providers: [deviceAndServer, { provide: PopUpService, useValue: { showToast } }] });
  const { addFormReport, deleteFormReport, loadFormReportList, storeFormReports } = TestBed.inject(FormReportEpics);
  store = openStore(addFormReport, deleteFormReport, loadFormReportList, storeFormReports);
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 8 } } as Action);
  store.dispatch({
    type: 'ORGANISATION_DETAIL_LOADED',
    organisationDetails: { organisation: { organisationId: 7 } },
  } as Action);
  server.replies = { '/api/formReports': of([stored(3), stored(4)]) };
  TestBed.inject(FormReportActions).loadFormReportList(7, 8);
  await settled();
});

const held = () => store.getState().formReportState.formReportList!.map(({ formReportId }) => formReportId);

it('adds a report and deletes one, also in the copy of the device', async () => {
  server.replies = { '/api/formReports': listAnd([], of(stored(5))), '/api/formReports/delete': of(stored(3)) };
  add();
  await settled();
  remove();
  await settled();
  expect(held()).toEqual([4, 5]);
  expect(device.stored['reportList']).toEqual([report(4), report(5)]);
  expect(showToast).toHaveBeenCalledWith({ message: 'Form report deleted' }, 3000);
});

it('is not misled by a list that was on its way meanwhile', async () => {
  const late$ = new Subject();
  server.replies = {
    '/api/formReports/delete': of(stored(3)),
    '/api/formReports': late$,
  };
  TestBed.inject(FormReportActions).loadFormReportList(7, 8);
  remove();
  late$.next([stored(3), stored(4)]);
  await settled();
  expect(held()).toEqual([4]);
});

it('looks what became of a request whose reply was lost', async () => {
  server.replies = { '/api/formReports/delete': lost$, '/api/formReports': of([stored(4)]) };
  remove();
  await settled();
  expect(held()).toEqual([4]);
  expect(showToast).toHaveBeenLastCalledWith({ message: 'Form report deleted' }, 3000);
});

it('makes one report though the server falls silent over it', async () => {
  const requests = () => server.requests.filter(path => path === '/api/formReports').length;
  server.replies['/api/formReports'] = defer(() => {
    if (requests()) server.replies['/api/formReports'] = lost$;
    return server.requests.at(-1)!.includes('?') ? of([]) : lost$;
  });
  add();
  await settled();
  expect(store.getState().toastMessage).toBe(
    'The server has not answered. Please try again: nothing will be saved twice.',
  );
  server.replies['/api/formReports'] = of([stored(5)]);
  add();
  await settled();
  expect(held()).toEqual([3, 4, 5]);
  expect(requests()).toBe(1);
});

it('says so when the form has another report already', async () => {
  const other = { ...report(5).reportDetail, historicDaysToLoad: 30 };
  server.replies['/api/formReports'] = of([{ formReportId: 5, reportDetail: JSON.stringify(other) }]);
  add();
  await settled();
  expect(store.getState().toastMessage).toBe('The form report could not be saved: This form has a report already');
});

it.each([
  ['refuses', throwError(() => new HttpErrorResponse({ status: 500 }))],
  ['is under maintenance', of(null)],
])('says so when the server %s, and brings back what was not deleted', async (_, reply$) => {
  server.replies['/api/formReports/delete'] = reply$;
  remove();
  expect(held()).toEqual([4]);
  await settled();
  expect(held()).toEqual([3, 4]);
  expect(store.getState().toastMessage).toBe('The form report could not be deleted');

  server.replies['/api/formReports'] = listAnd([stored(3), stored(4)], reply$);
  add();
  await settled();
  const { formReportState, toastMessage } = store.getState();
  expect([formReportState.isAddingReport, toastMessage]).toEqual([false, 'The form report could not be saved']);
  expect(held()).toEqual([3, 4]);
});
