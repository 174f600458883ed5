import dayjs from 'dayjs';
import type { Equipment } from '../../equipment/equipment';
import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import { Configuration } from '../../store/configuration';
import { findBy } from '../../store/find-by';
import type { ProbeReadingValue } from '../answers/probe-readings';
import type { TemperatureProfileValue } from '../answers/temperature-profile';
import type { Answer, Question } from './form';
import {
  convertEpochToDisplayStr,
  isDateOrTimeQuestion,
  isMaintenanceValueQuestion,
  isNumericQuestion,
} from './form-logic';
import { isIdList, readIdList } from './id-list';

/** The lists in which answers are looked up that hold only ids. */
export interface AnswerSources {
  staff: readonly Staff[] | null;
  equipment: readonly Equipment[] | null;
}

type DisplayValue = Answer['displayValue'];

/** Numbers beyond it are dates: about 1970-04-26 in milliseconds, and no reading. */
const SMALLEST_DATE = 10_000_000_000;

export const findStaff = findBy<Staff, 'staffId'>('staffId');
export const findEquipment = findBy<Equipment, 'plantId'>('plantId');

/** The answers as people read them. A value that cannot be read stays as it is stored. */
export function setupDisplayValueForAnswers(
  answers: readonly Answer[],
  questions: readonly Question[],
  sources: AnswerSources,
): Answer[] {
  const byId = new Map(questions.map(question => [question.questionId, question]));
  return answers.map(answer => ({
    ...answer,
    displayValue: displayValueOf(answer, byId.get(answer.questionId), sources),
  }));
}

export function displayValueOf(answer: Answer, question: Question | undefined, sources: AnswerSources): DisplayValue {
  const { answerText: text, answerNumeric: number, answerTypeIdentifier: type } = answer;
  if (!type) return text;
  if (type === Configuration.CHECK_BOX_ANSWER_TYPE) return Number(number) > 0;
  if (isNumericQuestion(type)) return numberText(type, number, question?.precision);
  if (type.includes('Capture Image')) return 'Image(s) attached';
  if (type.includes('Signature')) return 'Signed';
  if (isMaintenanceValueQuestion(type)) return maintenanceText(answer, sources.equipment);
  if (type === Configuration.CONDITIONAL_SECTION_HEADER) return headerValue(answer, question);
  if (type === Configuration.SELECTED_RESOURCE_ANSWER_TYPE) return text || number;
  if (!text) return text;
  if (type.includes(Configuration.RISK_MATRIX_ANSWER_TYPE)) {
    const [severity, likelihood] = text.split('|').map(Number);
    return severity * likelihood || text;
  }
  if (type.includes(Configuration.MULTI_CHOICE_ANSWER_TYPE)) return text.replaceAll('|', ', ');
  if (type === Configuration.STAFF_MULTI_SELECT_ANSWER_TYPE) return staffNames(text, sources.staff).join(', ');
  if (type === Configuration.LINK_TO_COMPLETED_FORM_ANSWER_TYPE) return text.split('|');
  if (type === Configuration.BLUETOOTH_TEMP_ANSWER_TYPE) return parsed(text, probeText);
  if (type === Configuration.TEMP_PROFILE_ANSWER_TYPE) return parsed(text, profileText);
  return isIdList(text) ? namesOfIdList(text).join(', ') : text;
}

/** Of the staff whose ids the text lists; those who have left the list are left out. */
export function staffNames(text: string, staff: readonly Staff[] | null): string[] {
  return text.split(',').flatMap(id => {
    const member = findStaff(staff, Number(id));
    return member ? StaffModel.displayName(member) : [];
  });
}

export const namesOfIdList = (text: string) => readIdList(text).map(({ name }) => name);

function numberText(type: string, number: Answer['answerNumeric'], precision: number | null | undefined): DisplayValue {
  if (number === null || number === undefined) return number;
  if (isDateOrTimeQuestion(type)) return convertEpochToDisplayStr(type, number);
  return precision ? Number(number).toFixed(precision) : number;
}

function headerValue({ answerText: text, answerNumeric: number }: Answer, header: Question | undefined): DisplayValue {
  if (!header) return text;
  switch (header.conditionalAnswerType || Configuration.CHECK_BOX_ANSWER_TYPE) {
    case Configuration.CHECK_BOX_ANSWER_TYPE:
      return !!number;
    case Configuration.MULTI_CHOICE_ANSWER_TYPE:
      return text?.replaceAll('|', ', ');
    default:
      return text;
  }
}

/** The item's name with its reading, which may be the day of a service. */
function maintenanceText(
  { answerText, answerNumeric, unitName }: Answer,
  equipment: readonly Equipment[] | null,
): DisplayValue {
  const name = findEquipment(equipment, Number(answerText))?.name;
  if (answerNumeric === null || answerNumeric === undefined) return name ?? answerText;
  const isDate = !unitName && answerNumeric > SMALLEST_DATE;
  const value = isDate
    ? dayjs(answerNumeric).format(Configuration.READ_ONLY_DATE_WITHOUT_WEEKDAY_FORMAT)
    : [answerNumeric.toLocaleString('en-US', { maximumFractionDigits: 3 }), unitName].filter(Boolean).join(' ');
  return name ? `${name} - ${value}` : value;
}

/** What is made of a JSON text; one that is none stays as it is. */
export function parsed<Value>(text: string, show: (value: Value) => string): string {
  try {
    return show(JSON.parse(text));
  } catch {
    return text;
  }
}

export const probeText = ({ resourceName, values }: ProbeReadingValue) =>
  `${resourceName}: ${values.map(({ value }) => `${value}°C`).join(', ')}`;

export function profileText(profile: TemperatureProfileValue): string {
  const { resourceName, profileStartTime, profileEndTime, invalid, cancelled, model } = profile;
  const state = invalid
    ? 'invalid'
    : Number(cancelled) > 0
      ? 'cancelled'
      : profileEndTime > Date.now()
        ? 'ongoing'
        : 'finished';
  const [start, end] = [profileStartTime, profileEndTime].map(time => dayjs(time).format('h:mm A'));
  return `${resourceName} (${state}) - ${start} to ${end} - ${model}`;
}
