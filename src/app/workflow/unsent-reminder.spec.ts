import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { device, deviceAndServer, holdState, server, settled } from '../../testing/stand-ins';
import { Confirmation } from '../services/confirmation';
import { Modals } from '../services/modals';
import { AppActions } from '../store/app-actions';
import { UnsentReminder } from './unsent-reminder';

const sent = (deviceId: string, whenSent: number) => ({ deviceId, whenSent });

it.each([
  ['whoever signed it, also elsewhere', 4, [sent('tablet', 5)], 'You signed'],
  ['the device on which somebody else signed it by PIN', 9, [sent('tablet', 2), sent('phone', 5)], 'Ana Lee signed'],
  ['nobody else', 9, [sent('phone', 2), sent('tablet', 5)], undefined],
])('tells %s that nobody was asked to approve a form', async (_, lastModifiedByStaffId, history, told) => {
  const ask = vi.fn(async (_header: string, _message: string) => false);
  const unused = [NavController, Modals].map(provide => ({ provide, useValue: {} }));
  const confirmation = { provide: Confirmation, useValue: { ask } };
  TestBed.configureTestingModule({ providers: [deviceAndServer, unused, confirmation] });
  const workflow = { workflowContainerId: 7, currentState: 'New', workflowName: 'Permit', childApprovalTasks: [] };
  const saveHistory = JSON.stringify(history);
  device.stored['workflowContainers'] = [{ ...workflow, childDetails: [{ formInstanceId: 30, status: 'New' }] }];
  server.replies['/api/workflowContainer'] = of(device.stored['workflowContainers']);
  server.replies['/api/formInstances/detail'] = of({
    ...{ formId: 1, formInstanceId: 30, workflowContainerId: 7, isComplete: true },
    ...{ lastModifiedByStaffId, saveHistory, whenLastModifiedInMobile: 4 },
  });
  const staffList = [{ staffId: 9, firstName: 'Ana', lastName: 'Lee' }];
  const store = holdState(
    {
      ...{ networkStatus: true, organisationState: {}, loginState: { fireBaseUser: {} }, offlineState: [] },
      ...{ formState: {}, siteState: {}, staffState: { staffList }, deviceDetails: { deviceId: 'phone' } },
      ...{ userState: { user: { userId: 1, staffId: 4 } }, workflowContainerState: {} },
    },
    (...stream) => TestBed.inject(UnsentReminder).remind(...stream),
  );
  for (const upload of [1, 2]) store.dispatch(TestBed.inject(AppActions).offlineDataUploaded(upload));
  for (let pause = 0; pause < 10; pause += 1) await settled();
  expect(ask.mock.calls.map(([, message]) => message.slice(0, told?.length))).toEqual(told ? [told] : []);
});
