import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import {
  catchError,
  exhaustMap,
  filter,
  first,
  from,
  ignoreElements,
  map,
  merge,
  mergeMap,
  type Observable,
  of,
  skip,
  switchMap,
  take,
  takeUntil,
  tap,
} from 'rxjs';
import { mergeAnswers } from '../forms/engine/answers';
import type { Answer, Form, FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { createAnswer, createFormInstance } from '../forms/engine/form-instance-factory';
import { FormOpening } from '../forms/engine/form-opening';
import { FormSaving } from '../forms/engine/form-saving';
import { FormService } from '../forms/engine/form-service';
import { FormsBeingSaved } from '../forms/engine/forms-being-saved';
import { freeLocalId, isSameInstance, mergeInstances, newest } from '../forms/engine/instance-identity';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { withApiTrace } from '../services/api-trace';
import { OfflineServiceProvider } from '../services/offline-service';
import { Overlays } from '../services/overlays';
import { PositionService } from '../services/position-service';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { whileSignedIn } from '../store/while-signed-in';
import { checkInFormIdOf } from './check-in';
import { askForVisit, measurePassage, type Passage } from './passage';

/** The check-in form asks for the time and the distance from the site, first of the arrival, then of the departure. */
const ARRIVAL = 0;
const DEPARTURE = 2;

/** A visit to a site is one filling of the check-in form: arriving begins it, leaving completes it. */
@Injectable({ providedIn: 'root' })
export class CheckInOutEpics {
  private readonly appActions = inject(AppActions);
  private readonly formActions = inject(FormActions);
  private readonly formOpening = inject(FormOpening);
  private readonly formSaving = inject(FormSaving);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly formService = inject(FormService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly overlays = inject(Overlays);
  private readonly positionService = inject(PositionService);
  private readonly router = inject(Router);
  private readonly store = inject(AppStore);
  private readonly waitingForms = inject(WaitingForms);

  /** Also when the server names another one only after the start. One that could not be loaded is soon asked for again. */
  readonly followCheckInForm: Epic = action$ =>
    merge(
      this.store.select(checkInFormIdOf),
      action$.pipe(
        actionsOfType('FORM_DETAIL_LOAD_ERROR'),
        // the user comes back to the home page or to the app, or the network does
        switchMap(() =>
          action$.pipe(actionsOfType('SITE_UPDATE_DISTANCES', 'APP_RUNNING_FOREGROUND', 'OFFLINE_UPLOADED'), take(1)),
        ),
        map(() => this.store.getState()),
        filter(({ formState }) => !formState.checkInCheckOutForm),
        map(checkInFormIdOf),
      ),
    ).pipe(
      tap(formId => formId > 0 && this.formActions.loadCheckInForm(formId)),
      ignoreElements(),
    );

  readonly loadCheckInForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LOAD_CHECKIN_FORM'),
      // the form that was named before may still be loading
      switchMap(({ formId }) =>
        from(this.findVisitOnDevice(formId)).pipe(
          // before the form is there, nobody is asked to check in
          tap(visit => visit && this.formActions.updateLastCheckInFormInstance(!visit.isComplete, visit)),
          switchMap(() => this.formService.retrieveCheckInOutFormDetail(formId)),
          withApiTrace('loadCheckInForm'),
          map(form => {
            if (!form) return this.formActions.formDetailLoadError('No CheckIn Form available');
            void this.offlineService.saveCheckInForm(form);
            this.loadLastCheckIn(form);
            return this.formActions.checkInFormLoaded(form);
          }),
          catchError((error: Error) => of(this.formActions.formDetailLoadError(error.message))),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly loadCheckInFormInstances: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_LOAD_CHECKIN_FORM_INSTANCE'),
      mergeMap(({ formId, staffId, siteId }) =>
        // without a staff member the server would answer with anybody's visit
        (staffId ? this.formService.getLatestFormInstancesForForm(formId, staffId, siteId) : of(null)).pipe(
          withApiTrace('loadCheckInFormInstances'),
          map(formInstance =>
            formInstance
              ? this.formActions.checkInFormInstanceLoaded(formInstance)
              : this.formActions.formDetailLoadError('No CheckIn Form Instances available'),
          ),
          // the reply may not know yet that the user has come or gone
          takeUntil(action$.pipe(actionsOfType('FORM_CHECK_IN_OUT', 'FORM_CHECKED_IN_OUT'))),
          whileSignedIn(this.store),
        ),
      ),
    );

  readonly checkInOrOut: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_CHECK_IN_OUT'),
      // a second tap must not begin a second visit
      exhaustMap(({ checkIn, formInstance, passage: measured }) => {
        const passage = measured ?? { time: Date.now(), distanceMetres: null };
        const visit = checkIn ? this.beginVisit(passage) : this.endVisit(this.findVisit(formInstance), passage);
        if (!visit) return of(this.refuse());
        return (checkIn ? this.formSaving.saveFormInstance(visit) : this.saveDeparture(visit, passage)).pipe(
          withApiTrace(checkIn ? 'checkIn' : 'checkOut'),
          map(saved => {
            this.appActions.showToastMessage(checkIn ? 'Checked in' : 'Checked out');
            return this.formActions.checkedInOrOut(checkIn, saved);
          }),
          whileSignedIn(this.store),
          // the user has been told
          catchError((error: Error) => of(this.formActions.dynamicFormSaveError(error.message))),
        );
      }),
    );

  /** For the next start of the app. */
  readonly keepVisit: Epic = () =>
    this.store
      .select(state => state.formState.lastCheckInFormInstance)
      .pipe(
        // until a visit is read from there, the device knows more
        skip(1),
        tap(
          visit =>
            void (visit
              ? this.offlineService.saveLastCheckInOutFI(visit)
              : this.offlineService.emptyLastCheckInOutFI()),
        ),
        ignoreElements(),
      );

  /**
   * Meanwhile the user may have come or gone with another device in hand, or the app was closed over a check-in that has
   * gone up only now. Who has left another site may be on the selected one, too.
   */
  readonly followOtherDevices: Epic = action$ =>
    action$.pipe(
      actionsOfType('APP_RUNNING_FOREGROUND', 'OFFLINE_UPLOADED', 'FORM_CHECKED_IN_OUT'),
      filter(
        action =>
          action.type !== 'FORM_CHECKED_IN_OUT' ||
          (!action.checkIn && action.formInstance.siteId !== this.store.getState().siteState.selectedSite?.siteId),
      ),
      tap(() => this.loadLastCheckIn(this.store.getState().formState.checkInCheckOutForm)),
      ignoreElements(),
    );

  /** Not for a visit of the last run, which a start finds on the device: it led there when it began. */
  readonly presentPreStartForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_CHECK_IN_OUT'),
      switchMap(() =>
        action$.pipe(
          actionsOfType('FORM_CHECKED_IN_OUT'),
          take(1),
          switchMap(({ checkIn }) =>
            checkIn ? this.openPreStartForm() : of('User checking out so Pre-start Form not relevant'),
          ),
          whileSignedIn(this.store),
        ),
      ),
      map(outcome => this.formActions.openPrestartForm(outcome)),
    );

  /** The latest that an earlier run has left: what still waits for its upload, or else the copy of the last one. */
  private async findVisitOnDevice(formId: number): Promise<FormInstance | null> {
    // a device that cannot keep forms has none
    const waiting = await this.waitingForms.load().catch(() => []);
    const kept = await this.offlineService.getLastCheckInOutFI();
    const { organisationState, userState } = this.store.getState();
    const ownVisits = waiting.filter(
      visit => visit.formId === formId && (visit.createdByStaffId ?? null) === (userState.user?.staffId ?? null),
    );
    const visits = mergeInstances(kept ? [kept] : [], ownVisits);
    const latest = newest(visits.filter(({ organisationId }) => organisationId === organisationState?.organisationId));
    // once its end has gone up, nothing here would tell of it
    if (kept && latest?.isComplete && isSameInstance(kept, latest)) void this.offlineService.emptyLastCheckInOutFI();
    return latest;
  }

  /** Of the selected site, and of the one where the user is checked in. */
  private loadLastCheckIn(form: Form | null): void {
    const { formState, siteState, userState } = this.store.getState();
    const siteIds = new Set([siteState.selectedSite?.siteId, formState.lastCheckInFormInstance?.siteId]);
    for (const siteId of siteIds) {
      if (form && siteId) {
        this.formActions.loadCheckInFormInstance(form.formId, userState.user?.staffId ?? null, siteId);
      }
    }
  }

  private beginVisit(passage: Passage): FormInstance | null {
    const { formState, offlineState, organisationState, siteState, userState } = this.store.getState();
    const form = formState.checkInCheckOutForm;
    if (!form || !organisationState) return null;
    const { time } = passage;
    const localId = freeLocalId(formState.formInstances, offlineState);
    const site = siteState.selectedSite;
    return {
      ...createFormInstance(form, String(time), form.formCategory, organisationState.organisationId, localId),
      ...this.circumstancesOf(form),
      whenCreatedInMobile: time,
      siteId: site?.siteId ?? null,
      siteName: site?.name ?? null,
      createdByStaffId: userState.user?.staffId,
      workflowContainerId: null,
      answers: this.answer(form, ARRIVAL, passage),
    };
  }

  /** The visit that is to end, wherever the user has turned to since; the state may know more of it by now. */
  private findVisit(named: FormInstance | null): FormInstance | null {
    const held = this.store.getState().formState.lastCheckInFormInstance;
    return held && named && !isSameInstance(held, named) ? named : held;
  }

  /** Whoever leaves closes the app, too: the check-out is kept before the phone knows how far away it is. */
  private saveDeparture(visit: FormInstance, { time }: Passage): Observable<FormInstance> {
    const { siteId } = visit;
    const look = async () => {
      void this.formsBeingSaved.keep(visit);
      const site = this.store.getState().siteState.siteList?.find(site => site.siteId === siteId);
      return Promise.all([
        measurePassage(this.positionService, site),
        askForVisit(this.formService, this.store.getState(), siteId),
      ]);
    };
    return this.formsBeingSaved.inTurn(visit, () =>
      from(look()).pipe(
        switchMap(([{ distanceMetres }, latest]) => {
          const record = latest && isSameInstance(latest, visit) ? latest : null;
          // the user has left already, with another device in hand
          if (record?.isComplete) return of(record);
          return this.formSaving.send(this.endVisit(visit, { time, distanceMetres })!, { record });
        }),
      ),
    );
  }

  private endVisit(visit: FormInstance | null, passage: Passage): FormInstance | null {
    const { formState, userState } = this.store.getState();
    const form = formState.checkInCheckOutForm;
    if (!form || !visit?.answers?.length) return null;
    return {
      ...visit,
      ...this.circumstancesOf(form),
      whenLastModifiedInMobile: passage.time,
      lastModifiedByStaffId: userState.user?.staffId,
      isComplete: true,
      answers: mergeAnswers(
        visit.answers,
        // an end that the server knows already stands
        this.answer(form, DEPARTURE, passage).map(answer => ({ ...answer, standing: 'automatic' })),
      ),
    };
  }

  private refuse() {
    this.appActions.showAlertMessage(
      'Sorry, we cannot find your check-in record. Please restart the app to reload your completed forms',
      'Error',
    );
    return this.formActions.dynamicFormSaveError('Sorry we cannot find the matching Check In form at the moment');
  }

  private circumstancesOf({ formFrequencyId }: Form): Partial<FormInstance> {
    const { organisationState } = this.store.getState();
    return {
      startOfWeekDay: organisationState?.startOfWeekDay ?? 0,
      organisationTimezone: organisationState?.ianaTimezone,
      formFrequencyId,
    };
  }

  /** Answers two questions. */
  private answer({ questions }: Form, firstQuestion: number, { time, distanceMetres }: Passage): Answer[] {
    const staffId = this.store.getState().userState.user?.staffId;
    const distance = Math.round(distanceMetres ?? 0) || null;
    const values = [{ answerNumeric: time }, { answerNumeric: distance, unitName: 'Metre', unitSymbol: 'm' }];
    return questions
      .slice(firstQuestion, firstQuestion + values.length)
      .map((question, index) => createAnswer(question, staffId, values[index]));
  }

  /** Answers what came of it. */
  private openPreStartForm(): Observable<string> {
    const { formState, globalConstant, organisationState } = this.store.getState();
    const { availableForms } = formState;
    const initialFormId = globalConstant?.dailyPrestartInitialFormId;
    if (!organisationState?.forcePreStartOnCheckIn || !initialFormId || !availableForms) {
      return of('Pre-start Form not required/configured');
    }
    const form = availableForms.find(form => form.initialFormId === initialFormId);
    if (!form) return of('Pre-start Form not available');
    return this.store
      .select(({ formState }) => formState.scheduledForms.daily.find(({ isPreStartForm }) => isPreStartForm))
      .pipe(
        // on a slow line, nobody knows yet what was done today
        first(slot => !!slot),
        switchMap(async ({ formInstanceId, localId }) => {
          if (formInstanceId || localId) return 'Pre-start Form already started/done for this Site';
          // the to-do list still has the pre-start
          const isBusy = this.store.getState().currentPage === 'formPage' || !(await this.overlays.closeAll());
          if (isBusy) return 'Something else is being filled in';
          void this.formOpening.open(form, { previousPage: this.router.url });
          return 'Opening Pre-start Form to be completed';
        }),
      );
  }
}
