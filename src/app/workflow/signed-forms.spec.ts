import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { device, deviceAndServer, openStore } from '../../testing/stand-ins';
import { SignedForms } from './signed-forms';
import { WorkflowActions } from './workflow-actions';
import type { WorkflowContainer } from './workflow-container';

it('knows from an earlier run of the app that nobody has been asked to approve a form, until somebody is', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  const permit = (status: string, currentState = status) =>
    ({ workflowContainerId: 7, currentState, childDetails: [{ formInstanceId: 30, status }] }) as WorkflowContainer;
  device.stored['workflowContainers'] = [permit('New'), { ...permit('New', 'Void'), workflowContainerId: 8 }];
  const signedForms = TestBed.inject(SignedForms);
  await signedForms.readCopies();
  const signed = { formInstanceId: 30, workflowContainerId: 7 };
  expect(signedForms.isUnsent(signed)).toBe(true);
  TestBed.inject(WorkflowActions).workflowApprovalUpdated(permit('Submitted'));
  expect(signedForms.isUnsent(signed)).toBe(false);
});

it('asks once more for the approval of what was corrected after a decline', async () => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
  const approvals = JSON.stringify([{ approvalStatus: 'Rejected', whenRejected: 5 }]);
  const formInstanceIds = [30, 31];
  device.stored['workflowContainers'] = [
    {
      workflowContainerId: 7,
      currentState: 'Declined',
      childDetails: formInstanceIds.map(formInstanceId => ({ formInstanceId, status: 'Declined' })),
      childApprovalTasks: formInstanceIds.map(entityId => ({ approvalTaskId: entityId, entityId, approvals })),
    },
  ];
  device.stored['formInstances'] = [
    { formId: 1, formInstanceId: 30, localId: 1, isComplete: true, whenLastModifiedInMobile: 4 },
    { formId: 1, formInstanceId: 31, localId: 2, isComplete: true, whenLastModifiedInMobile: 6 },
  ];
  expect(await TestBed.inject(SignedForms).findUnsent()).toMatchObject([{ formInstanceId: 31 }]);
});
