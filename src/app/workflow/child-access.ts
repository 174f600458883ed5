import type { Staff } from '../people/staff';
import type { User, UserFeatures } from '../signin/user';
import { splitGroups } from '../tasks/assignees';
import { approvalTaskOf } from './approvals';
import {
  isEnded,
  type WorkflowChildDetail,
  WorkflowChildDetailsStates,
  type WorkflowContainer,
} from './workflow-container';
import { WorkflowUtil } from './workflow-util';

/** What somebody may do with a form of a workflow. */
export type ChildAccess = 'review' | 'read' | 'fill in' | 'none';

export function accessTo(
  child: WorkflowChildDetail,
  container: WorkflowContainer,
  user: User | null,
  { openAnyWorkflowChildDetailsInReadOnly: isReader }: Pick<UserFeatures, 'openAnyWorkflowChildDetailsInReadOnly'>,
  staffList: readonly Staff[] | null,
): ChildAccess {
  const isAssignee = isAssignedTo(child, user, staffList);
  const isApprover = WorkflowUtil.userIsAnInternalApprover(approvalTaskOf(container, child.formInstanceId), user);

  const isSubmitted = child.status === WorkflowChildDetailsStates.SUBMITTED;
  if (isSubmitted && !isEnded(container) && child.formInstanceId && child.formId) {
    if (isApprover) return 'review';
    return isReader || isAssignee ? 'read' : 'none';
  }
  const isSigned =
    child.status !== WorkflowChildDetailsStates.TODO && child.status !== WorkflowChildDetailsStates.DRAFT;
  const isLocked = child.isLocked || (isSigned && isEnded(container));
  if (isAssignee) return child.formInstanceId && isLocked ? 'read' : 'fill in';
  return child.formInstanceId && (isApprover || isReader) ? 'read' : 'none';
}

/** To the user, to who they are among the staff, or to one of their groups. */
function isAssignedTo(
  { staffId, userGroup, userId }: WorkflowChildDetail,
  user: User | null,
  staffList: readonly Staff[] | null,
): boolean {
  if (!user) return false;
  if ((userId && userId === user.userId) || (staffId && staffId === user.staffId)) return true;
  if (!userGroup || !user.staffId) return false;
  const staff = staffList?.find(staff => staff.staffId === user.staffId);
  return splitGroups(staff?.position).includes(userGroup);
}
