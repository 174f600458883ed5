import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, of, throwError } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { deviceAndServer, openStore, server } from '../../testing/stand-ins';
import type { ApprovalEntry, WorkflowContainer } from './workflow-container';
import { UnknownOutcome, WorkflowService } from './workflow-service';

const lost = new HttpErrorResponse({ status: 0 });
const refused = new HttpErrorResponse({ status: 409 });
const entry = (approvalStatus: string, approverName: string) => ({ approvalStatus, approverName }) as ApprovalEntry;
/** Declined once before, by the same approver. */
const before = entry('Rejected', 'Maya Reid');
const permit = (...approvals: ApprovalEntry[]) =>
  ({
    workflowContainerId: 7,
    childDetails: [],
    childApprovalTasks: [{ approvalTaskId: 1, internalApprovers: '40', approvals: JSON.stringify(approvals) }],
  }) as unknown as WorkflowContainer;

beforeEach(() => {
  TestBed.configureTestingModule({ providers: deviceAndServer });
  openStore();
});

it.each([
  ['has reached the server', lost, of([permit(before, before)]), { approvalTaskId: 1 }],
  ['was made in an earlier try', refused, of([permit(before, before)]), { approvalTaskId: 1 }],
  ['has not reached it', lost, of([permit(before)]), lost],
  ["came after somebody else's", refused, of([permit(before, entry('Approved', 'Daniel Okafor'))]), refused],
  ['may have reached it', lost, throwError(() => lost), new UnknownOutcome()],
])('looks at the workflow when no reply tells that a decision %s', async (_, failure, workflow$, outcome) => {
  server.replies = {
    '/api/approvalTasks/approve': throwError(() => failure),
    '/api/workflowContainer': workflow$,
  };
  const decision$ = TestBed.inject(WorkflowService).approveWorkflow(false, 1, 'Why', 40, 'Maya Reid', permit(before));
  expect(await firstValueFrom(decision$).catch((error: unknown) => error)).toMatchObject(outcome);
});
