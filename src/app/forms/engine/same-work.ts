import { inject, Injectable } from '@angular/core';
import { map, type Observable, of, switchMap } from 'rxjs';
import type { AppState } from '../../store/app-state';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { TasksService } from '../../tasks/tasks-service';
import { findBegunSince } from '../../workflow/workflow-container';
import { WorkflowService } from '../../workflow/workflow-service';
import { givesWay } from './answer-merge';
import { isEquipmentAnswer } from './answers';
import { readHistory } from './audit-entry';
import type { Form, FormInstance, ScheduledForms } from './form';
import { isPrivate } from './form-logic';
import { type DeletedInstance, FormService, isDeleted } from './form-service';
import { findInstance, isSameInstance } from './instance-identity';
import { rowKeyOfAnswer } from './question-rows';
import { staffIdToFilterScheduledForms } from './schedule-filter';
import { getAnswerDateRange, isDateInRange, placeOf } from './scheduled-forms';

/** A server may not keep the milliseconds of a moment. */
const SECOND = 1000;

/**
 * Where everybody together owes one form, in its period, for a task or in a workflow, two may begin it without knowing of
 * each other. Whoever saves it second goes on with what the first one has begun.
 */
@Injectable({ providedIn: 'root' })
export class SameWork {
  private readonly formService = inject(FormService);
  private readonly store = inject(AppStore);
  private readonly tasksService = inject(TasksService);
  private readonly workflowService = inject(WorkflowService);

  /** Forms that go on with another one on the server, until their first save has come through. */
  private readonly joined = new Map<string, number>();
  /** Forms whose task has been done by somebody else. */
  private readonly detached = new Set<string>();

  /** Whether the server may have a record for a form that has never been saved. */
  isMaybeBegun = (instance: FormInstance): boolean =>
    !!instance.duePeriod || !!instance.followOn || !!taskIdOf(instance);

  /** The record of a form without an id: its own, should only the reply be lost, or a colleague's for the same work. */
  load(instance: FormInstance, limit: number): Observable<FormInstance | null | undefined> {
    const begun$ = this.loadBegun(instance, limit);
    const joinedId = instance.joinedInstanceId ?? this.joined.get(nameOf(instance));
    return joinedId
      ? this.loadUnlessDeleted(joinedId, limit).pipe(switchMap(record => (record === undefined ? begun$ : of(record))))
      : begun$;
  }

  /** Each retry goes by the same id: what a lost save has finished would not be found again. */
  join(instance: FormInstance, { formInstanceId }: FormInstance): FormInstance {
    if (!formInstanceId || instance.formInstanceId || !this.isMaybeBegun(instance)) return instance;
    this.joined.set(nameOf(instance), formInstanceId);
    return instance.joinedInstanceId === formInstanceId ? instance : { ...instance, joinedInstanceId: formInstanceId };
  }

  /** A form that goes up beside the one that has done its task changes nothing about the task. */
  detach = (instance: FormInstance): FormInstance =>
    this.detached.has(nameOf(instance)) ? { ...instance, sourceTypeId: null, sourceId: null } : instance;

  private loadBegun(instance: FormInstance, limit: number): Observable<FormInstance | null | undefined> {
    const taskId = taskIdOf(instance);
    if (taskId) return this.loadNamed(instance, this.findForTask(instance, taskId), limit);
    if (instance.followOn) return this.loadNamed(instance, this.findForWorkflow(instance, limit), limit);
    return this.loadForPeriod(instance, limit);
  }

  private loadForPeriod(instance: FormInstance, limit: number): Observable<FormInstance | null | undefined> {
    const { answerDate, duePeriod, formId, organisationId, siteId } = instance;
    const state = this.store.getState();
    const moment = Number(answerDate);
    const [start, end] = duePeriod ? periodOf(instance, state) : [moment - SECOND, moment + SECOND];
    const wanted = { organisationId: organisationId!, periodStart: `${start}`, periodEnd: `${end}`, formId };
    return this.formService
      .loadFormInstanceList(duePeriod ? { ...wanted, siteId } : wanted, limit)
      .pipe(
        map(
          loaded => loaded && (findInstance(loaded, instance) ?? (duePeriod && findSameWork(loaded, instance, state))),
        ),
      );
  }

  /** What the task or the workflow names that asks for the form. */
  private loadNamed(
    instance: FormInstance,
    id$: Observable<number | null | undefined>,
    limit: number,
  ): Observable<FormInstance | null | undefined> {
    return id$.pipe(
      switchMap(id => (id ? this.loadUnlessDeleted(id, limit) : of(undefined))),
      map(record => {
        if (!record || isSameInstance(record, instance) || !instance.isSavedOffline || !contradicts(instance, record))
          return record;
        if (record.isComplete && taskIdOf(instance)) this.detached.add(nameOf(instance));
        return undefined;
      }),
    );
  }

  private findForTask({ formId, initialFormId }: FormInstance, taskId: number): Observable<number | null | undefined> {
    const isOwnWork = initialFormId === this.store.getState().globalConstant?.dailyPrestartInitialFormId;
    return this.tasksService
      .askForTasks(taskId)
      .pipe(
        map(([task]) => (task?.completedFormId === formId && !isOwnWork ? task.completedFormInstanceId : undefined)),
      );
  }

  private findForWorkflow(
    { followOn, formId, workflowContainerId }: FormInstance,
    limit: number,
  ): Observable<number | null | undefined> {
    return this.workflowService.askForWorkflowContainer(workflowContainerId!, limit).pipe(
      map(container => {
        const begun = container && findBegunSince(container, followOn!);
        return begun?.formId === formId ? begun.formInstanceId : undefined;
      }),
    );
  }

  private loadUnlessDeleted(id: number, limit: number): Observable<FormInstance | null | undefined> {
    const unlessDeleted = (reply: FormInstance | DeletedInstance | null) =>
      reply && isDeleted(reply) ? undefined : reply;
    return this.formService.loadFormInstanceDetail(id, limit).pipe(map(unlessDeleted));
  }
}

const nameOf = ({ localId, whenCreatedInMobile }: FormInstance) => `${localId}-${whenCreatedInMobile}`;

/** Nothing where each person owes one of their own, or the form is nobody else's business. */
export function periodOwedTogether(form: Form, state: AppState): keyof ScheduledForms | undefined {
  const isPersonal =
    staffIdToFilterScheduledForms(state) > 0 ||
    form.formPurpose === 'Quiz' ||
    form.initialFormId === state.globalConstant?.dailyPrestartInitialFormId ||
    isPrivate(form);
  const period = form.formFrequencyIdentifier?.toLowerCase();
  return isPersonal ? undefined : (['daily', 'weekly', 'monthly'] as const).find(name => name === period);
}

/** The task that a form was begun for, which names it. */
export const taskIdOf = ({ sourceId, sourceTypeId }: Pick<FormInstance, 'sourceId' | 'sourceTypeId'>) =>
  sourceTypeId === Configuration.ACTION_PARENT_TYPE_ID ? sourceId : undefined;

/** The first and the last moment of the period for which an instance counts. */
function periodOf({ answerDate, duePeriod }: FormInstance, { organisationState }: AppState): [number, number] {
  const range = getAnswerDateRange(new Date(Number(answerDate)).toISOString(), organisationState?.startOfWeekDay);
  return [range[`${duePeriod!}Start`], range[`${duePeriod!}End`]];
}

/** What is half done before what is finished. */
function findSameWork(loaded: readonly FormInstance[], mine: FormInstance, state: AppState): FormInstance | undefined {
  const [start, end] = periodOf(mine, state);
  const places = (state.formState.availableForms ?? []).filter(
    ({ initialFormId }) => initialFormId === mine.initialFormId,
  );
  const isSameWork = (theirs: FormInstance) =>
    theirs.formId === mine.formId &&
    (theirs.siteId || null) === (mine.siteId || null) &&
    (theirs.timesOfDay || null) === (mine.timesOfDay || null) &&
    // whoever does not know of an earlier one takes its place in the list
    placeOf(theirs, places) === placeOf(mine, places) &&
    isDateInRange(theirs, start, end) &&
    !isSpecial(theirs) &&
    // of several in a day, the finished one may be that of another time
    (!theirs.isComplete || (!mine.isComplete && places.length === 1)) &&
    !(mine.isSavedOffline && contradicts(mine, theirs));
  const found = loaded.filter(isSameWork);
  return found.find(({ isComplete }) => !isComplete) ?? found[0];
}

const isSpecial = (instance: FormInstance) =>
  !!instance.isAdHoc ||
  !!instance.pinnedInstance ||
  !!instance.parentId ||
  !!instance.sourceId ||
  !!instance.workflowContainerId ||
  readHistory(instance).some(({ previousFormInstanceId }) => previousFormInstanceId);

/** Two people who worked apart from each other may have checked two machines, or two sites. */
function contradicts(mine: FormInstance, theirs: FormInstance): boolean {
  if (mine.siteId && theirs.siteId && mine.siteId !== theirs.siteId) return true;
  const held = new Map(theirs.answers?.map(answer => [rowKeyOfAnswer(answer), answer]));
  return !!mine.answers?.some(answer => {
    const other = held.get(rowKeyOfAnswer(answer));
    if (!other || answer.isFromServer || (isEquipmentAnswer(answer) && !theirs.isComplete)) return false;
    return givesWay(answer, other);
  });
}
