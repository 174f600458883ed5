import type { AppState } from '../store/app-state';
import { Configuration } from '../store/configuration';
import { editionOf } from '../store/edition';
import type { Task } from './task';

/** The user, or whoever has entered their PIN. */
export interface TaskPerson {
  staffId: number | null;
  userId: number | null;
}

/** Whether the person is among the assignees: by name, or as one who holds an assigned position. */
export function isAssigned(
  task: Pick<Task, 'assignments'>,
  person: TaskPerson,
  position: string | null | undefined,
): boolean {
  const groups = position?.split(',').map(name => name.trim()) ?? [];
  return !!task.assignments?.some(({ parentTypeId, parentId, parentCategoryName }) => {
    if (parentTypeId === Configuration.STAFF_PARENT_TYPE_ID) return !!parentId && parentId === person.staffId;
    if (parentTypeId === Configuration.USER_PARENT_TYPE_ID) return !!person.userId && parentId === person.userId;
    return parentTypeId === Configuration.USER_GROUP_PARENT_TYPE_ID && groups.includes(parentCategoryName ?? '');
  });
}

/** Whether people see only their own tasks: at a site, unless it works through its forms as a team. */
export const shouldFilterByUserAssignments = (state: AppState): boolean =>
  editionOf(state) === 'kelvo' && !state.organisationState?.useScheduledFormsInTeamMode;
