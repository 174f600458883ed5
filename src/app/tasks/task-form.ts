import { type AbstractControl, FormControl, FormGroup, type ValidatorFn, Validators } from '@angular/forms';
import dayjs from 'dayjs';
import type { Attachment } from '../services/attachment';
import type { CapturedImage } from '../services/file-service';
import { Configuration } from '../store/configuration';
import { INVALID_NAME_CHARACTERS_PATTERN } from '../store/custom-field-value';
import type { AssignmentDisplayItem } from './assignees';
import {
  type ResourceReference,
  type Tag,
  type Task,
  type TaskAssignment,
  type TaskMarkerColour,
  TaskPriorityEnum,
  TaskTypeEnum,
} from './task';

export type TaskForm = ReturnType<typeof createTaskForm>;
export type FilesForm = ReturnType<typeof createFilesForm>;

const control = <Value>(value: Value, validators: ValidatorFn | null = null) =>
  new FormControl(value, { nonNullable: true, validators });

const checkName: ValidatorFn = ({ value }: AbstractControl<string>) => {
  if (!value?.trim()) return { required: true };
  return INVALID_NAME_CHARACTERS_PATTERN.test(value) ? { invalidCharacters: true } : null;
};

const checkDateTimePair: ValidatorFn = ({ value: { dueDate, dueTime } }) =>
  (dueDate === null) === (dueTime === null) ? null : { dateTimePairRequired: true };

/** What a new task is until somebody says otherwise: due at the end of a day. */
export const startTask = (equipmentId?: number | null): Task => ({
  taskType: equipmentId ? TaskTypeEnum.MAINTENANCE : TaskTypeEnum.CORRECTIVE_ACTION,
  priority: TaskPriorityEnum.NORMAL,
  parentTypeId: equipmentId ? Configuration.EQUIPMENT_PARENT_TYPE_ID : null,
  parentId: equipmentId || null,
  whenDue: toMoment(
    dayjs().add(Configuration.TASK_DEFAULT_DUE_DATE_DAYS_FROM_NOW, 'day').valueOf(),
    Configuration.TASK_DEFAULT_DUE_TIME_MINUTES,
  ),
});

/** What the editors of a task hold, one group for each of their sections. */
export function createTaskForm(task: Task, assignments: AssignmentDisplayItem[], needsAssignee: boolean) {
  const { whenDue } = task;
  // a task that a meter raises is due at its value
  const isRaisedByMeter = typeof task.taskCreationValue === 'number';
  const required = isRaisedByMeter ? null : Validators.required;
  const form = new FormGroup({
    taskDetails: new FormGroup({
      message: control(task.message ?? '', checkName),
      description: control(task.description ?? ''),
      taskType: control(task.taskType ?? null, Validators.required),
      priority: control(task.priority ?? null, Validators.required),
      colour: control<TaskMarkerColour | null>(task.colour ?? null),
      parentTypeId: control(task.parentTypeId ?? null),
      parentId: control(task.parentId ?? null),
      supplierId: control(task.supplierId ?? null),
      tags: control<Tag[]>(task.tagItems ?? []),
    }),
    whenWho: new FormGroup(
      {
        /** The start of the day in epoch milliseconds. */
        dueDate: control(whenDue ? dayjs(whenDue).startOf('day').valueOf() : null, required),
        /** Minutes since midnight by the clock. */
        dueTime: control(whenDue ? toMinutes(whenDue) : null, required),
        assignments: control(assignments, needsAssignee ? Validators.required : null),
      },
      isRaisedByMeter ? checkDateTimePair : null,
    ),
    supportingFiles: createFilesForm(task),
    formsAndResources: new FormGroup({
      opensFormId: control(task.opensFormId ?? null),
      opensInitialFormId: control(task.opensInitialFormId ?? null),
      opensResourceId: control(task.opensResourceId ?? null),
    }),
  });
  if (!task.bulletinId) {
    const { taskType, priority, parentTypeId, parentId } = form.controls.taskDetails.controls;
    for (const control of [taskType, priority, parentTypeId, parentId]) if (control.value) control.markAsDirty();
  }
  return form;
}

/** What a task has, what is to come, and what is to go once the task is saved. */
export const createFilesForm = ({ attachments, resourceReferences }: Task = {}) =>
  new FormGroup({
    uploads: control<CapturedImage[]>([]),
    attachments: control<Attachment[]>(attachments ?? []),
    removedAttachments: control<Attachment[]>([]),
    resourceReferences: control<ResourceReference[]>(resourceReferences ?? []),
    removedReferences: control<ResourceReference[]>([]),
  });

/** For what the user did in an overlay or a list. */
export function change<Value>(control: FormControl<Value>, value: Value): void {
  control.setValue(value);
  control.markAsDirty();
  control.markAsTouched();
}

/**
 * The fields to send, without the tags, which may have to be created first. Others may have changed meanwhile what the
 * user has only looked at.
 */
export function readTaskForm(
  { controls }: TaskForm,
  formerAssignments: AssignmentDisplayItem[],
  userId: number | undefined,
): Task {
  const { tags: _, ...details } = controls.taskDetails.controls;
  const { dueDate, dueTime, assignments } = controls.whenWho.controls;
  return {
    ...readChanged(details),
    // without it, the server takes the task for one that is never due
    whenDue: dueDate.value === null || dueTime.value === null ? null : toMoment(dueDate.value, dueTime.value),
    ...(assignments.dirty && { assignees: compareAssignees(formerAssignments, assignments.value, userId) }),
    ...readChanged(controls.formsAndResources.controls),
  };
}

const readChanged = (controls: Record<string, FormControl>): Task =>
  Object.fromEntries(
    Object.entries(controls)
      .filter(([, { dirty }]) => dirty)
      .map(([name, { value }]) => [name, typeof value === 'string' ? value.trim() : value]),
  );

/** Those who are new, those who stay, and those who go. */
function compareAssignees(
  before: AssignmentDisplayItem[],
  now: AssignmentDisplayItem[],
  userId: number | undefined,
): TaskAssignment[] {
  const keysBefore = new Set(before.map(keyOf));
  const keysNow = new Set(now.map(keyOf));
  const whenDeleted = Date.now();
  return [
    ...now.filter(item => !keysBefore.has(keyOf(item))).map(toAssignment),
    ...now.filter(item => keysBefore.has(keyOf(item))).map(toAssignment),
    ...before
      .filter(item => !keysNow.has(keyOf(item)))
      .map(item => ({ ...toAssignment(item), whenDeleted, ...(userId && { deletedByUserId: userId }) })),
  ];
}

/** Whoever was taken off the list and put on it again has a new assignment. */
const keyOf = ({ assignmentId, id }: AssignmentDisplayItem) => assignmentId ?? id;

const toAssignment = ({ assignmentId, parentTypeId, parentId, parentCategoryName }: AssignmentDisplayItem) => ({
  ...(assignmentId && { assignmentId }),
  parentTypeId,
  parentId,
  ...(parentCategoryName && { parentCategoryName }),
});

/** By the clock, also on a day on which it is changed. */
export const toMoment = (day: number, minutes: number): number =>
  dayjs(day)
    .startOf('day')
    .hour(Math.floor(minutes / Configuration.MINUTES_PER_HOUR))
    .minute(minutes % Configuration.MINUTES_PER_HOUR)
    .valueOf();

const toMinutes = (moment: number) => dayjs(moment).hour() * Configuration.MINUTES_PER_HOUR + dayjs(moment).minute();
