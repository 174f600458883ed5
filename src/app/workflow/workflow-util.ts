import type { User } from '../signin/user';
import type { ApprovalTask } from './workflow-container';

export class WorkflowUtil {
  /** The reference that people quote: "WF-0007", or "0007" without a prefix. */
  static makeWorkflowLabel(numberPrefix: string | null | undefined, workflowNumber: unknown): string {
    const given = Number(workflowNumber ?? 0);
    const number = String(Number.isInteger(given) && given > 0 ? given : 0).padStart(4, '0');
    const prefix = numberPrefix?.trim();
    return prefix ? `${prefix}-${number}` : number;
  }

  static userIsAnInternalApprover(
    task: Pick<ApprovalTask, 'internalApprovers'> | null | undefined,
    user: Pick<User, 'userId'> | null | undefined,
  ): boolean {
    if (!task || !user?.userId) return false;
    return (task.internalApprovers ?? '').split(',').some(id => parseInt(id, 10) === user.userId);
  }

  /** Takes "WF-0007 Hot work (Submitted)" apart; the state is empty when there is none. */
  static extractWorkflowContainerLabelAndStatus(text: string): [label: string, status: string] {
    const start = text.lastIndexOf(' (');
    return start < 0 ? [text, ''] : [text.slice(0, start), text.slice(start + 2, -1)];
  }
}
