import { InjectionToken } from '@angular/core';
import { Configuration } from '../../store/configuration';
import { answerTypeOf } from '../engine/answer-types';
import { historyOf } from '../engine/answers';
import type { AnswerHistoryEntry, QuestionAndAnswer } from '../engine/form';
import type { DateTypeOption, EditFieldParams } from './edit-field-params';

/** What an editor is given. It stays as it is while the popup is open. */
export interface EditedField extends Omit<EditFieldParams, 'history' | 'questionDetail'> {
  /** With its limits; for a field of another record, as much of a question as describes it. */
  question: Partial<QuestionAndAnswer>;
  answerType: string;
  questionText: string;
  readOnly: boolean;
  disablePicture: boolean;
  /** To choose from. */
  answerChoices: readonly string[];
  /** The choice that needs a reason. */
  reasonChoice?: string;
  /** Units of a number, or types of a date. */
  unitValues: DateTypeOption[];
  /** No limit when undefined. */
  multiLineTextMaxLength?: number | null;
  history: AnswerHistoryEntry[];
}

export const EDITED_FIELD = new InjectionToken<EditedField>('edited field');

const QUESTION_TEXT_MAX_LENGTH = 2000;

export function editedField(params: EditFieldParams, dateTypeOptions?: string | null): EditedField {
  const { questionDetail, overwriteAnswerType } = params;
  const question: Partial<QuestionAndAnswer> = questionDetail ?? {
    questionText: params.questionText ?? '',
    isMandatory: !!params.isMandatory,
    answerChoices: params.concatenatedAnswerChoices,
    resourceTypeId: params.resourceTypeId,
    unitsRequired: !!params.unitRequired,
    canHaveMultipleAnswers: !!params.canHaveMultipleAnswers,
    precision: params.precision ?? 0,
  };
  const answerType = overwriteAnswerType || (questionDetail ? questionDetail.answerType : params.answerType) || '';
  const { choices, reasonChoice } = answerTypeOf(answerType);
  return {
    ...params,
    question,
    answerType,
    questionText: question.questionText ?? '',
    readOnly: !!params.readOnly,
    disablePicture: !!params.disablePicture,
    answerChoices: choices ?? question.answerChoices?.split('|').filter(Boolean) ?? [],
    reasonChoice,
    unitValues: unitsOf(question, answerType === Configuration.DATE_ANSWER_TYPE ? dateTypeOptions : null),
    multiLineTextMaxLength: questionDetail ? QUESTION_TEXT_MAX_LENGTH : params.multiLineTextMaxLength,
    history: historyOf(params),
  };
}

/** The organisation's date types, or the question's own units. */
function unitsOf(question: Partial<QuestionAndAnswer>, dateTypeOptions?: string | null): DateTypeOption[] {
  if (dateTypeOptions) {
    return dateTypeOptions
      .split(',')
      .map(entry => entry.split('|'))
      .flatMap(([unitName, unitSymbol]) => (unitName && unitSymbol ? [{ unitName, unitSymbol }] : []));
  }
  if (!question.unitSymbol || !question.unitName) return [];
  const names = question.unitName.split('|');
  return question.unitSymbol
    .split('|')
    .flatMap((unitSymbol, index) => (unitSymbol ? [{ unitSymbol, unitName: names[index] ?? '' }] : []));
}
