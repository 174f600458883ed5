import { TestBed } from '@angular/core/testing';
import { delay, firstValueFrom, NEVER, type Observable, of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { device, deviceAndServer, openStore, server, setOnline } from '../../testing/stand-ins';
import { OrganisationService } from './organisation-service';

/** A run of the app, whose services start anew. */
async function startApp(connection: 'wifi' | 'cellular' = 'wifi'): Promise<OrganisationService> {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  setOnline(true, connection);
  const service = TestBed.inject(OrganisationService);
  await vi.advanceTimersByTimeAsync(0);
  return service;
}

/** Seconds after which the device's own copy answers for a silent server. */
async function patience(service: OrganisationService): Promise<number> {
  server.reply$ = NEVER;
  const start = Date.now();
  let answered = 0;
  service.retrieveAvailableForms(7).subscribe(() => (answered = (Date.now() - start) / 1000));
  await vi.advanceTimersByTimeAsync(60_000);
  return answered;
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('waits for the forms as long as the connection of the first replies makes sensible', async () => {
  const service = await startApp();
  expect(await patience(service)).toBe(30);
  server.reply$ = of([]).pipe(delay(12_000));
  service.retrieveAvailableForms(7).subscribe();
  await vi.advanceTimersByTimeAsync(12_000);
  expect(await patience(service)).toBe(20);

  const nextRun = await startApp();
  server.reply$ = of([]).pipe(delay(16_000));
  nextRun.retrieveAvailableForms(7).subscribe();
  await vi.advanceTimersByTimeAsync(16_000);
  expect(await patience(nextRun)).toBe(20);
  expect(await patience(await startApp('cellular'))).toBe(45);
});

it.each([null, { error: 'no list' }, [null]])('answers %j from the device and overwrites nothing', async reply => {
  const copies = {
    forms: [{ formId: 1, questions: [] }],
    sites: [{ siteId: 1 }],
    checkInUserData: { siteId: 1, checkInUsers: [{}], lastRefreshed: 1 },
    checkInVisitorData: { siteCode: 'HB1', checkInVisitors: [{}], lastRefreshed: 1 },
  };
  device.stored = { ...copies };
  const service = await startApp();
  server.reply$ = of(reply);
  const requests: Observable<unknown>[] = [
    service.retrieveAvailableForms(7),
    service.retrieveSites(7),
    service.retrieveCheckinUserList(1),
    service.retrieveCheckinVisitorList('HB1'),
  ];
  const answers: unknown[] = [];
  for (const [place, request] of requests.entries()) request.subscribe(answer => (answers[place] = answer));
  await vi.advanceTimersByTimeAsync(0);
  expect(answers).toMatchObject([
    { value: copies.forms },
    copies.sites,
    { ...copies.checkInUserData, news: 'missing' },
    { ...copies.checkInVisitorData, news: 'missing' },
  ]);
  expect(device.stored).toEqual(copies);

  // nobody may be looked for among the people of another site
  expect(await firstValueFrom(service.retrieveCheckinUserList(2))).toMatchObject({ checkInUsers: [] });
  expect(await firstValueFrom(service.retrieveCheckinVisitorList('HB2'))).toMatchObject({ checkInVisitors: [] });
});

it('counts a visitor who came in the evening after midnight, too', async () => {
  vi.setSystemTime(new Date('2026-02-10T01:30'));
  const service = await startApp();
  service.retrieveCheckinVisitorList('HB1').subscribe();
  await vi.advanceTimersByTimeAsync(0);
  const start = new URLSearchParams(server.requests.at(-1)).get('start');
  expect(Number(start)).toBeLessThan(new Date('2026-02-09T19:00').getTime());
});

it('leaves out the forms that cannot be filled in, and no others', async () => {
  const service = await startApp();
  server.reply$ = of([
    null,
    { formId: 1, name: 'Without questions', questions: null },
    { formId: 2, name: 7, questions: [] },
    {
      formId: 3,
      name: null,
      questions: [null, { questionId: 30, questionText: 'Is it clean?', answerType: 'Yes/No' }],
    },
  ]);
  const { value } = await firstValueFrom(service.retrieveAvailableForms(7));
  expect(value).toEqual([
    { formId: 3, name: '', questions: [{ questionId: 30, questionText: 'Is it clean?', answerType: 'Yes/No' }] },
  ]);
});
