import { Configuration } from '../../store/configuration';
import { putSavedAnswers } from './answers';
import type { Answer, Form, FormAndInstance, FormInstance, QuestionAndAnswer } from './form';

const SHOWN = [
  'formInstanceId',
  'localId',
  'whenCreated',
  'whenCreatedInMobile',
  'whenLastModified',
  'whenLastModifiedInMobile',
  'answerDate',
  'actionRequired',
  'combinedActionRequired',
  'bulletinSummary',
  'blueNoteDirty',
  'bulletins',
  'createdByStaffId',
  'lastModifiedByStaffId',
  'isModifiedInOfflineMode',
  'isSavedOffline',
  'isComplete',
  'isPristinePinnedForm',
  'siteId',
  'siteName',
  'hasBlueNoteInAnswers',
  'hasActionInAnswers',
  'saveHistory',
  'workflowContainerId',
  'workflowName',
  'workflowNumber',
  'numberPrefix',
  'parentTypeId',
  'parentId',
  'sourceTypeId',
  'sourceId',
] as const satisfies (keyof FormInstance)[];

/** What a save may have changed of the open form. */
const SAVED = [
  'formInstanceId',
  'localId',
  'whenCreated',
  'whenCreatedInMobile',
  'whenLastModified',
  'actionRequired',
  'blueNoteDirty',
  'bulletins',
  'maxScore',
  'actualScore',
  'showScore',
  'isModifiedInOfflineMode',
  'isSavedOffline',
  'hasBlueNoteInAnswers',
  'hasActionInAnswers',
  'workflowContainerId',
  'workflowName',
  'workflowNumber',
  'numberPrefix',
] as const satisfies (keyof FormInstance)[];

function pick<Field extends keyof FormInstance>(instance: FormInstance, fields: readonly Field[]) {
  return Object.fromEntries(fields.map(field => [field, instance[field]])) as Pick<FormInstance, Field>;
}

/** The form with its instance; without one, a form that is due and not started. */
export function createFormAndInstance(
  form: Form,
  instance: FormInstance | null,
  isPreStartForm = false,
): FormAndInstance {
  const slot: FormAndInstance = {
    form,
    questionsAndAnswers: form.questions,
    createBulletin: false,
    isDirty: false,
    numAnsweredQuestions: 0,
    numMandatoryQuestions: 0,
    isPreStartForm,
    openedFromAdHocPage: false,
  };
  return instance ? Object.assign(slot, pick(instance, SHOWN), { isPinnedForm: instance.pinnedInstance }) : slot;
}

/** The open form after its instance was saved. It counts as changed, so that the user can finish it. */
export function withSavedInstance(
  open: FormAndInstance,
  instance: FormInstance,
  answersStillRequireSignOff: boolean,
): FormAndInstance {
  return {
    ...withSavedAnswers(open, instance.answers ?? [], answersStillRequireSignOff),
    ...pick(instance, SAVED),
    showCorrectAnswers: instance.showScore,
    isDirty: true,
  };
}

export function withSavedAnswers(
  open: FormAndInstance,
  answers: Answer[],
  answersStillRequireSignOff: boolean,
): FormAndInstance {
  const questionsAndAnswers = putSavedAnswers(open.questionsAndAnswers, answers, answersStillRequireSignOff);
  return { ...open, questionsAndAnswers, numAnsweredQuestions: calculateAnsweredQuestions(questionsAndAnswers) };
}

/** How many of the rows that the form needs are answered. */
export function calculateAnsweredQuestions(rows: readonly QuestionAndAnswer[]): number {
  return rows.filter(row => row.answer && ((row.isMandatory && isCounted(row)) || isEquipmentInUse(row))).length;
}

const isCounted = ({ shouldHide, includeInAnsweredCount }: QuestionAndAnswer) => !shouldHide || includeInAnsweredCount;

function isEquipmentInUse({ answerType, shouldHide, equipment, isSequenceQuestion }: QuestionAndAnswer): boolean {
  const readBySensor = isSequenceQuestion && equipment?.sensorActive && equipment.sensorId;
  return (
    answerType === Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE &&
    !shouldHide &&
    equipment?.status !== 'outOfService' &&
    !readBySensor
  );
}
