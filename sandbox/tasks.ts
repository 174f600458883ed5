import type { Equipment } from '../src/app/equipment/equipment';
import type { User } from '../src/app/signin/user';
import type { Tag, Task, TaskAssignment } from '../src/app/tasks/task';
import { endOfDay, inRole } from './bulletins.ts';
import type { Calls } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { makeEquipment } from './equipment.ts';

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
  /** Name of the item that it is about. */
  equipment?: string;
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
      for: ['Plant operators'],
      dueInDays: 2,
      tags: ['Plant'],
      equipment: 'Site generator',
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
      equipment: 'Tower crane',
      closedNote: 'Two new slings, old ones cut up',
    },
  ],
  ostrel: [
    {
      name: 'Descale the dishwasher',
      taskType: 'Maintenance',
      for: ['Kitchen'],
      dueInDays: 0,
      tags: ['Cleaning'],
      equipment: 'Dishwasher',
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
      equipment: 'Walk-in chiller',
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
  const { equipments } = makeEquipment({ ...organisation, size: 'demo' });
  const rounds = Array.from({ length: size === 'large' ? 140 : 1 }, (_, round) => round);
  const tasks = rounds
    .flatMap(round => sketches[edition].map(sketch => ({ sketch, round })))
    .map(({ sketch, round }, index) => ({
      ...makeTask(organisation, sketch, round),
      bulletinId: firstId + FIRST_TASK + index,
      assignments: assignments(organisation, sketch, index),
      tagItems: tags.filter(tag => sketch.tags?.includes(tag.name)),
      ...aboutEquipment(equipments, sketch),
    }));
  return { tasks, tags };
}

function makeTask({ organisationId, users, now }: DemoOrganisation, sketch: TaskSketch, round: number): Task {
  const { name, for: assignees, dueInDays, status = 'To Do', priority = 'Normal' } = sketch;
  const { taskType, description, colour, closedNote } = sketch;
  const author = inRole(users, manager);
  const whenCreated = now - (9 + round) * DAY;
  return {
    organisationId,
    message: name,
    type: 'ManualMobile',
    taskType,
    description,
    priority,
    status,
    colour,
    closedNote,
    whenDue: dueInDays === undefined ? null : endOfDay(now, dueInDays + round),
    assignmentListNames: assignees.map(assignee => nameOf(users, assignee)).join('|'),
    attachments: [],
    resourceReferences: [],
    ...(status === 'Completed' && { whenClosed: now - DAY, closedByStaffId: author.staffId }),
    createdByUserId: author.userId,
    createdByStaffId: author.staffId,
    whenCreated,
    whenLastModified: whenCreated,
  };
}

function nameOf(users: User[], assignee: number | string): string {
  if (typeof assignee === 'string') {
    return assignee;
  }
  const { firstName, lastName } = inRole(users, assignee);
  return `${firstName} ${lastName}`;
}

const assignments = ({ firstId, users }: DemoOrganisation, sketch: TaskSketch, index: number): TaskAssignment[] =>
  sketch.for.map((assignee, place) => ({
    assignmentId: firstId + index * 2 + place,
    ...(typeof assignee === 'string'
      ? { parentTypeId: positionParentType, parentCategoryName: assignee }
      : { parentTypeId: staffParentType, parentId: inRole(users, assignee).staffId }),
  }));

function aboutEquipment(equipments: Equipment[], sketch: TaskSketch): Partial<Task> {
  const item = equipments.find(({ name }) => name === sketch.equipment);
  return item ? { parentTypeId: equipmentParentType, parentId: item.plantId, parentName: item.name } : {};
}

export const taskCalls: Calls = {
  'GET /api/tasks': ({ world, organisationId }) => world.tasks.filter(task => task.organisationId === organisationId),
};
