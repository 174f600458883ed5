import type { Equipment } from '../../equipment/equipment';
import type { Resource } from '../../library/resource';
import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import type { Supplier } from '../../people/supplier';
import { Configuration } from '../../store/configuration';
import type { ProbeReadingValue } from '../answers/probe-readings';
import type { TemperatureProfileValue } from '../answers/temperature-profile';
import { changedPartsOf, hasSameValue } from './answer-merge';
import { type AnswerContent, answerTypeOf } from './answer-types';
import { displayValueOf } from './answers';
import { type AnswerSources, findStaff } from './display-values';
import type {
  Answer,
  AnswerAttachment,
  BulletinCreation,
  FormInstance,
  QuestionAndAnswer,
  TempAttachment,
} from './form';
import { reasonIsRequiredForGivenAnswer, setupBulletinCreation } from './form-logic';
import { isIdList } from './id-list';

type PickedRecord = Staff | Supplier | Equipment | Resource | FormInstance;
type TemperatureRecord = ProbeReadingValue | TemperatureProfileValue;

/** What somebody chose or entered: a text or number, the record picked from a list, or temperatures with their food. */
export type AnswerValue = string | number | PickedRecord | TemperatureRecord;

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
    // files are carried by reference: they are not there as text
    tempAttachments: [...(answer.tempAttachments ?? []), ...(attachments ?? [])],
    attachmentToDelete: [...(answer.attachmentToDelete ?? []), ...(attachmentToDelete ?? [])],
    unitSymbol: result.unitSymbol || answer.unitSymbol,
    unitName: result.unitName || answer.unitName,
    ...(value !== undefined && fieldsOf(row).write(value, { result, row, sources })),
    ...(bulletinCreation && setupBulletinCreation(bulletinCreation)),
  };
  return {
    ...filled,
    notes: result.notes || (isReasonObsolete(answer, filled) ? '' : answer.notes),
    displayValue: displayValueOf(filled, row, sources),
  };
}

/**
 * With what was changed, an editor gives back the value or the note that it was opened with: what a colleague has made
 * of them since stands.
 */
export function withoutKeptParts(
  result: AnswerEditResult,
  opened: QuestionAndAnswer,
  { answer }: QuestionAndAnswer,
  sources: AnswerSources,
): AnswerEditResult {
  if (!opened.answer || !answer) return result;
  const filled = fillAnswer(result, opened.answer, opened, sources);
  // an editor marks a time as the user's own, whether or not it was changed
  const former = { ...opened.answer, useSystemTime: filled.useSystemTime };
  const changed = changedPartsOf(former, filled);
  const isSameValue = hasSameValue(opened.answer, answer);
  // the note belongs to the new value
  if (!isSameValue && changed.includes('value')) return result;
  return {
    ...result,
    ...(!isSameValue && { value: undefined, unitSymbol: null, unitName: null }),
    ...(!changed.includes('notes') && { notes: null }),
  };
}

/** The reason for "No" says nothing about "Yes". */
export const isReasonObsolete = (former: Answer, answer: Answer) =>
  reasonIsRequiredForGivenAnswer(former) && !reasonIsRequiredForGivenAnswer(answer);

/** The fields in which an answer keeps what it holds. */
interface AnswerFields {
  /** A method, so that each takes the kind of value that its editors give. */
  write(value: AnswerValue, given: { result: AnswerEditResult; row: Row; sources: AnswerSources }): Partial<Answer>;
  /** As the popup is handed it. */
  read(answer: Answer, row: Row): unknown;
}

type Row = QuestionAndAnswer;

const text: AnswerFields = {
  write: (answerText: string) => ({ answerText }),
  read: ({ answerText }) => answerText,
};
const number: AnswerFields = {
  write: (answerNumeric: number) => ({ answerNumeric, useSystemTime: false }),
  read: ({ answerNumeric }) => answerNumeric,
};
const resource: AnswerFields = {
  write: ({ name, resourceId }: Resource) => ({ answerText: name, answerNumeric: resourceId }),
  read: number.read,
};
const resources: AnswerFields = {
  write: text.write,
  // one that was picked when only a single item could be
  read: ({ answerNumeric, answerText }) => (answerText && !isIdList(answerText) ? answerNumeric : answerText),
};

const fields: Record<AnswerContent, AnswerFields> = {
  text,
  number,
  resource,
  resources,
  hazards: {
    write: (value, given) => (given.row.canHaveMultipleAnswers ? resources : resource).write(value, given),
    read: resources.read,
  },
  supplier: {
    write: ({ name, supplierId }: Supplier) => ({ answerText: name, answerNumeric: supplierId }),
    read: number.read,
  },
  equipment: {
    write: ({ name, plantId }: Equipment) => ({ answerText: name, answerNumeric: plantId }),
    read: number.read,
  },
  staff: {
    write: (staff: Staff) =>
      // a name that was typed by hand
      staff.staffId < 0
        ? { answerText: staff.firstName, answerNumeric: null }
        : { answerText: StaffModel.displayName(staff), answerNumeric: staff.staffId },
    read: ({ answerNumeric, answerText }) => answerNumeric ?? answerText,
  },
  reading: {
    write: (answerNumeric: number, { row }) => ({ answerNumeric, answerText: String(row.equipment?.plantId) }),
    read: number.read,
  },
  maintenance: {
    // the item that was chosen may have no unit
    write: (answerNumeric: number, { result }) => ({
      answerNumeric,
      answerText: result.answerText,
      unitName: result.unitName,
    }),
    read: ({ answerNumeric, answerText }) => ({ selectedEquipment: answerText, value: answerNumeric }),
  },
  'linked form': { write: (instance: FormInstance, { sources }) => linkFields(instance, sources), read: number.read },
  condition: {
    write: (value: string | number, { row }) =>
      isTicked(row)
        ? { answerNumeric: value as number, answerText: value ? 'Yes' : 'No' }
        : { answerText: value as string },
    read: (answer, row) => (isTicked(row) ? answer.answerNumeric : answer.answerText),
  },
  temperatures: { write: value => ({ answerText: JSON.stringify(value) }), read: text.read },
  signature: { write: (signature: string) => ({ signature }), read: ({ signature }) => signature },
  files: { write: () => ({}), read: text.read },
};

const fieldsOf = ({ answerType }: Row) => fields[answerTypeOf(answerType).holds];

const isTicked = ({ conditionalAnswerType }: Row) =>
  !conditionalAnswerType || conditionalAnswerType === Configuration.CHECK_BOX_ANSWER_TYPE;

/** Name, category, date and last editor, which a "|" in a name would shift. */
function linkFields(instance: FormInstance, { staff }: AnswerSources): Partial<Answer> {
  const editor = StaffModel.displayName(findStaff(staff, instance.lastModifiedByStaffId ?? 0));
  const parts = [instance.formName, instance.formCategory, instance.answerDate, editor];
  return {
    answerNumeric: instance.formInstanceId,
    answerText: parts.map(part => String(part ?? '').replaceAll('|', '-')).join('|'),
  };
}

/** What the popup is handed as the value so far. */
export const fieldDataOf = (answer: Answer | null | undefined, row: QuestionAndAnswer): unknown =>
  answer ? fieldsOf(row).read(answer, row) : null;
