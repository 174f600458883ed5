// @vitest-environment happy-dom
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { holdState } from '../../testing/stand-ins';
import { Modals } from '../services/modals';
import { AppActions } from '../store/app-actions';
import type { Bulletin } from './bulletin';
import { OpenAction } from './open-action';
import { OpenFormBehindAction } from './open-form-behind-action';

const modals = { open: vi.fn() };
const action = { bulletinId: 900, message: 'Fix the handrail', isAction: true };

beforeEach(() => {
  modals.open.mockReset().mockResolvedValue({});
  TestBed.configureTestingModule({
    providers: [
      { provide: Modals, useValue: modals },
      { provide: OpenFormBehindAction, useValue: {} },
    ],
  });
  holdState({
    appName: 'Kelvo',
    organisationState: {},
    staffState: { staffList: [{ staffId: 70 }] },
    userState: { user: { userId: 7, staffId: 70 }, userFeatures: { fullAccessToTasks: false } },
    tasksState: { tasksList: [{ bulletinId: 900, assignments: [{ parentTypeId: 7, parentId: 70 }] }] },
  });
});

it.each<[string, Partial<Bulletin>, string | null]>([
  ['that is assigned to the user, as only its task knows', {}, null],
  ['of somebody else', { bulletinId: 901, assignments: [{ parentTypeId: 7, parentId: 71 }] }, 'Access Denied'],
  ['that is not saved yet', { bulletinId: null }, 'Cannot Open Task'],
])('opens an action %s, or says why not', async (_, fields, refusal) => {
  const alert = vi.spyOn(TestBed.inject(AppActions), 'showAlertMessage');
  await TestBed.inject(OpenAction).openAction({ ...action, ...fields });
  expect(modals.open).toHaveBeenCalledTimes(refusal ? 0 : 1);
  expect(alert.mock.calls.map(([, header]) => header)).toEqual(refusal ? [refusal] : []);
});
