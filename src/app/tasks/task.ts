import type { BulletinType } from '../bulletins/bulletin';
import type { Resource } from '../library/resource';
import type { Attachment } from '../services/attachment';
import { findBy } from '../store/find-by';

/** A unit of work. Tasks and bulletins share one range of ids: the server keeps a task as a bulletin. */
export interface Task {
  /** Absent until saved. */
  bulletinId?: number;
  type?: BulletinType;
  taskType?: TaskTypeEnum;
  /** The task's name. */
  message?: string;
  description?: string | null;
  priority?: TaskPriorityEnum;
  status?: TaskStatusEnum;
  colour?: TaskMarkerColour | null;
  whenDue?: number | null;

  /** What the task is about; without both of them, nothing. */
  parentTypeId?: number | null;
  parentId?: number | null;
  parentName?: string | null;
  /** Of a task about an answer: the form instance that holds it. */
  formInstanceId?: number | null;
  workflowContainerId?: number | null;
  supplierId?: number | null;

  /** As the server answers them; `assignees` is what a save sends. */
  assignments?: TaskAssignment[] | null;
  assignees?: TaskAssignment[];
  /** Names joined by "|". */
  assignmentListNames?: string | null;
  /** As the server answers them; `tags` is what a save sends: their ids joined by "|". */
  tagItems?: Tag[] | null;
  tags?: string;
  attachments?: Attachment[] | null;
  resourceReferences?: ResourceReference[] | null;

  /** The form or resource that the task asks to be completed. */
  opensFormId?: number | null;
  opensInitialFormId?: number | null;
  opensFormName?: string | null;
  opensResourceId?: number | null;
  opensResourceName?: string | null;
  requiresFormOrResourceToBeCompleted?: boolean | null;
  completedFormInstanceId?: number | null;
  completedFormInstanceLocalId?: number | null;
  completedFormId?: number | null;
  formInstanceIsCompleted?: boolean | null;
  formInstanceAnswerDate?: number | null;
  resourceCompletedDate?: number | null;

  /** Of a task that a custom field of an equipment item raised: the field, and the value it is due at. */
  createdByCustomFieldId?: number | null;
  taskCreationValue?: number | null;
  unitSymbol?: string | null;
  unitName?: string | null;

  closedNote?: string | null;
  closedByStaffId?: number | null;
  whenClosed?: number | null;
  organisationId?: number;
  createdByStaffId?: number | null;
  createdByUserId?: number | null;
  whenCreated?: number;
  lastModifiedByUserId?: number | null;
  lastModifiedByStaffId?: number | null;
  whenLastModified?: number;
}

export const findTask = findBy<Task, 'bulletinId'>('bulletinId');

/** One assignee: a staff member, a user, or everybody who holds a position. */
export interface TaskAssignment {
  /** Absent until saved. */
  assignmentId?: number;
  parentTypeId: number;
  /** None for a position. */
  parentId?: number | null;
  /** The name of the position. */
  parentCategoryName?: string | null;
  /** Marks an assignee that a save removes. */
  whenDeleted?: number;
  deletedByUserId?: number;
}

export interface Tag {
  /** Null until saved. */
  tagId: number | null;
  name: string;
  organisationId?: number;
  /** The kind of record that the tag is for. */
  parentTypeId?: number;
}

export const tagIdsOf = (tags: readonly Tag[] | null | undefined) => (tags ?? []).map(({ tagId }) => tagId);

/** A resource of the library that hangs on another record. */
export interface ResourceReference {
  /** Absent until saved. */
  resourceReferenceId?: number;
  resourceId: number;
  parentTypeId: number;
  parentId: number;
  /** For display; a save leaves it out. */
  resource?: Resource;
}

export const TaskTypeEnum = {
  MAINTENANCE: 'Maintenance',
  CORRECTIVE_ACTION: 'Corrective Action',
  COMPLIANCE: 'Compliance',
  INSPECTION: 'Inspection',
  OTHER: 'Other',
  TRAINING: 'Training',
} as const;
export type TaskTypeEnum = (typeof TaskTypeEnum)[keyof typeof TaskTypeEnum];

/** People read "Medium" for the normal one. */
export const TaskPriorityEnum = { HIGH: 'High', NORMAL: 'Normal', LOW: 'Low' } as const;
export type TaskPriorityEnum = (typeof TaskPriorityEnum)[keyof typeof TaskPriorityEnum];

/** A bulletin that is no task has statuses of its own. */
export const TaskStatusEnum = {
  TO_DO: 'To Do',
  IN_PROGRESS: 'In Progress',
  ON_HOLD: 'On Hold',
  COMPLETED: 'Completed',
  CANCELLED: 'Cancelled',
  TEMPLATE: 'Template',
  PLANNED: 'Planned',
} as const;
export type TaskStatusEnum = (typeof TaskStatusEnum)[keyof typeof TaskStatusEnum];

/** For good: nobody opens it again. */
export const isClosed = ({ status }: Task): boolean =>
  status === TaskStatusEnum.COMPLETED || status === TaskStatusEnum.CANCELLED;

/** Why the task cannot be completed yet; undefined when nothing keeps it from that. */
export function findMissingWork(task: Task): string | undefined {
  const isDone = task.formInstanceIsCompleted || (task.resourceCompletedDate ?? 0) > 0;
  if (!task.requiresFormOrResourceToBeCompleted || isDone) return undefined;
  const asksForOne = !task.opensFormId !== !task.opensResourceId;
  const work = !asksForOne ? 'Form/resource' : task.opensFormId ? 'Form' : 'Resource';
  return `${work} is required to complete this task`;
}

/** The theme paints each in its colour "--ca-" + value. */
export const TaskMarkerColour = {
  RED: 'marker-red',
  ORANGE: 'marker-orange',
  YELLOW: 'marker-yellow',
  GREEN: 'marker-green',
  MAGENTA: 'marker-magenta',
} as const;
export type TaskMarkerColour = (typeof TaskMarkerColour)[keyof typeof TaskMarkerColour];
