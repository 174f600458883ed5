import { expect, it } from 'vitest';
import type { Equipment } from '../equipment/equipment';
import type { Staff } from '../people/staff';
import { readAssignees, toBulletinCreation } from './bulletin-creation';
import { isAssigned } from './task-assignment';
import { createTaskForm } from './task-form';
import { applyTaskFilters, processTasksResponse, TaskFilterEnum } from './task-list';

it('knows which tasks are overdue, by their date or by the meter of what they are about', () => {
  const now = Date.now();
  const meter = { parentTypeId: 4, parentId: 31, createdByCustomFieldId: 7 };
  const equipment = [{ plantId: 31, customFields: [{ customFieldId: 7, valueNumeric: 500 }] }] as Equipment[];
  const cases = [
    [{ whenDue: now - 1000 }, true],
    [{ whenDue: now + 60_000 }, false],
    [{ whenDue: now - 1000, status: 'Completed' }, false],
    [{ ...meter, taskCreationValue: 499 }, true],
    [{ ...meter, taskCreationValue: 500 }, false],
    [{ ...meter, taskCreationValue: 499, parentId: 32 }, false],
    [{}, false],
  ] as const;
  const listed = processTasksResponse(
    cases.map(([task]) => task),
    equipment,
    now,
  );
  expect(listed.map(({ isOverdue }) => isOverdue)).toEqual(cases.map(([, isOverdue]) => isOverdue));
  expect(applyTaskFilters(listed, TaskFilterEnum.OVERDUE_ONLY)).toHaveLength(2);
});

it('finds tasks by their name and by each assignee', () => {
  const tasks = processTasksResponse(
    [{ message: 'Oil change', assignmentListNames: 'Sina Leota|Maya Reid' }, {}],
    null,
    0,
  );
  const found = (search: string) => applyTaskFilters(tasks, TaskFilterEnum.ALL_PRIORITIES, search).length;
  expect(['OIL', 'maya', 'leota|m', 'leotam', ' ', ''].map(found)).toEqual([1, 1, 0, 0, 2, 2]);
});

it('is assigned by name, by user and by position', () => {
  const person = { staffId: 5, userId: 9 };
  const assigned = (assignment: object, who = person) =>
    isAssigned({ assignments: [{ parentTypeId: 0, ...assignment }] }, who, 'Kitchen, First aider');
  expect(assigned({ parentTypeId: 7, parentId: 5 })).toBe(true);
  expect(assigned({ parentTypeId: 6, parentId: 5 })).toBe(false);
  expect(assigned({ parentTypeId: 6, parentId: 9 })).toBe(true);
  expect(assigned({ parentTypeId: 11, parentCategoryName: 'First aider' })).toBe(true);
  expect(assigned({ parentTypeId: 11, parentCategoryName: 'kitchen' })).toBe(false);
});

it('keeps whomever an action was prepared for, also when they are not on the staff list', () => {
  const assignees = [
    { parentTypeId: 7, parentId: 5 },
    { parentTypeId: 7, parentId: 99 },
    { parentTypeId: 11, parentCategoryName: 'Crane crew' },
  ];
  const shown = readAssignees({ assignees }, [{ staffId: 5 }] as Staff[]);
  expect(toBulletinCreation(createTaskForm({}, shown, true), null, null).assignees).toEqual(assignees);
});
