import dayjs, { type ManipulateType } from 'dayjs';
import type { Bulletin } from '../src/app/bulletins/bulletin';
import type { Form, FormInstance } from '../src/app/forms/engine/form';
import type { User } from '../src/app/signin/user';
import type {
  ApprovalEntry,
  ApprovalTask,
  WorkflowChildDetail,
  WorkflowContainer,
} from '../src/app/workflow/workflow-container';
import { WorkflowUtil } from '../src/app/workflow/workflow-util.ts';
import { type Call, type Calls, Refusal } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { newId } from './ids.ts';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const FIRST_BULLETIN = 9000;
const NUMBER_PREFIX = 'WF';

const firstAiders = 'First aiders';
const admin = 2;
const manager = 4;

/** Admins and managers approve what others have filled in. */
export function approversAmong(users: User[]): User[] {
  const approvers = users.filter(({ roleId }) => roleId === admin || roleId === manager);
  return approvers.length ? approvers : users;
}
export const nameOf = ({ firstName, lastName }: User): string => `${firstName} ${lastName}`;

type Container = WorkflowContainer & { organisationId: number };

const needsApproval = (form: Form | undefined) => !!form?.approvalTemplate?.isActive && !form.isDraft;

/** What became of the demo's approvals, from the newest on. */
const demoApprovals: (Pick<WorkflowContainer, 'currentState'> &
  Partial<Pick<WorkflowChildDetail, 'status' | 'reason'>> & { endedBecause?: string; hasFollowOnForms?: true })[] = [
  { currentState: 'Submitted' },
  { currentState: 'Declined', status: 'Declined', reason: 'The signature belongs to somebody else. Please sign it.' },
  { currentState: 'In Progress', status: 'Approved', hasFollowOnForms: true },
  { currentState: 'Approved', status: 'Approved' },
  { currentState: 'Void', endedBecause: 'Raised twice' },
  { currentState: 'Closed', status: 'Approved', endedBecause: 'The work is finished' },
  { currentState: 'Expired', status: 'Approved' },
  { currentState: 'New', status: 'New' },
];
export const demoApprovalCount = demoApprovals.length;

/** The workflows of the completed forms that needed an approval. */
export function makeWorkflows(
  { organisationId, users, firstId, now }: DemoOrganisation,
  { forms, formInstances }: { forms: Form[]; formInstances: FormInstance[] },
): { workflowContainers: Container[]; workflowBulletins: Bulletin[] } {
  const formOf = ({ formId }: FormInstance) => forms.find(form => form.formId === formId)!;
  const longest = formInstances.findLast(instance => formOf(instance).questions.length >= 300);
  const approved = formInstances
    .filter(instance => instance.isComplete && (instance === longest || needsApproval(formOf(instance))))
    .sort((one, other) => Number(other === longest) - Number(one === longest) || other.whenCreated! - one.whenCreated!);
  const followOn = forms
    .filter(form => form.isAdHoc && !needsApproval(form) && form.formId === form.initialFormId)
    .slice(0, 2);

  const workflowContainers = approved.map((instance, index): Container => {
    const { endedBecause, hasFollowOnForms, currentState, status, reason } = demoApprovals[index % demoApprovalCount];
    const starter = users.find(({ staffId }) => staffId === instance.createdByStaffId)!;
    const container = { ...begin(instance, formOf(instance), starter, firstId + index, index + 1), currentState };
    const [child] = container.childDetails;
    if (status !== 'New') submit(container, child, users, firstId + index);
    Object.assign(child, { status: status ?? 'Submitted', reason, isLocked: status === 'Approved' });
    const [task] = container.childApprovalTasks;
    if (task && (status === 'Approved' || status === 'Declined')) {
      decide(task, status === 'Approved', approversAmong(users)[0], container.whenCreated + HOUR);
    }
    if (hasFollowOnForms) {
      container.childDetails.push(
        toDo(followOn[0], { userId: starter.userId, assignee: nameOf(starter) }),
        toDo(followOn[1], { userGroup: firstAiders, assignee: firstAiders }),
      );
    }
    container.endDate = currentState === 'Expired' ? container.startDate + DAY : now + 2 * DAY;
    if (endedBecause) {
      const endedByUserId = approversAmong(users)[0].userId;
      Object.assign(container, { reason: endedBecause, endedByUserId, whenEnded: container.whenCreated + 5 * HOUR });
    }
    return container;
  });
  let bulletinId = firstId + FIRST_BULLETIN;
  const workflowBulletins = workflowContainers
    .flatMap(container => announcements(container, users))
    .map(bulletin => ({ ...bulletin, organisationId, bulletinId: bulletinId++ }));
  for (const instance of approved) instance.bulletins!.push(...ofInstance(workflowBulletins, instance));
  return { workflowContainers, workflowBulletins };
}

const toDo = (form: Form, assignment: Partial<WorkflowChildDetail> & { assignee: string }): WorkflowChildDetail => ({
  ...childOf(form),
  formInstanceId: null,
  status: 'To Do',
  ...assignment,
});

const childOf = ({ formId, initialFormId, name, formCategory }: Form) => ({
  formId,
  initialFormId,
  formName: name,
  formCategory: formCategory ?? '',
  isLocked: false,
});

/** A workflow, which its form instance belongs to from now on. */
function begin(instance: FormInstance, form: Form, user: User, id: number, number: number): Container {
  const container: Container = {
    workflowContainerId: id,
    organisationId: instance.organisationId!,
    workflowName: form.name,
    numberPrefix: NUMBER_PREFIX,
    workflowNumber: number,
    currentState: 'New',
    siteId: instance.siteId!,
    createdByUserId: user.userId,
    whenCreated: instance.whenLastModified!,
    startDate: instance.whenLastModified!,
    endDate: null,
    initiatingFormInstanceId: instance.formInstanceId!,
    childDetails: [{ ...childOf(form), ...startedBy(instance, user), status: 'New' }],
    childApprovalTasks: [],
  };
  belong(instance, container);
  return container;
}

const startedBy = ({ formInstanceId }: FormInstance, user: User) => ({
  formInstanceId,
  userId: user.userId,
  staffId: user.staffId,
  assignee: nameOf(user),
});

function belong(instance: FormInstance, container: Container): void {
  const { workflowContainerId, workflowName, workflowNumber, numberPrefix } = container;
  Object.assign(instance, { workflowContainerId, workflowName, workflowNumber, numberPrefix });
}

/** Asks for a decision; one about former answers is not asked for any more. */
function submit(container: Container, child: WorkflowChildDetail, users: User[], approvalTaskId = newId()): void {
  const isOfChild = ({ entityId }: ApprovalTask) => entityId === child.formInstanceId;
  const place = container.childApprovalTasks.findIndex(isOfChild);
  const task: ApprovalTask = {
    approvalTaskId,
    entityId: child.formInstanceId!,
    status: 'Submitted',
    internalApprovers: approversAmong(users)
      .map(({ userId }) => userId)
      .join(),
    approvals: container.childApprovalTasks[place]?.approvals,
  };
  container.childApprovalTasks.splice(place < 0 ? container.childApprovalTasks.length : place, 1, task);
  Object.assign(child, { status: 'Submitted', reason: null, isLocked: false });
}

function decide(task: ApprovalTask, isApproved: boolean, approver: User, when: number): void {
  const entry: ApprovalEntry = {
    approvalStatus: isApproved ? 'Approved' : 'Rejected',
    approverName: nameOf(approver),
    whenRejected: when,
  };
  task.status = isApproved ? 'Approved' : 'Declined';
  task.approvals = JSON.stringify([...JSON.parse(task.approvals ?? '[]'), entry]);
}

const isEnded = ({ currentState }: Container) => currentState === 'Void' || currentState === 'Closed';

function stateOf({ childDetails }: Container): WorkflowContainer['currentState'] {
  const has = (...states: WorkflowChildDetail['status'][]) =>
    childDetails.some(({ status }) => states.includes(status));
  if (has('New')) return 'New';
  if (has('Submitted')) return 'Submitted';
  if (has('Declined')) return 'Declined';
  return has('To Do', 'Draft') ? 'In Progress' : 'Approved';
}

/** What a workflow has to say, to those who approve, those who wait for that, and those who have forms to fill in. */
function announcements(container: Container, users: User[]): Omit<Bulletin, 'bulletinId'>[] {
  const { workflowContainerId, numberPrefix, workflowNumber, workflowName, currentState, siteId } = container;
  const label = `${WorkflowUtil.makeWorkflowLabel(numberPrefix, workflowNumber)} ${workflowName} (${currentState})`;
  return container.childDetails.flatMap(child => {
    // nobody is asked about it yet
    if (child.status === 'New') return [];
    const task = container.childApprovalTasks.find(({ entityId }) => entityId === child.formInstanceId);
    const about = (itemType: Bulletin['itemType'], targetUserId: number, ...lines: string[]) => ({
      type: 'Workflow' as const,
      itemType,
      targetUserId,
      message: [label, ...lines].join(' : '),
      status: child.status as Bulletin['status'],
      colour: child.formCategory,
      workflowContainerId,
      siteId,
      formInstanceId: child.formInstanceId,
      opensFormId: child.formId,
      opensInitialFormId: child.initialFormId,
      whenCreated: container.whenCreated,
      whenDue: itemType === 'Form' ? container.endDate : null,
    });
    if (!task) {
      const isOpen = child.status === 'To Do' || child.status === 'Draft';
      return isOpen && child.userId ? [about('Form', child.userId, child.formName)] : [];
    }
    const approvers = users.filter(user => WorkflowUtil.userIsAnInternalApprover(task, user));
    const starter = users.find(({ userId }) => userId === child.userId)!;
    return [
      ...approvers.map(({ userId }) =>
        about('ApprovalTask', userId, `Submitted by ${nameOf(starter)}`, child.formName),
      ),
      about('ApprovalUpdate', starter.userId, child.reason || `Approval: ${child.status}`, child.formName),
    ];
  });
}

const ofInstance = (bulletins: Bulletin[], { formInstanceId }: FormInstance) =>
  bulletins.filter(bulletin => bulletin.formInstanceId === formInstanceId);

/** Tells everybody concerned how a workflow stands now; what they were told before goes. */
function announce({ world, organisationId }: Call, container: Container): void {
  const isFormer = (held: Bulletin) => held.workflowContainerId === container.workflowContainerId;
  const former = world.bulletins.filter(isFormer);
  const users = world.users.filter(user => user.organisationId === organisationId);
  const present = announcements(container, users).map(bulletin => {
    const isSame = (held: Bulletin) =>
      (['itemType', 'targetUserId', 'formInstanceId', 'opensInitialFormId'] as const).every(
        field => held[field] === bulletin[field],
      );
    return { ...bulletin, organisationId, bulletinId: former.find(isSame)?.bulletinId ?? newId() };
  });
  world.bulletins = [...present, ...world.bulletins.filter(held => !isFormer(held))];
  for (const instance of world.formInstances) {
    if (instance.workflowContainerId !== container.workflowContainerId) continue;
    instance.bulletins = [
      ...(instance.bulletins ?? []).filter(held => !isFormer(held)),
      ...ofInstance(present, instance),
    ];
  }
}

const positionsOf = ({ world, user }: Call) =>
  world.staffs.find(({ staffId }) => staffId === user.staffId)?.position?.split(/, ?/) ?? [];

/** A saved form may start a workflow, or move the one that it belongs to. */
export function moveWorkflow(call: Call, saved: FormInstance, form: Form | undefined): void {
  const { world, organisationId, user } = call;
  const ours = world.workflowContainers.filter(container => container.organisationId === organisationId);
  const container = ours.find(({ workflowContainerId }) => workflowContainerId === saved.workflowContainerId);
  if (!form) return;
  if (!container) {
    if (!saved.isComplete || !needsApproval(form)) return;
    const number = Math.max(0, ...ours.map(({ workflowNumber }) => workflowNumber)) + 1;
    world.workflowContainers.push(begin(saved, form, user, newId(), number));
    return;
  }
  belong(saved, container);
  if (isEnded(container)) return;
  const { childDetails } = container;
  let child =
    childDetails.find(({ formInstanceId }) => formInstanceId === saved.formInstanceId) ??
    childDetails.find(
      child =>
        !child.formInstanceId &&
        child.initialFormId === saved.initialFormId &&
        (child.userId === user.userId || positionsOf(call).includes(child.userGroup ?? '')),
    );
  if (!child) {
    child = { ...childOf(form), ...startedBy(saved, user), status: 'Draft' };
    childDetails.push(child);
  }
  child.formInstanceId = saved.formInstanceId;
  child.formId = saved.formId;
  if (child.status === 'New') return;
  // a declined form stays complete while its answers are corrected, until somebody signs it again
  const isSigned = saved.isComplete && (child.status !== 'Declined' || !!call.query.withAudit);
  if (isSigned && needsApproval(form)) {
    // its author goes on to say from when to when it is to hold, and only then is it submitted
    Object.assign(child, { status: 'New', reason: null, isLocked: false });
  } else if (child.status !== 'Declined') {
    child.status = saved.isComplete ? 'Complete' : 'Draft';
  }
  container.currentState = stateOf(container);
  announce(call, container);
}

const usersOf = ({ world, organisationId }: Call) => world.users.filter(user => user.organisationId === organisationId);

function find({ world, organisationId }: Call, isMeant: (container: Container) => boolean): Container {
  const container = world.workflowContainers.find(held => held.organisationId === organisationId && isMeant(held));
  if (!container) throw new Refusal(404, 'There is no such workflow');
  if (isEnded(container)) throw new Refusal(409, 'This workflow has ended');
  return container;
}

export const workflowCalls: Calls = {
  'GET /api/workflowContainer': ({ world, organisationId, query }) =>
    world.workflowContainers.filter(
      container => container.organisationId === organisationId && container.workflowContainerId === Number(query.id),
    ),

  'POST /api/workflowContainer': call => {
    const { workflowContainerId, initiatingFormInstanceId, startDate, duration, durationUnits } = call.body as {
      workflowContainerId: number;
      initiatingFormInstanceId?: number;
      startDate: number;
      duration: number;
      durationUnits?: string;
    };
    const container = find(call, held => held.workflowContainerId === workflowContainerId);
    const formInstanceId = initiatingFormInstanceId ?? container.initiatingFormInstanceId;
    const end = () => dayjs(startDate).add(duration, durationUnits as ManipulateType);
    // a form that was added to the workflow does not move it
    if (formInstanceId === container.initiatingFormInstanceId) {
      Object.assign(container, { startDate, endDate: duration > 0 ? end().valueOf() : null });
    }
    const child = container.childDetails.find(child => child.formInstanceId === formInstanceId);
    if (child?.status === 'New') submit(container, child, usersOf(call));
    container.currentState = stateOf(container);
    announce(call, container);
    return container;
  },

  'POST /api/workflowContainer/status': call => {
    const { workflowContainerId, currentState, reason } = call.body as WorkflowContainer;
    const container = find(call, held => held.workflowContainerId === workflowContainerId);
    Object.assign(container, { currentState, reason, endedByUserId: call.user.userId, whenEnded: Date.now() });
    announce(call, container);
    return container;
  },

  'POST /api/approvalTasks/approve': call => {
    const { id, internalApproverId, approvalStatus, comments } = call.body as {
      id: number;
      internalApproverId: number;
      approvalStatus: 'Approved' | 'Rejected';
      comments?: string;
    };
    const isMeant = ({ approvalTaskId }: ApprovalTask) => approvalTaskId === id;
    const isKnown = call.world.workflowContainers.some(({ childApprovalTasks }) => childApprovalTasks.some(isMeant));
    if (!isKnown) throw new Refusal(409, 'The form has changed since you opened it');
    const container = find(call, ({ childApprovalTasks }) => childApprovalTasks.some(isMeant));
    const task = container.childApprovalTasks.find(isMeant)!;
    const child = container.childDetails.find(({ formInstanceId }) => formInstanceId === task.entityId)!;
    if (internalApproverId !== call.user.userId || !WorkflowUtil.userIsAnInternalApprover(task, call.user)) {
      throw new Refusal(403, 'You are not among the approvers');
    }
    if (child.status !== 'Submitted') throw new Refusal(409, 'Somebody has already decided');
    const isApproved = approvalStatus === 'Approved';
    decide(task, isApproved, call.user, Date.now());
    Object.assign(child, {
      status: isApproved ? 'Approved' : 'Declined',
      reason: isApproved ? null : comments,
      isLocked: isApproved,
    });
    container.currentState = stateOf(container);
    announce(call, container);
    return task;
  },
};
