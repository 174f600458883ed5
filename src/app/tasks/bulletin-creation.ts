import type { BulletinCreation } from '../forms/engine/form';
import type { Staff } from '../people/staff';
import { Configuration } from '../store/configuration';
import { type AssignmentDisplayItem, displayEverybody } from './assignees';
import { type Task, type TaskPriorityEnum, TaskStatusEnum } from './task';
import { startTask, type TaskForm, toMoment } from './task-form';

type Fields = ReturnType<TaskForm['getRawValue']>;

/** What the corrective action of an answer calls each field of a task; null for what it leaves to the server. */
const names: Record<keyof (Fields['taskDetails'] & Fields['formsAndResources']), keyof BulletinCreation | null> = {
  message: 'message',
  description: 'bulletinDescription',
  priority: 'priority',
  colour: 'colour',
  opensFormId: 'selectedAdhoc',
  opensResourceId: 'selectedResource',
  opensInitialFormId: null,
  taskType: null,
  parentTypeId: null,
  parentId: null,
  supplierId: null,
  tags: null,
};
const kept = Object.entries(names).flatMap(([field, name]) => (name ? [{ field, name }] : []));

/** The task that a corrective action is going to be; a new one begins with what the note says. */
export function readBulletinCreation(creation: BulletinCreation | null | undefined, seedMessage?: string): Task {
  const task = startTask();
  if (!creation) return { ...task, message: seedMessage };
  const { priority, whenDue, dueTime } = creation;
  return {
    ...task,
    ...Object.fromEntries(kept.map(({ field, name }) => [field, creation[name]])),
    priority: (priority as TaskPriorityEnum) || task.priority,
    whenDue: toMoment(whenDue || task.whenDue!, dueTime ?? Configuration.TASK_DEFAULT_DUE_TIME_MINUTES),
  };
}

export function readAssignees(
  { assignees, selectedStaff, selectedStaffName }: BulletinCreation,
  staffList: readonly Staff[] | null,
): AssignmentDisplayItem[] {
  if (assignees?.length) return displayEverybody(assignees, staffList);
  if (!selectedStaff) return [];
  const assignment = { parentTypeId: Configuration.STAFF_PARENT_TYPE_ID, parentId: selectedStaff };
  const [person] = displayEverybody([assignment], staffList);
  return [{ ...person, name: person.name || (selectedStaffName ?? '') }];
}

/** Replaces the action that was prepared before. */
export function toBulletinCreation(
  { controls }: TaskForm,
  former: BulletinCreation | null | undefined,
  siteId: number | null,
): BulletinCreation {
  const { dueDate, dueTime, assignments } = controls.whenWho.getRawValue();
  const task: Record<string, unknown> = {
    ...controls.taskDetails.getRawValue(),
    ...controls.formsAndResources.getRawValue(),
  };
  return {
    ...Object.fromEntries(kept.map(({ field, name }) => [name, textOrValue(task[field])])),
    bulletinLocalId: former?.bulletinLocalId ?? Date.now(),
    selectedStaff: null,
    selectedStaffName: null,
    assignees: assignments.map(({ parentTypeId, parentId, parentCategoryName }) =>
      parentTypeId === Configuration.USER_GROUP_PARENT_TYPE_ID
        ? { parentTypeId, parentCategoryName: parentCategoryName ?? undefined }
        : { parentTypeId, parentId: parentId ?? 0 },
    ),
    whenDue: dueDate,
    dueTime,
    isAction: true,
    status: TaskStatusEnum.TO_DO,
    siteId,
    closedNote: null,
    itemId: null,
    itemType: null,
  };
}

const textOrValue = (value: unknown) => (typeof value === 'string' ? value.trim() || null : value);
