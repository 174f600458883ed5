import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { of, Subject, throwError } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import { NetworkService } from '../services/network-service';
import type { Action } from '../store/action';
import type { AppStore } from '../store/app-store';
import type { Staff } from './staff';
import { StaffActions } from './staff-actions';
import { StaffEpics } from './staff-epics';
import type { Supplier } from './supplier';
import { SupplierActions } from './supplier-actions';
import { SupplierEpics } from './supplier-epics';

let store: AppStore;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  store = openStore(
    TestBed.inject(StaffEpics).addModifyStaff,
    TestBed.inject(StaffEpics).loadStaffList,
    TestBed.inject(StaffEpics).storeSavedStaff,
    TestBed.inject(SupplierEpics).loadSupplierDetail,
    TestBed.inject(SupplierEpics).loadSupplierList,
    TestBed.inject(SupplierEpics).saveSupplier,
    TestBed.inject(SupplierEpics).storeSavedSupplier,
  );
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation } } as Action);
  store.dispatch(TestBed.inject(StaffActions).staffListLoaded([ana]));
  store.dispatch(TestBed.inject(SupplierActions).supplierListLoaded([acme]));
});

const organisation = { organisationId: 7 };
const ana = { staffId: 5, organisationId: 7, firstName: 'Ana', lastName: 'Lee', pin: '1001' } as Staff;
const acme = { supplierId: 3, organisationId: 7, name: 'Acme' } as Supplier;

describe.each([
  {
    what: 'a person',
    save: () => TestBed.inject(StaffActions).addModifyStaff({ ...ana, pin: '2002' }),
    refusal: 'Ana Lee could not be saved',
  },
  {
    what: 'a supplier',
    save: () => TestBed.inject(SupplierActions).saveSupplier({ ...acme, notes: 'Rings first' }),
    refusal: 'Acme could not be saved',
  },
])('saving $what', ({ save, refusal }) => {
  it.each([
    ['refuses', throwError(() => new HttpErrorResponse({ status: 500 }))],
    ['is under maintenance', of(null)],
  ])('says that it failed when the server %s', async (_, reply$) => {
    server.reply$ = reply$;
    save();
    await settled();
    const { staffState, supplierState, toastMessage } = store.getState();
    expect(toastMessage).toBe(refusal);
    expect([staffState.staffList, supplierState.supplierList]).toEqual([[ana], [acme]]);
  });

  it('says nothing to whoever has signed in since', async () => {
    const late$ = new Subject<null>();
    server.reply$ = late$;
    save();
    store.dispatch({ type: 'USER_LOGOUT' });
    late$.next(null);
    await settled();
    expect(store.getState().toastMessage).toBeNull();
  });
});

it('makes a new person once, also when the first reply is lost', async () => {
  const posted: Staff[] = [];
  const mia = { ...ana, staffId: -1, firstName: 'Mia' };
  const network = TestBed.inject(NetworkService);
  vi.spyOn(network, 'post').mockImplementation((_, staff) => {
    posted.push(staff as Staff);
    return posted.length === 1 ? throwError(() => new HttpErrorResponse({ status: 0 })) : of(staff as never);
  });
  server.reply$ = of([ana, { ...mia, staffId: 6 }]);
  for (const pin of ['1002', '1003']) {
    TestBed.inject(StaffActions).addModifyStaff({ ...mia, pin });
    await settled();
  }
  expect(posted).toMatchObject([
    { staffId: -1, pin: '1002' },
    { staffId: 6, pin: '1003' },
  ]);
});

it('takes no earlier record from a list that was asked for before a save', async () => {
  const early$ = new Subject<Staff[]>();
  server.reply$ = early$;
  TestBed.inject(StaffActions).loadStaffList(7);
  const saved = { ...ana, pin: '2002' };
  server.reply$ = of(saved);
  TestBed.inject(StaffActions).addModifyStaff(saved);
  server.reply$ = of([saved]);
  await settled();
  early$.next([ana]);
  await settled();
  expect(store.getState().staffState.staffList).toMatchObject([{ pin: '2002' }]);
});

it('knows what was saved when the lists are loaded again without a network', async () => {
  device.stored = { staffs: [ana], suppliers: [acme] };
  const savedStaff = { ...ana, pin: '2002' };
  server.reply$ = of(savedStaff);
  TestBed.inject(StaffActions).addModifyStaff(savedStaff);
  const savedSupplier = { ...acme, notes: 'Rings first' };
  server.reply$ = of(savedSupplier);
  TestBed.inject(SupplierActions).saveSupplier(savedSupplier);
  await settled();
  setOnline(false);
  TestBed.inject(StaffActions).loadStaffList(7);
  TestBed.inject(SupplierActions).loadSupplierList(7);
  await settled();
  const { staffState, supplierState } = store.getState();
  expect(staffState.staffList).toMatchObject([{ pin: '2002' }]);
  expect(supplierState.supplierList).toEqual([savedSupplier]);
});

it('shows the supplier that was opened last, whatever the server answers about others meanwhile', async () => {
  const replies = [new Subject<Supplier[]>(), new Subject<Supplier[]>()];
  const bolt = { ...acme, supplierId: 4, name: 'Bolt' };
  const saved$ = new Subject<Supplier>();
  server.reply$ = saved$;
  TestBed.inject(SupplierActions).saveSupplier(acme);
  for (const [place, supplier] of [acme, bolt].entries()) {
    server.reply$ = replies[place];
    TestBed.inject(SupplierActions).selectSupplier(supplier);
  }
  saved$.next(acme);
  replies[0].next([acme]);
  await settled();
  expect(store.getState().supplierState.selectedSupplier).toBeNull();
  replies[1].next([]);
  await settled();
  expect(store.getState().supplierState.selectedSupplier).toBe(bolt);
});
