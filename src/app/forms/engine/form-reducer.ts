import type { FormCategory } from '../../signin/organisation';
import { FormGoneError } from './form-gone';
import { combineReducers } from '../../store/combine-reducers';
import { compareNames } from '../../store/compare-names';
import { leafReducer } from '../../store/leaf-reducer';
import { mergeAnswers } from './answers';
import type { Form, FormAndInstance, FormInstance, ScheduledForms } from './form';
import {
  leftToSign,
  withAnsweredRow,
  withNews,
  withRows,
  withSavedAnswers,
  withSavedInstance,
  withSignedInstance,
} from './form-and-instance';
import {
  findInstance,
  isSameInstance,
  mergeInstances,
  newest,
  putInstance,
  putPinnedInstance,
  renewInstances,
} from './instance-identity';
import { type ListedPeriod, mergePeriods, withoutFailure } from './listed-periods';
import { withMovedRepeats } from './others-repeats';
import { withoutEmptyRepeats } from './repeats';
import { NO_SCHEDULED_FORMS } from './scheduled-forms';

export interface FormState {
  /** A daily checklist has one entry for each of its times. */
  availableForms: Form[] | null;
  /** Versions that are no longer in use, but fill what is not finished; null before the device has said what it has. */
  formerForms: Form[] | null;
  /** Of the selected site and the periods loaded so far; null while a newly selected site loads. */
  formInstances: FormInstance[] | null;
  /** Without their answers, for lists of long periods. */
  formInstancesCompact: FormInstance[] | null;
  /** What is known of the selected site, as far as lists tell. */
  listedPeriods: ListedPeriod[];
  /** The checklists of the selected day, its week and its month. */
  scheduledForms: ScheduledForms;
  pinnedFormInstances: FormInstance[];
  isFindingPinnedForms: boolean;
  /** The daily checklists with a reminder. */
  dailyNotificationForms: Form[];
  formCategoryList: FormCategory[] | null;
  isEditingForm: boolean | null;
  hasEditedInOffline: boolean;
  isLoadingData: { loadingForms: boolean; loadingFormInstances: boolean };
  /** The form that is open. */
  selectedFormAndInstance: FormAndInstance | null;
  /** Counts them: a page is closed for the form that it opened, and not for a later one. */
  formsOpened: number;
  /** Counts how often the rows of an open form have moved by themselves. */
  rowsRenewed: number;
  /** While a signed form is being saved. */
  isSigning: boolean;
  /** What the form opened next starts with. */
  answerDate: string | null;
  formCategory: string | null;
  newInstanceParentTypeId: number | null;
  newInstanceParentId: number | null;
  newInstanceSourceTypeId: number | null;
  newInstanceSourceId: number | null;
  checkInCheckOutForm: Form | null;
  /** The user is checked in while this is not complete. */
  lastCheckInFormInstance: FormInstance | null;
  /** Until the server has said for the first time whether the user is checked in. */
  isFindingVisit: boolean;
  /** While the arrival or the departure is being saved. */
  isCheckingInOrOut: boolean;
  siteInductionFormInstance: FormInstance | null;
  /** While the server is asked whether there is one. */
  isFindingInduction: boolean;
  /** Without a word of the server or the device, there may be one. */
  isInductionKnown: boolean;
}

const notLoading: FormState['isLoadingData'] = { loadingForms: false, loadingFormInstances: false };

const setLoading =
  (list: keyof FormState['isLoadingData'], isLoading: boolean) => (loading: FormState['isLoadingData']) =>
    loading[list] === isLoading ? loading : { ...loading, [list]: isLoading };

/** Also while the others load: the next save would take a form that is not here for a new one. */
const put = (instances: FormInstance[] | null, { formInstance }: { formInstance: FormInstance }) =>
  putInstance(instances ?? [], formInstance);

const putPinned = (pinned: FormInstance[], { formInstance }: { formInstance: FormInstance }) =>
  putPinnedInstance(pinned, formInstance);

const unlessDeleted = (instance: FormInstance | null) => (instance?.whenDeleted ? null : instance);

/** A link is for one opening only. */
const linkEnds = {
  FORM_AND_INSTANCE_PROCESSED: () => null,
  FORM_AND_INSTANCE_UNSELECT: () => null,
  USER_LOGOUT: () => null,
};

const parentLinkReducer = (field: 'newInstanceParentTypeId' | 'newInstanceParentId') =>
  leafReducer<number | null>(null, { FORM_SET_NEW_INSTANCE_PARENT_LINK: (_, link) => link[field], ...linkEnds });

const sourceLinkReducer = (field: 'newInstanceSourceTypeId' | 'newInstanceSourceId') =>
  leafReducer<number | null>(null, { FORM_SET_NEW_INSTANCE_SOURCE_LINK: (_, link) => link[field], ...linkEnds });

export const formReducer = combineReducers({
  availableForms: leafReducer<FormState['availableForms']>(null, {
    FORM_LIST_LOADED: (_, { availableForms }) => availableForms,
    FORM_CHECKIN_FORM_LOADED: (forms, { form }) =>
      forms?.some(({ formId }) => formId === form.formId) === false ? [...forms, form] : forms,
    USER_LOGOUT: () => null,
  }),
  formerForms: leafReducer<FormState['formerForms']>(null, {
    FORM_ADDITIONAL_FORMS_LOADED: (_, { forms }) => forms,
    USER_LOGOUT: () => null,
  }),
  formInstances: leafReducer<FormState['formInstances']>(null, {
    FORM_INSTANCE_LIST_LOADED: (held, { formInstances, goneInstances, isCompact }) =>
      isCompact ? held : renewInstances(held ?? [], formInstances, goneInstances),
    FORM_INSTANCE_LOADED: (held, { formInstance }) =>
      formInstance ? mergeInstances(held ?? [], [formInstance]) : held,
    FORM_INSTANCE_DELETED: (held, { gone }) =>
      findInstance(held, gone) ? held!.filter(instance => !isSameInstance(instance, gone)) : held,
    FORM_UPDATE_FORM_INSTANCE: put,
    FORM_ANSWER_SAVED: put,
    FORM_BULK_ANSWER_SAVED: (held, { updatedFormInstances }) =>
      held?.map(instance => {
        const updated = findInstance(updatedFormInstances, instance);
        if (!updated) return instance;
        // answers that were never loaded stay so: the few changed ones would pass for all
        const answers = instance.answers && mergeAnswers(instance.answers, updated.answers ?? []);
        return { ...instance, answers, isComplete: updated.isComplete };
      }) ?? updatedFormInstances,
    EMPTY_FORM_INSTANCE_LIST: () => [],
    SITE_SELECT: () => null,
    USER_LOGOUT: () => [],
  }),
  formInstancesCompact: leafReducer<FormState['formInstancesCompact']>(null, {
    FORM_INSTANCE_LIST_LOADED: (held, { formInstances, isCompact }) => (isCompact ? formInstances : held),
    SITE_SELECT: () => [],
    EMPTY_FORM_INSTANCE_LIST: () => [],
    USER_LOGOUT: () => [],
  }),
  listedPeriods: leafReducer<FormState['listedPeriods']>([], {
    FORM_INSTANCE_LIST_LOAD: (listed, { startDateTime, endDateTime }) =>
      withoutFailure(listed, Number(startDateTime), Number(endDateTime)),
    FORM_INSTANCE_LIST_LOADED: (listed, { periods }) => mergePeriods(listed, periods),
    EMPTY_FORM_INSTANCE_LIST: () => [],
    SITE_SELECT: () => [],
    USER_LOGOUT: () => [],
  }),
  // follows from the others after each action
  scheduledForms: leafReducer<FormState['scheduledForms']>(NO_SCHEDULED_FORMS, {}),
  pinnedFormInstances: leafReducer<FormState['pinnedFormInstances']>([], {
    // those of the same site stay while they are renewed
    PINNED_FORM_LOAD: (pinned, { siteId }) => (pinned.every(form => form.siteId === siteId) ? pinned : []),
    PINNED_FORM_LOADED: (pinned, { formInstances }) =>
      // one may have been filled in since they were asked for
      formInstances.map(loaded =>
        newest([loaded, ...pinned.filter(held => held.initialFormId === loaded.initialFormId)])!,
      ),
    EMPTY_PINNED_FORM_LIST: () => [],
    FORM_ANSWER_SAVED: putPinned,
    FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT: putPinned,
    FORM_UPDATE_FORM_INSTANCE: putPinned,
    USER_LOGOUT: () => [],
  }),
  isFindingPinnedForms: leafReducer<FormState['isFindingPinnedForms']>(false, {
    PINNED_FORM_LOAD: () => true,
    PINNED_FORM_LOADED: () => false,
    FORM_LIST_LOAD_ERROR: () => false,
    EMPTY_PINNED_FORM_LIST: () => false,
    USER_LOGOUT: () => false,
  }),
  dailyNotificationForms: leafReducer<FormState['dailyNotificationForms']>([], {
    FORM_LIST_LOADED: (_, { availableForms }) =>
      availableForms.filter(
        form =>
          form.isCheckList &&
          form.formFrequencyIdentifier === 'Daily' &&
          !form.allDayForm &&
          form.reminderNotificationSetting,
      ),
    USER_LOGOUT: () => [],
  }),
  formCategoryList: leafReducer<FormState['formCategoryList']>(null, {
    ORGANISATION_DETAIL_LOADED: (_, { organisationDetails: { formCategories } }) =>
      formCategories ? [{ name: 'All' }, ...formCategories.toSorted(compareNames)] : null,
    USER_LOGOUT: () => null,
  }),
  isEditingForm: leafReducer<FormState['isEditingForm']>(null, {
    FORM_EDITING_FORM: () => true,
    FORM_EDITING_DONE: () => false,
  }),
  hasEditedInOffline: leafReducer<FormState['hasEditedInOffline']>(false, {
    FORM_EDITED_IN_ONLINE_MODE: () => false,
    FORM_EDITED_IN_OFFLINE_MODE: () => true,
    FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT: () => false,
  }),
  isLoadingData: leafReducer<FormState['isLoadingData']>(notLoading, {
    FORM_LIST_LOAD: setLoading('loadingForms', true),
    FORM_LIST_LOADED: setLoading('loadingForms', false),
    FORM_LIST_LOAD_ERROR: setLoading('loadingForms', false),
    FORM_INSTANCE_LIST_LOAD: setLoading('loadingFormInstances', true),
    FORM_LOAD_INSTANCES_FOR_PERIOD_AND_FORM_IDS: setLoading('loadingFormInstances', true),
    // the device's copy tells of no period while the server is still asked
    FORM_INSTANCE_LIST_LOADED: (loading, { isCompact, periods }) =>
      isCompact || periods.length ? setLoading('loadingFormInstances', false)(loading) : loading,
    FORM_INSTANCE_LIST_LOAD_ERROR: setLoading('loadingFormInstances', false),
    // what loads for the former site is given up
    SITE_SELECT: setLoading('loadingFormInstances', false),
    USER_LOGOUT: () => notLoading,
  }),
  selectedFormAndInstance: leafReducer<FormState['selectedFormAndInstance']>(null, {
    FORM_OPEN_FORM_AND_INSTANCE: () => null,
    FORM_AND_INSTANCE_UNSELECT: () => null,
    FORM_AND_INSTANCE_PROCESSED: (_, { combinedFormAndInstance, openingAndDuplicating }) => ({
      ...combinedFormAndInstance,
      hasUnsignedChanges: openingAndDuplicating || undefined,
    }),
    FORM_DYNAMIC_FORM_QUESTION_REPEATED: (open, { newQuestions, newNumMandatoryQuestions }) =>
      open && { ...open, questionsAndAnswers: newQuestions, numMandatoryQuestions: newNumMandatoryQuestions },
    FORM_DYNAMIC_FORM_SECTION_REPEATED: (open, { newQuestions, newNumMandatoryQuestions }) =>
      open && { ...open, questionsAndAnswers: newQuestions, numMandatoryQuestions: newNumMandatoryQuestions },
    FORM_DYNAMIC_FORM_SECTION_DELETED: (open, action) =>
      open && {
        ...open,
        questionsAndAnswers: action.newQuestions,
        numMandatoryQuestions: action.newNumMandatoryQuestions,
        numAnsweredQuestions: action.newNumAnsweredQuestions,
      },
    FORM_DYNAMIC_FORM_CSH_TOGGLED: (open, action) =>
      open && {
        ...open,
        questionsAndAnswers: action.newQandAList,
        numAnsweredQuestions: action.numOfAnsweredQuestions,
        numMandatoryQuestions: action.numOfMandatoryQuestions,
      },
    // there is nothing to sign for any more: whoever has read that may leave the page
    FORM_DYNAMIC_FORM_SAVE_ERROR: (open, { errorMsg }) =>
      open && errorMsg instanceof FormGoneError ? { ...open, hasUnsignedChanges: undefined } : open,
    FORM_REMOVE_EMPTY_REPEATS: open => open && withRows(open, withoutEmptyRepeats(open.questionsAndAnswers)),
    FORM_EQUIPMENT_ROWS_RENEWED: (open, { rows }) => open && withRows(open, rows),
    // the page shows an answer as given while it is saved, and as unsaved when that fails
    FORM_SAVE_DYNAMIC_FORM: (open, { qAndA, seen }) =>
      open && {
        ...(qAndA ? withAnsweredRow(open, qAndA, seen) : open),
        hasUnsignedChanges: open.hasUnsignedChanges || 'entered',
      },
    FORM_SAVE_FORM_LEVEL_BULLETIN_AND_NOTE: (open, { formLevelNote, seen }) =>
      open && {
        ...open,
        ...(formLevelNote !== null && {
          actionRequired: formLevelNote,
          notesBefore: [...(open.notesBefore ?? []), (seen === undefined ? open.actionRequired : seen) ?? ''],
        }),
        hasUnsignedChanges: true,
      },
    FORM_DYNAMIC_FORM_SAVED: (open, { sent, formInstance, answersStillRequireSignOff, others }) =>
      open && leftToSign(withSavedInstance(open, sent, formInstance, answersStillRequireSignOff), sent, others),
    FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT: (open, { sent, formInstance, answersStillRequireSignOff }) =>
      open && withSignedInstance(open, sent, formInstance, answersStillRequireSignOff),
    FORM_OPEN_FORM_RENEWED: (open, { formInstance }) =>
      open && isSameInstance(open, formInstance) ? withNews(open, formInstance) : open,
    FORM_REPEATS_MOVED: (open, { instance, moved }) =>
      open && isSameInstance(open, instance) ? withMovedRepeats(open, moved) : open,
    FORM_BULK_ANSWER_SAVED: (open, { updatedFormInstances }) => {
      const answers = open && findInstance(updatedFormInstances, open)?.answers;
      return answers ? { ...open, ...withSavedAnswers(open, open, answers, () => true) } : open;
    },
  }),
  formsOpened: leafReducer<FormState['formsOpened']>(0, {
    FORM_OPEN_FORM_AND_INSTANCE: count => count + 1,
  }),
  rowsRenewed: leafReducer<FormState['rowsRenewed']>(0, {
    FORM_EQUIPMENT_ROWS_RENEWED: count => count + 1,
  }),
  isSigning: leafReducer<FormState['isSigning']>(false, {
    FORM_SAVE_DYNAMIC_FORM_WITH_AUDIT: () => true,
    FORM_DYNAMIC_FORM_SAVED_WITH_AUDIT: () => false,
    FORM_DYNAMIC_FORM_SAVE_ERROR: () => false,
    FORM_AND_INSTANCE_UNSELECT: () => false,
    USER_LOGOUT: () => false,
  }),
  answerDate: leafReducer<FormState['answerDate']>(null, {
    FORM_SET_ANSWER_DATE: (_, { answerDate }) => answerDate,
  }),
  formCategory: leafReducer<FormState['formCategory']>(null, {
    FORM_SET_FORM_CATEGORY: (_, { formCategory }) => formCategory || null,
  }),
  newInstanceParentTypeId: parentLinkReducer('newInstanceParentTypeId'),
  newInstanceParentId: parentLinkReducer('newInstanceParentId'),
  newInstanceSourceTypeId: sourceLinkReducer('newInstanceSourceTypeId'),
  newInstanceSourceId: sourceLinkReducer('newInstanceSourceId'),
  checkInCheckOutForm: leafReducer<FormState['checkInCheckOutForm']>(null, {
    FORM_LOAD_CHECKIN_FORM: () => null,
    FORM_CHECKIN_FORM_LOADED: (_, { form }) => form,
    USER_LOGOUT: () => null,
  }),
  lastCheckInFormInstance: leafReducer<FormState['lastCheckInFormInstance']>(null, {
    FORM_CHECKED_IN_OUT: (held, { checkIn, formInstance }) => {
      if (checkIn) return formInstance;
      // the user may be on another site, too
      return held && isSameInstance(held, formInstance) ? null : held;
    },
    FORM_CHECKIN_FORM_INSTANCE_LOADED: (held, { formInstance }) => {
      if (!formInstance.isComplete) return formInstance;
      // the user has checked out on another device
      return held && isSameInstance(held, formInstance) ? null : held;
    },
    // one that waited on the device has the server's id now, which the check-out needs
    FORM_UPDATE_FORM_INSTANCE: (held, { formInstance }) =>
      held && isSameInstance(held, formInstance) && !formInstance.isComplete ? formInstance : held,
    USER_LOGOUT: () => null,
  }),
  isFindingVisit: leafReducer<FormState['isFindingVisit']>(true, {
    FORM_CHECKIN_FORM_INSTANCE_LOADED: () => false,
    FORM_DETAIL_LOAD_ERROR: () => false,
    FORM_CHECK_IN_OUT: () => false,
    // without a site there is nothing to find
    SITE_SELECTED: (isFinding, { selectedSite }) => isFinding && !!selectedSite,
    SITE_LOAD_ERROR: () => false,
    USER_LOGOUT: () => true,
  }),
  isCheckingInOrOut: leafReducer<FormState['isCheckingInOrOut']>(false, {
    FORM_CHECK_IN_OUT: () => true,
    FORM_CHECKED_IN_OUT: () => false,
    FORM_DYNAMIC_FORM_SAVE_ERROR: () => false,
    USER_LOGOUT: () => false,
  }),
  siteInductionFormInstance: leafReducer<FormState['siteInductionFormInstance']>(null, {
    FORM_SITE_INDUCTION_CONFIGURED: (_, { formInstance }) => unlessDeleted(formInstance),
    FORM_INSTANCE_PROCESSED_AFTER_SAVE: (held, { formInstance, siteInductionFormAnswered }) =>
      siteInductionFormAnswered ? unlessDeleted(formInstance) : held,
    SITE_SELECT: () => null,
    USER_LOGOUT: () => null,
  }),
  isFindingInduction: leafReducer<FormState['isFindingInduction']>(false, {
    SITE_SELECT: (_, { selectedSite }) => !!selectedSite,
    FORM_SITE_INDUCTION_CONFIGURED: () => false,
    USER_LOGOUT: () => false,
  }),
  isInductionKnown: leafReducer<FormState['isInductionKnown']>(false, {
    SITE_SELECT: () => false,
    FORM_SITE_INDUCTION_CONFIGURED: (_, { isKnown }) => isKnown,
    USER_LOGOUT: () => false,
  }),
});
