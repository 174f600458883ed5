import { approvalsOf } from './approvals';
import {
  type ApprovalTask,
  type WorkflowChildDetail,
  type WorkflowContainer,
  WorkflowContainerStates,
} from './workflow-container';
import { shortDate } from './workflow-dates';

/** One thing to know of a workflow. */
export type WorkflowFact = readonly [label: string, value: string | null | undefined];

/** What the state of a workflow, or of one of its forms, means for people: who, when, why and what now. */
export function factsOfState(
  state: string | undefined,
  container: WorkflowContainer,
  task: ApprovalTask | undefined,
  child: WorkflowChildDetail | undefined,
  endedBy: string,
): WorkflowFact[] {
  return listFacts(state, container, task, child, endedBy).filter(([, value]) => value);
}

function listFacts(
  state: string | undefined,
  { reason, startDate, whenEnded }: WorkflowContainer,
  task: ApprovalTask | undefined,
  child: WorkflowChildDetail | undefined,
  endedBy: string,
): WorkflowFact[] {
  const message: WorkflowFact = ['Message:', child?.reason || reason];
  switch (state) {
    case WorkflowContainerStates.SUBMITTED:
      return [
        ['Status:', task?.status],
        ['Message:', 'You cannot start work until the approval process is complete.'],
      ];
    case WorkflowContainerStates.APPROVED:
      return Number(startDate) > Date.now() ? [['Message:', `Work can proceed at ${shortDate(startDate)}.`]] : [];
    case WorkflowContainerStates.DECLINED: {
      const refusal = approvalsOf(task).findLast(({ approvalStatus }) => approvalStatus === 'Rejected');
      return [['Declined by:', refusal?.approverName], ['When declined:', shortDate(refusal?.whenRejected)], message];
    }
    case WorkflowContainerStates.VOID:
      return [['Voided by:', endedBy], ['When voided:', shortDate(whenEnded)], message];
    case WorkflowContainerStates.CLOSED:
      return [
        ['Closed by:', endedBy],
        ['When closed:', shortDate(whenEnded)],
      ];
    default:
      return [];
  }
}
