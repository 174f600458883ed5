import type { BulletinCreation } from '../forms/engine/form';
import type { Staff } from '../people/staff';
import { Configuration } from '../store/configuration';
import { type AssignmentDisplayItem, displayEverybody } from './assignees';
import { type Task, type TaskMarkerColour, TaskPriorityEnum, TaskStatusEnum } from './task';
import { startTask, type TaskForm, toMoment } from './task-form';

/** The task that a corrective action is going to be; a new one begins with what the note says. */
export function readBulletinCreation(creation: BulletinCreation | null | undefined, seedMessage?: string): Task {
  const task = startTask();
  if (!creation) return { ...task, message: seedMessage };
  const { message, bulletinDescription, priority, colour, whenDue, dueTime, selectedAdhoc, selectedResource } =
    creation;
  return {
    ...task,
    message: message ?? '',
    description: bulletinDescription,
    priority: (priority as TaskPriorityEnum) || task.priority,
    colour: colour as TaskMarkerColour | null,
    whenDue: toMoment(whenDue || task.whenDue!, dueTime ?? Configuration.TASK_DEFAULT_DUE_TIME_MINUTES),
    opensFormId: selectedAdhoc,
    opensResourceId: selectedResource,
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
  const { message, description, priority, colour } = controls.taskDetails.getRawValue();
  const { dueDate, dueTime, assignments } = controls.whenWho.getRawValue();
  const { opensFormId, opensResourceId } = controls.formsAndResources.getRawValue();
  return {
    bulletinLocalId: former?.bulletinLocalId ?? Date.now(),
    message: message.trim(),
    bulletinDescription: description || null,
    selectedStaff: null,
    selectedStaffName: null,
    assignees: assignments.map(({ parentTypeId, parentId, parentCategoryName }) =>
      parentTypeId === Configuration.USER_GROUP_PARENT_TYPE_ID
        ? { parentTypeId, parentCategoryName: parentCategoryName ?? undefined }
        : { parentTypeId, parentId: parentId ?? 0 },
    ),
    whenDue: dueDate,
    dueTime,
    priority,
    colour,
    selectedAdhoc: opensFormId,
    selectedResource: opensResourceId,
    isAction: true,
    status: TaskStatusEnum.TO_DO,
    siteId,
    closedNote: null,
    itemId: null,
    itemType: null,
  };
}
