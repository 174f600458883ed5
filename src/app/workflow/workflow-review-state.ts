import type { User } from '../signin/user';
import { approvalTaskOf } from './approvals';
import {
  childOf,
  isEnded,
  WorkflowChildDetailsStates,
  type WorkflowContainer,
  type WorkflowReviewNavState,
} from './workflow-container';
import { WorkflowUtil } from './workflow-util';

/** What a user is to see of a workflow that was opened for one of its forms. */
export function reviewOf(
  workflowContainer: WorkflowContainer,
  formInstanceId: number | null | undefined,
  user: User | null,
): WorkflowReviewNavState {
  const associatedApprovalTask = approvalTaskOf(workflowContainer, formInstanceId);
  return {
    openAsApprover: WorkflowUtil.userIsAnInternalApprover(associatedApprovalTask, user),
    workflowContainer,
    associatedApprovalTask,
    associatedChildDetails: childOf(workflowContainer, formInstanceId),
  };
}

export const waitsForDecision = (review: WorkflowReviewNavState): boolean =>
  review.openAsApprover &&
  review.associatedChildDetails?.status === WorkflowChildDetailsStates.SUBMITTED &&
  !isEnded(review.workflowContainer);
