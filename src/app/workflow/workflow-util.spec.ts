import { expect, it } from 'vitest';
import { WorkflowUtil } from './workflow-util';

it.each([
  ['WF', 7, 'WF-0007'],
  [' PR ', '42', 'PR-0042'],
  [' ', 12, '0012'],
  [null, 12, '0012'],
  ['A', 123456, 'A-123456'],
  ['A', -1, 'A-0000'],
  ['A', 2.5, 'A-0000'],
  ['A', 'x', 'A-0000'],
  ['A', undefined, 'A-0000'],
])('names the workflow %s %s as %s', (prefix, number, label) => {
  expect(WorkflowUtil.makeWorkflowLabel(prefix, number)).toBe(label);
});

it.each([
  ['12, 40,7', 40, true],
  ['12a', 12, true],
  ['12,40', 4, false],
  ['', 12, false],
  [',', 0, false],
])('tells among the approvers %s whether %s is one', (internalApprovers, userId, isApprover) => {
  expect(WorkflowUtil.userIsAnInternalApprover({ internalApprovers }, { userId })).toBe(isApprover);
});

it.each([
  ['WF-0007 Permit (Approved)', 'WF-0007 Permit', 'Approved'],
  ['A (b) (Void)', 'A (b)', 'Void'],
  ['A(b)', 'A(b)', ''],
  ['', '', ''],
])('takes "%s" apart', (text, label, status) => {
  expect(WorkflowUtil.extractWorkflowContainerLabelAndStatus(text)).toEqual([label, status]);
});
