import { inject, Injectable } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs from 'dayjs';
import {
  catchError,
  defaultIfEmpty,
  delay,
  filter,
  ignoreElements,
  map,
  mergeMap,
  type Observable,
  of,
  switchMap,
  take,
  takeUntil,
  tap,
} from 'rxjs';
import { EquipmentActions } from '../../equipment/equipment-actions';
import { Logger, LogLevel } from '../../services/logger';
import { workPage } from '../../signin/first-page';
import type { Action } from '../../store/action';
import { actionsOfType } from '../../store/actions-of-type';
import type { ActionOfType } from '../../store/app-action';
import { AppActions } from '../../store/app-actions';
import type { AppState } from '../../store/app-state';
import { AppStore, type Epic } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { whileSignedIn } from '../../store/while-signed-in';
import { dayToAnswer, withAutomaticAnswers } from './automatic-answers';
import { findInUse, prepareForm } from './available-forms';
import { findEquipment } from './display-values';
import { mergeOldAnswersIntoNewFormInstance, withShownAnswers } from './duplication';
import type { Form, FormAndInstance, FormInstance } from './form';
import { FormActions, type FormRequest } from './form-actions';
import { createFormAndInstance, withRows } from './form-and-instance';
import { createFormInstance } from './form-instance-factory';
import { isEquipmentCategoryQuestion } from './form-logic';
import { type FormOrInstance, FormOpening } from './form-opening';
import { FormService, isDeleted } from './form-service';
import { FormsBeingSaved } from './forms-being-saved';
import { findById, findInstance, freeLocalId } from './instance-identity';
import { periodOwedTogether, taskIdOf } from './same-work';
import { buildQuestionList, findLeftOutBefore, type QuestionListSources, withLeftOut } from './question-list';
import { countsForUser } from './schedule-filter';
import { firstVersionOf, getAnswerDateRange, isDateInRange } from './scheduled-forms';

/** What is known of a form that the server may not have any more. */
type FormToFind = Pick<Form, 'formId' | 'initialFormId'> & Partial<Form>;
type LoadedInstance = ActionOfType['FORM_LOADED_FORM_INSTANCE'];

/** As `currentPage` names them. */
const FORM_PAGES = ['formPage', 'read-only-dynamic-form', 'workflow-review'];

const NO_LONGER_AVAILABLE = 'This form instance seems to no longer be available';
const NO_REPLY = 'This form could not be loaded';
const NOT_LOADED =
  'Sorry we could not load this form at the moment. If you have a network connection then please restart the application.';
const NOT_OPENED = 'Oops we could not open that Form, please restart';

/** Opens a form: finds its definition, then its instance, and makes the question list of both. */
@Injectable({ providedIn: 'root' })
export class DynamicFormEpics {
  private readonly appActions = inject(AppActions);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly formActions = inject(FormActions);
  private readonly formOpening = inject(FormOpening);
  private readonly formService = inject(FormService);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);

  readonly openFormAndInstance: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_OPEN_FORM_AND_INSTANCE'),
      mergeMap(request => {
        const { formId, forceFormInstanceLoad, timesOfDay } = request;
        const { formState, networkStatus } = this.store.getState();
        if (!networkStatus && forceFormInstanceLoad) {
          return of(this.refuse('Sorry we cannot load this form while you are offline.', "Couldn't reload form"));
        }
        const form = formState.availableForms?.find(
          form => form.formId === formId && (!timesOfDay || form.timesOfDay === timesOfDay),
        );
        if (form) return of(this.openForm(form, request));
        if (!networkStatus && !formState.formerForms?.some(form => form.formId === formId)) {
          const message = 'Sorry we can not load historic versions of this form while you are offline.';
          return of(this.refuse(message, "Couldn't retrieve a form"));
        }
        return this.fetchForm(request).pipe(this.unlessOvertaken(action$), whileSignedIn(this.store));
      }),
    );

  readonly loadFormInstanceForOpeningForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LOADED_FORM'),
      mergeMap(request => {
        const { form, formInstanceId: id, forceFormInstanceLoad, pinnedFormInstance } = request;
        const open = (instance: FormInstance | null) =>
          this.formActions.formInstanceLoadedForOpeningForm(form, instance, request);
        if (pinnedFormInstance || !id) return of(open(pinnedFormInstance ?? null));
        const held = this.findOnDevice(id, forceFormInstanceLoad);
        if (held) return of(open(held));
        return this.formService.retrieveAndSaveFormInstanceDetail(id).pipe(
          map(instance => {
            if (instance && !isDeleted(instance)) return open(instance);
            // an empty form would pass for one that has lost its answers
            return this.refuse(instance ? NO_LONGER_AVAILABLE : NOT_LOADED, "Couldn't retrieve the form instance");
          }),
          catchError(error => of(this.reportFailure(error))),
          this.unlessOvertaken(action$),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly processFormInstanceForOpeningForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LOADED_FORM_INSTANCE'),
      map(request => this.process(request)),
    );

  /** Whoever has read why a form cannot be opened is taken back from its empty page. */
  readonly leaveEmptyPage: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DETAIL_LOAD_ERROR'),
      switchMap(() =>
        action$.pipe(
          actionsOfType('UPDATE_ALERT_MESSAGE'),
          filter(({ alertMessage }) => !alertMessage),
          take(1),
          takeUntil(action$.pipe(actionsOfType('FORM_OPEN_FORM_AND_INSTANCE'))),
        ),
      ),
      tap(() => {
        const { currentPage, formState, previousPage } = this.store.getState();
        const isEmpty = FORM_PAGES.includes(currentPage ?? '') && !formState.selectedFormAndInstance;
        if (isEmpty) void this.navController.navigateBack(previousPage || 'home');
      }),
      ignoreElements(),
    );

  readonly openFormFromNotification: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_OPEN_FORM_FROM_NOTIFICATION'),
      mergeMap(({ formId, timesOfDay, due }) => {
        if (this.formOpening.isFillingInAnother()) return of(this.formActions.openFormFromNotificationCanceled());
        this.appActions.showLoading();
        return this.findVersionInUse(formId).pipe(
          switchMap(form => {
            const day = dayToFillIn(form, due);
            return this.findBegun(form, timesOfDay, day).pipe(map(instance => ({ day, form, instance })));
          }),
          map(({ day, form, instance }) => {
            if (this.formOpening.isFillingInAnother()) return this.formActions.openFormFromNotificationCanceled();
            if (instance) this.formService.announceLoaded(instance);
            this.openFor(day, {
              formId: form.formId,
              ...instance,
              timesOfDay: this.isListedFor(form.formId, timesOfDay) ? timesOfDay : null,
            });
            return this.formActions.openedFormFromNotification();
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly openFormInstanceFromNotification: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_OPEN_FORM_INSTANCE_FROM_NOTIFICATION'),
      mergeMap(({ formInstanceId }) => {
        if (this.formOpening.isFillingInAnother())
          return of(this.formActions.openFormInstanceFromNotificationCanceled());
        this.appActions.showLoading();
        return this.formService.retrieveAndSaveFormInstanceDetail(formInstanceId).pipe(
          catchError(() => of(null)),
          map(instance => {
            if (this.formOpening.isFillingInAnother())
              return this.formActions.openFormInstanceFromNotificationCanceled();
            if (!instance || isDeleted(instance)) {
              this.refuse((instance ? NO_LONGER_AVAILABLE : NO_REPLY) + this.hintElsewhere(), '');
              return this.formActions.openFormInstanceFromNotificationCanceled();
            }
            this.openFor(null, instance);
            return this.formActions.openedFormInstanceFromNotification();
          }),
          whileSignedIn(this.store),
        );
      }),
    );

  /** The server answers for the organisation that is open. */
  private hintElsewhere(): string {
    const { multipleUser } = this.store.getState().userState;
    return (multipleUser?.length ?? 0) > 1 ? '. It may belong to another one of your organisations.' : '';
  }

  /** A version of the form that is no longer in use. */
  private fetchForm(request: FormRequest): Observable<Action> {
    const { organisationState, formState } = this.store.getState();
    return this.formService.retrieveFormDetail(request.formId, organisationState?.organisationId).pipe(
      switchMap(fetched => {
        if (!fetched) {
          // nothing but a notification begins a form that is not in use
          const hint = request.isDue && !request.formInstanceId && this.hintElsewhere();
          return of(null).pipe(
            delay(1000),
            map(() => this.refuse(hint ? NO_REPLY + hint : NOT_LOADED, "Couldn't retrieve a form")),
          );
        }
        const current = request.tryToMergeOldAnswersIntoNewForm
          ? formState.availableForms?.find(({ initialFormId }) => initialFormId === fetched.initialFormId)
          : undefined;
        if (!current) return of(this.openForm(prepareForm(fetched, formState.formCategoryList), request));
        const pinnedFormInstance =
          request.pinnedFormInstance &&
          mergeOldAnswersIntoNewFormInstance(fetched, current, request.pinnedFormInstance);
        return of(this.openForm(current, { ...request, pinnedFormInstance }));
      }),
      catchError(error => of(this.reportFailure(error))),
    );
  }

  /** Questions about equipment need its list first. */
  private openForm(form: Form, request: FormRequest): Action {
    if (request.setFormCategoryFromRetrievedForm) this.formActions.setFormCategory(form.formCategory ?? null);
    const ofEquipment = (form.questions ?? []).filter(({ answerType }) => isEquipmentCategoryQuestion(answerType));
    if (!ofEquipment.length) return this.formActions.formLoadedForOpeningForm(form, request);
    const hasSequenceQuestion = ofEquipment.some(
      ({ advancedSettings }) => advancedSettings === Configuration.EQUIPMENT_CATEGORY_SEQUENCE_SETTING,
    );
    const organisationId = this.store.getState().organisationState?.organisationId ?? -1;
    return this.equipmentActions.loadEquipmentListForForm(organisationId, form, hasSequenceQuestion, request);
  }

  /**
   * The server does not have the newest answers of what waits here, and knows another instance by its local id. One
   * whose answers were left out of a long list is loaded.
   */
  private findOnDevice(id: number, isForced = false): FormInstance | undefined {
    const { formState, offlineState } = this.store.getState();
    const taskId = taskOfNew(formState);
    const isMeant = (instance: FormInstance) =>
      // under the local id that a task names, there may be another form by now
      !taskId || instance.formInstanceId === id || taskIdOf(instance) === taskId;
    const held = findById([...offlineState, ...(formState.formInstances ?? [])].filter(isMeant), id);
    if (!held) return undefined;
    if (held.isSavedOffline || !held.formInstanceId) return held;
    return isForced || !held.answers ? undefined : held;
  }

  private process(request: LoadedInstance): Action {
    const { formInstance, openingAndDuplicating } = request;
    try {
      // what is still being saved is newer than any copy
      const open = (formInstance && this.formsBeingSaved.find(formInstance)) ?? this.combine(request);
      return this.formActions.formAndInstanceProcessed({ ...open, whenOpened: Date.now() }, openingAndDuplicating);
    } catch (error) {
      return this.reportFailure(error);
    }
  }

  private combine(request: LoadedInstance): FormAndInstance {
    const { attachedToWorkflowContainerId, form, formInstance, fromAdhocPage, pinnedFormInstance } = request;
    const { followOn, isDue, openingAndDuplicating } = request;
    const state = this.store.getState();
    const { equipmentState, formState, globalConstant, staffState } = state;
    const { newInstanceParentTypeId, newInstanceParentId } = formState;
    const { equipment, equipmentSequences } = equipmentState;
    const sources: QuestionListSources = { equipment, equipmentSequences, staff: staffState.staffList };
    const begun = formInstance && openingAndDuplicating ? withShownAnswers(formInstance, form, sources) : formInstance;
    const instance = begun ?? this.newInstance(form, attachedToWorkflowContainerId, isDue);
    const open = createFormAndInstance(form, instance);
    const isFromEquipment = !formInstance && newInstanceParentTypeId === Configuration.EQUIPMENT_PARENT_TYPE_ID;
    const rows = buildQuestionList(form, instance.answers, sources, !!instance.isPristinePinnedForm);
    const leftOut = instance.isComplete ? (instance.leftOut ?? findLeftOutBefore(rows)) : undefined;
    return withRows(
      {
        ...open,
        leftOut,
        localId: open.localId || freeLocalId(formState.formInstances, state.offlineState),
        whenCreatedInMobile: open.whenCreatedInMobile ?? (open.formInstanceId ? null : Date.now()),
        workflowContainerId: open.workflowContainerId ?? attachedToWorkflowContainerId,
        followOn: open.followOn ?? followOn,
        openedFromAdHocPage: !!fromAdhocPage && !pinnedFormInstance,
        ...(form.formPurpose === 'Quiz' && instance.isComplete && { showCorrectAnswers: true }),
      },
      withAutomaticAnswers(withLeftOut(rows, leftOut), {
        // one that was begun for today, as from a notification, may lie over the list of another day
        selectedDate: formInstance
          ? dayToAnswer(state, formInstance)
          : dayjs(Number(instance.answerDate)).format('YYYY-MM-DD'),
        dateTypeOptions: globalConstant?.dateTypeOptions,
        parentEquipment: isFromEquipment ? findEquipment(equipment, newInstanceParentId ?? 0) : undefined,
      }),
    );
  }

  private newInstance(form: Form, workflowContainerId: number | null, isDue?: boolean): FormInstance {
    const state = this.store.getState();
    const { formState, offlineState, organisationState } = state;
    const { answerDate, formCategory, formInstances } = formState;
    return {
      ...createFormInstance(
        form,
        answerDate ?? this.formService.getAnswerDate(),
        formCategory ?? form.formCategory,
        organisationState?.organisationId ?? -1,
        freeLocalId(formInstances, offlineState),
      ),
      duePeriod: isDue ? periodOwedTogether(form, state) : undefined,
      timesOfDay: form.timesOfDay,
      ...siteOfNew(form, workflowContainerId, state),
      parentTypeId: formState.newInstanceParentTypeId,
      parentId: formState.newInstanceParentId,
      sourceTypeId: formState.newInstanceSourceTypeId,
      sourceId: formState.newInstanceSourceId,
    };
  }

  /** A reminder names the version for which it was set, and there may be a new one since. */
  private findVersionInUse(formId: number): Observable<FormToFind> {
    const { formState, organisationState } = this.store.getState();
    const { availableForms } = formState;
    const form = availableForms?.find(form => form.formId === formId);
    if (form) return of(form);
    return this.formService.retrieveFormDetail(formId, organisationState?.organisationId).pipe(
      catchError(() => of(null)),
      map(former => (former && findInUse(availableForms, former)) ?? former ?? { formId, initialFormId: formId }),
    );
  }

  /** Whichever day is selected. */
  private openFor(day: string | null, form: FormOrInstance): void {
    const previousPage = workPage(this.store.getState());
    void this.formOpening.open(form, { answerDate: this.formService.getAnswerDate(day), isDue: true, previousPage });
  }

  /** What others have begun is known to the server, and only this device knows what has not gone up yet. */
  private findBegun(form: FormToFind, timesOfDay: string | null, day: string | null) {
    const range = getAnswerDateRange(day, this.store.getState().organisationState?.startOfWeekDay);
    const period = (['weekly', 'monthly'] as const).find(
      period => period === form.formFrequencyIdentifier?.toLowerCase(),
    );
    const [start, end] = [range[`${period ?? 'daily'}Start`], range[`${period ?? 'daily'}End`]];
    return this.formService.findBegun(form.initialFormId, start, end).pipe(
      map(loaded => {
        const state = this.store.getState();
        const { formInstances } = state.formState;
        const siteId = state.siteState.selectedSite?.siteId;
        const instance = [...loaded, ...(formInstances ?? [])].find(
          instance =>
            (!siteId || instance.siteId === siteId) &&
            firstVersionOf(instance) === form.initialFormId &&
            (!!period || (instance.timesOfDay || null) === (timesOfDay || null)) &&
            isDateInRange(instance, start, end) &&
            countsForUser(instance, form, state),
        );
        return instance && (findInstance(formInstances, instance) ?? instance);
      }),
    );
  }

  private isListedFor(formId: number, timesOfDay: string | null): boolean {
    const { availableForms } = this.store.getState().formState;
    return !!availableForms?.some(form => form.formId === formId && form.timesOfDay === timesOfDay);
  }

  /** Gives up what is fetched for a form once another one is opened. */
  private unlessOvertaken(action$: Parameters<Epic>[0]) {
    return (opening$: Observable<Action>): Observable<Action> =>
      opening$.pipe(
        takeUntil(action$.pipe(actionsOfType('FORM_OPEN_FORM_AND_INSTANCE', 'FORM_AND_INSTANCE_UNSELECT'))),
        defaultIfEmpty(this.formActions.formDetailLoadError('Another form was opened')),
      );
  }

  private refuse(message: string, reason: string) {
    this.appActions.hideLoading();
    this.appActions.showAlertMessage(message);
    return this.formActions.formDetailLoadError(reason);
  }

  private reportFailure(error: unknown) {
    Logger.log(LogLevel.ERROR, 'dynamic-form-epics', 'openForm', 'Error preparing form and instance:', error);
    return this.refuse(NOT_OPENED, 'Error preparing form and instance');
  }
}

/** The task that asks for the form. */
const taskOfNew = ({ newInstanceSourceId, newInstanceSourceTypeId }: AppState['formState']) =>
  taskIdOf({ sourceId: newInstanceSourceId, sourceTypeId: newInstanceSourceTypeId });

/** That of the workflow or the corrective action that asks for the form, whichever is selected. */
function siteOfNew(form: Form, workflowContainerId: number | null, state: AppState) {
  const { bulletinState, formState, globalConstant, siteState, workflowContainerState } = state;
  const taskId = taskOfNew(formState);
  const workflow = workflowContainerState.workflowContainers?.find(
    container => container.workflowContainerId === workflowContainerId,
  );
  // any other task bears the site that was selected when somebody made it
  const action = bulletinState.bulletins?.find(
    ({ bulletinId, formInstanceId }) => !!formInstanceId && bulletinId === taskId,
  );
  const siteId = workflow?.siteId ?? action?.siteId;
  const isPreStart = form.initialFormId === globalConstant?.dailyPrestartInitialFormId;
  const { selectedSite, siteList } = siteState;
  if (!siteId || isPreStart) return { siteId: selectedSite?.siteId, siteName: selectedSite?.name };
  return { siteId, siteName: siteList?.find(site => site.siteId === siteId)?.name };
}

/**
 * A reminder may be tapped on the morning after, and that of a checklist for half past midnight on the evening before;
 * one for the end of the month comes days ahead. Null for today.
 */
function dayToFillIn({ formFrequencyIdentifier }: FormToFind, due: number): string | null {
  const isForLater = due > Date.now() && formFrequencyIdentifier !== 'Daily';
  return isForLater || dayjs(due).isSame(dayjs(), 'day') ? null : dayjs(due).format('YYYY-MM-DD');
}
