import { Logger, LogLevel } from '../services/logger';
import type { ApprovalEntry, ApprovalTask, WorkflowContainer } from './workflow-container';

/** The decisions made so far, the latest last. */
export function approvalsOf(task: ApprovalTask | undefined): ApprovalEntry[] {
  if (!task?.approvals) return [];
  try {
    const approvals = JSON.parse(task.approvals) as (ApprovalEntry | null)[];
    return approvals.filter(entry => !!entry);
  } catch (error) {
    Logger.log(LogLevel.WARN, 'approvals', 'approvalsOf', 'Error parsing approvalTask?.approvals', error);
    return [];
  }
}

/** The step that a form instance has come to. */
export function approvalTaskOf(
  { childApprovalTasks }: WorkflowContainer,
  formInstanceId: number | null | undefined,
): ApprovalTask | undefined {
  const steps = formInstanceId ? childApprovalTasks.filter(({ entityId }) => entityId === formInstanceId) : [];
  return steps.find(step => approvalsOf(step).at(-1)?.approvalStatus !== 'Approved') ?? steps[0];
}
