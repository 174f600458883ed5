import { computed, type Signal } from '@angular/core';
import dayjs from 'dayjs';
import { type Bulletin, BulletinItemType, BulletinType, isClosedAction } from '../bulletins/bulletin';
import { findInUse } from '../forms/engine/available-forms';
import type { FormAndInstance, FormInstance } from '../forms/engine/form';
import { type ListSource, sourceOf } from '../forms/engine/listed-periods';
import { dayJustEnded } from '../forms/engine/past-midnight';
import { type AnswerDateRange, getAnswerDateRange, momentOf } from '../forms/engine/scheduled-forms';
import type { AppState } from '../store/app-state';
import type { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';
import { hasSameFields } from '../store/has-same-fields';
import { selectNow } from '../store/select-now';
import { findByStaffId } from '../tasks/assignees';
import { findTask, type Task, TaskStatusEnum } from '../tasks/task';
import { isAssigned, shouldFilterByUserAssignments } from '../tasks/task-assignment';
import { justChanged } from '../ui/just-changed';
import {
  WorkflowApprovalTaskBulletinStatus as ApprovalStatus,
  WorkflowContainerStates,
  WorkflowFollowOnFormBulletinStatus as FollowOnStatus,
} from '../workflow/workflow-container';
import { workflowStateOf } from '../workflow/workflow-message';

const HOUR = 3_600_000;
/** An expired workflow's form can still be filled in on the morning after. */
const EXPIRY_GRACE = 12 * HOUR;

const findBulletin = findBy<Bulletin, 'bulletinId'>('bulletinId');

/** What there is to do in a day, a week or a month. */
export interface PeriodWork {
  approvalTasks: Bulletin[];
  followOnForms: Bulletin[];
  forms: FormAndInstance[];
  actions: Bulletin[];
  tasks: Task[];
}

/** The user's work, as seen from the selected day at the selected site. */
export interface Work {
  approvalUpdates: Bulletin[];
  formsInProgress: FormInstance[];
  daily: PeriodWork;
  weekly: PeriodWork;
  monthly: PeriodWork;
  pinnedForms: FormInstance[];
  arePinnedFormsMissing: boolean;
}

/** The parts of the state that the work depends on. */
const sourcesOf = (state: AppState) => ({
  bulletins: state.bulletinState.bulletins,
  tasks: state.tasksState.tasksList,
  availableForms: state.formState.availableForms,
  formInstances: state.formState.formInstances,
  scheduledForms: state.formState.scheduledForms,
  pinnedForms: state.formState.pinnedFormInstances,
  user: state.userState.user,
  staffList: state.staffState.staffList,
  site: state.siteState.selectedSite,
  selectedDate: state.selectedDate,
  startOfWeekDay: state.organisationState?.startOfWeekDay,
  checkInFormId: state.globalConstant?.checkInCheckOutInitialFormId,
  isPersonal: shouldFilterByUserAssignments(state),
});
type Sources = ReturnType<typeof sourcesOf>;

/** Worked out again only when one of its sources has changed, or a minute has passed. */
function select<Result>(store: AppStore, find: (sources: Sources, now: number) => Result): Signal<Result> {
  const state = store.selectSignal(state => state);
  const sources = computed(() => sourcesOf(state()), { equal: hasSameFields });
  const now = selectNow(store);
  return computed(() => find(sources(), now()));
}

export const selectWork = (store: AppStore): Signal<Work> => select(store, findWork);

/** The checklists of a kitchen, with the drafts and approvals of all sites; its tasks have only their own page. */
export const selectChecklists = (store: AppStore): Signal<Work> =>
  select(store, (sources, now) => {
    const { daily, monthly, weekly, ...work } = findWork(sources, now, true);
    const formsOf = (period: PeriodWork): PeriodWork => ({ ...period, actions: [], tasks: [] });
    return { ...work, daily: formsOf(daily), weekly: formsOf(weekly), monthly: formsOf(monthly) };
  });

/** Who has said what is done on the selected day; undefined while that is being asked. */
export function selectDaySource(store: AppStore): Signal<ListSource | undefined> {
  const selectedDate = store.selectSignal(state => state.selectedDate);
  const listedPeriods = store.selectSignal(state => state.formState.listedPeriods);
  return computed(() => {
    const { dailyEnd, dailyStart } = getAnswerDateRange(selectedDate());
    return sourceOf(listedPeriods(), dailyStart, dailyEnd);
  });
}

/** Also while the organisation itself is on its way. */
export const selectAreFormsLoading = (store: AppStore): Signal<boolean> =>
  store.selectSignal(({ formState, organisationState }) => !organisationState || formState.isLoadingData.loadingForms);

/** Null while the forms of the selected day and site, or what is done of them, are on their way. */
export function onceKnown(store: AppStore, work: Signal<Work>): Signal<Work | null> {
  const daySource = selectDaySource(store);
  const hasForms = store.selectSignal(state => state.formState.availableForms !== null);
  const areFormsLoading = selectAreFormsLoading(store);
  return computed(() => ((hasForms() ? daySource() !== undefined : !areFormsLoading()) ? work() : null));
}

/** What comes above the checklists pushes them down, and a tap was meant for what stood there before. */
export const hasPushedForms = (work: Signal<Work | null>): Signal<boolean> =>
  justChanged(
    computed(() => {
      const { approvalUpdates = [], daily, formsInProgress = [], monthly, weekly } = work() ?? {};
      const periods = [daily, weekly, monthly].flatMap(period => period ?? []);
      const items = [...approvalUpdates, ...periods.flatMap(work => [...work.approvalTasks, ...work.followOnForms])];
      return [...items.map(({ bulletinId }) => bulletinId), ...formsInProgress.map(({ localId }) => localId)].join();
    }),
  );

/** How much waits for the user on the selected day. */
export const selectOpenCount = (store: AppStore): Signal<number> => select(store, countOpen);

export const workOf = (state: AppState, now = Date.now()): Work => findWork(sourcesOf(state), now);
export const openCountOf = (state: AppState, now = Date.now()): number => countOpen(sourcesOf(state), now);

function findWork(sources: Sources, now: number, isEverywhere = false): Work {
  const { pinnedForms, scheduledForms, selectedDate, site, startOfWeekDay } = sources;
  const range = getAnswerDateRange(selectedDate, startOfWeekDay);
  const isHere = ({ siteId }: { siteId?: number | null }) => isEverywhere || (!!site && siteId === site.siteId);

  const items = workflowItems(sources);
  const followOnForms = items.filter(item => isHere(item) && isOpenFollowOnForm(item, range));
  const actions = openActions(sources);
  const tasks = openTasks(sources, actions);

  const endOfToday = dayjs(now).endOf('day').valueOf();
  const inOneWeek = dayjs(now).add(7, 'day').valueOf();
  const isDueToday = ({ whenDue }: { whenDue?: number | null }) => !whenDue || whenDue <= endOfToday;

  return {
    approvalUpdates: items.filter(item => isHere(item) && isApprovalUpdate(item)),
    formsInProgress: (sources.formInstances ?? []).filter(
      form => isHere(form) && isInProgress(form, sources) && !isOfOtherDay(form, sources, now),
    ),
    daily: {
      approvalTasks: items.filter(item => isApprovalTask(item, range)),
      followOnForms: followOnForms.filter(({ whenDue }) => !whenDue || whenDue < range.dailyEnd),
      forms: scheduledForms.daily,
      actions: actions.filter(isDueToday),
      tasks: tasks.filter(isDueToday).sort((one, other) => Number(!one.whenDue) - Number(!other.whenDue)),
    },
    weekly: {
      approvalTasks: [],
      followOnForms: followOnForms.filter(isDueWithin(range.dailyEnd, range.weeklyEnd)),
      forms: scheduledForms.weekly,
      actions: actions.filter(isDueWithin(endOfToday + 1, inOneWeek)),
      // one that is due at the very end of today is in both lists
      tasks: tasks.filter(isDueWithin(endOfToday, inOneWeek + 1)),
    },
    monthly: {
      approvalTasks: [],
      followOnForms: followOnForms.filter(isDueWithin(range.weeklyEnd, range.monthlyEnd)),
      forms: scheduledForms.monthly,
      actions: [],
      tasks: [],
    },
    pinnedForms,
    arePinnedFormsMissing: !!site?.pinnedInitialFormIds && !pinnedForms.length,
  };
}

/** A new action is none of it until it has a status; a form that follows another one counts at every site if it has none. */
function countOpen(sources: Sources, now: number): number {
  const { scheduledForms, selectedDate, site, startOfWeekDay } = sources;
  const range = getAnswerDateRange(selectedDate, startOfWeekDay);
  const isDue = ({ whenDue }: { whenDue?: number | null }) => !whenDue || whenDue < range.dailyEnd;
  const endOfToday = dayjs(now).endOf('day').valueOf();
  const actions = openActions(sources);
  const open = [
    ...scheduledForms.daily.filter(({ isComplete }) => !isComplete),
    ...actions.filter(action => action.status && action.staffId && isDue(action)),
    ...workflowItems(sources).filter(item =>
      item.itemType === BulletinItemType.FORM
        ? (!item.siteId || item.siteId === site?.siteId) && isOpenFollowOnForm(item, range) && isDue(item)
        : item.status === ApprovalStatus.SUBMITTED && isApprovalTask(item, range),
    ),
    ...openTasks(sources, actions).filter(({ whenDue }) => !whenDue || whenDue <= endOfToday),
  ];
  return open.length;
}

/** From the first moment on, and before the second. */
const isDueWithin =
  (start: number, end: number) =>
  ({ whenDue }: { whenDue?: number | null }) =>
    !!whenDue && whenDue >= start && whenDue < end;

const ENDED: readonly string[] = [
  WorkflowContainerStates.VOID,
  WorkflowContainerStates.CLOSED,
  WorkflowContainerStates.EXPIRED,
];
const hasEnded = ({ message }: Bulletin) => ENDED.includes(workflowStateOf(message));

const workflowItems = ({ bulletins, user }: Sources) =>
  (bulletins ?? []).filter(
    ({ targetUserId, type }) => type === BulletinType.WORKFLOW && !!user && targetUserId === user.userId,
  );

const isApprovalTask = (item: Bulletin, { dailyStart }: AnswerDateRange) =>
  item.itemType === BulletinItemType.APPROVAL_TASK && (!hasEnded(item) || (item.whenCreated ?? 0) >= dailyStart);

const isApprovalUpdate = (item: Bulletin) =>
  item.itemType === BulletinItemType.APPROVAL_UPDATE &&
  Object.values<unknown>(ApprovalStatus).includes(item.status) &&
  !hasEnded(item);

function isOpenFollowOnForm(item: Bulletin, { dailyStart }: AnswerDateRange): boolean {
  if (item.itemType !== BulletinItemType.FORM || item.status === FollowOnStatus.COMPLETE) return false;
  if (!hasEnded(item)) return true;
  const isExpired = workflowStateOf(item.message) === WorkflowContainerStates.EXPIRED;
  return isExpired && (item.whenDue ?? 0) >= dailyStart - EXPIRY_GRACE;
}

const isInProgress = (form: FormInstance, { checkInFormId, isPersonal, user }: Sources) =>
  !form.isComplete &&
  !form.pinnedInstance &&
  !!(form.formInstanceId || form.localId) &&
  (!form.initialFormId || form.initialFormId !== checkInFormId) &&
  (!isPersonal || form.createdByStaffId === user?.staffId);

/** A daily checklist is gone on with in its own day's list, or at night in the next one's; not what the Form Library began. */
function isOfOtherDay(instance: FormInstance, { availableForms, selectedDate }: Sources, now: number): boolean {
  const form = instance.isAdHoc ? undefined : findInUse(availableForms, instance);
  if (!form?.isCheckList || form.formFrequencyIdentifier !== 'Daily') return false;
  return ![selectedDate, dayJustEnded(dayjs(now))].includes(dayjs(momentOf(instance)).format('YYYY-MM-DD'));
}

const CLOSED_TO_WORK: readonly unknown[] = [
  TaskStatusEnum.COMPLETED,
  TaskStatusEnum.CANCELLED,
  TaskStatusEnum.TEMPLATE,
  TaskStatusEnum.PLANNED,
];

const isForUser = (task: Task, { staffList, user }: Sources) =>
  !!user && isAssigned(task, user, findByStaffId(staffList, user.staffId ?? 0)?.position);

/** An action names one person at most; its task, where that is known, tells whom it is for by now, and until when. */
const openActions = (sources: Sources): Bulletin[] =>
  (sources.bulletins ?? []).flatMap(action => {
    const { bulletinId, isAction, staffId } = action;
    if (!isAction || isClosedAction(action) || (staffId || null) !== (sources.user?.staffId || null)) return [];
    const task = findTask(sources.tasks, bulletinId ?? 0);
    // the server keeps both as one record: what was loaded before its last change tells nothing
    if (!task || (task.whenLastModified ?? 0) < (action.whenLastModified ?? 0)) return action;
    if (CLOSED_TO_WORK.includes(task.status) || (task.assignments?.length && !isForUser(task, sources))) return [];
    return task.whenDue === action.whenDue ? action : { ...action, whenDue: task.whenDue };
  });

/** The user's own, with the actions that name somebody else first. A team's tasks have only their own page. */
function openTasks(sources: Sources, actions: Bulletin[]): Task[] {
  const { bulletins, isPersonal, tasks } = sources;
  if (!isPersonal || !tasks) return [];
  const listed = new Set(actions.map(({ bulletinId }) => bulletinId));
  return tasks.filter(task => {
    if (CLOSED_TO_WORK.includes(task.status) || !isForUser(task, sources) || listed.has(task.bulletinId!)) return false;
    // what was just done in the list may still stand open among the tasks
    const action = findBulletin(bulletins, task.bulletinId ?? 0);
    return !action || !isClosedAction(action);
  });
}

export function workflowBulletinIsComplete({ itemType, status }: Bulletin): boolean {
  if (itemType === BulletinItemType.FORM) return status === FollowOnStatus.COMPLETE;
  return (
    itemType === BulletinItemType.APPROVAL_TASK &&
    (status === ApprovalStatus.APPROVED || status === ApprovalStatus.DECLINED)
  );
}

export const hasWork = (work: PeriodWork) => Object.values(work).some((list: unknown[]) => list.length);

/** Only what is still to do. */
export function openWorkOf({ approvalTasks, followOnForms, forms, actions, tasks }: PeriodWork): PeriodWork {
  const isOpen = (item: Bulletin) => !workflowBulletinIsComplete(item);
  return {
    approvalTasks: approvalTasks.filter(isOpen),
    followOnForms: followOnForms.filter(isOpen),
    forms: forms.filter(({ isComplete }) => !isComplete),
    actions,
    tasks,
  };
}

/** As many entries as a reader has come to. */
export function firstOf(
  { approvalTasks, followOnForms, forms, actions, tasks }: PeriodWork,
  count: number,
): PeriodWork {
  const take = <Item>(list: Item[]) => {
    const taken = list.slice(0, count);
    count -= taken.length;
    return taken;
  };
  return {
    approvalTasks: take(approvalTasks),
    followOnForms: take(followOnForms),
    forms: take(forms),
    actions: take(actions),
    tasks: take(tasks),
  };
}

/** How much of a period's work is done, of how much. */
export function countWork({ actions, approvalTasks, followOnForms, forms, tasks }: PeriodWork): {
  done: number;
  total: number;
} {
  const isDone = [
    ...forms.map(({ isComplete }) => isComplete),
    ...actions.map(isClosedAction),
    ...followOnForms.map(({ status }) => status === FollowOnStatus.COMPLETE),
    ...approvalTasks.map(({ status }) => status !== ApprovalStatus.SUBMITTED),
    ...tasks.map(({ status }) => status === TaskStatusEnum.COMPLETED),
  ];
  return { done: isDone.filter(Boolean).length, total: isDone.length };
}
