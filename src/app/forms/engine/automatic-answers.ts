import dayjs from 'dayjs';
import type { Equipment } from '../../equipment/equipment';
import type { AppState } from '../../store/app-state';
import { Configuration } from '../../store/configuration';
import { convertEpochToDisplayStr } from './display-values';
import type { Answer, FormInstance, QuestionAndAnswer } from './form';
import { createNewAnswer, isDateOrTimeQuestion, isEquipmentListQuestion, parseAdvancedSettings } from './form-logic';
import { dayJustEnded } from './past-midnight';

export interface AutomaticAnswerSources {
  selectedDate: string | null;
  /** Date types as "Name|Symbol", joined by commas. */
  dateTypeOptions?: string;
  /** The item of equipment that a new form was started from. */
  parentEquipment?: Equipment;
}

/** The day that the user has turned to; null for today, also while the lists still show the day that has just ended. */
export const chosenDay = ({ currentDate, selectedDate }: Pick<AppState, 'currentDate' | 'selectedDate'>) =>
  selectedDate === currentDate ? null : selectedDate;

/** The day for which an instance is answered. From the list of a day that has just ended, today's forms are begun, too. */
export function dayToAnswer(state: AppState, instance: Pick<FormInstance, 'answerDate'> | null): string | null {
  const day = chosenDay(state);
  const isOfToday = dayjs(Number(instance?.answerDate)).isSame(dayjs(), 'day');
  return isOfToday && day === dayJustEnded() ? null : day;
}

/** The selected day at the present hour and minute. */
export function selectedDayNow(selectedDate: string | null): dayjs.Dayjs {
  const now = dayjs();
  return dayjs(selectedDate ?? undefined)
    .startOf('day')
    .hour(now.hour())
    .minute(now.minute());
}

export const isAnsweredAutomatically = ({ answerType, doNotAutoPopulate }: QuestionAndAnswer) =>
  isDateOrTimeQuestion(answerType) && !doNotAutoPopulate;

/** Unanswered dates and times show the present moment; they are saved with the signed form. */
export function withAutomaticAnswers(
  rows: readonly QuestionAndAnswer[],
  sources: AutomaticAnswerSources,
): QuestionAndAnswer[] {
  const { selectedDate, parentEquipment } = sources;
  return rows.map(row => {
    if (row.answer) return row;
    if (isAnsweredAutomatically(row)) {
      const dateType = row.answerType === Configuration.DATE_ANSWER_TYPE && row.unitsRequired;
      const answer = dateType ? answerWithDateType(row, sources) : answerNow(row, selectedDate);
      return { ...row, answer };
    }
    if (parentEquipment && isEquipmentListQuestion(row.answerType)) {
      const { name, plantId } = parentEquipment;
      return {
        ...row,
        answer: { ...createNewAnswer(row), answerText: name, displayValue: name, answerNumeric: plantId },
      };
    }
    return row;
  });
}

/** What is done at night for the day before bears that day's date, and the time at which it happens. */
export function momentNow(answerType: string, selectedDate: string | null): dayjs.Dayjs {
  const isDate = answerType === Configuration.DATE_ANSWER_TYPE;
  return selectedDayNow(!isDate && selectedDate === dayJustEnded() ? null : selectedDate);
}

export const answerNow = (row: QuestionAndAnswer, selectedDate: string | null): Answer =>
  answerWithDate(row, momentNow(row.answerType, selectedDate));

/** As an answer keeps it. A date stands at noon: whoever is some time zones away reads the same day. */
export const storedMoment = (answerType: string, moment: dayjs.Dayjs): number =>
  (answerType === Configuration.DATE_ANSWER_TYPE ? moment.startOf('day').hour(12) : moment).valueOf();

/** The first date type, with a day that it allows: some lie in the future only, some in the past. */
function answerWithDateType(row: QuestionAndAnswer, { selectedDate, dateTypeOptions }: AutomaticAnswerSources): Answer {
  const [unitName = '', unitSymbol = ''] = dateTypeOptions?.split(',')[0].split('|') ?? [];
  const constraint = unitSymbol && parseAdvancedSettings(row.advancedSettings)[unitSymbol];
  const day = dayjs(selectedDate ?? undefined).startOf('day');
  const date =
    constraint === 'FO'
      ? day.add(1, 'day')
      : constraint === 'PO'
        ? day.subtract(1, 'day')
        : selectedDayNow(selectedDate);
  return { ...answerWithDate(row, date), unitName, unitSymbol };
}

function answerWithDate(row: QuestionAndAnswer, moment: dayjs.Dayjs): Answer {
  const answerNumeric = storedMoment(row.answerType, moment);
  return {
    ...createNewAnswer(row),
    answerNumeric,
    displayValue: convertEpochToDisplayStr(row.answerType, answerNumeric),
    useSystemTime: true,
  };
}
