/*
 * Checks that AwaitedStaff holds back a second renewal within a minute, with the clock set by
 * hand.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { OrganisationActions } from '../signin/organisation-actions';
import { deviceAndServer, openStore, server } from '../../testing/stand-ins';
import { AwaitedStaff } from './awaited-staff';
import { StaffActions } from './staff-actions';
import { StaffEpics } from './staff-epics';

// At 100,000 the first call is 100,000 ms after the initial 0 and goes out; the second is 0 ms
// after it and does not. At 160,000 exactly 60,000 ms have passed, which is enough.
it('looks for new PINs before somebody signs, once a minute', () => {
  vi.spyOn(Date, 'now').mockReturnValue(100_000);
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const store = openStore(TestBed.inject(StaffEpics).loadStaffList);
  const organisation = { organisationId: 7 };
  store.dispatch(TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as never));
  // An empty list still counts as loaded; without one, renew() would return early.
  store.dispatch(TestBed.inject(StaffActions).staffListLoaded([]));
  const awaitedStaff = TestBed.inject(AwaitedStaff);
  awaitedStaff.renew();
  awaitedStaff.renew();
  expect(server.requests).toHaveLength(1);
  vi.spyOn(Date, 'now').mockReturnValue(160_000);
  awaitedStaff.renew();
  expect(server.requests).toHaveLength(2);
});
