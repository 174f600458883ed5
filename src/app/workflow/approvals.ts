import { Logger, LogLevel } from '../services/logger';
import type { ApprovalEntry, ApprovalTask } from './workflow-container';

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
