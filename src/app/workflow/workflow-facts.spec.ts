import { expect, it } from 'vitest';
import type { ApprovalTask, WorkflowChildDetail, WorkflowContainer } from './workflow-container';
import { factsOfState } from './workflow-facts';

const at = (text: string) => new Date(text).getTime();
const container = {
  reason: 'Site shut',
  startDate: at('2024-01-01T08:00'),
  whenEnded: at('2024-03-05T14:07'),
} as WorkflowContainer;
const child = { reason: 'No fire watch' } as WorkflowChildDetail;
const refusals = [
  { approvalStatus: 'Rejected', approverName: 'Ann Lee', whenRejected: at('2024-03-04T09:00') },
  { approvalStatus: 'Rejected', approverName: 'Bo Tan', whenRejected: at('2024-03-05T00:30') },
  { approvalStatus: 'Approved', approverName: 'Cy Orr' },
  null,
];
const task = { status: 'Waits for Ann', approvals: JSON.stringify(refusals) } as ApprovalTask;

it.each([
  [
    'Submitted',
    {},
    ['Status: Waits for Ann', 'Message: You cannot start work until the approval process is complete.'],
  ],
  ['Approved', {}, []],
  ['Approved', { startDate: at('2999-02-03T13:05') }, ['Message: Work can proceed at 3 Feb 2999, 1:05 PM.']],
  ['Declined', {}, ['Declined by: Bo Tan', 'When declined: 5 Mar 2024, 12:30 AM', 'Message: No fire watch']],
  ['Void', {}, ['Voided by: Eve Fox', 'When voided: 5 Mar 2024, 2:07 PM', 'Message: No fire watch']],
  ['Closed', { whenEnded: null }, ['Closed by: Eve Fox']],
  ['Expired', {}, []],
])('tells what "%s" means', (state, fields, told) => {
  const facts = factsOfState(state, { ...container, ...fields }, task, child, 'Eve Fox');
  expect(facts.map(fact => fact.join(' '))).toEqual(told);
});

it('gives the reason of the workflow, and nobody who declined, when nothing else can be read', () => {
  const unreadable = { ...task, approvals: '[{' };
  expect(factsOfState('Declined', container, unreadable, undefined, '')).toEqual([['Message:', 'Site shut']]);
});
