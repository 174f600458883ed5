import { inject, Injectable } from '@angular/core';
import {
  auditTime,
  catchError,
  filter,
  finalize,
  first,
  ignoreElements,
  map,
  mergeMap,
  of,
  switchMap,
  takeUntil,
  tap,
} from 'rxjs';
import { withApiTrace } from '../../services/api-trace';
import { Logger, LogLevel } from '../../services/logger';
import { OfflineServiceProvider } from '../../services/offline-service';
import { LocalNotificationActions } from '../../notifications/local-notification-actions';
import type { FormCategory } from '../../signin/organisation';
import { OrganisationService } from '../../signin/organisation-service';
import { whileSignedIn } from '../../store/while-signed-in';
import { actionsOfType } from '../../store/actions-of-type';
import { AppActions } from '../../store/app-actions';
import { AppStore, type Epic } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { editionOf } from '../../store/edition';
import { iconAndColour, prepareAvailableForms } from './available-forms';
import type { Form, FormInstance } from './form';
import { FormActions } from './form-actions';
import { FormService } from './form-service';
import { staffIdToAskFor } from './schedule-filter';
import { getAnswerDateRange } from './scheduled-forms';
import { whileSiteSelected } from './while-site-selected';

/** Loads the forms, and what fills the checklists of the selected date and site. */
@Injectable({ providedIn: 'root' })
export class FormEpics {
  private readonly appActions = inject(AppActions);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly localNotificationActions = inject(LocalNotificationActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly organisationService = inject(OrganisationService);
  private readonly store = inject(AppStore);

  private periodsUnderWay = 0;
  /** What the available forms were last made of. */
  private listed?: { forms: Form[]; categories: FormCategory[] | null };

  readonly loadFormList: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LIST_LOAD'),
      mergeMap(({ orgId, includeTemplates }) => {
        const { formState, siteState } = this.store.getState();
        // those that are there can be used while they are renewed
        if (!formState.availableForms) this.appActions.showLoading('available forms');
        const siteId = siteState.selectedSite?.siteId;
        return this.organisationService.retrieveAvailableForms(orgId, siteId, includeTemplates).pipe(
          withApiTrace('loadForms'),
          tap({ next: () => this.endFirstLoad(), error: () => this.endFirstLoad() }),
          map(({ value, isCopy }) => {
            const { availableForms, formCategoryList } = this.store.getState().formState;
            const isNews = !isCopy && (value !== this.listed?.forms || formCategoryList !== this.listed.categories);
            if (availableForms && !isNews) return this.formActions.availableFormListLoaded(availableForms);
            return value ? this.listForms(value) : this.reportNoForms();
          }),
          catchError((error: Error) =>
            of(this.formActions.loadFormListError(error.message || 'There was an error loading forms')),
          ),
          whileSignedIn(this.store),
        );
      }),
    );

  /** Reminders follow what is started, due and done; of a former version, its questions come later than the list. */
  readonly formInstanceListLoaded: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_INSTANCE_LIST_LOADED', 'FORM_ADDITIONAL_FORMS_LOADED'),
      // many lists come one after the other
      auditTime(500),
      filter(() => !!this.store.getState().formState.formInstances),
      map(() => this.localNotificationActions.removeAllFromEpic(true)),
    );

  readonly loadFormInstanceList: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_INSTANCE_LIST_LOAD'),
      mergeMap(request => {
        const { orgId, startDateTime, endDateTime, formId, siteId, useCompactMode, useLongTimeout } = request;
        const ownStaffId = request.staffId && request.staffId >= 0 ? null : this.staffIdOfRestrictedUser();
        const wanted = {
          organisationId: orgId,
          periodStart: startDateTime,
          periodEnd: endDateTime,
          formId,
          siteId: siteId && siteId > 0 ? siteId : null,
          staffId: ownStaffId ?? request.staffId,
          compact: useCompactMode,
          longTimeout: useLongTimeout,
        };
        const { selectedSite } = this.store.getState().siteState;
        const isCompact = useCompactMode > 0;
        const list$ = isCompact
          ? this.formService.retrieveFormInstanceList(wanted).pipe(
              map(({ value, isCopy }) => {
                const held = isCopy ? this.store.getState().formState.formInstancesCompact : null;
                // the device has only some of what the server has listed before
                return { formInstances: held?.length ? held : value, periods: [], goneInstances: [] };
              }),
            )
          : this.formService.followFormInstanceList(wanted, !useLongTimeout && !request.staffId);
        return list$.pipe(
          withApiTrace('loadFormInstanceList'),
          map(({ formInstances, periods, goneInstances }) => {
            const listed = formInstances.filter(
              instance =>
                (!selectedSite || instance.siteId === selectedSite.siteId) &&
                // the device's copy is everybody's
                (!ownStaffId || isOwn(instance, ownStaffId)),
            );
            const isStored = !periods.some(({ source }) => source === 'server');
            return this.formActions.formInstanceListLoadedFromEpic(listed, isStored, periods, goneInstances, isCompact);
          }),
          catchError(error => of(this.formActions.FormInstanceListLoadError(error))),
          takeUntil(action$.pipe(actionsOfType('SITE_SELECT'))),
          whileSignedIn(this.store),
        );
      }),
    );

  /** Whether it is the site's induction that was saved. */
  readonly processFormInstanceAfterSave: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_ANSWER_SAVED'),
      map(({ formInstance }) => {
        const { globalConstant, siteState } = this.store.getState();
        const initialFormId = globalConstant?.siteInductionInitialFormId;
        const isInduction = !!initialFormId && formInstance.initialFormId === initialFormId;
        const isHere = !!siteState.selectedSite && formInstance.siteId === siteState.selectedSite.siteId;
        return this.formActions.formInstanceProcessedAfterSave(formInstance, isInduction && isHere);
      }),
    );

  readonly sendEmail: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_SEND_EMAIL'),
      mergeMap(({ email, formInstanceId }) =>
        this.formService.sendEmail(email, formInstanceId).pipe(
          withApiTrace('sendEmail'),
          catchError(() => of(false)),
          map(isSent => {
            this.appActions.showToastMessage(isSent ? 'Email sent.' : 'Failed to send email. Please try again.');
            return isSent ? this.formActions.emailSent(email) : this.formActions.emailSendError(email);
          }),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly loadFormInstancesForPeriod: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LOAD_INSTANCES_FOR_PERIOD_AND_FORM_IDS'),
      mergeMap(({ forms, site: requestedSite }) => {
        const state = this.store.getState();
        const { organisationState, selectedDate, siteState } = state;
        const site = requestedSite ?? siteState.selectedSite;
        const checklists = (frequency: string) =>
          forms.filter(form => form.isCheckList && form.formFrequencyIdentifier === frequency).map(form => form.formId);
        const wanted = {
          organisationId: organisationState?.organisationId ?? -1,
          siteId: requestedSite?.siteId,
          staffId: staffIdToAskFor(state),
          range: getAnswerDateRange(selectedDate, organisationState?.startOfWeekDay),
          weeklyFormIds: checklists('Weekly'),
          monthlyFormIds: checklists('Monthly'),
        };
        this.periodsUnderWay += 1;
        return this.store
          .select(({ siteState }) => siteState.isFindingSite)
          .pipe(
            // at a start the first site is about to be selected, and asks for its own
            first(isFindingSite => !!site || !isFindingSite),
            switchMap(() => this.formService.retrieveFormInstancesForPeriods(wanted)),
            withApiTrace('loadFormInstancesForPeriods'),
            map(({ formInstances, periods, goneInstances }) =>
              this.formActions.formInstanceListLoadedFromEpic(
                site ? formInstances.filter(({ siteId }) => siteId === site.siteId) : formInstances,
                periods[0].source !== 'server',
                periods,
                goneInstances,
              ),
            ),
            catchError(error => of(this.formActions.FormInstanceListLoadError(error))),
            takeUntil(
              action$.pipe(
                actionsOfType('SITE_SELECT', 'SELECTED_DATE_SET'),
                // a site that is opened, also anew, asks for its own
                filter(action =>
                  action.type === 'SITE_SELECT' ? !!action.selectedSite : action.selectedDate !== selectedDate,
                ),
              ),
            ),
            whileSignedIn(this.store),
            finalize(() => (this.periodsUnderWay -= 1)),
          );
      }),
    );

  readonly selectedDateChanged: Epic = action$ =>
    action$.pipe(
      actionsOfType('SELECTED_DATE_SET'),
      tap(() => {
        const { formState, siteState } = this.store.getState();
        // the start sets the date as well: the overlay is that of a sign-in which was quicker
        if (!formState.availableForms) return;
        this.formActions.loadFormInstanceForPeriod('All', formState.availableForms, siteState.selectedSite);
        this.appActions.hideLoading();
      }),
      ignoreElements(),
    );

  readonly loadPinnedFormList: Epic = action$ =>
    action$.pipe(
      actionsOfType('PINNED_FORM_LOAD'),
      mergeMap(({ siteId, formIds }) =>
        this.formService.retrievePinnedFormList(siteId, formIds).pipe(
          withApiTrace('loadPinnedForms'),
          map(instances => {
            const { formCategoryList } = this.store.getState().formState;
            return this.formActions.pinnedFormListLoaded(
              instances.map(instance => ({ ...instance, ...iconAndColour(instance, formCategoryList) })),
            );
          }),
          catchError((error: Error) =>
            of(this.formActions.loadFormListError(error.message || 'There was an error loading Pinned Forms')),
          ),
          whileSiteSelected(action$, siteId),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly emptyPinnedFormList: Epic = action$ =>
    action$.pipe(
      actionsOfType('EMPTY_PINNED_FORM_LIST'),
      map(() => {
        // without a network, the stored forms of the other site cannot be had again
        if (this.store.getState().networkStatus) void this.offlineService.removePinnedFIList();
        return this.formActions.emptiedPinnedFormList();
      }),
    );

  /** Tablets and contractors see nobody else's forms where the organisation wants it so. */
  private staffIdOfRestrictedUser(): number | null {
    const state = this.store.getState();
    const { organisationState, userState } = state;
    const { roleId, staffId } = userState.user ?? {};
    const isRestricted = roleId === Configuration.TABLET_ROLE_ID || roleId === Configuration.CONTRACTOR_ROLE_ID;
    const applies = editionOf(state) === 'kelvo' && organisationState?.restrictSavedFormAccess;
    return (applies && isRestricted && staffId) || null;
  }

  /** The overlay over the first page; later ones belong to others. */
  private endFirstLoad(): void {
    if (!this.store.getState().formState.availableForms) this.appActions.hideLoading('available forms');
  }

  private listForms(forms: Form[]) {
    const { formState, initialLoading, siteState } = this.store.getState();
    this.listed = { forms, categories: formState.formCategoryList };
    const availableForms = prepareAvailableForms(forms, formState.formCategoryList);
    if (!initialLoading) this.localNotificationActions.removeAll(true);
    else if (!this.periodsUnderWay) {
      this.formActions.loadFormInstanceForPeriod('All', availableForms, siteState.selectedSite);
    }
    return this.formActions.availableFormListLoaded(availableForms);
  }

  private reportNoForms() {
    Logger.log(LogLevel.WARN, 'form-epics', 'loadFormList', 'No form available');
    this.appActions.showAlertMessage(
      this.store.getState().networkConnectionType === 'cellular'
        ? 'You are using a cellular network and data could not be sent. To avoid waiting for a slow/patchy network you can disable sending data when on a cellular network from the Settings page and work offline when in cellular coverage.'
        : 'Looks like there is a communication problem. Please try again later.',
    );
    return this.formActions.loadFormListError('No forms available');
  }
}

const isOwn = ({ createdByStaffId, lastModifiedByStaffId }: FormInstance, staffId: number) =>
  createdByStaffId === staffId || lastModifiedByStaffId === staffId;
