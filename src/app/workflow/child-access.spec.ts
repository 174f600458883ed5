import { expect, it } from 'vitest';
import type { Staff } from '../people/staff';
import type { User } from '../signin/user';
import { accessTo, type ChildAccess } from './child-access';
import type { WorkflowChildDetail, WorkflowContainer } from './workflow-container';

const user = { userId: 40, staffId: 4 } as User;
const staffList = [{ staffId: 4, position: 'Riggers, Drivers' }] as Staff[];
const container = (currentState = 'Submitted') =>
  ({ currentState, childApprovalTasks: [{ entityId: 30, internalApprovers: '40' }] }) as WorkflowContainer;
const noTask = { ...container(), childApprovalTasks: [] };
/** A form that the user approves after somebody else. */
const twoSteps = (first: string) => {
  const approvals = JSON.stringify([{ approvalStatus: first }]);
  const tasks = [{ entityId: 30, internalApprovers: '12', approvals }, ...container().childApprovalTasks];
  return { ...container(), childApprovalTasks: tasks } as WorkflowContainer;
};
const form = (status: string, more: Partial<WorkflowChildDetail> = {}) =>
  ({ formId: 3, formInstanceId: 30, status, ...more }) as WorkflowChildDetail;
const own = { userId: 40 };
const toDo = { formInstanceId: null };

it.each<[ChildAccess, string, WorkflowChildDetail, WorkflowContainer, boolean?]>([
  ['review', 'an approver of a submitted form', form('Submitted', own), container()],
  ['review', 'the approver whose turn it is', form('Submitted'), twoSteps('Approved')],
  ['none', 'the approver whose turn has not come', form('Submitted'), twoSteps('Rejected')],
  ['read', 'the assignee of a submitted form', form('Submitted', own), noTask],
  ['read', 'a reader of a submitted form', form('Submitted'), noTask, true],
  ['none', 'anybody else', form('Submitted'), noTask],
  ['read', 'the assignee of a submitted form in a void workflow', form('Submitted', own), container('Void')],
  ['fill in', 'the assignee of a draft in a void workflow', form('Draft', own), container('Void')],
  ['read', 'an approver of a submitted form in a closed workflow', form('Submitted'), container('Closed')],
  ['fill in', 'the assignee of a form to do', form('To Do', { ...toDo, ...own }), container()],
  ['fill in', 'their group', form('To Do', { ...toDo, userGroup: 'Riggers' }), container()],
  ['fill in', 'their group after a comma and a blank', form('To Do', { ...toDo, userGroup: 'Drivers' }), container()],
  ['none', 'another group', form('To Do', { ...toDo, userGroup: 'Cleaners' }), container()],
  ['none', 'a reader of a form to do', form('To Do', toDo), container(), true],
  ['fill in', 'the assignee of a declined form', form('Declined', { staffId: 4 }), container()],
  ['read', 'the assignee of a locked form', form('Declined', { ...own, isLocked: true }), container()],
  ['read', 'an approver of a draft', form('Draft'), container()],
])('grants "%s" to %s', (access, _, child, workflow, openAnyWorkflowChildDetailsInReadOnly = false) => {
  expect(accessTo(child, workflow, user, { openAnyWorkflowChildDetailsInReadOnly }, staffList)).toBe(access);
});

it('grants nothing on the strength of ids that are missing on both sides', () => {
  const nobody = { userId: 1, staffId: null } as User;
  const child = form('Draft', { userId: null, staffId: null });
  expect(accessTo(child, noTask, nobody, { openAnyWorkflowChildDetailsInReadOnly: false }, staffList)).toBe('none');
});
