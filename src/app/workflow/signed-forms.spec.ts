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
  expect(signedForms.isUnsent({ formInstanceId: 30 })).toBe(true);
  TestBed.inject(WorkflowActions).workflowApprovalUpdated(permit('Submitted'));
  expect(signedForms.isUnsent({ formInstanceId: 30 })).toBe(false);
});
