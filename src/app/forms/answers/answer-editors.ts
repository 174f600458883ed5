import type { Type } from '@angular/core';
import { type AnswerType, Configuration } from '../../store/configuration';
import type { AnswerCommonComponent } from './answer-common.component';
import type { EditedField } from './edited-field';

type LoadEditor = (field: EditedField) => Promise<Type<AnswerCommonComponent>>;

const loadTextEditor: LoadEditor = async () => (await import('./text-answer.component')).TextAnswerComponent;
const loadNumericEditor: LoadEditor = async () => (await import('./numeric-answer.component')).NumericAnswerComponent;

/** The editor of each answer type, fetched when it is first opened. */
const editors: Partial<Record<AnswerType, LoadEditor>> = {
  [Configuration.SHORT_TEXT_ANSWER_TYPE]: loadTextEditor,
  [Configuration.URL_ANSWER_TYPE]: loadTextEditor,
  [Configuration.ADDRESS_ANSWER_TYPE]: async () => (await import('./address-answer.component')).AddressAnswerComponent,
  [Configuration.DATE_ANSWER_TYPE]: async () => (await import('./date-answer.component')).DateAnswerComponent,
  [Configuration.DATE_TIME_ANSWER_TYPE]: async () =>
    (await import('./date-time-answer.component')).DateTimeAnswerComponent,
  [Configuration.TIME_ANSWER_TYPE]: async () => (await import('./time-answer.component')).TimeAnswerComponent,
  [Configuration.MULTILINE_TEXT_ANSWER_TYPE]: async () =>
    (await import('./multiline-answer.component')).MultilineAnswerComponent,
  [Configuration.EMAIL_ADDRESS_ANSWER_TYPE]: async () =>
    (await import('./email-answer.component')).EmailAnswerComponent,
  [Configuration.PHONE_NUMBER_ANSWER_TYPE]: async () =>
    (await import('./phone-number-answer.component')).PhoneNumberAnswerComponent,
  [Configuration.NUMERIC_ANSWER_TYPE]: loadNumericEditor,
  [Configuration.EQUIPMENT_CATEGORY_ANSWER_TYPE]: loadNumericEditor,
  [Configuration.SIGNATURE_ANSWER_TYPE]: async () =>
    (await import('./signature-entry.component')).SignatureEntryComponent,
};

/** Null for an answer type that this version cannot edit. */
export const loadEditor = async (field: EditedField) =>
  (await editors[field.answerType as AnswerType]?.(field)) ?? null;
