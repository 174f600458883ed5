import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, openStore, server } from '../../testing/stand-ins';
import { DashboardService } from './dashboard-service';

it('asks for the readings of many sensors in parts, whatever signs are in their ids', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  const reading = { sensorId: 'A17#2', receivedTime: '1767225600000', temperature: 4, voltage: null };
  server.reply$ = of([reading, { ...reading, receivedTime: null }]);
  const ids = ['A17#2', 'A17&sensorIds=B3', ...Array.from({ length: 499 }, (_, index) => `K${index}`)];
  const readings = await firstValueFrom(TestBed.inject(DashboardService).getSensorLakeReadings(ids, 1, 2));
  expect(server.requests).toHaveLength(2);
  expect(server.requests[0]).toContain('?sensorIds=A17%232,A17%26sensorIds%3DB3,K0,');
  expect(server.requests[1]).toBe('/api/sensorReadings/dataLake?sensorIds=K498&start=1&end=2');
  expect(readings).toEqual([1, 2].map(() => ({ ...reading, receivedTime: 1_767_225_600_000 })));
});
