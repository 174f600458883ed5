import type { Tag, Task } from '../src/app/tasks/task';
import { endOfDay, inRole } from './bulletins.ts';
import type { Calls } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';

const DAY = 24 * 3_600_000;

const fieldWorker = 3;
const manager = 4;
const contractor = 6;

const equipmentParentType = 4;
const staffParentType = 7;
const taskParentType = 8;
const positionParentType = 11;

/** Tasks and bulletins share one range of ids. */
const FIRST_TASK = 5000;

interface TaskSketch extends Pick<Task, 'taskType' | 'description' | 'colour' | 'closedNote'> {
  name: string;
  /** Roles, or the name of a position whose holders all have the task. */
  for: (number | string)[];
  dueInDays?: number;
  priority?: Task['priority'];
  status?: Task['status'];
  tags?: string[];
  /** Place in the organisation's list of equipment. */
  equipment?: number;
}

const sketches: Record<DemoOrganisation['edition'], TaskSketch[]> = {
  kelvo: [
    {
      name: 'Inspect the scaffold before the morning shift',
      taskType: 'Inspection',
      description: 'Tags, ties and base plates. Nobody goes up before it is signed.',
      for: [fieldWorker],
      dueInDays: 0,
      priority: 'High',
      tags: ['Safety'],
    },
    {
      name: 'Change the oil of the site generator',
      taskType: 'Maintenance',
      for: [fieldWorker],
      dueInDays: 2,
      tags: ['Plant'],
      equipment: 0,
    },
    {
      name: 'Renew the first aid certificates',
      taskType: 'Training',
      for: [manager, fieldWorker],
      dueInDays: 12,
      tags: ['Certificates'],
    },
    {
      name: 'Send the weekly safety report to the client',
      taskType: 'Compliance',
      for: [manager],
      dueInDays: -1,
      priority: 'High',
      status: 'In Progress',
      colour: 'marker-orange',
    },
    { name: 'Repair the leak in the site office roof', taskType: 'Maintenance', for: [contractor], status: 'On Hold' },
    { name: 'Sort the offcuts in the yard', taskType: 'Other', for: [], priority: 'Low', dueInDays: 6 },
    {
      name: 'Replace the worn slings of the crane',
      taskType: 'Corrective Action',
      for: [fieldWorker],
      dueInDays: -6,
      status: 'Completed',
      tags: ['Safety', 'Plant'],
      equipment: 1,
      closedNote: 'Two new slings, old ones cut up',
    },
  ],
  ostrel: [
    {
      name: 'Descale the dishwasher',
      taskType: 'Maintenance',
      for: [fieldWorker],
      dueInDays: 0,
      tags: ['Cleaning'],
      equipment: 0,
    },
    {
      name: 'Swab test the cold benches',
      taskType: 'Inspection',
      description: 'Three swabs each, results into the hygiene folder.',
      for: [manager],
      dueInDays: 1,
      priority: 'High',
      tags: ['Hygiene'],
    },
    { name: 'Allergen training for the new starters', taskType: 'Training', for: [manager, fieldWorker], dueInDays: 9 },
    {
      name: 'Renew the food control plan',
      taskType: 'Compliance',
      for: [manager],
      dueInDays: -2,
      priority: 'High',
      status: 'In Progress',
      colour: 'marker-red',
    },
    { name: 'Service the grease trap', taskType: 'Maintenance', for: [contractor], dueInDays: 5, status: 'On Hold' },
    { name: 'Sort the lost property box', taskType: 'Other', for: [], priority: 'Low' },
    {
      name: 'Replace the door seal of the walk-in chiller',
      taskType: 'Corrective Action',
      for: [contractor],
      dueInDays: -7,
      status: 'Completed',
      tags: ['Hygiene'],
      equipment: 1,
      closedNote: 'New seal fitted, holds 3 °C again',
    },
  ],
};

export function makeTasks(organisation: DemoOrganisation): { tasks: Task[]; tags: Tag[] } {
  const { organisationId, firstId, edition, size } = organisation;
  const names = new Set(sketches[edition].flatMap(({ tags = [] }) => tags));
  const tags = [...names].map((name, index) => ({
    tagId: firstId + index,
    name,
    organisationId,
    parentTypeId: taskParentType,
  }));
  const rounds = Array.from({ length: size === 'large' ? 140 : 1 }, (_, round) => round);
  const tasks = rounds.flatMap(round => sketches[edition].map(sketch => makeTask(organisation, tags, sketch, round)));
  return { tags, tasks: tasks.map((task, index) => ({ ...task, bulletinId: firstId + FIRST_TASK + index })) };
}

function makeTask(organisation: DemoOrganisation, tags: Tag[], sketch: TaskSketch, round: number): Task {
  const { organisationId, firstId, users, now } = organisation;
  const { name, for: assignees, dueInDays, tags: tagNames = [], equipment, status = 'To Do', ...rest } = sketch;
  const author = inRole(users, manager);
  const whenCreated = now - (9 + round) * DAY;
  const assigned = assignees.map(assignee => (typeof assignee === 'string' ? assignee : inRole(users, assignee)));
  return {
    organisationId,
    message: name,
    type: 'ManualMobile',
    priority: 'Normal',
    status,
    whenDue: dueInDays === undefined ? null : endOfDay(now, dueInDays + round),
    ...(equipment !== undefined && {
      parentTypeId: equipmentParentType,
      parentId: firstId + equipment + round,
    }),
    assignments: assigned.map((assignee, index) => ({
      assignmentId: firstId + index,
      ...(typeof assignee === 'string'
        ? { parentTypeId: positionParentType, parentCategoryName: assignee }
        : { parentTypeId: staffParentType, parentId: assignee.staffId }),
    })),
    assignmentListNames: assigned
      .map(assignee => (typeof assignee === 'string' ? assignee : `${assignee.firstName} ${assignee.lastName}`))
      .join('|'),
    tagItems: tags.filter(tag => tagNames.includes(tag.name)),
    attachments: [],
    resourceReferences: [],
    ...(status === 'Completed' && { whenClosed: now - DAY, closedByStaffId: author.staffId }),
    createdByUserId: author.userId,
    createdByStaffId: author.staffId,
    whenCreated,
    whenLastModified: whenCreated,
    ...rest,
  };
}

export const taskCalls: Calls = {
  'GET /api/tasks': ({ world, organisationId }) => world.tasks.filter(task => task.organisationId === organisationId),
};
