import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { expect, it } from 'vitest';
import { deviceAndServer, holdState } from '../../../testing/stand-ins';
import { Modals } from '../../services/modals';
import { OpenSavedForm } from './open-saved-form';

it.each([
  ['a draft on which nobody stands yet', {}, true],
  ['their own draft that a manager has added to', { createdByStaffId: 4, lastModifiedByStaffId: 9 }, true],
  ['a draft that they have added to', { createdByStaffId: 9, lastModifiedByStaffId: 4 }, true],
  ["somebody else's draft", { createdByStaffId: 9 }, false],
  ['their own report', { isComplete: true, createdByStaffId: 4 }, true],
  [
    'a report that somebody else has signed',
    { isComplete: true, createdByStaffId: 4, lastModifiedByStaffId: 9 },
    false,
  ],
  ['a finished report on which nobody stands', { isComplete: true }, false],
])('lets a field worker open %s: %j', async (_, instance, isAllowed) => {
  const unused = [NavController, Modals].map(provide => ({ provide, useValue: {} }));
  TestBed.configureTestingModule({ providers: [deviceAndServer, unused] });
  const user = { staffId: 4, roleId: 3 };
  holdState({ appName: 'Kelvo', staffState: { staffList: [user] }, userState: { user }, workflowContainerState: {} });
  expect(await TestBed.inject(OpenSavedForm).mayOpen({ ...instance, formCategory: 'Incidents' })).toBe(isAllowed);
});
