import { TestBed } from '@angular/core/testing';
import dayjs from 'dayjs';
import { of } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { device, deviceAndServer, openStore, server, setOnline, settled } from '../../../testing/stand-ins';
import type { Site } from '../../sites/site';
import { SiteActions } from '../../sites/site-actions';
import { AppActions } from '../../store/app-actions';
import type { AppStore } from '../../store/app-store';
import { DynamicFormEpics } from './dynamic-form-epics';
import type { Form, FormInstance } from './form';
import { FormActions, type FormRequest } from './form-actions';
import { FormEpics } from './form-epics';
import { FormerFormEpics } from './former-form-epics';

const today = dayjs();
const yesterday = today.subtract(1, 'day');
const schedule: Form = {
  formId: 61,
  initialFormId: 6,
  name: 'Cleaning schedule',
  questions: [],
  isCheckList: true,
  formFrequencyIdentifier: 'Weekly',
};
/** Begun earlier this week, by the version that was in use then. */
const begun = (more: Partial<FormInstance> = {}) =>
  ({
    ...{ formInstanceId: 21, localId: 21, formId: 6, initialFormId: 6, siteId: 1, organisationId: 3 },
    answerDate: String(+today.startOf('week') + 1),
    ...more,
  }) as FormInstance;

const LIST = '/api/formInstances';
const DETAILS = '/api/forms/details/';

let store: AppStore;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  const epics = TestBed.inject(FormerFormEpics);
  store = openStore(
    TestBed.inject(FormEpics).loadFormInstancesForPeriod,
    TestBed.inject(DynamicFormEpics).openFormAndInstance,
    epics.readFormerForms,
    epics.loadFormerForms,
    epics.loadInstancesOfFormerForms,
  );
  store.dispatch({ type: 'USER_FIREBASE_LOGGED_IN', firebaseUser: { uid: 'u1' } } as never);
  const organisationDetails = { organisation: { organisationId: 3 }, resourceCategories: [] };
  store.dispatch({ type: 'ORGANISATION_DETAIL_LOADED', organisationDetails } as never);
  TestBed.inject(AppActions).setCurrentDate(today.format('YYYY-MM-DD'));
  TestBed.inject(AppActions).setSelectedDate(today.format('YYYY-MM-DD'));
  server.replies[`${LIST}/formInstancesForPeriods`] = of([]);
});

async function loadChecklists(site: Partial<Site> = { siteId: 1 }, forms = [schedule]): Promise<void> {
  TestBed.inject(SiteActions).selectSite(site as Site);
  store.dispatch(TestBed.inject(SiteActions).siteSelected(site as Site));
  store.dispatch(TestBed.inject(FormActions).availableFormListLoaded(forms));
  TestBed.inject(FormActions).loadFormInstanceForPeriod('All', forms, site as Site);
  await settled();
}
const weekly = () => store.getState().formState.scheduledForms.weekly[0];

it('finds what was done before the checklist got its version, with two requests for each site', async () => {
  const others = [7, 8, 9].map(initialFormId => ({ ...schedule, initialFormId, formId: initialFormId * 10 }));
  server.replies[LIST] = of([begun({ isComplete: true })]);
  await loadChecklists({ siteId: 1 }, [schedule, ...others]);
  expect(weekly()).toMatchObject({ formInstanceId: 21, isComplete: true });

  TestBed.inject(FormActions).loadFormInstanceForPeriod('All', [schedule], { siteId: 1 } as Site);
  await settled();
  const asked = () => server.requests.filter(request => request.startsWith(`${LIST}?`));
  expect(asked()).toEqual([expect.stringMatching(/siteId=1&compact=2$/), expect.stringMatching(/formId=6&siteId=1$/)]);

  // somebody has deleted what the device still holds
  device.stored['formInstances'] = [begun({ isComplete: true })];
  server.replies[LIST] = of([]);
  await loadChecklists();
  expect([weekly().formInstanceId, asked().length]).toEqual([undefined, 4]);
});

it('finds it on the device, too', async () => {
  setOnline(false);
  device.stored['formInstances'] = [begun()];
  await loadChecklists();
  expect(weekly().formInstanceId).toBe(21);
});

it.each([
  ['what is not finished', begun()],
  ['what was finished yesterday, which may still remind', begun({ isComplete: true, whenLastModified: +yesterday })],
  ['a register', begun({ pinnedInstance: true, isComplete: true })],
])('keeps the version of %s, and opens it without a network', async (_, instance) => {
  const former = { ...schedule, formId: 6 };
  server.replies[LIST] = of(instance.pinnedInstance ? [] : [instance]);
  server.replies[DETAILS] = of([former]);
  await loadChecklists();
  store.dispatch(TestBed.inject(FormActions).pinnedFormListLoaded(instance.pinnedInstance ? [instance] : []));
  await settled();
  expect(server.requests.filter(request => request.startsWith(DETAILS))).toHaveLength(1);
  expect(device.stored['formerForms']).toEqual([former]);

  setOnline(false);
  const opened: unknown[] = [];
  store.select(state => state.alertMessage).subscribe(message => opened.push(message));
  TestBed.inject(FormActions).openFormAndInstance({ formId: 6, formInstanceId: 21 } as FormRequest);
  await settled();
  expect(opened).toEqual([null]);
});
