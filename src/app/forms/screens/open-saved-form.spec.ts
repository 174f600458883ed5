import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of, throwError } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { deviceAndServer, holdState, openStore, server } from '../../../testing/stand-ins';
import { Modals } from '../../services/modals';
import type { FormInstance } from '../engine/form';
import { FormOpening } from '../engine/form-opening';
import { OpenSavedForm } from './open-saved-form';

it.each([
  ['a draft that nobody has signed as its creator, but a colleague has added to', { lastModifiedByStaffId: 9 }, true],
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

it.each<[string, Partial<FormInstance> | null | undefined, Partial<FormInstance> | null]>([
  ['its workflow, where a colleague has finished it since', { isComplete: true, workflowContainerId: 7 }, null],
  ['the form, as a colleague has left it since', { isComplete: true }, { formInstanceId: 30, isComplete: true }],
  ['nothing, where it is gone', undefined, null],
  ['the copy, where no reply comes', null, { formInstanceId: 30, isComplete: false }],
])('opens from a list of long ago %s', async (_, changed, opened) => {
  const formOpening = { open: vi.fn() };
  const unused = [NavController, Modals].map(provide => ({ provide, useValue: {} }));
  const opening = { provide: FormOpening, useValue: formOpening };
  TestBed.configureTestingModule({ providers: [deviceAndServer, unused, opening] });
  const store = openStore();
  const listed = { formId: 1, formInstanceId: 30, localId: 30, isComplete: false, answers: [], whenLastModified: 1 };
  const latest = changed && { ...listed, ...changed, whenLastModified: 2 };
  server.reply$ = changed === null ? throwError(() => new Error('no reply')) : of(latest ?? {});
  await TestBed.inject(OpenSavedForm).open(listed);
  if (opened) expect(formOpening.open.mock.lastCall![0]).toMatchObject(opened);
  else expect(formOpening.open).not.toHaveBeenCalled();
  expect(store.getState().workflowContainerState.selectedWorkflowContainerId).toBe(
    changed?.workflowContainerId ?? null,
  );
});
