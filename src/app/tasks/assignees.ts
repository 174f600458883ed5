import type { Staff } from '../people/staff';
import { StaffModel } from '../people/staff-model';
import { Configuration } from '../store/configuration';
import { findBy } from '../store/find-by';
import type { TaskAssignment } from './task';

export const AssignmentSelectionType = { PERSON: 'person', USER_GROUP: 'userGroup' } as const;
export type AssignmentSelectionType = (typeof AssignmentSelectionType)[keyof typeof AssignmentSelectionType];

/** An assignee as people see and pick them; the same `id` is the same assignee. */
export interface AssignmentDisplayItem extends TaskAssignment {
  id: string;
  name: string;
  type: AssignmentSelectionType;
  /** Only of a person. */
  person?: Pick<Staff, 'firstName' | 'lastName' | 'avatarPath' | 'employer'>;
  /** Only of a group: how many people it has. */
  staffCount?: number;
}

export const findByStaffId = findBy<Staff, 'staffId'>('staffId');
export const findByUserId = findBy<Staff, 'userId'>('userId');

const memberCounts = new WeakMap<readonly Staff[], Map<string, number>>();

function countMembers(staffList: readonly Staff[]): Map<string, number> {
  let counts = memberCounts.get(staffList);
  if (!counts) {
    counts = new Map();
    for (const { position } of staffList) {
      for (const group of new Set(splitGroups(position))) counts.set(group, (counts.get(group) ?? 0) + 1);
    }
    memberCounts.set(staffList, counts);
  }
  return counts;
}

export const splitGroups = (groups: string | null | undefined): string[] =>
  (groups ?? '')
    .split(',')
    .map(group => group.trim())
    .filter(Boolean);

export function createStaffAssignment(staff: Staff, source?: TaskAssignment): AssignmentDisplayItem {
  const { staffId, firstName, lastName, avatarPath, employer } = staff;
  return {
    id: `staff-${staffId}`,
    name: StaffModel.displayName(staff),
    type: AssignmentSelectionType.PERSON,
    person: { firstName, lastName, avatarPath, employer },
    parentTypeId: Configuration.STAFF_PARENT_TYPE_ID,
    parentId: staffId,
    ...(source?.assignmentId && { assignmentId: source.assignmentId }),
  };
}

export function createGroupAssignment(
  group: string | null | undefined,
  staffList: readonly Staff[],
  source?: TaskAssignment,
): AssignmentDisplayItem {
  const name = group || 'Unknown Group';
  return {
    id: `usergroup-${name}`,
    name,
    type: AssignmentSelectionType.USER_GROUP,
    staffCount: countMembers(staffList).get(name) ?? 0,
    parentTypeId: Configuration.USER_GROUP_PARENT_TYPE_ID,
    parentId: 0,
    parentCategoryName: name,
    ...(source?.assignmentId && { assignmentId: source.assignmentId }),
  };
}

/** Without those that the staff list does not know. */
export function transformAssignmentsToDisplay(
  assignments: readonly TaskAssignment[] | null | undefined,
  staffList: readonly Staff[] | null,
): AssignmentDisplayItem[] {
  return (assignments ?? []).flatMap(assignment => {
    const { parentTypeId, parentId, parentCategoryName } = assignment;
    if (parentTypeId === Configuration.USER_GROUP_PARENT_TYPE_ID) {
      return createGroupAssignment(parentCategoryName, staffList ?? [], assignment);
    }
    const staff =
      parentTypeId === Configuration.STAFF_PARENT_TYPE_ID
        ? findByStaffId(staffList, parentId ?? 0)
        : parentTypeId === Configuration.USER_PARENT_TYPE_ID && parentId
          ? findByUserId(staffList, parentId)
          : undefined;
    return staff ? createStaffAssignment(staff, assignment) : [];
  });
}

/** The same with those whom the staff list does not know any more, or not yet. */
export const displayEverybody = (
  assignments: readonly TaskAssignment[] | null | undefined,
  staffList: readonly Staff[] | null,
): AssignmentDisplayItem[] =>
  (assignments ?? []).map(
    assignment =>
      transformAssignmentsToDisplay([assignment], staffList)[0] ?? {
        ...assignment,
        id: `${assignment.parentTypeId === Configuration.STAFF_PARENT_TYPE_ID ? 'staff' : 'user'}-${assignment.parentId}`,
        name: '',
        type: AssignmentSelectionType.PERSON,
      },
  );

/** As a save takes them. */
export const getTaskAssignees = (items: readonly AssignmentDisplayItem[]): TaskAssignment[] =>
  items.map(({ assignmentId, parentTypeId, parentId, parentCategoryName }) => ({
    parentTypeId,
    ...(parentTypeId === Configuration.USER_GROUP_PARENT_TYPE_ID ? { parentCategoryName } : { parentId }),
    ...(assignmentId && { assignmentId }),
  }));
