// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server, settled } from '../../testing/stand-ins';
import { StaffActions } from './staff-actions';
import { StaffEpics } from './staff-epics';

it('lists the user first and everybody else by first name, and survives a damaged score', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  server.reply$ = of([
    { staffId: 1, firstName: 'bob', lastName: 'Lee', engagementScore: '{"activeDays":3}' },
    { staffId: 2, firstName: 'Alice', lastName: 'Ng', engagementScore: '{' },
    { staffId: 3, firstName: 'alice', lastName: 'Orr' },
    { staffId: 4, firstName: '', lastName: '' },
    { staffId: 5, firstName: 'Zoe', lastName: 'Park' },
  ]);
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(StaffEpics).loadStaffList);
  store.dispatch({ type: 'USER_LOADED_FROM_SERVER', user: { userId: 8, staffId: 5 } } as { type: string });
  TestBed.inject(StaffActions).loadStaffList(7);
  await settled();

  const staffList = [
    { staffId: 5, engagementObject: null },
    { staffId: 2, engagementObject: null },
    { staffId: 3, engagementObject: null },
    { staffId: 1, engagementObject: { activeDays: 3 } },
  ];
  expect(store.getState().staffState.staffList).toMatchObject(staffList);
  expect(device.stored['staffs']).toMatchObject(staffList);
  expect(log).toHaveBeenCalledOnce();
});
