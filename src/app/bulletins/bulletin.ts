import type { TaskAssignment, TaskPriorityEnum } from '../tasks/task';
import type {
  WorkflowApprovalTaskBulletinStatus,
  WorkflowFollowOnFormBulletinStatus,
} from '../workflow/workflow-container';

/**
 * A message, a corrective action, or an item of an approval workflow. `type` "Workflow" marks the last kind,
 * `isAction` the second; everything else is a message.
 */
export interface Bulletin {
  /** 0 or null until saved. */
  bulletinId: number | null;
  /** What the device knows the record by, also before it is saved. */
  bulletinLocalId?: number | null;
  /** Of a workflow item: label and state of the workflow, then two more lines, joined by " : ". */
  message: string;
  type?: BulletinType | null;
  isAction?: boolean | null;
  status?: BulletinStatuses | WorkflowApprovalTaskBulletinStatus | WorkflowFollowOnFormBulletinStatus | null;
  publishTime?: number | null;
  publishUntil?: number | null;

  /** Without both of them, a notice to everybody who uses the system. */
  organisationId?: number | null;
  groupId?: number | null;
  siteId?: number | null;

  /** What the record is about. */
  itemType?: BulletinItemType | null;
  itemId?: number | null;
  workflowContainerId?: number | null;
  formInstanceId?: number | null;
  answerId?: number | null;

  /** What it links to. */
  opensFormId?: number | null;
  opensInitialFormId?: number | null;
  opensFormName?: string | null;
  opensResourceId?: number | null;
  opensResourceName?: string | null;
  opensURL?: string | null;

  /** To whom it goes: one user, several joined by commas, or, without both, everybody. */
  targetUserId?: number | null;
  concatenatedTargetUserIds?: string | null;
  /** Who must act, or whom the message names. */
  staffId?: number | null;
  staffName?: string | null;

  whenDue?: number | null;
  priority?: TaskPriorityEnum | null;
  /** Of an action, its marker; of a workflow item, the form category whose icon and colour it shows. */
  colour?: string | null;
  closedNote?: string | null;
  /** Joined by "|". */
  assignmentListNames?: string | null;
  /** Of an action. */
  assignments?: TaskAssignment[] | null;

  /** The sender's. */
  firstName?: string | null;
  lastName?: string | null;
  createdByUserId?: number | null;
  createdByStaffId?: number | null;
  createdByStaffName?: string | null;
  whenCreated?: number | null;
  modifiedByUserId?: number | null;
  lastModifiedByUserId?: number | null;
  lastModifiedByStaffId?: number | null;
  whenLastModified?: number | null;
  deletedByUserId?: number | null;
  canDelete?: boolean | null;

  // set by the app, and sent back with the record
  sentByLoggedInUser?: boolean;
  sentByUserAvatarPath?: string | null;
  targetUserName?: string | null;
  fromPushNotification?: boolean;
}

/** What the user has made of a corrective action, and the record that they saw when they began. */
export interface ActionEdit {
  opened: Bulletin;
  edited: Bulletin;
  /** The server's record stands; the change is there for another try. */
  isRefused?: boolean;
}

/** Where a record comes from. */
export const BulletinType = {
  MANUAL_WEB: 'ManualWeb',
  MANUAL_MOBILE: 'ManualMobile',
  ESCALATION: 'Escalation',
  FOLLOW_UP: 'FollowUp',
  WORKFLOW: 'Workflow',
  CHECKOUT_REMINDER: 'CHECKOUT_REMINDER',
} as const;
export type BulletinType = (typeof BulletinType)[keyof typeof BulletinType];

export const BulletinItemType = {
  FORM_INSTANCE: 'FormInstance',
  FORM: 'Form',
  SENSOR_READING: 'SensorReading',
  ANSWER: 'Answer',
  APPROVAL_TASK: 'ApprovalTask',
  APPROVAL_UPDATE: 'ApprovalUpdate',
} as const;
export type BulletinItemType = (typeof BulletinItemType)[keyof typeof BulletinItemType];

/** Of messages and corrective actions; a message is unread until it is "read". */
export const BulletinStatuses = {
  NEW: '',
  TODO: 'To Do',
  STARTED: 'Started',
  BLOCKED: 'Blocked',
  DONE: 'Done',
  CANCELLED: 'Cancelled',
  READ: 'read',
} as const;
export type BulletinStatuses = (typeof BulletinStatuses)[keyof typeof BulletinStatuses];

export const isClosedAction = ({ isAction, status }: Bulletin): boolean =>
  !!isAction && (status === BulletinStatuses.DONE || status === BulletinStatuses.CANCELLED);
