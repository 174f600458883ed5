import dayjs from 'dayjs';
import type { Equipment } from '../../equipment/equipment';
import type { Staff } from '../../people/staff';
import { NOT_ON_THE_LIST, StaffModel } from '../../people/staff-model';
import { Configuration } from '../../store/configuration';
import { findBy } from '../../store/find-by';
import type { ProbeReadingValue } from '../answers/probe-readings';
import type { TemperatureProfileValue } from '../answers/temperature-profile';
import type { Answer, Question } from './form';
import { isIdList, readIdList } from './id-list';

/** The lists in which answers are looked up that hold only ids. */
export interface AnswerSources {
  staff: readonly Staff[] | null;
  equipment: readonly Equipment[] | null;
}

type DisplayValue = Answer['displayValue'];

/** What people read of an answer, whose question may be gone. A value that cannot be read stays as it is stored. */
export type ShowAnswer = (answer: Answer, sources: AnswerSources, question?: Question) => DisplayValue;

/** Numbers beyond it are dates: about 1970-04-26 in milliseconds, and no reading. */
const SMALLEST_DATE = 10_000_000_000;

export const findStaff = findBy<Staff, 'staffId'>('staffId');
export const findEquipment = findBy<Equipment, 'plantId'>('plantId');

export const writtenText: ShowAnswer = ({ answerText }) => answerText;

/** Of one item that was chosen its name, which is kept as it is. */
export const itemNames: ShowAnswer = ({ answerText: text }) => (isIdList(text) ? namesOfIdList(text).join(', ') : text);

export const itemLines: ShowAnswer = ({ answerText: text, displayValue }) =>
  isIdList(text) ? namesOfIdList(text).join(',\n') : displayValue;

const namesOfIdList = (text: string) => readIdList(text).map(({ name }) => name);

/** Made of the text, where there is one. */
export const madeOfText =
  (show: (text: string) => DisplayValue): ShowAnswer =>
  ({ answerText: text }) =>
    text && show(text);

export const choices = (separator: string) => madeOfText(text => text.replaceAll('|', separator));

/** Of the staff whose ids the text lists. Who has left was there all the same. */
export const staffNames =
  (separator: string): ShowAnswer =>
  ({ answerText: text }, { staff }) =>
    text &&
    text
      .split(',')
      .flatMap(id => {
        const member = findStaff(staff, Number(id));
        if (member) return StaffModel.displayName(member);
        return staff ? NOT_ON_THE_LIST : [];
      })
      .join(separator);

export const numberText: ShowAnswer = ({ answerNumeric: number }, _, question) => {
  if (number === null || number === undefined) return number;
  return question?.precision ? Number(number).toFixed(question.precision) : number;
};

export const momentText: ShowAnswer = ({ answerNumeric: moment, answerTypeIdentifier: type }) =>
  moment === null || moment === undefined ? moment : convertEpochToDisplayStr(type!, moment);

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** By hand, since a report writes thousands of them at once. */
export function convertEpochToDisplayStr(answerType: string, epoch: number | string): string {
  const date = new Date(Number(epoch));
  if (Number.isNaN(date.getTime())) return String(epoch);
  const day = `${twoDigits(date.getDate())}/${twoDigits(date.getMonth() + 1)}/${date.getFullYear()}`;
  if (answerType === Configuration.DATE_ANSWER_TYPE) return day;
  const hours = date.getHours();
  const time = `${hours % 12 || 12}:${twoDigits(date.getMinutes())}`;
  const half = hours < 12 ? 'AM' : 'PM';
  return answerType === Configuration.DATE_TIME_ANSWER_TYPE ? `${day} ${time}${half}` : `${time} ${half}`;
}

/** Of the header of a conditional section, which is answered in one of three ways. */
export const conditionValue: ShowAnswer = ({ answerText: text, answerNumeric: number }, _, header) => {
  if (!header) return text;
  switch (header.conditionalAnswerType || Configuration.CHECK_BOX_ANSWER_TYPE) {
    case Configuration.CHECK_BOX_ANSWER_TYPE:
      return !!number;
    case Configuration.MULTI_CHOICE_ANSWER_TYPE:
      return text?.replaceAll('|', ', ');
    default:
      return text;
  }
};

/** The item's name with its reading, which may be the day of a service. */
export const maintenanceText: ShowAnswer = ({ answerText, answerNumeric, unitName }, { equipment }) => {
  const name = findEquipment(equipment, Number(answerText))?.name;
  if (answerNumeric === null || answerNumeric === undefined) return name ?? answerText;
  const isDate = !unitName && answerNumeric > SMALLEST_DATE;
  const value = isDate
    ? dayjs(answerNumeric).format(Configuration.READ_ONLY_DATE_WITHOUT_WEEKDAY_FORMAT)
    : [answerNumeric.toLocaleString('en-US', { maximumFractionDigits: 3 }), unitName].filter(Boolean).join(' ');
  return name ? `${name} - ${value}` : value;
};

export const riskScore = madeOfText(text => {
  const [severity, likelihood] = text.split('|').map(Number);
  return severity * likelihood || text;
});

export const riskDetails = madeOfText(text => {
  const [severity, likelihood] = text.split('|');
  return `Severity: ${severity}, Likelihood: ${likelihood}, Score: ${Number(severity) * Number(likelihood)}`;
});

export const linkedForm = madeOfText(text => {
  const [name, category, date] = text.split('|');
  return [
    name,
    category && `Form Category: ${category}`,
    date && `Answered: ${dayjs(Number(date)).format('DD/MM/YYYY')}`,
  ].join('\n');
});

/** What is made of a JSON text; one that is none stays as it is. */
export function parsed<Value>(text: string, show: (value: Value) => string): string {
  try {
    return show(JSON.parse(text));
  } catch {
    return text;
  }
}

const probeText = ({ resourceName, values }: ProbeReadingValue) =>
  `${resourceName}: ${values.map(({ value }) => `${value}°C`).join(', ')}`;

export const probeReading = madeOfText(text => parsed(text, probeText));

/** As it is stored while it has no temperature. */
export const takenProbeReading = madeOfText(text =>
  parsed<ProbeReadingValue>(text, reading => (reading.values.length ? probeText(reading) : text)),
);

export const temperatureProfile = madeOfText(text =>
  parsed<TemperatureProfileValue>(text, profile => {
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
  }),
);
