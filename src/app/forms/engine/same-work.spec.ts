import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of } from 'rxjs';
import { expect, it } from 'vitest';
import { deviceAndServer, holdState, server } from '../../../testing/stand-ins';
import type { FormInstance } from './form';
import { SameWork } from './same-work';

const moment = +new Date('2026-03-02T14:05');
const begun = (more: object) =>
  ({ formId: 1, initialFormId: 1, answerDate: String(moment), whenCreatedInMobile: moment, ...more }) as FormInstance;

function startSameWork(state = {}): SameWork {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  holdState({ formState: { availableForms: [{ formId: 1, initialFormId: 1 }] }, networkStatus: true, ...state });
  return TestBed.inject(SameWork);
}

const load = (sameWork: SameWork, instance: FormInstance) => firstValueFrom(sameWork.load(instance, 1000));

it('goes on with what a colleague has begun where there are no sites, whichever way the server says so', async () => {
  const theirs = begun({ formInstanceId: 9, localId: 5, siteId: null, whenCreatedInMobile: moment - 60_000 });
  server.replies['/api/formInstances'] = of([theirs]);
  expect(await load(startSameWork(), begun({ duePeriod: 'daily', localId: 7 }))).toMatchObject({ formInstanceId: 9 });
});
