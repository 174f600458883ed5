import type { Bulletin } from '../../bulletins/bulletin';
import type { Equipment } from '../../equipment/equipment';
import type { Attachment, AttachmentSourceType } from '../../services/attachment';
import type { PreparedFile } from '../../services/camera-util';
import type { ApprovalTemplate, FollowOnForm, WorkflowTemplate } from '../../workflow/workflow-container';

/** Fields that may be missing: one that is absent and one that holds null both mean "not set". */
export type Sparse<Fields> = { [Field in keyof Fields]?: Fields[Field] | null };

/** The definition of a form. Ids are the server's; times are epoch milliseconds. */
export interface Form extends Sparse<{
  version: number;
  /** Category names; see `categoriesOf`. */
  formCategory: string;
  /** "Quiz" marks a scored quiz. */
  formPurpose: string;
  formTypeIcon: string;
  formTypeColour: string;
  formTypeName: string;
  formTypeId: number;
  /** Plain text; addresses in it are shown as links. */
  attribution: string;
  /** A checklist that falls due by its frequency. */
  isCheckList: boolean;
  formFrequencyIdentifier: 'Daily' | 'Weekly' | 'Monthly' | (string & {});
  /** Above 0 for scheduled forms. */
  formFrequencyId: number;
  /** Times such as "9:00 AM" joined by commas; the list of available forms has one entry for each time of a daily checklist. */
  timesOfDay: string;
  /** False on an entry that stands for one time of the day. */
  allDayForm: boolean;
  /** Days such as "Mon" on which a daily checklist is due; every day when missing. */
  daysOfWeek: string;
  /** Months such as "Jan" in which a monthly checklist is due; every month when missing. */
  monthsOfYear: string;
  dateOfMonth: number;
  reminderNotificationSetting: ReminderNotificationSetting;
  /** Offered in the form library. */
  isAdHoc: boolean;
  /** Offered again once it is filled in. */
  repeatForm: boolean;
  approvalTemplate: ApprovalTemplate;
  workflowTemplate: WorkflowTemplate;
  isDraft: boolean;
  isFavourite: boolean;
  whenDeleted: number;
}> {
  /** This version of the form. */
  formId: number;
  /** The first version, the same for all versions of one form. */
  initialFormId: number;
  name: string;
  questions: Question[];
}

export interface ReminderNotificationSetting {
  name: string;
  /** Minutes before the form or answer is due. */
  duration: number;
}

export interface Question extends Sparse<{
  /** The same question in every version of its form. */
  absoluteId: number;
  prompt: string;
  isMandatory: boolean;
  /** The question, or on a section header the section, may be repeated. */
  allowMultipleAnswers: boolean;
  /** Several items of a list may be chosen. */
  canHaveMultipleAnswers: boolean;
  /** How the header of a conditional section is answered. */
  conditionalAnswerType: 'CheckBox' | 'Yes/No' | 'Multi-Choice' | (string & {});
  /** Opens a conditional section; the right answer in a quiz. */
  correctAnswer: string;
  /** Pairs of "key:value" joined by "|". */
  advancedSettings: string;
  /** Joined by "|"; the settings of a temperature profile. */
  answerChoices: string;
  concatenatedAnswerChoices: string;
  /** Units to choose from, joined by "|" and paired by position. */
  unitName: string;
  unitSymbol: string;
  /** Which resources a section's questions offer first. */
  activityTypeId: number;
  /** Equipment category, or equipment sequence when the advanced settings say so. */
  categoryId: number;
  resourceId: number;
  resourceTypeId: number;
  /** Of the completed forms that an answer may link to. */
  formCategory: string;
  /** Decimals shown of a number. */
  precision: number;
  unitsRequired: boolean;
  lowerLimit: number;
  upperLimit: number;
  lowerWarning: number;
  upperWarning: number;
  lowerAutoRejectThreshold: number;
  upperAutoRejectThreshold: number;
  lowerWarningMessage: string;
  upperWarningMessage: string;
  lowerAutoRejectMessage: string;
  upperAutoRejectMessage: string;
  showAsSlider: boolean;
  /** A date or time that does not start with the present moment. */
  doNotAutoPopulate: boolean;
  probeRecordingMode: number;
  questionMetaData: QuestionMetaData;
  textColor: string;
  backgroundColor: string;
  repeatId: number;
  lastRepeat: boolean;
}> {
  questionId: number;
  questionText: string;
  /** One of the answer types of the configuration, or one that only a newer app can edit. */
  answerType: string;
  answerTypeId: number;
  /** Order within the form; that of a section header also names its section. */
  sequence: number;
}

export type QuestionMetaData = Sparse<{
  reminderNotificationSetting: ReminderNotificationSetting;
  /** Due this long after the form's answer date. */
  minutesAfterInstanceCreation: number;
  /** Minutes before the time entered as the answer. */
  reminderBeforeAnswerTime: number;
}>;

/** One filling of a form: what is posted, kept on the device and read back, field for field. */
export interface FormInstance
  extends
    Sparse<{
      /** The server's id; missing until the first save that reached the server. */
      formInstanceId: number;
      initialFormId: number;
      formName: string;
      formCategory: string;
      formPurpose: string;
      formTypeIcon: string;
      formTypeColour: string;
      organisationId: number;
      siteId: number;
      siteName: string;
      /** The moment the instance counts for, in epoch milliseconds as text; without one, the moment of its creation. */
      answerDate: string;
      /** The one time of day that a daily checklist was filled in for. */
      timesOfDay: string;
      whenCreated: number;
      whenLastModified: number;
      whenCreatedInMobile: number;
      whenLastModifiedInMobile: number;
      whenDeleted: number;
      isComplete: boolean;
      description: string;
      createdByStaffId: number;
      lastModifiedByStaffId: number;
      /** Missing while they have not been loaded, which is not the same as an empty list. */
      answers: Answer[];
      /** The note on the form as a whole. */
      actionRequired: string;
      blueNoteDirty: boolean;
      combinedActionRequired: string;
      bulletinSummary: string;
      hasBlueNoteInAnswers: boolean;
      hasActionInAnswers: boolean;
      bulletins: Bulletin[];
      actualScore: number;
      maxScore: number;
      showScore: boolean;
      pinnedInstance: boolean;
      /** A fresh copy of a pinned instance, not saved yet. */
      isPristinePinnedForm: boolean;
      /** A copy of a register: what was not changed in it is saved as the newest register has it by then. */
      isRegisterCopy: boolean;
      /** A copy that was made of what the server had when it was opened. */
      isNewest: boolean;
      isFirstSaving: boolean;
      isAdHoc: boolean;
      isModifiedInOfflineMode: boolean;
      /** Waits on the device for its upload. */
      isSavedOffline: boolean;
      failedToUpload: boolean;
      /** JSON text of a list of `AuditEntry`. */
      saveHistory: string;
      /** Until the server has the note that was written here: those that it replaces, any of which may stand there. */
      notesBefore: string[];
      /** False for the save of single answers, which leaves it to others whether the form is complete. */
      isSignedHere: boolean;
      /** Of a form that this user has seen complete: which of its readings and ticks may still be missing. */
      leftOut: string[];
      /** On the page of a form that somebody else has completed since it was opened there. */
      isCompletedByOthers: boolean;
      /** Of one that everybody together owes in this period: a colleague may have begun it, too. */
      duePeriod: keyof ScheduledForms;
      /** The same of one that a workflow asks for. */
      followOn: FollowOnForm;
      /** The colleague's form for the same duty, with which this one goes on; also its own where only the reply was lost. */
      joinedInstanceId: number;
      /** What the instance belongs to. */
      parentTypeId: number;
      parentId: number;
      /** What it was started from. */
      sourceTypeId: number;
      sourceId: number;
      workflowContainerId: number;
      workflowName: string;
      workflowNumber: number;
      numberPrefix: string;
      latitude: number;
      longitude: number;
      startOfWeekDay: number;
      organisationTimezone: string;
      formFrequencyId: number;
      useScheduledFormsInTeamMode: boolean;
    }>,
    TaskToCreate {
  /** The id on this device, from the start and for good. */
  localId: number;
  formId: number;
}

/** The answer to one question, or to one repeat of it; for a category of equipment, to one item. */
export interface Answer
  extends
    Sparse<{
      answerId: number;
      answerTypeIdentifier: string;
      answerTypeId: number;
      isMandatory: boolean;
      answerText: string;
      answerNumeric: number;
      /** As shown to people. */
      displayValue: string | number | boolean | string[];
      unitName: string;
      unitSymbol: string;
      /** Filled in by the app, not yet set by the user. */
      useSystemTime: boolean;
      correctAnswer: string;
      /** Of the question, beyond which a reading needs a note. */
      lowerWarning: number;
      upperWarning: number;
      staffInitials: string;
      createdByStaffId: number;
      lastModifiedByStaffId: number;
      whenCreated: number;
      whenLastModifiedInMobile: number;
      whenDeleted: number;
      notes: string;
      signature: string;
      attachments: AnswerAttachment[];
      /** Chosen, not uploaded yet. */
      tempAttachments: (TempAttachment | string)[];
      attachmentToDelete: AnswerAttachment[];
      duplicatedAttachmentsToSave: AnswerAttachment[];
      bulletins: Bulletin[];
      bulletinCreation: BulletinCreation;
      /** The task that this answer completes. */
      completedActionId: number;
      history: AnswerHistoryEntry[];
      isDirty: boolean;
      forceRequireUserSignOff: boolean;
      noLongerInModification: boolean;
      /** Of a form that waits on the device: not changed here, so it does not go up again over what others answer. */
      isFromServer: boolean;
      /** Why it is sent though it has not been changed here since the server had it; unset where it has. */
      standing: AnswerStanding;
      /** What was changed of it here; all when unset. */
      changedParts: AnswerPart[];
      /**
       * Until a save of the change has come through: the answer as the user saw it before, and each that they have given
       * since. Whatever else the server has is a colleague's.
       */
      changedFrom: AnswerVersion[];
      /** What the server had before it took the answer: a colleague's copy of the register may bring it back. */
      savedOver: AnswerVersion[];
      /** In the copy of a register, when the server took it: what colleagues had given by then, they gave without knowing it. */
      whenTaken: number;
    }>,
    TaskToCreate {
  questionId: number;
  repeatId: number;
}

/**
 * Given on this device, shown as a colleague's that nobody has signed, filled in by the app and never saved, or brought
 * along by the copy of a register.
 */
export type AnswerStanding = 'given' | 'shown' | 'automatic' | 'copied';

/** A value goes with its unit. Files tell for themselves whether they were added or removed. */
export type AnswerPart = 'value' | 'notes';

/** An answer as it stood at a time. */
export interface AnswerVersion extends Pick<
  Answer,
  | 'answerNumeric'
  | 'answerText'
  | 'answerTypeIdentifier'
  | 'notes'
  | 'signature'
  | 'standing'
  | 'unitName'
  | 'unitSymbol'
  | 'whenLastModifiedInMobile'
> {
  /** The ids of its files and corrective actions. */
  additions: number[];
}

/** What an answer was before it was changed. */
export type AnswerHistoryEntry = Sparse<{
  oldNumeric: number;
  oldText: string;
  staffId: number;
  date: number;
}>;

/** A file of an answer: recorded on the server, or with its path in `value` while it is only on the device. */
export type AnswerAttachment = Sparse<
  Attachment & {
    value: string;
    /** Copied from a duplicated instance, not yet recorded for this one. */
    isFromDuplicateButNotUploaded: boolean;
    /** Until its answer has been saved with it. */
    isAddedHere: boolean;
  }
>;

export type TempAttachment = Sparse<{
  /** A path on the device or a data URL. */
  value: string;
  /** Chosen in a browser. */
  file: PreparedFile;
  isUsingDnD: boolean;
  sourceType: AttachmentSourceType;
  tempId: number;
}>;

/** A task prepared on an answer or a note; the server creates it when the form is saved. */
export type BulletinCreation = Sparse<{
  bulletinLocalId: number;
  message: string;
  bulletinDescription: string;
  selectedStaff: number;
  selectedStaffName: string;
  assignees: TaskAssignee[];
  whenDue: number;
  /** Minutes after midnight. */
  dueTime: number;
  priority: string;
  colour: string;
  /** The form that the task asks for. */
  selectedAdhoc: number;
  selectedResource: number;
  isAction: boolean;
  status: string;
  siteId: number;
  closedNote: string;
  itemId: number;
  itemType: string;
}>;

/** A staff member by id, or a user group by name. */
export interface TaskAssignee {
  parentTypeId: number;
  parentId?: number;
  parentCategoryName?: string;
}

/** The same task as the server takes it with an answer or an instance. */
export type TaskToCreate = Sparse<{
  createBulletin: boolean;
  opensFormId: number;
  opensResourceId: number;
  bulletinMessage: string;
  bulletinDescription: string;
  staffId: number;
  staffName: string;
  isAction: boolean;
  status: string;
  colour: string;
  priority: string;
  whenDue: number;
  dueTime: number;
  itemId: number;
  itemType: string;
  assignees: TaskAssignee[];
}>;

/** One save of an instance, kept in its `saveHistory`. */
export interface AuditEntry {
  whenSent: number;
  answerCount?: number;
  deviceId: string;
  platform: string;
  model: string;
  network: string;
  fromOffline: boolean;
  /** Only on the entry that a duplication adds. */
  previousFormInstanceId?: number | null;
  selectedSiteId?: number | null;
  selectedSiteName?: string | null;
}

/** A form with its instance, as the form page shows it; without an instance, a checklist that is due and not started. */
export interface FormAndInstance extends Partial<Omit<FormInstance, 'answers' | 'formId'>> {
  form: Form;
  questionsAndAnswers: QuestionAndAnswer[];
  isDirty: boolean;
  numAnsweredQuestions: number;
  numMandatoryQuestions: number;
  isPinnedForm?: boolean | null;
  isPreStartForm: boolean;
  openedFromAdHocPage: boolean;
  showCorrectAnswers?: boolean | null;
  /**
   * Something was saved that nobody has signed for, or entered, which may still give way to the answers of others. Unset
   * while the form is as it was opened.
   */
  hasUnsignedChanges?: boolean | 'entered';
  /** Tells one visit of the form from the next. */
  whenOpened?: number;
  /** As it was sent: when the server took it. */
  whenTaken?: number;
}

/**
 * One row of an open form. Rows are replaced, never changed, and do not refer to each other: a section reaches from its
 * header to the next one.
 */
export type QuestionAndAnswer = Question &
  Sparse<{
    answer: Answer;
    /** In a conditional section that is closed. */
    shouldHide: boolean;
    /** Its answer has not been saved. */
    isDirty: boolean;
    /** Its answer is still to be signed. */
    isRequireUserSignOff: boolean;
    /** On a section's header: something in the section is answered. */
    canBeRepeated: boolean;
    /** On a section's header: a repeat that is still empty. */
    canBeDeleted: boolean;
    /** The item that a row of an equipment category stands for. */
    equipment: Equipment;
    isSequenceQuestion: boolean;
    /** In place of its items, which have yet to be loaded: the form cannot be finished before. */
    awaitsEquipment: boolean;
    /** It is there for its reading: the question no longer asks about the item. */
    isFormerItem: boolean;
    /** Mandatory, but the form was completed without it. */
    wasLeftOut: boolean;
    /** Tells a repeat that was added on this page, also after it had to take another number. */
    addedAs: number;
  }>;

/** The checklists of the selected date, its week and its month. */
export interface ScheduledForms {
  daily: FormAndInstance[];
  weekly: FormAndInstance[];
  monthly: FormAndInstance[];
}
