import type { Equipment } from '../equipment/equipment';
import { Configuration } from '../store/configuration';
import { findBy } from '../store/find-by';
import { toSearchText } from '../store/search-by';
import { isClosed, type Task, TaskPriorityEnum, TaskStatusEnum } from './task';

/** A task in a list, beside what the time and its equipment say of it. A copy of each would take as long as all else. */
export interface ListedTask {
  task: Task;
  isOverdue: boolean;
  /** Of the meter that makes the task due, where one does. */
  currentCustomFieldValue: number | null;
  triggerValue: number | null;
  customFieldUnit: string | null;
  hasCustomFieldTrigger: boolean;
}

export const TaskFilterEnum = {
  ALL_PRIORITIES: 'all_priorities',
  HIGH_PRIORITY: 'high_priority',
  MEDIUM_PRIORITY: 'medium_priority',
  LOW_PRIORITY: 'low_priority',
  OVERDUE_ONLY: 'overdue_only',
} as const;
export type TaskFilterEnum = (typeof TaskFilterEnum)[keyof typeof TaskFilterEnum];

const filters: Record<TaskFilterEnum, (entry: ListedTask) => boolean> = {
  [TaskFilterEnum.ALL_PRIORITIES]: () => true,
  [TaskFilterEnum.HIGH_PRIORITY]: ({ task }) => task.priority === TaskPriorityEnum.HIGH,
  [TaskFilterEnum.MEDIUM_PRIORITY]: ({ task }) => task.priority === TaskPriorityEnum.NORMAL,
  [TaskFilterEnum.LOW_PRIORITY]: ({ task }) => task.priority === TaskPriorityEnum.LOW,
  [TaskFilterEnum.OVERDUE_ONLY]: ({ isOverdue }) => isOverdue,
};

const findEquipment = findBy<Equipment, 'plantId'>('plantId');

/** Its name, and each assignee in a line of their own, which no search reaches across. */
const searchTextOf = ({ message, assignmentListNames }: Task): string =>
  toSearchText(`${message ?? ''}\n${assignmentListNames?.replaceAll('|', '\n') ?? ''}`);

export function applyTaskFilters(entries: readonly ListedTask[], filter: TaskFilterEnum, search = ''): ListedTask[] {
  const sought = search.trim() && toSearchText(search);
  return entries.filter(entry => filters[filter](entry) && (!sought || searchTextOf(entry.task).includes(sought)));
}

const listed = new WeakMap<Task, ListedTask>();

/** A task that has not changed is the same one as before, so that its row is not drawn anew. */
export const processTasksResponse = (
  tasks: readonly Task[],
  equipment: Equipment[] | null,
  now: number,
): ListedTask[] =>
  tasks.map(task => {
    const due = getTaskInfoWithOverdueStatus(task, now, equipment);
    const known = listed.get(task);
    if (known?.isOverdue === due.isOverdue && known.currentCustomFieldValue === due.currentCustomFieldValue) {
      return known;
    }
    const entry = { task, ...due };
    listed.set(task, entry);
    return entry;
  });

/** Due by its date; without one, by the meter of the equipment that has raised it. */
export function getTaskInfoWithOverdueStatus(task: Task, now: number, equipment: Equipment[] | null) {
  const withoutMeter = {
    currentCustomFieldValue: null,
    triggerValue: null,
    customFieldUnit: null,
    hasCustomFieldTrigger: false,
  };
  const { whenDue, createdByCustomFieldId, taskCreationValue } = task;
  if (isClosed(task)) {
    return { isOverdue: false, ...withoutMeter };
  }
  if (whenDue) return { isOverdue: whenDue < now, ...withoutMeter };
  const isAboutEquipment = task.parentTypeId === Configuration.EQUIPMENT_PARENT_TYPE_ID && task.parentId;
  const item = isAboutEquipment && createdByCustomFieldId ? findEquipment(equipment, task.parentId!) : undefined;
  const value = item?.customFields?.find(({ customFieldId }) => customFieldId === createdByCustomFieldId)?.valueNumeric;
  if (value == null || taskCreationValue == null) return { isOverdue: false, ...withoutMeter };
  return {
    isOverdue: value > taskCreationValue,
    currentCustomFieldValue: value,
    triggerValue: taskCreationValue,
    customFieldUnit: task.unitSymbol || task.unitName || null,
    hasCustomFieldTrigger: true,
  };
}

const statusRanks: Partial<Record<TaskStatusEnum, number>> = {
  [TaskStatusEnum.IN_PROGRESS]: 1,
  [TaskStatusEnum.COMPLETED]: 3,
  [TaskStatusEnum.CANCELLED]: 3,
};
const statusRank = ({ status }: Task) => (status && statusRanks[status]) ?? 2;
const lastChange = ({ whenLastModified, whenCreated }: Task) => whenLastModified || whenCreated || 0;

/** What is under way comes first, then what is overdue, then what is due next; what is done comes last. */
export const inOrderOfWork = (entries: ListedTask[]): ListedTask[] =>
  entries.toSorted(
    ({ task: one, isOverdue }, { task: other, isOverdue: isOtherOverdue }) =>
      statusRank(one) - statusRank(other) ||
      Number(isOtherOverdue) - Number(isOverdue) ||
      Number(!one.whenDue) - Number(!other.whenDue) ||
      (one.whenDue ?? 0) - (other.whenDue ?? 0) ||
      lastChange(other) - lastChange(one),
  );
