// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, NEVER, of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { OfflineServiceProvider } from '../services/offline-service';
import type { Action } from '../store/action';
import { ActionStream } from '../store/actions-of-type';
import { AppStore } from '../store/app-store';
import { rootReducer } from '../store/root-reducer';
import { StaffEpics } from './staff-epics';
import { StaffService } from './staff-service';

it('lists the user first and everybody else by first name, and survives a damaged score', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const saveStaffs = vi.fn();
  const staffs = [
    { staffId: 1, firstName: 'bob', lastName: 'Lee', engagementScore: '{"activeDays":3}' },
    { staffId: 2, firstName: 'Alice', lastName: 'Ng', engagementScore: '{' },
    { staffId: 3, firstName: 'alice', lastName: 'Orr' },
    { staffId: 4, firstName: '', lastName: '' },
    { staffId: 5, firstName: 'Zoe', lastName: 'Park' },
  ];
  TestBed.configureTestingModule({
    providers: [
      { provide: StaffService, useValue: { getStaffs: () => of(staffs) } },
      { provide: OfflineServiceProvider, useValue: { saveStaffs } },
    ],
  });
  const store = TestBed.inject(AppStore);
  store.open(rootReducer, () => NEVER);
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 8, staffId: 5 } } as { type: string });

  const action$ = new ActionStream();
  const loading = firstValueFrom(TestBed.inject(StaffEpics).loadStaffList(action$, NEVER));
  action$.next({ type: 'STAFF_LIST_LOAD', orgId: 7 } as Action);
  const loaded = await loading;

  const staffList = [
    { staffId: 5, engagementObject: null },
    { staffId: 2, engagementObject: null },
    { staffId: 3, engagementObject: null },
    { staffId: 1, engagementObject: { activeDays: 3 } },
  ];
  expect(loaded).toMatchObject({ type: 'STAFF_LIST_LOADED', staffList });
  expect(saveStaffs.mock.calls).toMatchObject([[staffList]]);
  expect(log).toHaveBeenCalledOnce();
});
