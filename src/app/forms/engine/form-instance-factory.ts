import { versionsBefore } from './answer-merge';
import type { Answer, Form, FormInstance, Question } from './form';

/** A filling that nobody has saved yet. */
export function createFormInstance(
  { formId, initialFormId, name }: Form,
  answerDate: string,
  formCategory: string | null | undefined,
  organisationId: number,
  localId: number,
): FormInstance {
  return {
    formId,
    initialFormId,
    formName: name,
    answerDate,
    formCategory,
    organisationId,
    localId,
    answers: [],
    blueNoteDirty: false,
    isModifiedInOfflineMode: false,
    pinnedInstance: false,
    hasBlueNoteInAnswers: false,
    hasActionInAnswers: false,
    isAdHoc: false,
    isFirstSaving: true,
  };
}

/** What the app itself answers to a question in the name of a staff member. */
export function createAnswer(
  { questionId, answerType, answerTypeId }: Question,
  staffId: number | null | undefined,
  value: Pick<Answer, 'answerText' | 'answerNumeric' | 'unitName' | 'unitSymbol'>,
): Answer {
  return {
    questionId,
    repeatId: 0,
    answerTypeIdentifier: answerType,
    answerTypeId,
    createdByStaffId: staffId,
    lastModifiedByStaffId: staffId,
    whenLastModifiedInMobile: Date.now(),
    ...value,
  };
}

/** A fresh instance that starts from the latest one of a pinned form. */
export function createPinnedInstance(pinned: FormInstance, answerDate: string, localId: number): FormInstance {
  const { formId, initialFormId, formCategory, formName, organisationId, siteId, siteName } = pinned;
  const { hasBlueNoteInAnswers, hasActionInAnswers } = pinned;
  return {
    formId,
    initialFormId,
    formCategory,
    formName,
    organisationId,
    siteId,
    siteName,
    hasBlueNoteInAnswers,
    hasActionInAnswers,
    answerDate,
    localId,
    answers: (pinned.answers ?? []).map(answer => ({
      ...answer,
      answerId: null,
      createBulletin: false,
      savedOver: versionsBefore(answer),
      standing: 'copied',
    })),
    pinnedInstance: true,
    isPristinePinnedForm: true,
    isRegisterCopy: true,
    isFirstSaving: true,
    blueNoteDirty: false,
    isModifiedInOfflineMode: false,
  };
}
