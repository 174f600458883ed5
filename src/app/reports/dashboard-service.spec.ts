import { TestBed } from '@angular/core/testing';
import dayjs from 'dayjs';
import { firstValueFrom, of } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, openStore, server } from '../../testing/stand-ins';
import type { Organisation, OrganisationDetails } from '../signin/organisation';
import { OrganisationActions } from '../signin/organisation-actions';
import { DashboardService } from './dashboard-service';

it('asks for the readings of many sensors in parts, whatever signs are in their ids', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  // The time comes as text and is expected back as a number; the copy with a null time is expected
  // to be left out.
  const reading = { sensorId: 'A17#2', receivedTime: '1767225600000', temperature: 4, voltage: null };
  server.reply$ = of([reading, { ...reading, receivedTime: null }]);
  // 501 ids in all, one more than fits in a request, so the last one, K498, goes alone into a
  // second. Unescaped, the "#" would cut the address short and the "&" would start another
  // parameter.
  const ids = ['A17#2', 'A17&sensorIds=B3', ...Array.from({ length: 499 }, (_, index) => `K${index}`)];
  const readings = await firstValueFrom(TestBed.inject(DashboardService).getSensorLakeReadings(ids, 1, 2));
  expect(server.requests).toHaveLength(2);
  expect(server.requests[0]).toContain('?sensorIds=A17%232,A17%26sensorIds%3DB3,K0,');
  expect(server.requests[1]).toBe('/api/sensorReadings/dataLake?sensorIds=K498&start=1&end=2');
  // The server gives the same reply to both requests, so the one usable reading appears twice.
  expect(readings).toEqual([1, 2].map(() => ({ ...reading, receivedTime: 1_767_225_600_000 })));
});

it('counts the days as they pass where the organisation is', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const organisation = { organisationId: 1, ianaTimezone: 'Pacific/Auckland' } as Organisation;
  openStore().dispatch(
    TestBed.inject(OrganisationActions).organisationInfoLoaded({ organisation } as OrganisationDetails),
  );
  // Auckland is 12 hours ahead of UTC in June, without summer time.
  const auckland = (text: string) => Date.parse(`${text}+12:00`);
  server.reply$ = of([{ date: auckland('2026-06-10T00:00'), completedForms: 7, requiredForms: 7 }]);
  // The days are chosen by the device's clock; only their calendar dates count in the request.
  const [first, last] = [dayjs('2026-06-09').valueOf(), dayjs('2026-06-10').endOf('day').valueOf()];
  const rows = await firstValueFrom(TestBed.inject(DashboardService).getStatistics(1, first, last));
  // The row comes back at the device's own midnight of June 10, wherever the test runs.
  expect(rows!.map(({ date }) => dayjs(date).format('YYYY-MM-DD HH:mm'))).toEqual(['2026-06-10 00:00']);
  // The end is the last millisecond of June 10 in Auckland, one before June 11 begins.
  expect(server.requests[0]).toContain(
    `periodStart=${auckland('2026-06-09T00:00')}&periodEnd=${auckland('2026-06-11T00:00') - 1}`,
  );
});
