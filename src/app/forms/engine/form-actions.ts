import { inject, Injectable } from '@angular/core';
import type { Equipment } from '../../equipment/equipment';
import type { Passage } from '../../sites/passage';
import type { Site } from '../../sites/site';
import type { Staff } from '../../people/staff';
import type { FollowOnForm } from '../../workflow/workflow-container';
import { AppStore } from '../../store/app-store';
import type { Answer, BulletinCreation, Form, FormAndInstance, FormInstance, QuestionAndAnswer } from './form';
import type { ListedPeriod } from './listed-periods';
import type { WorkOfOthers } from './form-merge';
import type { Identity } from './instance-identity';
import type { MovedRepeat } from './others-repeats';

/** Which checklists an instance list was loaded for. */
export type FormInstanceListPeriod = 'Daily' | 'All' | null;

/** One row of a form report that a bulk change writes to. */
export interface InstanceToUpdate {
  fi: FormInstance;
  answers: Answer[];
}

/** What may be special about an opening. */
export interface OpeningMode {
  /** Others may have gone on with an instance that the device holds. */
  forceFormInstanceLoad?: boolean;
  /** A new instance that has answers already. */
  pinnedFormInstance?: FormInstance | null;
  /** The entry of a workflow that asks for a new instance. */
  followOn?: FollowOnForm;
  fromAdhocPage?: boolean;
  /** It fills a place among the checklists that are due. */
  isDue?: boolean;
  /** Saves the new instance at once. */
  openingAndDuplicating?: boolean;
  /** Moves the answers to the version in use. */
  tryToMergeOldAnswersIntoNewForm?: boolean;
}

/** Which form is to be opened, and how. */
export interface FormRequest extends OpeningMode {
  formId: number;
  /** Its local id will do; without one, a new instance begins. */
  formInstanceId: number | null;
  /** Which entry of a daily checklist that is due at several times. */
  timesOfDay: string | null;
  attachedToWorkflowContainerId: number | null;
  /** Unless a new instance was given another category. */
  setFormCategoryFromRetrievedForm: boolean;
}

/** Which form is to be started, and what the new instance belongs to and was started from. */
export interface StartRequest {
  /** Without it, the newest version starts. */
  formId?: number;
  initialFormId: number;
  previousPage: string;
  associatedWorkflowContainerId?: number | null;
  associatedParentTypeId?: number | null;
  associatedParentId?: number | null;
  associatedSourceTypeId?: number | null;
  associatedSourceId?: number | null;
  /** Leads back to where the last form did. */
  skipSettingPreviousPage?: boolean;
  /** Offers only to begin a new one. */
  omitEditExistingFormOption?: boolean;
}

@Injectable({ providedIn: 'root' })
export class FormActions {
  private readonly store = inject(AppStore);

  // editing

  editingForm() {
    return this.store.dispatch({ type: 'FORM_EDITING_FORM', isEditing: true } as const);
  }

  editingFormDone() {
    return this.store.dispatch({ type: 'FORM_EDITING_DONE', isEditing: false } as const);
  }

  editingInOnlineMode() {
    return this.store.dispatch({ type: 'FORM_EDITED_IN_ONLINE_MODE', editedInOffline: false } as const);
  }

  editingInOfflineMode() {
    return this.store.dispatch({ type: 'FORM_EDITED_IN_OFFLINE_MODE', editedInOffline: true } as const);
  }

  // available forms

  loadAvailableFormList(
    orgId: number,
    reloadDailyFormInstances = false,
    initialLoad = false,
    includeTemplates = false,
  ) {
    return this.store.dispatch({
      type: 'FORM_LIST_LOAD',
      orgId,
      reloadDailyFormInstances,
      initialLoad,
      includeTemplates,
    } as const);
  }

  availableFormListLoaded(availableForms: Form[]) {
    return { type: 'FORM_LIST_LOADED', availableForms } as const;
  }

  loadFormListError(message: string) {
    return { type: 'FORM_LIST_LOAD_ERROR', message } as const;
  }

  availableFormAdditionalFormsLoaded(forms: Form[]) {
    return this.store.dispatch({ type: 'FORM_ADDITIONAL_FORMS_LOADED', forms } as const);
  }

  formDetailLoadError(message: string) {
    return { type: 'FORM_DETAIL_LOAD_ERROR', message } as const;
  }

  // instance lists and periods

  loadFormInstanceList(
    startDateTime: string,
    endDateTime: string,
    orgId: number,
    formId: number | number[] | null,
    siteId: number | null,
    staffId: number | null,
    currentlyAvailableForms: Form[] | null,
    useCompactMode = 0,
    useLongTimeout = false,
  ) {
    return this.store.dispatch({
      type: 'FORM_INSTANCE_LIST_LOAD',
      startDateTime,
      endDateTime,
      orgId,
      formId,
      siteId,
      staffId,
      currentlyAvailableForms,
      useCompactMode,
      useLongTimeout,
    } as const);
  }

  formInstanceListLoaded(...fields: Parameters<FormActions['formInstanceListLoadedFromEpic']>) {
    return this.store.dispatch(this.formInstanceListLoadedFromEpic(...fields));
  }

  /** A list may leave open which periods it covers, and which of the instances known before are no longer there. */
  formInstanceListLoadedFromEpic(
    formInstances: FormInstance[],
    fromLocalStore: boolean,
    periods: ListedPeriod[] = [],
    goneInstances: FormInstance[] = [],
    isCompact = false,
  ) {
    return {
      type: 'FORM_INSTANCE_LIST_LOADED',
      formInstances,
      fromLocalStore,
      periods,
      goneInstances,
      isCompact,
    } as const;
  }

  FormInstanceListLoadError(msg: unknown) {
    return { type: 'FORM_INSTANCE_LIST_LOAD_ERROR', msg } as const;
  }

  loadFormInstanceForPeriod(period: FormInstanceListPeriod, forms: Form[], site: Site | null = null) {
    return this.store.dispatch({
      type: 'FORM_LOAD_INSTANCES_FOR_PERIOD_AND_FORM_IDS',
      period,
      forms,
      site,
    } as const);
  }

  formInstanceLoaded(
    formInstance: FormInstance | null,
    selectedDate: string | null,
    selectedSite: Site | null,
    startOfWeekday: number | undefined,
  ) {
    return this.store.dispatch({
      type: 'FORM_INSTANCE_LOADED',
      formInstance,
      selectedDate,
      selectedSite,
      startOfWeekday,
    } as const);
  }

  formInstanceDeleted(gone: Identity) {
    return this.store.dispatch({ type: 'FORM_INSTANCE_DELETED', gone } as const);
  }

  updateFormInstance(
    formInstance: FormInstance,
    selectedDate: string | null,
    startOfWeekday: number | undefined,
    selectedSite: Site | null,
  ) {
    return this.store.dispatch({
      type: 'FORM_UPDATE_FORM_INSTANCE',
      formInstance,
      selectedDate,
      startOfWeekday,
      selectedSite,
    } as const);
  }

  emptyFormInstanceList() {
    return { type: 'EMPTY_FORM_INSTANCE_LIST' } as const;
  }

  // what the next new instance starts with

  /** Epoch milliseconds as text. */
  setAnswerDate(answerDate: string | null) {
    return this.store.dispatch({ type: 'FORM_SET_ANSWER_DATE', answerDate } as const);
  }

  setFormCategory(formCategory: string | null) {
    return this.store.dispatch({ type: 'FORM_SET_FORM_CATEGORY', formCategory } as const);
  }

  setNewInstanceParentLink(newInstanceParentTypeId: number | null, newInstanceParentId: number | null) {
    return this.store.dispatch({
      type: 'FORM_SET_NEW_INSTANCE_PARENT_LINK',
      newInstanceParentTypeId,
      newInstanceParentId,
    } as const);
  }

  setNewInstanceSourceLink(newInstanceSourceTypeId: number | null, newInstanceSourceId: number | null) {
    return this.store.dispatch({
      type: 'FORM_SET_NEW_INSTANCE_SOURCE_LINK',
      newInstanceSourceTypeId,
      newInstanceSourceId,
    } as const);
  }

  // opening a form

  openFormAndInstance(request: FormRequest) {
    return this.store.dispatch({ ...request, type: 'FORM_OPEN_FORM_AND_INSTANCE' } as const);
  }

  startFormWithOptions(request: StartRequest) {
    return this.store.dispatch({ ...request, type: 'FORM_START_FORM_WITH_OPTIONS' } as const);
  }

  formLoadedForOpeningForm(form: Form, request: FormRequest) {
    return { ...request, type: 'FORM_LOADED_FORM', form } as const;
  }

  formInstanceLoadedForOpeningForm(form: Form, formInstance: FormInstance | null, request: FormRequest) {
    return { ...request, type: 'FORM_LOADED_FORM_INSTANCE', form, formInstance } as const;
  }

  formAndInstanceProcessed(combinedFormAndInstance: FormAndInstance, openingAndDuplicating = false) {
    return { type: 'FORM_AND_INSTANCE_PROCESSED', combinedFormAndInstance, openingAndDuplicating } as const;
  }

  formAndInstanceProcessedSavedIfNeeded() {
    return { type: 'FORM_AND_INSTANCE_PROCESSED_SAVED_IF_NEEDED' } as const;
  }

  unselectFormAndInstance() {
    return this.store.dispatch({ type: 'FORM_AND_INSTANCE_UNSELECT' } as const);
  }

  // opening from a notification

  /** Due now, where nobody says when. */
  openFormFromNotification(formId: number, timesOfDay: string | null, title: string, due = Date.now()) {
    return this.store.dispatch({ type: 'FORM_OPEN_FORM_FROM_NOTIFICATION', formId, timesOfDay, title, due } as const);
  }

  openedFormFromNotification() {
    return { type: 'FORM_OPENED_FORM_FROM_NOTIFICATION' } as const;
  }

  openFormFromNotificationCanceled() {
    return { type: 'FORM_OPEN_FORM_FROM_NOTIFICATION_CANCELED' } as const;
  }

  openFormInstanceFromNotification(formInstanceId: number) {
    return this.store.dispatch({ type: 'FORM_OPEN_FORM_INSTANCE_FROM_NOTIFICATION', formInstanceId } as const);
  }

  openedFormInstanceFromNotification() {
    return { type: 'FORM_OPENED_FORM_INSTANCE_FROM_NOTIFICATION' } as const;
  }

  openFormInstanceFromNotificationCanceled() {
    return { type: 'FORM_OPEN_FORM_INSTANCE_FROM_NOTIFICATION_CANCELED' } as const;
  }

  // saving

  /**
   * Saves the answer of one row, with others that are not saved yet; without a row, only those. `seen` is what the user
   * saw there before, where the row shows something else by now.
   */
  saveDynamicForm(answered: QuestionAndAnswer | null, longTimeout = false, seen?: Answer | null) {
    const qAndA = answered?.answer && {
      ...answered,
      isDirty: true,
      answer: { ...answered.answer, isDirty: true, whenLastModifiedInMobile: Date.now() },
    };
    return this.store.dispatch({ type: 'FORM_SAVE_DYNAMIC_FORM', qAndA, longTimeout, seen } as const);
  }

  /** `seen` is the note that the user began with. */
  dynamicFormSaveFormLevelBulletinAndNote(
    formLevelNote: string | null,
    formLevelBulletinCreation: BulletinCreation | null,
    seen?: string | null,
  ) {
    return this.store.dispatch({
      type: 'FORM_SAVE_FORM_LEVEL_BULLETIN_AND_NOTE',
      formLevelNote,
      formLevelBulletinCreation,
      seen,
    } as const);
  }

  saveDynamicFormWithAudit(
    staff: Staff | null,
    isComplete: boolean,
    latitude: number | null,
    longitude: number | null,
  ) {
    return this.store.dispatch({
      type: 'FORM_SAVE_DYNAMIC_FORM_WITH_AUDIT',
      staff,
      isComplete,
      latitude,
      longitude,
    } as const);
  }

  /** `sent` is the open form as it was when its save began. */
  dynamicFormSaved(
    sent: FormAndInstance,
    formInstance: FormInstance,
    answersStillRequireSignOff: boolean,
    selectedDate: string | null,
    startOfWeekday: number | undefined,
    selectedSite: Site | null,
    others?: WorkOfOthers,
  ) {
    return {
      type: 'FORM_DYNAMIC_FORM_SAVED',
      sent,
      formInstance,
      answersStillRequireSignOff,
      selectedDate,
      startOfWeekday,
      selectedSite,
      others,
    } as const;
  }

  dynamicFormSavedWithAudit(
    sent: FormAndInstance,
    formInstance: FormInstance,
    answersStillRequireSignOff: boolean,
    selectedDate: string | null,
    startOfWeekday: number | undefined,
    selectedSite: Site | null,
    others?: WorkOfOthers,
  ) {
    return {
      type: 'FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT',
      sent,
      formInstance,
      answersStillRequireSignOff,
      selectedDate,
      startOfWeekday,
      selectedSite,
      others,
    } as const;
  }

  /** Others have added repeats under the same numbers. */
  repeatsMoved(instance: Identity, moved: MovedRepeat[]) {
    return this.store.dispatch({ type: 'FORM_REPEATS_MOVED', instance, moved } as const);
  }

  /** The open form as the server has it by now, without the answers that it does not have yet. */
  openFormRenewed(formInstance: FormInstance) {
    return { type: 'FORM_OPEN_FORM_RENEWED', formInstance } as const;
  }

  dynamicFormSaveError(errorMsg: unknown) {
    return { type: 'FORM_DYNAMIC_FORM_SAVE_ERROR', errorMsg } as const;
  }

  formInstanceSaved(formInstance: FormInstance) {
    return { type: 'FORM_ANSWER_SAVED', formInstance } as const;
  }

  formInstanceProcessedAfterSave(formInstance: FormInstance, siteInductionFormAnswered = false) {
    return { type: 'FORM_INSTANCE_PROCESSED_AFTER_SAVE', formInstance, siteInductionFormAnswered } as const;
  }

  // repeats, sections and conditional headers

  dynamicFormQuestionRepeat(question: QuestionAndAnswer) {
    return this.store.dispatch({ type: 'FORM_DYNAMIC_FORM_QUESTION_REPEAT', question } as const);
  }

  dynamicFormQuestionRepeated(newQuestions: QuestionAndAnswer[], newNumMandatoryQuestions: number) {
    return { type: 'FORM_DYNAMIC_FORM_QUESTION_REPEATED', newQuestions, newNumMandatoryQuestions } as const;
  }

  dynamicFormSectionRepeat(question: QuestionAndAnswer, preventAutoTimeAnswers: boolean) {
    return this.store.dispatch({
      type: 'FORM_DYNAMIC_FORM_SECTION_REPEAT',
      question,
      preventAutoTimeAnswers,
    } as const);
  }

  dynamicFormSectionRepeated(newQuestions: QuestionAndAnswer[], newNumMandatoryQuestions: number) {
    return { type: 'FORM_DYNAMIC_FORM_SECTION_REPEATED', newQuestions, newNumMandatoryQuestions } as const;
  }

  deleteDynamicFormSection(qAndAList: QuestionAndAnswer[], question: QuestionAndAnswer) {
    return this.store.dispatch({ type: 'FORM_DYNAMIC_FORM_SECTION_DELETE', qAndAList, question } as const);
  }

  dynamicFormSectionDeleted(
    newQuestions: QuestionAndAnswer[],
    newNumMandatoryQuestions: number,
    newNumAnsweredQuestions: number,
  ) {
    return {
      type: 'FORM_DYNAMIC_FORM_SECTION_DELETED',
      newQuestions,
      newNumMandatoryQuestions,
      newNumAnsweredQuestions,
    } as const;
  }

  removeEmptyRepeats() {
    return this.store.dispatch({ type: 'FORM_REMOVE_EMPTY_REPEATS' } as const);
  }

  equipmentRowsRenewed(rows: QuestionAndAnswer[]) {
    return { type: 'FORM_EQUIPMENT_ROWS_RENEWED', rows } as const;
  }

  toggleCSH(conditionalSectionHeader: QuestionAndAnswer) {
    return this.store.dispatch({ type: 'FORM_DYNAMIC_FORM_CSH_TOGGLE', conditionalSectionHeader } as const);
  }

  cshToggled(newQandAList: QuestionAndAnswer[], numOfAnsweredQuestions: number, numOfMandatoryQuestions: number) {
    return {
      type: 'FORM_DYNAMIC_FORM_CSH_TOGGLED',
      newQandAList,
      numOfAnsweredQuestions,
      numOfMandatoryQuestions,
    } as const;
  }

  // check-in and check-out

  loadCheckInForm(formId: number) {
    return this.store.dispatch({ type: 'FORM_LOAD_CHECKIN_FORM', formId } as const);
  }

  checkInFormLoaded(form: Form) {
    return { type: 'FORM_CHECKIN_FORM_LOADED', form } as const;
  }

  /** Who checks in has been asked about the distance already. */
  checkInOrOut(checkIn = true, formInstance: FormInstance | null, passage: Passage | null = null) {
    return this.store.dispatch({ type: 'FORM_CHECK_IN_OUT', checkIn, formInstance, passage } as const);
  }

  checkedInOrOut(checkIn = true, formInstance: FormInstance) {
    return { type: 'FORM_CHECKED_IN_OUT', checkIn, formInstance } as const;
  }

  updateLastCheckInFormInstance(checkIn = true, formInstance: FormInstance) {
    return this.store.dispatch(this.checkedInOrOut(checkIn, formInstance));
  }

  loadCheckInFormInstance(formId: number, staffId: number | null, siteId: number | null) {
    return this.store.dispatch({ type: 'FORM_LOAD_CHECKIN_FORM_INSTANCE', formId, staffId, siteId } as const);
  }

  checkInFormInstanceLoaded(formInstance: FormInstance) {
    return { type: 'FORM_CHECKIN_FORM_INSTANCE_LOADED', formInstance } as const;
  }

  // pre-start form and site induction

  openPrestartForm(outcome: string) {
    return { type: 'FORM_PRE_START_OPENED', outcome } as const;
  }

  configureSiteInduction(siteId: number) {
    return this.store.dispatch({ type: 'FORM_SITE_INDUCTION_CONFIGURE', siteId } as const);
  }

  siteInductionConfigured(formInstance: FormInstance | null, isKnown: boolean) {
    return { type: 'FORM_SITE_INDUCTION_CONFIGURED', formInstance, isKnown } as const;
  }

  // pinned forms

  /** The initial ids of the forms pinned to the site, joined by commas. */
  loadPinnedFormList(siteId: number, formIds: string) {
    return this.store.dispatch({ type: 'PINNED_FORM_LOAD', siteId, formIds } as const);
  }

  pinnedFormListLoaded(formInstances: FormInstance[]) {
    return { type: 'PINNED_FORM_LOADED', formInstances } as const;
  }

  emptyPinnedFormList() {
    return this.store.dispatch({ type: 'EMPTY_PINNED_FORM_LIST' } as const);
  }

  emptiedPinnedFormList() {
    return { type: 'EMPTIED_PINNED_FORM_LIST' } as const;
  }

  // bulk answers and e-mail

  /** `lockedCount` are the rows that were selected, too, but can only be read. */
  saveBulkAnswers(
    answer: Answer,
    instancesToUpdate: InstanceToUpdate[],
    selectedStaff: Staff | null,
    form: Form,
    equipment: Equipment[] | null,
    startOfWeekDay: number | undefined,
    organisationTimezone: string,
    lockedCount = 0,
  ) {
    return this.store.dispatch({
      type: 'FORM_BULK_SAVE_ANSWER',
      answer,
      instancesToUpdate,
      selectedStaff,
      form,
      equipment,
      startOfWeekDay,
      organisationTimezone,
      lockedCount,
    } as const);
  }

  /** `failedCount` are those that were not saved. */
  bulkAnswersSaved(updatedFormInstances: FormInstance[], failedCount: number) {
    return { type: 'FORM_BULK_ANSWER_SAVED', updatedFormInstances, failedCount } as const;
  }

  bulkAnswersError(message: unknown) {
    return { type: 'FORM_BULK_ANSWER_ERROR', message } as const;
  }

  /** Addresses joined by commas. */
  sendEmail(email: string, formInstanceId: number) {
    return this.store.dispatch({ type: 'FORM_SEND_EMAIL', email, formInstanceId } as const);
  }

  emailSent(emails: string) {
    return { type: 'FORM_EMAIL_SENT', emails } as const;
  }

  emailSendError(emails: string) {
    return { type: 'FORM_EMAIL_SEND_ERROR', emails } as const;
  }
}
