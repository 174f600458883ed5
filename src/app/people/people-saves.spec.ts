import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { defer, type Observable, of, Subject, throwError } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../testing/stand-ins';
import { NetworkService } from '../services/network-service';
import { rebaseChanges } from '../services/whole-records';
import type { Action } from '../store/action';
import type { AppStore } from '../store/app-store';
import type { Staff } from './staff';
import { StaffActions } from './staff-actions';
import { StaffEpics } from './staff-epics';
import { staffLists } from './staff-service';
import type { Supplier } from './supplier';
import { SupplierActions } from './supplier-actions';
import { SupplierEpics } from './supplier-epics';

let store: AppStore;
/** What was sent, and what comes of it: as a rule, the record itself. */
let posted: object[];
let saved$: Observable<unknown> | undefined;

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
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u1' } } as Action);
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 8 } } as Action);
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails: { organisation } } as Action);
  store.dispatch(TestBed.inject(StaffActions).staffListLoaded([ana]));
  store.dispatch(TestBed.inject(SupplierActions).supplierListLoaded([acme]));
  server.replies = { '/api/staffs': of([ana]), '/api/suppliers': of([acme]) };
  posted = [];
  saved$ = undefined;
  vi.spyOn(TestBed.inject(NetworkService), 'post').mockImplementation((_, record) => {
    posted.push(record as object);
    return (saved$ ?? of(record)) as Observable<never>;
  });
});

const organisation = { organisationId: 7 };
const ana = {
  staffId: 5,
  organisationId: 7,
  firstName: 'Ana',
  lastName: 'Lee',
  pin: '1001',
  position: 'Cooks, Night',
  lastModifiedByUserId: 8,
} as Staff;
const acme = { supplierId: 3, organisationId: 7, name: 'Acme', goodsSupplied: 'Milk|Eggs' } as Supplier;
const saveStaff = (changes: Partial<Staff>) => TestBed.inject(StaffActions).addModifyStaff({ ...ana, ...changes }, ana);
const saveSupplier = (changes: Partial<Supplier>) =>
  TestBed.inject(SupplierActions).saveSupplier({ ...acme, ...changes }, acme);

describe.each([
  {
    what: 'a person',
    path: '/api/staffs',
    save: () => saveStaff({ pin: '2002', position: 'Cooks,Managers' }),
    refusal: 'Ana Lee could not be saved',
    elsewhere: { ...ana, phone: '021', position: 'Cooks, Night,First aiders', lastModifiedByUserId: 9 },
    merged: { ...ana, phone: '021', pin: '2002', position: 'Cooks,First aiders,Managers' },
  },
  {
    what: 'a supplier',
    path: '/api/suppliers',
    save: () => saveSupplier({ notes: 'Rings first', goodsSupplied: 'Milk' }),
    refusal: 'Acme could not be saved',
    elsewhere: { ...acme, fax: '04', goodsSupplied: 'Milk|Eggs|Bread' },
    merged: { ...acme, fax: '04', notes: 'Rings first', goodsSupplied: 'Milk|Bread' },
  },
])('saving $what', ({ path, save, refusal, elsewhere, merged }) => {
  it.each([
    ['fails', throwError(() => new HttpErrorResponse({ status: 500 })), ''],
    [
      'says why',
      throwError(() => new HttpErrorResponse({ status: 403, error: { Error: { message: 'Not yours' } } })),
      ': Not yours',
    ],
    ['is under maintenance', of(null), ''],
  ])('says that it failed when the server %s', async (_, reply$, reason) => {
    saved$ = reply$;
    save();
    await settled();
    const { staffState, supplierState, toastMessage } = store.getState();
    expect(toastMessage).toBe(refusal + reason);
    expect([staffState.staffList, supplierState.supplierList]).toEqual([[ana], [acme]]);
  });

  it('says nothing to whoever has signed in since', async () => {
    const late$ = new Subject<null>();
    saved$ = late$;
    save();
    await settled();
    store.dispatch({ type: 'USER_LOGOUT' });
    late$.next(null);
    await settled();
    expect(store.getState().toastMessage).toBeNull();
  });

  it('sends nothing for whoever has signed out before the server has told what it has', async () => {
    const late$ = new Subject();
    server.replies[path] = late$;
    save();
    store.dispatch({ type: 'USER_LOGOUT' });
    late$.next([elsewhere]);
    await settled();
    expect(posted).toEqual([]);
  });

  it('keeps what others have changed, and sends nothing while the server does not tell', async () => {
    server.replies[path] = of(null);
    save();
    await settled();
    expect(posted).toEqual([]);
    server.replies[path] = of([elsewhere]);
    // which only its lost reply would have said
    saved$ = defer(() => {
      server.replies[path] = of([merged]);
      throw new HttpErrorResponse({ status: 0 });
    });
    save();
    await settled();
    expect(posted).toEqual([merged]);
    expect(store.getState().toastMessage).not.toContain(refusal);
  });
});

it('shows in an editor whose record arrives late what both have made of a list', () => {
  const rebase = rebaseChanges(staffLists);
  const changes = { position: 'Cooks,Night,Managers', phone: '021' };
  const arrived = { ...ana, position: 'Night,First aiders', phone: '04' };
  expect(rebase(arrived, { source: ana, value: changes })).toEqual({
    position: 'Night,First aiders,Managers',
    phone: '021',
  });
});

it('counts a person as saved whom the server has although its reply was lost', async () => {
  const mia = { staffId: -1, firstName: 'Mia' };
  const made = { ...ana, ...mia, staffId: 6 };
  saved$ = defer(() => {
    server.replies['/api/staffs'] = of([ana, made]);
    throw new HttpErrorResponse({ status: 0 });
  });
  TestBed.inject(StaffActions).addModifyStaff({ ...ana, ...mia }, { ...ana, staffId: -1 });
  await settled();
  expect(store.getState().staffState).toMatchObject({ staffSave: 'saved', staffList: [{ staffId: 5 }, made] });
});

it('makes a new person once, also when the first reply is lost', async () => {
  device.stored = { staffs: [ana] };
  const mia = { staffId: -1, firstName: 'Mia' };
  saved$ = throwError(() => new HttpErrorResponse({ status: 0 }));
  saveStaff({ ...mia, pin: '1002' });
  await settled();
  saved$ = undefined;
  // the device's copy knows nothing of her
  server.replies['/api/staffs'] = throwError(() => new HttpErrorResponse({ status: 0 }));
  saveStaff({ ...mia, pin: '1003' });
  await settled();
  server.replies['/api/staffs'] = of([ana, { ...ana, ...mia, staffId: 6 }]);
  saveStaff({ ...mia, pin: '1004' });
  await settled();
  expect(posted).toMatchObject([
    { staffId: -1, pin: '1002' },
    { staffId: 6, pin: '1004' },
  ]);
});

it('takes no earlier record from a list that was asked for before a save', async () => {
  const early$ = new Subject<Staff[]>();
  server.replies['/api/staffs'] = early$;
  TestBed.inject(StaffActions).loadStaffList(7);
  server.replies['/api/staffs'] = of([ana]);
  saveStaff({ pin: '2002' });
  server.replies['/api/staffs'] = of([{ ...ana, pin: '2002' }]);
  await settled();
  early$.next([ana]);
  await settled();
  expect(store.getState().staffState.staffList).toMatchObject([{ pin: '2002' }]);
});

it('knows what was saved when the lists are loaded again without a network', async () => {
  device.stored = { staffs: [ana], suppliers: [acme] };
  saveStaff({ pin: '2002' });
  saveSupplier({ notes: 'Rings first' });
  await settled();
  setOnline(false);
  store.dispatch({ type: 'USER_LOGOUT' });
  TestBed.inject(StaffActions).loadStaffList(7);
  TestBed.inject(SupplierActions).loadSupplierList(7);
  await settled();
  const { staffState, supplierState } = store.getState();
  expect(staffState.staffList).toMatchObject([{ pin: '2002' }]);
  expect(supplierState.supplierList).toEqual([{ ...acme, notes: 'Rings first' }]);
});

it('shows the supplier that was opened last, as the server has it by now, whatever it says of others', async () => {
  const replies = [new Subject<Supplier[]>(), new Subject<Supplier[]>()];
  const bolt = { ...acme, supplierId: 4, name: 'Bolt' };
  for (const [place, supplier] of [acme, bolt].entries()) {
    server.replies['/api/suppliers'] = replies[place];
    TestBed.inject(SupplierActions).selectSupplier(supplier);
  }
  const selected = () => store.getState().supplierState.selectedSupplier;
  replies[0].next([acme]);
  await settled();
  expect(selected()).toBe(bolt);
  replies[1].next([{ ...bolt, notes: 'Closed on Mondays' }]);
  await settled();
  expect(selected()).toMatchObject({ supplierId: 4, notes: 'Closed on Mondays' });
});
