import type { Equipment } from '../../equipment/equipment';
import type { Resource } from '../../library/resource';
import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import type { Supplier } from '../../people/supplier';
import { Configuration } from '../../store/configuration';
import type { ProbeReadingValue } from '../answers/probe-readings';
import type { TemperatureProfileValue } from '../answers/temperature-profile';
import { type AnswerSources, displayValueOf, findStaff } from './display-values';
import type {
  Answer,
  AnswerAttachment,
  BulletinCreation,
  FormInstance,
  QuestionAndAnswer,
  TempAttachment,
} from './form';
import {
  isACMQuestion,
  isEquipmentListQuestion,
  isLinkingToFI,
  isNumericQuestion,
  isSelectFromListQuestion,
  isSelectHazardQuestion,
  reasonIsRequiredForGivenAnswer,
  setupBulletinCreation,
} from './form-logic';
import { isIdList } from './id-list';

type PickedRecord = Staff | Supplier | Equipment | Resource | FormInstance;
type TemperatureRecord = ProbeReadingValue | TemperatureProfileValue;

/** What somebody chose or entered: a text or number, the record picked from a list, or temperatures with their food. */
export type AnswerValue = string | number | PickedRecord | TemperatureRecord | null;

/** What the answer popup closes with, and what a card of the question list announces. */
export interface AnswerEditResult {
  /** Left out where the value stays as it is. */
  value?: AnswerValue;
  /** Files that were added. */
  attachments?: TempAttachment[];
  attachmentToDelete?: AnswerAttachment[];
  notes?: string | null;
  unitSymbol?: string | null;
  unitName?: string | null;
  bulletinCreation?: BulletinCreation | null;
  /** Of a maintenance value: the item of equipment, by its id. */
  answerText?: string;
}

/** The answer with what came of editing it; the same answer when nothing did. */
export function fillAnswer(
  result: AnswerEditResult,
  answer: Answer,
  row: QuestionAndAnswer,
  sources: AnswerSources,
): Answer {
  const { value, attachments, attachmentToDelete, bulletinCreation } = result;
  if (!attachments && !(typeof value === 'number' && value >= 0)) return answer;
  const filled: Answer = {
    ...answer,
    ...(value !== undefined && valueFields(result, row, sources)),
    // files are carried by reference: they are not there as text
    tempAttachments: [...(answer.tempAttachments ?? []), ...(attachments ?? [])],
    attachmentToDelete: [...(answer.attachmentToDelete ?? []), ...(attachmentToDelete ?? [])],
    unitSymbol: result.unitSymbol || answer.unitSymbol,
    unitName: result.unitName || answer.unitName,
    ...(bulletinCreation && setupBulletinCreation(bulletinCreation)),
  };
  return {
    ...filled,
    notes: result.notes || (isReasonObsolete(answer, filled) ? '' : answer.notes),
    displayValue: displayValueOf(filled, row, sources),
  };
}

/** The reason for "No" says nothing about "Yes". */
const isReasonObsolete = (former: Answer, answer: Answer) =>
  reasonIsRequiredForGivenAnswer(former) && !reasonIsRequiredForGivenAnswer(answer);

/** Where each type keeps its value. */
function valueFields(
  { value, answerText, unitName }: AnswerEditResult,
  row: QuestionAndAnswer,
  sources: AnswerSources,
): Partial<Answer> {
  const { answerType, canHaveMultipleAnswers } = row;
  if (answerType === Configuration.CONDITIONAL_SECTION_HEADER) return headerFields(value, row);
  if (
    answerType === Configuration.BLUETOOTH_TEMP_ANSWER_TYPE ||
    answerType === Configuration.TEMP_PROFILE_ANSWER_TYPE
  ) {
    return { answerText: JSON.stringify(value) };
  }
  const record = typeof value === 'object' ? (value as PickedRecord | null) : null;
  if (answerType.includes(Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE)) {
    return { answerNumeric: value as number, answerText: String(row.equipment?.plantId) };
  }
  if (isNumericQuestion(answerType)) return { answerNumeric: value as number, useSystemTime: false };
  if (answerType === Configuration.ADD_IMAGE_ANSWER_TYPE) return {};
  if (answerType === Configuration.SIGNATURE_ANSWER_TYPE) return { signature: value as string };
  if (answerType.includes(Configuration.MAINTENANCE_VALUE)) {
    return { answerText, answerNumeric: value as number, unitName };
  }
  if (isLinkingToFI(answerType)) return linkFields(record as FormInstance, sources);
  if (isACMQuestion(answerType) || (isSelectHazardQuestion(answerType) && canHaveMultipleAnswers)) {
    return { answerText: value as string };
  }
  const isPicked =
    isSelectFromListQuestion(answerType) ||
    isSelectHazardQuestion(answerType) ||
    answerType === Configuration.SELECTED_RESOURCE_ANSWER_TYPE;
  if (isPicked && record) return pickedFields(answerType, record);
  return { answerText: value as string };
}

function headerFields(value: AnswerValue | undefined, { conditionalAnswerType }: QuestionAndAnswer): Partial<Answer> {
  const isCheckBox = !conditionalAnswerType || conditionalAnswerType === Configuration.CHECK_BOX_ANSWER_TYPE;
  return isCheckBox
    ? { answerNumeric: value as number, answerText: value ? 'Yes' : 'No' }
    : { answerText: value as string };
}

function pickedFields(answerType: string, record: PickedRecord): Partial<Answer> {
  if ('staffId' in record && answerType.includes('Staff List')) {
    const { firstName, staffId } = record as Staff;
    // a name that was typed by hand
    if (staffId < 0) return { answerText: firstName, answerNumeric: null };
    return { answerText: StaffModel.displayName(record as Staff), answerNumeric: staffId };
  }
  const { name } = record as { name: string };
  if (answerType.includes('Supplier List')) return { answerText: name, answerNumeric: (record as Supplier).supplierId };
  if (isEquipmentListQuestion(answerType)) return { answerText: name, answerNumeric: (record as Equipment).plantId };
  return { answerText: name, answerNumeric: (record as Resource).resourceId };
}

/** Name, category, date and last editor, which a "|" in a name would shift. */
function linkFields(instance: FormInstance | null, { staff }: AnswerSources): Partial<Answer> {
  if (!instance) return {};
  const editor = StaffModel.displayName(findStaff(staff, instance.lastModifiedByStaffId ?? 0));
  const parts = [instance.formName, instance.formCategory, instance.answerDate, editor];
  return {
    answerNumeric: instance.formInstanceId,
    answerText: parts.map(part => String(part ?? '').replaceAll('|', '-')).join('|'),
  };
}

/** What the popup is handed as the value so far. */
export function fieldDataOf(answer: Answer | null | undefined, row: QuestionAndAnswer): unknown {
  if (!answer) return null;
  const { answerNumeric, answerText, signature } = answer;
  const { answerType, conditionalAnswerType } = row;
  if (answerType === Configuration.CONDITIONAL_SECTION_HEADER) {
    return conditionalAnswerType && conditionalAnswerType !== Configuration.CHECK_BOX_ANSWER_TYPE
      ? answerText
      : answerNumeric;
  }
  if (answerType === Configuration.SIGNATURE_ANSWER_TYPE) return signature;
  if (answerType.includes(Configuration.MAINTENANCE_VALUE))
    return { selectedEquipment: answerText, value: answerNumeric };
  if (isACMQuestion(answerType) || isSelectHazardQuestion(answerType)) {
    // one that was picked when only a single item could be
    return answerText && !isIdList(answerText) ? answerNumeric : answerText;
  }
  if (answerType === Configuration.STAFF_LIST_SELECT_ANSWER_TYPE) return answerNumeric ?? answerText;
  const isNumber =
    isNumericQuestion(answerType) ||
    isSelectFromListQuestion(answerType) ||
    isLinkingToFI(answerType) ||
    answerType === Configuration.SELECTED_RESOURCE_ANSWER_TYPE;
  return isNumber ? answerNumeric : answerText;
}
