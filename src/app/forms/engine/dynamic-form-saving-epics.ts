import { inject, Injectable } from '@angular/core';
import { catchError, EMPTY, ignoreElements, map, mergeMap, type Observable, of, tap } from 'rxjs';
import { BulletinActions } from '../../bulletins/bulletin-actions';
import { withoutWorkflows } from '../../bulletins/bulletin-list';
import { AnalyticService } from '../../notifications/analytic-service';
import { LocalNotificationActions } from '../../notifications/local-notification-actions';
import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import { withApiTrace } from '../../services/api-trace';
import { Logger, LogLevel } from '../../services/logger';
import { actionsOfType } from '../../store/actions-of-type';
import type { ActionOfType } from '../../store/app-action';
import { AppActions } from '../../store/app-actions';
import { AppStore, type Epic } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { whileSignedIn } from '../../store/while-signed-in';
import { TasksActions } from '../../tasks/tasks-actions';
import dayjs from 'dayjs';
import { hasSameValue } from './answer-merge';
import { setupDisplayValueForAnswers } from './answers';
import { readHistory } from './audit-entry';
import { iconAndColour } from './available-forms';
import { findStaff } from './display-values';
import type { Answer, FormAndInstance, FormInstance } from './form';
import { FormActions } from './form-actions';
import { instanceOf, withSavedInstance } from './form-and-instance';
import { setupBulletinCreation } from './form-logic';
import type { WorkOfOthers } from './form-merge';
import { FormSaving, type SaveTerms } from './form-saving';
import { FormService } from './form-service';
import { answersToSign, markGiven, signGivenAnswers, unsavedAnswers } from './form-signing';
import { FormsBeingSaved, type Prepare } from './forms-being-saved';
import { findInstance } from './instance-identity';
import { findLeftOut } from './question-list';
import { withKnownAnswers } from './saved-instance';

/** For the user to see that the answer was saved before the action behind it is done. */
const ACTION_DONE_DELAY = 1000;

/** A form is created while it opens, and a server may not keep the milliseconds of that. */
const OPENING_LIMIT = 2000;

type Signature = Pick<
  ActionOfType['FORM_SAVE_DYNAMIC_FORM_WITH_AUDIT'],
  'staff' | 'isComplete' | 'latitude' | 'longitude'
>;

interface SavedForm {
  /** The form as it was sent. */
  sent: FormAndInstance;
  saved: FormInstance;
  others?: WorkOfOthers;
}

/** Saves the open form: each answer as it is given, and everything once somebody signs. */
@Injectable({ providedIn: 'root' })
export class DynamicFormSavingEpics {
  private readonly analyticService = inject(AnalyticService);
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly formActions = inject(FormActions);
  private readonly formSaving = inject(FormSaving);
  private readonly formService = inject(FormService);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly localNotificationActions = inject(LocalNotificationActions);
  private readonly store = inject(AppStore);
  private readonly tasksActions = inject(TasksActions);

  readonly saveDynamicForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_SAVE_DYNAMIC_FORM'),
      mergeMap(({ longTimeout }) => {
        const open = this.store.getState().formState.selectedFormAndInstance;
        if (!open) return of(this.reportNothingToSave('saveDynamicForm', 'Nothing to save'));
        return this.formsBeingSaved
          .openInTurn(open, this.answered, (form, sent) =>
            // of several quick answers, the first save that waits its turn takes all
            sent && !hasChangedSince(form, sent) ? EMPTY : this.saveAnswers(form, longTimeout),
          )
          .pipe(
            catchError(error => {
              Logger.log(LogLevel.ERROR, 'dynamic-form-epics', 'saveDynamicForm', 'Error saving form:', error);
              return of(this.formActions.dynamicFormSaveError(error));
            }),
            whileSignedIn(this.store),
          );
      }),
    );

  /** A new form shows in the lists from its first save on: who comes back to it must not begin another one. */
  readonly listNewForm: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_SAVE_DYNAMIC_FORM', 'FORM_SAVE_DYNAMIC_FORM_WITH_AUDIT'),
      tap(() => {
        const { formInstances, selectedFormAndInstance: open } = this.store.getState().formState;
        if (!open || open.isPinnedForm || open.formInstanceId || open.isSavedOffline) return;
        if (findInstance(formInstances, open)) return;
        this.formActions.updateFormInstance({ ...instanceOf(open), answers: [] }, ...this.circumstances());
      }),
      ignoreElements(),
    );

  /** A note and an action on the whole form wait for the next save. */
  readonly saveFormLevelBulletinAndNote: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_SAVE_FORM_LEVEL_BULLETIN_AND_NOTE'),
      map(({ formLevelNote, formLevelBulletinCreation }) => {
        const open = this.store.getState().formState.selectedFormAndInstance;
        if (!open) return this.reportNothingToSave('saveFormLevelBulletinAndNote', 'Nothing to save');
        const instance: FormInstance = {
          ...instanceOf(open),
          ...this.datedAtFirst(open),
          // " | " parts the note from the names of those who signed it
          ...(formLevelNote !== null && { actionRequired: formLevelNote.replaceAll(' | ', ' '), blueNoteDirty: true }),
          ...(formLevelBulletinCreation && setupBulletinCreation(formLevelBulletinCreation)),
          answers: [],
        };
        return this.formActions.dynamicFormSaved(open, instance, true, ...this.circumstances());
      }),
    );

  readonly saveDynamicFormWithAudit: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_SAVE_DYNAMIC_FORM_WITH_AUDIT'),
      mergeMap(signature => {
        const open = this.store.getState().formState.selectedFormAndInstance;
        if (!open) {
          this.appActions.hideLoading();
          const message = 'saveDynamicFormWithAudit ERROR nothing to save';
          void this.analyticService.recordException({ message });
          return of(this.reportNothingToSave('saveDynamicFormWithAudit', message));
        }
        this.appActions.showLoading();
        const signed = (form: FormAndInstance) => this.signed(form, signature);
        return this.formsBeingSaved
          .openInTurn(open, signed, form => this.saveSigned({ ...form, whenOpened: open.whenOpened }, signed))
          .pipe(
            catchError(error => {
              Logger.log(LogLevel.ERROR, 'dynamic-form-epics', 'saveDynamicFormWithAudit', 'Error saving form:', error);
              this.appActions.hideLoading();
              return of(this.formActions.dynamicFormSaveError(error));
            }),
            whileSignedIn(this.store),
          );
      }),
    );

  readonly dynamicFormSaved: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_DYNAMIC_FORM_SAVED', 'FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT'),
      map(({ sent, formInstance }) => {
        const { formCategoryList, formInstances, pinnedFormInstances } = this.store.getState().formState;
        const held =
          (formInstance.pinnedInstance && findInstance(pinnedFormInstances, formInstance)) ||
          findInstance(formInstances, formInstance);
        const instance = withKnownAnswers(formInstance, sent, held);
        this.localNotificationActions.removeAll(true);
        return this.formActions.formInstanceSaved(
          instance.pinnedInstance ? { ...instance, ...iconAndColour(instance, formCategoryList) } : instance,
        );
      }),
    );

  /** A copy of another form is kept from the start. */
  readonly saveFormInstanceBeforeOpening: Epic = action$ =>
    action$.pipe(
      actionsOfType('FORM_AND_INSTANCE_PROCESSED'),
      map(({ openingAndDuplicating }) => {
        if (openingAndDuplicating) this.formActions.saveDynamicForm(null, true);
        return this.formActions.formAndInstanceProcessedSavedIfNeeded();
      }),
    );

  private saveAnswers(form: FormAndInstance, longTimeout: boolean) {
    const signsAtTheEnd = this.signsAtTheEnd();
    const instance = this.answered(form);
    this.completeAction(instance);
    const completedActionId = instance.answers?.find(answer => answer.completedActionId)?.completedActionId;
    return this.save(form, instance, { longTimeout }).pipe(
      // the server closes it, and the list that the user comes back to would still ask for it
      tap(() => completedActionId && this.tasksActions.loadTask(completedActionId)),
      map(({ sent, saved, others }) => {
        const answers = signsAtTheEnd ? markGiven(saved.answers ?? [], sent) : saved.answers;
        const instance = { ...saved, answers };
        return this.formActions.dynamicFormSaved(sent, instance, signsAtTheEnd, ...this.circumstances(), others);
      }),
      this.keepUpToDate(),
    );
  }

  /** The instance with the answers that have not been saved. */
  private readonly answered = (form: FormAndInstance): FormInstance => {
    const userStaffId = this.store.getState().userState.user?.staffId;
    const answers = unsavedAnswers(form).map(answer =>
      this.isAskedFor(answer) ? { ...answer, completedActionId: this.formService.relatedActionId } : answer,
    );
    return {
      ...this.prepare(form),
      ...(!this.signsAtTheEnd() && { createdByStaffId: this.creatorOf(form, userStaffId) }),
      isSignedHere: false,
      answers: signGivenAnswers(answers, this.findAuthor(), !!form.isPinnedForm),
    };
  };

  /** Who signs an answer as it is given. */
  private findAuthor(): Staff | undefined {
    if (this.signsAtTheEnd()) return undefined;
    const { staffState, userState } = this.store.getState();
    const staff = findStaff(staffState.staffList, userState.user?.staffId ?? 0);
    const message = 'Could not find logged in user to sign off question';
    if (!staff) Logger.log(LogLevel.WARN, 'dynamic-form-epics', 'findAuthor', message);
    return staff;
  }

  private saveSigned(form: FormAndInstance, signed: Prepare) {
    return this.save(form, signed(form), { withAudit: true }).pipe(
      map(({ sent, saved, others }) =>
        this.formActions.dynamicFormSavedWithAudit(sent, saved, false, ...this.circumstances(), others),
      ),
      this.keepUpToDate(),
    );
  }

  private signed(form: FormAndInstance, { staff, isComplete, latitude, longitude }: Signature): FormInstance {
    const stamp = ` | ${dayjs().format('DD MM YYYY HH:mm')} ${StaffModel.displayName(staff)}`;
    return {
      ...this.prepare(form),
      answers: answersToSign(form, staff, this.findAuthor()),
      ...(form.blueNoteDirty && {
        actionRequired: form.actionRequired && form.actionRequired + stamp,
        blueNoteDirty: false,
      }),
      createdByStaffId: this.creatorOf(form, staff?.staffId, isComplete),
      lastModifiedByStaffId: staff?.staffId,
      isComplete,
      isSignedHere: true,
      latitude,
      longitude,
    };
  }

  /**
   * Whoever signs the form that they have begun, also later on the same device, or who finishes it. Somebody who only adds
   * to what a colleague has begun would shut them out.
   */
  private creatorOf(form: FormAndInstance, staffId: number | null | undefined, isComplete = false) {
    if (form.createdByStaffId) return form.createdByStaffId;
    const { deviceDetails, userState } = this.store.getState();
    const [first] = readHistory(instanceOf(form));
    const isBegunHere = !first || first.deviceId === (deviceDetails?.deviceId ?? '');
    const isNew = (form.whenCreatedInMobile ?? 0) > (form.whenOpened ?? 0) - OPENING_LIMIT;
    return isComplete || (isBegunHere && (isNew || staffId === userState.user?.staffId)) ? staffId : undefined;
  }

  private save(form: FormAndInstance, instance: FormInstance, terms: SaveTerms): Observable<SavedForm> {
    return this.formSaving.send(instance, { ...terms, form }).pipe(
      withApiTrace('saveFormInstance'),
      map(({ others, sent = form, ...saved }) => {
        const { equipmentState, staffState } = this.store.getState();
        const answers = setupDisplayValueForAnswers(saved.answers ?? [], form.questionsAndAnswers, {
          staff: staffState.staffList,
          equipment: equipmentState.equipment,
        });
        const isFinishedQuiz = terms.withAudit && form.form.formPurpose === 'Quiz';
        return {
          sent,
          saved: {
            ...saved,
            ...(isFinishedQuiz && { showScore: true }),
            // what is signed as complete stays so
            leftOut: !terms.withAudit
              ? form.leftOut
              : instance.isComplete
                ? findLeftOut(form.questionsAndAnswers)
                : undefined,
            answers,
          },
          others,
        };
      }),
    );
  }

  /** For saves of the same form that wait for this one. */
  private keepUpToDate<Saved extends ReturnType<FormActions['dynamicFormSaved' | 'dynamicFormSavedWithAudit']>>() {
    return tap<Saved>(({ sent, formInstance, answersStillRequireSignOff }) =>
      this.formsBeingSaved.update(sent, form =>
        withSavedInstance(form, sent, formInstance, answersStillRequireSignOff),
      ),
    );
  }

  /** The instance as far as it does not depend on who saves it. */
  private prepare(form: FormAndInstance): FormInstance {
    const { organisationState, siteState } = this.store.getState();
    const { selectedSite } = siteState;
    const instance = instanceOf(form);
    const saved = form.questionsAndAnswers.flatMap(({ answer, isDirty }) => (answer && !isDirty ? answer : []));
    return {
      ...instance,
      timesOfDay: instance.timesOfDay ?? form.form.timesOfDay,
      formCategory: instance.formCategory ?? form.form.formCategory,
      siteId: instance.siteId ?? selectedSite?.siteId,
      siteName: instance.siteId ? instance.siteName : selectedSite?.name,
      ...this.datedAtFirst(instance),
      whenLastModifiedInMobile: Date.now(),
      hasBlueNoteInAnswers: instance.hasBlueNoteInAnswers || saved.some(({ notes }) => notes),
      hasActionInAnswers:
        instance.hasActionInAnswers || !!withoutWorkflows(instance.bulletins).length || saved.some(hasAction),
      startOfWeekDay: organisationState?.startOfWeekDay ?? 0,
      organisationTimezone: organisationState?.ianaTimezone,
      formFrequencyId: form.form.formFrequencyId,
      useScheduledFormsInTeamMode: organisationState?.useScheduledFormsInTeamMode,
    };
  }

  /** A register's copy bears the day of its first entry: it may have stayed open since the day before. */
  private datedAtFirst({ isPristinePinnedForm }: Pick<FormInstance, 'isPristinePinnedForm'>): Partial<FormInstance> {
    return isPristinePinnedForm ? { answerDate: this.formService.getAnswerDate(), isPristinePinnedForm: false } : {};
  }

  /** The answer that a corrective action asked for completes it. */
  private completeAction({ answers }: FormInstance): void {
    const { selectedBulletin } = this.store.getState().bulletinState;
    if (!answers?.some(answer => this.isAskedFor(answer)) || !selectedBulletin || selectedBulletin.status === 'Done') {
      return;
    }
    setTimeout(() => this.bulletinActions.updateBulletinStatus(selectedBulletin, 'Done'), ACTION_DONE_DELAY);
  }

  private isAskedFor(answer: Answer): boolean {
    const { answerToHighlight } = this.formService;
    const isHighlighted = !!answer.answerId && answerToHighlight?.answerId === answer.answerId;
    return isHighlighted && !isOnlyNoted(answer, answerToHighlight);
  }

  /** Where food is handled, whoever finishes the form signs for its answers. */
  private signsAtTheEnd(): boolean {
    return editionOf(this.store.getState()) === 'ostrel';
  }

  private circumstances() {
    const { organisationState, selectedDate, siteState } = this.store.getState();
    return [selectedDate, organisationState?.startOfWeekDay, siteState.selectedSite] as const;
  }

  private reportNothingToSave(method: string, message: string) {
    Logger.log(LogLevel.ERROR, 'dynamic-form-epics', method, 'ERROR state.formState.selectedFormAndInstance NULL');
    return this.formActions.dynamicFormSaveError(message);
  }
}

/** Whether the form holds more than its former save has taken: an answer, or a note or an action on the whole of it. */
const hasChangedSince = (form: FormAndInstance, sent: FormAndInstance) =>
  form.questionsAndAnswers.some(({ answer, isDirty }) => answer && isDirty) ||
  (form.actionRequired || '') !== (sent.actionRequired || '') ||
  (!!form.createBulletin && !sent.createBulletin);

/** Whoever writes why something is not done yet, asks somebody else for more, or answers as before, has not done it. */
const isOnlyNoted = (answer: Answer, opened: Answer) =>
  !answer.tempAttachments?.length &&
  (hasSameValue(answer, opened) || (!answer.displayValue && answer.displayValue !== 0));

const hasAction = ({ bulletins, createBulletin }: Answer) => !!bulletins?.length || !!createBulletin;
