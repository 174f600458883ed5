import type { Answer, FormInstance } from '../src/app/forms/engine/form';

const instanceFields = (
  'initialFormId formCategory formPurpose formTypeIcon formTypeColour siteId siteName answerDate timesOfDay ' +
  'whenCreatedInMobile whenLastModifiedInMobile whenDeleted isComplete description createdByStaffId ' +
  'lastModifiedByStaffId actionRequired blueNoteDirty combinedActionRequired bulletinSummary hasBlueNoteInAnswers ' +
  'hasActionInAnswers actualScore maxScore pinnedInstance isAdHoc saveHistory parentTypeId parentId sourceTypeId ' +
  'sourceId workflowContainerId workflowName workflowNumber numberPrefix latitude longitude formFrequencyId'
).split(' ');

const answerFields = (
  'answerTypeIdentifier answerTypeId isMandatory answerText answerNumeric displayValue unitName unitSymbol ' +
  'useSystemTime correctAnswer lowerWarning upperWarning staffInitials createdByStaffId lastModifiedByStaffId ' +
  'whenLastModifiedInMobile whenDeleted notes signature attachments bulletins history completedActionId ' +
  'opensFormId opensResourceId staffId staffName status colour priority whenDue dueTime'
).split(' ');

const withNulls = <Fields extends object>(fields: string[], known: Fields): Fields =>
  ({
    ...Object.fromEntries(fields.map(field => [field, null])),
    ...Object.fromEntries(Object.entries(known).filter(([, value]) => value !== undefined)),
  }) as Fields;

/** What a form instance and its answers lack is null, as in a database. */
export const withUnsetFields = <Instance extends FormInstance>(instance: Instance): Instance => ({
  ...withNulls(instanceFields, instance),
  answers: instance.answers?.map((answer: Answer) => withNulls(answerFields, answer)),
});
