import type { FormInstance, Sparse } from '../forms/engine/form';
import type { ApprovalStatus } from '../library/resource';
import { isSame } from '../services/same-list';
import { approvalsOf, approvalTaskOf } from './approvals';

/** One approval workflow: the forms that belong to it and the decisions about them. Only the server changes it. */
export interface WorkflowContainer {
  workflowContainerId: number;
  organisationId?: number;
  workflowName: string;
  /** With `workflowNumber`, the reference that people quote. */
  numberPrefix?: string | null;
  workflowNumber: number;
  currentState: WorkflowContainerStates;
  siteId: number;
  createdByUserId: number;
  whenCreated: number;
  startDate: number;
  /** When it expires; absent for never. */
  endDate?: number | null;
  whenEnded?: number | null;
  endedByUserId?: number | null;
  /** Why it was made void or closed. */
  reason?: string | null;
  initiatingFormInstanceId: number;
  childDetails: WorkflowChildDetail[];
  /** The first one approves the workflow itself. */
  childApprovalTasks: ApprovalTask[];
}

/** One form of a workflow. */
export interface WorkflowChildDetail {
  /** Absent until the form is started. */
  formInstanceId?: number | null;
  formId: number;
  initialFormId: number;
  formName: string;
  formCategory: string;
  status: WorkflowChildDetailsStates;
  /** For people; the form is for the user, the staff member or the group below. */
  assignee: string;
  userId?: number | null;
  staffId?: number | null;
  userGroup?: string | null;
  /** The assignee may read it only. */
  isLocked: boolean;
  /** Why it was declined. */
  reason?: string | null;
}

export interface ApprovalTask {
  approvalTaskId: number;
  /** The form instance to approve. */
  entityId: number;
  /** In the server's words. */
  status: string;
  /** User ids joined by commas. */
  internalApprovers: string;
  /** JSON text of a list of `ApprovalEntry`. */
  approvals?: string | null;
}

export interface ApprovalEntry {
  approvalStatus: ApprovalStatus;
  approverName: string;
  whenRejected: number;
}

/** Of a form: completing it starts a workflow that runs so long. */
export interface WorkflowTemplate {
  isActive: boolean;
  maximumDuration: number;
  /** A unit of time, or "never" for a workflow that does not expire. */
  durationUnits: string;
}

/** Of a form: who approves it. */
export interface ApprovalTemplate {
  isActive: boolean;
  approverUserGroup?: string | null;
  /** Joined by commas. */
  approverNames?: string | null;
}

/** What opens the pages of a workflow. */
export interface WorkflowReviewNavState {
  /** The user is one of those who approve the form that was tapped. */
  openAsApprover: boolean;
  workflowContainer: WorkflowContainer;
  /** Of the form that was tapped. */
  associatedApprovalTask?: ApprovalTask;
  associatedChildDetails?: WorkflowChildDetail;
}

export const WorkflowContainerStates = {
  NEW: 'New',
  SUBMITTED: 'Submitted',
  DECLINED: 'Declined',
  APPROVED: 'Approved',
  IN_PROGRESS: 'In Progress',
  CLOSED: 'Closed',
  EXPIRED: 'Expired',
  VOID: 'Void',
} as const;
export type WorkflowContainerStates = (typeof WorkflowContainerStates)[keyof typeof WorkflowContainerStates];

/** Somebody has ended it: nothing in it is decided any more. */
export const isEnded = ({ currentState }: Pick<WorkflowContainer, 'currentState'>): boolean =>
  currentState === WorkflowContainerStates.VOID || currentState === WorkflowContainerStates.CLOSED;

/** The form may only be read: it is in approval or approved, or nothing in its workflow changes any more. */
export function isLockedIn(container: WorkflowContainer, formInstanceId: number | null | undefined): boolean {
  const child = childOf(container, formInstanceId);
  return isEnded(container) || !!child?.isLocked || child?.status === WorkflowChildDetailsStates.SUBMITTED;
}

export const childOf = (
  { childDetails }: WorkflowContainer,
  formInstanceId: number | null | undefined,
): WorkflowChildDetail | undefined =>
  formInstanceId ? childDetails.find(child => child.formInstanceId === formInstanceId) : undefined;

/** A form that a workflow asks for, as somebody found it there, with the forms that it had by then. */
export interface FollowOnForm {
  entry: WorkflowChildDetail;
  known: WorkflowChildDetail['formInstanceId'][];
}

/** The same entry, if somebody else has begun it since. */
export function findBegunSince(
  { childDetails }: WorkflowContainer,
  { entry, known }: FollowOnForm,
): WorkflowChildDetail | undefined {
  // the same form of somebody else may have been begun
  if (childDetails.some(child => isSame(child, entry))) return undefined;
  return childDetails.find(
    ({ formInstanceId, initialFormId }) =>
      initialFormId === entry.initialFormId && !!formInstanceId && !known.includes(formInstanceId),
  );
}

export const WorkflowChildDetailsStates = {
  TODO: 'To Do',
  DRAFT: 'Draft',
  COMPLETE: 'Complete',
  NEW: 'New',
  SUBMITTED: 'Submitted',
  DECLINED: 'Declined',
  APPROVED: 'Approved',
} as const;
export type WorkflowChildDetailsStates = (typeof WorkflowChildDetailsStates)[keyof typeof WorkflowChildDetailsStates];

/** Nobody has it for approval yet, or it was sent back. */
export function isToBeSubmitted(
  container: WorkflowContainer | null | undefined,
  formInstanceId: number | null | undefined,
): boolean {
  const status = container && !isEnded(container) ? childOf(container, formInstanceId)?.status : undefined;
  return status === WorkflowChildDetailsStates.NEW || status === WorkflowChildDetailsStates.DECLINED;
}

export const isSamePeriod = (one: WorkflowContainer, other: WorkflowContainer): boolean =>
  Number(one.startDate) === Number(other.startDate) && Number(one.endDate ?? 0) === Number(other.endDate ?? 0);

/** Whether nobody has decided anything about it in between. */
export const standsAsBefore = (former: WorkflowContainer, latest: WorkflowContainer): boolean =>
  former.currentState === latest.currentState &&
  isSamePeriod(former, latest) &&
  decisionsOn(former) === decisionsOn(latest);

const decisionsOn = ({ childApprovalTasks }: WorkflowContainer) =>
  JSON.stringify(childApprovalTasks.map(({ approvals, status }) => [status, approvals ?? '']));

/** Whether a form is signed, but nobody has been asked to approve it, or not again since it was declined. */
export function isUnsentIn(
  container: WorkflowContainer,
  {
    formInstanceId,
    whenLastModifiedInMobile,
  }: Sparse<Pick<FormInstance, 'formInstanceId' | 'whenLastModifiedInMobile'>>,
): boolean {
  if (!isToBeSubmitted(container, formInstanceId)) return false;
  if (childOf(container, formInstanceId)?.status === WorkflowChildDetailsStates.NEW) return true;
  const decline = approvalsOf(approvalTaskOf(container, formInstanceId)).at(-1);
  // of a finished form, the moment of its last signature
  return !!decline && (whenLastModifiedInMobile ?? 0) > decline.whenRejected;
}

/** The status of a bulletin about an approval. */
export const WorkflowApprovalTaskBulletinStatus = {
  SUBMITTED: 'Submitted',
  DECLINED: 'Declined',
  APPROVED: 'Approved',
} as const;
export type WorkflowApprovalTaskBulletinStatus =
  (typeof WorkflowApprovalTaskBulletinStatus)[keyof typeof WorkflowApprovalTaskBulletinStatus];

/** The status of a bulletin that asks for a further form. */
export const WorkflowFollowOnFormBulletinStatus = { TODO: 'To Do', DRAFT: 'Draft', COMPLETE: 'Complete' } as const;
export type WorkflowFollowOnFormBulletinStatus =
  (typeof WorkflowFollowOnFormBulletinStatus)[keyof typeof WorkflowFollowOnFormBulletinStatus];
