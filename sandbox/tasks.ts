import type { Bulletin } from '../src/app/bulletins/bulletin';
import type { Equipment } from '../src/app/equipment/equipment';
import type { Form } from '../src/app/forms/engine/form';
import type { Resource } from '../src/app/library/resource';
import type { User } from '../src/app/signin/user';
import type { ResourceReference, Tag, Task, TaskAssignment } from '../src/app/tasks/task';
import { endOfDay, inRole } from './bulletins.ts';
import { type Call, type Calls, Refusal } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { makeEquipment } from './equipment.ts';
import { newId } from './ids.ts';

const DAY = 24 * 3_600_000;

const fieldWorker = 3;
const manager = 4;
const contractor = 6;

const answerParentType = 2;
const equipmentParentType = 4;
const staffParentType = 7;
const taskParentType = 8;
const positionParentType = 11;
const formInstanceParentType = 16;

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
  /** Name of the form or the document that must be completed first. */
  completes?: string;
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
      completes: 'Scaffold inspection',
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
      completes: 'Emergency response plan',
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
      completes: 'Cleaning schedule',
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

type Named = Pick<Resource, 'resourceId' | 'name'>;

export function makeTasks(
  organisation: DemoOrganisation,
  forms: Form[],
  resources: Named[],
): { tasks: Task[]; tags: Tag[] } {
  const { organisationId, firstId, edition, size } = organisation;
  const names = new Set(sketches[edition].flatMap(({ tags = [] }) => tags));
  const tags = [...names].map((name, index) => ({
    tagId: firstId + index,
    name,
    organisationId,
    parentTypeId: taskParentType,
  }));
  const { equipments } = makeEquipment({ ...organisation, size: 'demo' });
  const rounds = Array.from({ length: size === 'large' ? 430 : 1 }, (_, round) => round);
  const tasks = rounds
    .flatMap(round => sketches[edition].map(sketch => ({ sketch, round })))
    .map(({ sketch, round }, index) => ({
      ...makeTask(organisation, sketch, round),
      bulletinId: firstId + FIRST_TASK + index,
      assignments: assignments(organisation, sketch, index),
      tagItems: tags.filter(tag => sketch.tags?.includes(tag.name)),
      ...aboutEquipment(equipments, sketch),
      ...workOf(sketch, forms, resources),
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
    lastModifiedByUserId: author.userId,
    lastModifiedByStaffId: author.staffId,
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

function workOf({ completes }: TaskSketch, forms: Form[], resources: Named[]): Partial<Task> {
  const form = forms.find(({ name }) => name === completes);
  const resource = form ? undefined : resources.find(({ name }) => name === completes);
  return {
    requiresFormOrResourceToBeCompleted: !!completes,
    ...(form && { opensFormId: form.formId, opensInitialFormId: form.initialFormId, opensFormName: form.name }),
    ...(resource && { opensResourceId: resource.resourceId, opensResourceName: resource.name }),
  };
}

/** As the app reads it: with its files and its people. */
function served({ world }: Call, task: Task): Task {
  const attachments = world.attachments.filter(
    ({ parentTypeId, parentId }) => parentTypeId === taskParentType && parentId === task.bulletinId,
  );
  return { ...task, attachments };
}

/** A corrective action is a task, too, in other words. */
const actionStatuses: Record<string, Task['status']> = {
  Started: 'In Progress',
  Blocked: 'On Hold',
  Done: 'Completed',
  Cancelled: 'Cancelled',
};

/** How far the form or the document is that a task asks for. */
type DoneWork = Pick<
  Task,
  | 'completedFormInstanceId'
  | 'completedFormId'
  | 'formInstanceIsCompleted'
  | 'formInstanceAnswerDate'
  | 'resourceCompletedDate'
>;

export type ActionRecord = Bulletin & Pick<Task, 'description' | 'parentName' | 'resourceReferences'> & DoneWork;

function actionAsTask(action: ActionRecord): Task {
  const { bulletinId, message, priority, whenDue, closedNote, answerId, formInstanceId } = action;
  return {
    bulletinId: bulletinId!,
    organisationId: action.organisationId!,
    message,
    type: 'ManualMobile',
    taskType: 'Corrective Action',
    priority: priority ?? 'Normal',
    status: actionStatuses[action.status ?? ''] ?? 'To Do',
    colour: action.colour as Task['colour'],
    ...{ whenDue, closedNote },
    description: action.description,
    parentName: action.parentName,
    opensFormId: action.opensFormId,
    opensInitialFormId: action.opensInitialFormId,
    opensResourceId: action.opensResourceId,
    completedFormInstanceId: action.completedFormInstanceId,
    completedFormId: action.completedFormId,
    formInstanceIsCompleted: action.formInstanceIsCompleted,
    formInstanceAnswerDate: action.formInstanceAnswerDate,
    resourceCompletedDate: action.resourceCompletedDate,
    ...(formInstanceId && { parentTypeId: formInstanceParentType, parentId: formInstanceId }),
    ...(answerId && { parentTypeId: answerParentType, parentId: answerId, formInstanceId }),
    assignments: action.assignments ?? [],
    assignmentListNames: action.assignmentListNames,
    createdByUserId: action.createdByUserId,
    createdByStaffId: action.createdByStaffId,
    whenCreated: action.whenCreated ?? undefined,
    whenLastModified: action.whenLastModified ?? undefined,
    lastModifiedByUserId: action.lastModifiedByUserId ?? action.modifiedByUserId,
    lastModifiedByStaffId: action.lastModifiedByStaffId,
    resourceReferences: action.resourceReferences ?? [],
  };
}

const actionsOf = ({ world, organisationId }: Call) =>
  world.bulletins.filter(bulletin => bulletin.organisationId === organisationId && bulletin.isAction);

const findAction = (call: Call, id: number | undefined) => actionsOf(call).find(({ bulletinId }) => bulletinId === id);

const tasksOf = ({ world, organisationId }: Call) => world.tasks.filter(task => task.organisationId === organisationId);

function find(call: Call, id: number | undefined): Task {
  const action = findAction(call, id);
  const task = action ? actionAsTask(action) : tasksOf(call).find(({ bulletinId }) => bulletinId === id);
  if (!task) throw new Refusal(404, 'There is no such task');
  return task;
}

/** Those who have a position are assigned to each of its tasks. */
const peopleOf = ({ world, organisationId }: Call, assignment: TaskAssignment): TaskAssignment[] =>
  assignment.parentTypeId === positionParentType
    ? world.staffs
        .filter(
          staff =>
            staff.organisationId === organisationId &&
            staff.position?.split(/, ?/).includes(assignment.parentCategoryName ?? ''),
        )
        .map(({ staffId }) => ({ assignmentId: newId(), parentTypeId: staffParentType, parentId: staffId }))
    : [assignment];

/** A person may be named as a user or as a member of the staff. */
function assigneeKey({ world }: Call, { parentTypeId, parentId, parentCategoryName }: TaskAssignment): string {
  if (parentTypeId === positionParentType) return `position ${parentCategoryName}`;
  const staffId =
    parentTypeId === staffParentType ? parentId : world.staffs.find(({ userId }) => userId === parentId)?.staffId;
  return `staff ${staffId}`;
}

/** Those with an id stay or, with a date, go; those without are added, unless they are there. */
export function assign(call: Call, present: TaskAssignment[], changes: TaskAssignment[]): TaskAssignment[] {
  const removed = new Set(changes.filter(({ whenDeleted }) => whenDeleted).map(({ assignmentId }) => assignmentId));
  const stay = present.filter(({ assignmentId }) => !removed.has(assignmentId));
  const keys = new Set(stay.map(assignee => assigneeKey(call, assignee)));
  const added = changes.filter(
    change => !change.whenDeleted && !change.assignmentId && !keys.has(assigneeKey(call, change)),
  );
  return [...stay, ...added.map(assignee => ({ ...assignee, assignmentId: newId() }))];
}

export function namesOf({ world }: Call, assignments: TaskAssignment[]): string {
  const nameOfAssignee = ({ parentTypeId, parentId, parentCategoryName }: TaskAssignment) => {
    if (parentTypeId === positionParentType) return parentCategoryName;
    const person = world.staffs.find(({ staffId, userId }) =>
      parentTypeId === staffParentType ? staffId === parentId : userId === parentId,
    );
    return person && `${person.firstName} ${person.lastName}`;
  };
  return assignments.map(nameOfAssignee).filter(Boolean).join('|');
}

export const staffAmong = (assignments: TaskAssignment[]) =>
  assignments.find(({ parentTypeId }) => parentTypeId === staffParentType)?.parentId;

/** Names that the app only reads. */
function linkedNames({ world }: Call, task: Task): Partial<Task> {
  const { parentTypeId, parentId, opensFormId, opensResourceId } = task;
  const item = parentTypeId === equipmentParentType && world.equipments.find(({ plantId }) => plantId === parentId);
  return {
    parentName: item ? item.name : task.parentName,
    opensFormName: world.forms.find(({ formId }) => formId === opensFormId)?.name ?? null,
    opensResourceName: world.resources.find(({ resourceId }) => resourceId === opensResourceId)?.name ?? null,
  };
}

function changeAction(action: Bulletin, { status, assignments, assignmentListNames, ...task }: Task): void {
  const words = Object.entries(actionStatuses).find(([, taskStatus]) => taskStatus === status);
  const { message, description, priority, colour, whenDue, closedNote } = task;
  const { opensFormId, opensInitialFormId, opensResourceId } = task;
  const { whenLastModified, lastModifiedByUserId, lastModifiedByStaffId } = task;
  const staffId = staffAmong(assignments ?? []);
  Object.assign(action, { message, description, priority, colour, whenDue, closedNote });
  Object.assign(action, { whenLastModified, lastModifiedByUserId, lastModifiedByStaffId });
  Object.assign(action, { opensFormId, opensInitialFormId, opensResourceId });
  Object.assign(action, { assignments, assignmentListNames, staffId, staffName: assignmentListNames });
  action.status = (words?.[0] ?? 'To Do') as Bulletin['status'];
}

function save(call: Call, { assignees, tags, ...fields }: Task): Task {
  const { world, user, organisationId } = call;
  const now = Date.now();
  const isNew = !fields.bulletinId;
  const held: Task = isNew
    ? {
        bulletinId: newId(),
        organisationId,
        status: 'To Do',
        whenCreated: now,
        createdByUserId: user.userId,
        createdByStaffId: user.staffId,
        resourceReferences: [],
      }
    : find(call, fields.bulletinId);
  const tagIds = tags?.split('|').filter(Boolean).map(Number);
  const assignments = assign(call, held.assignments ?? [], assignees ?? []);
  const task: Task = {
    ...held,
    lastModifiedByUserId: user.userId,
    lastModifiedByStaffId: user.staffId,
    ...fields,
    bulletinId: held.bulletinId,
    assignments,
    assignmentListNames: namesOf(call, assignments),
    tagItems: tagIds ? world.tags.filter(({ tagId }) => tagIds.includes(tagId!)) : (held.tagItems ?? []),
    whenLastModified: now,
  };
  Object.assign(task, linkedNames(call, task));
  const action = findAction(call, task.bulletinId);
  if (isNew) world.tasks.push(task);
  else if (action) changeAction(action, task);
  else world.tasks[world.tasks.indexOf(held)] = task;
  return served(call, task);
}

/** What is filled in or read for a task counts there. */
export function completeWork(
  call: Call,
  { sourceTypeId, sourceId }: { sourceTypeId?: number | null; sourceId?: number | null },
  work: DoneWork,
): void {
  if (sourceTypeId !== taskParentType || !sourceId) return;
  const task = findAction(call, sourceId) ?? tasksOf(call).find(({ bulletinId }) => bulletinId === sourceId);
  if (task) Object.assign(task, work);
}

/** The answer that a corrective action asked for has been given. */
export function finishAction(call: Call, id: number): void {
  const { staffId, userId } = call.user;
  const who = { lastModifiedByStaffId: staffId, lastModifiedByUserId: userId, whenLastModified: Date.now() };
  Object.assign(findAction(call, id) ?? {}, { status: 'Done', ...who });
}

export const taskCalls: Calls = {
  'GET /api/tasks': call => {
    const { id, parentTypeId } = call.query;
    return [...tasksOf(call), ...actionsOf(call).map(actionAsTask)]
      .filter(
        task =>
          (!id || task.bulletinId === Number(id)) && (!parentTypeId || task.parentTypeId === Number(parentTypeId)),
      )
      .map(task => served(call, task));
  },

  'POST /api/task': call => {
    const task = call.body as Task;
    if (!task.bulletinId && !task.message?.trim()) throw new Refusal(400, 'A task needs a name');
    return save(call, task);
  },

  'POST /api/task/copy': call => {
    const source = find(call, (call.body as { sourceBulletinId: number }).sourceBulletinId);
    const files = served(call, source).attachments ?? [];
    const [first, ...others] = (source.assignments ?? []).flatMap(assignment => peopleOf(call, assignment));
    for (const assignment of others) {
      const copy = { ...source, bulletinId: newId(), assignments: [assignment] };
      call.world.tasks.push({ ...copy, assignmentListNames: namesOf(call, copy.assignments) });
      call.world.attachments.push(
        ...files.map(file => ({ ...file, attachmentId: newId(), parentId: copy.bulletinId })),
      );
    }
    if (first) Object.assign(source, { assignments: [first], assignmentListNames: namesOf(call, [first]) });
    return {};
  },

  'GET /api/tags': ({ world, query, organisationId }) =>
    world.tags.filter(
      tag =>
        tag.organisationId === organisationId &&
        tag.parentTypeId === Number(query['parentTypeId'] ?? 1) &&
        tag.name.toLowerCase().includes((query['query'] ?? '').toLowerCase()),
    ),

  // a name that is there already answers its tag, since a save may come twice
  'POST /api/tags': ({ world, body, organisationId }) =>
    (body as Tag[]).map(({ name, parentTypeId }) => {
      const isSame = (tag: Tag) =>
        tag.organisationId === organisationId && tag.parentTypeId === parentTypeId && tag.name === name;
      const held = world.tags.find(isSame);
      if (held) return held;
      const tag = { tagId: newId(), name, organisationId, parentTypeId: parentTypeId! };
      world.tags.push(tag);
      return tag;
    }),

  'POST /api/resourceReferences': call =>
    (call.body as ResourceReference[]).map(reference => {
      const resource = call.world.resources.find(({ resourceId }) => resourceId === reference.resourceId);
      const saved = { ...reference, resourceReferenceId: newId(), resource: resource as Resource | undefined };
      const action: ActionRecord | undefined = findAction(call, reference.parentId);
      const task = action ?? find(call, reference.parentId);
      task.resourceReferences = [...(task.resourceReferences ?? []), saved];
      return saved;
    }),

  'POST /api/resourceReferences/delete': call => {
    const removed = (call.body as ResourceReference[]).map(({ resourceReferenceId }) => resourceReferenceId);
    for (const task of [...tasksOf(call), ...(call.world.bulletins as ActionRecord[])]) {
      task.resourceReferences = task.resourceReferences?.filter(
        ({ resourceReferenceId }) => !removed.includes(resourceReferenceId),
      );
    }
    return {};
  },
};
