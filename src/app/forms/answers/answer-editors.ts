import type { Type } from '@angular/core';
import { type AnswerType, Configuration } from '../../store/configuration';
import type { AnswerCommonComponent } from './answer-common.component';
import type { EditedField } from './edited-field';

type LoadEditor = (field: EditedField) => Promise<Type<AnswerCommonComponent>>;

const loadResourceListEditor: LoadEditor = async () =>
  (await import('./resource-list-answer.component')).ResourceListAnswerComponent;
const loadResourceEditor: LoadEditor = async () =>
  (await import('./resource-select-from.component')).ResourceSelectFromComponent;
const loadAcmListEditor: LoadEditor = async () => (await import('./acm-list-answer.component')).AcmListAnswerComponent;
const loadTextEditor: LoadEditor = async () => (await import('./text-answer.component')).TextAnswerComponent;
const loadNumericEditor: LoadEditor = async () => (await import('./numeric-answer.component')).NumericAnswerComponent;
const loadChoiceEditor: LoadEditor = async () =>
  (await import('./multiple-choice-answer.component')).MultipleChoiceAnswerComponent;

/** The editor of each answer type, fetched when it is first opened; null where nothing is asked, or only the camera. */
const editors: Record<AnswerType, LoadEditor | null> = {
  [Configuration.HEADER_ANSWER_TYPE]: null,
  [Configuration.INSTRUCTIONS_ANSWER_TYPE]: null,
  [Configuration.SECTION_ANSWER_TYPE]: null,
  [Configuration.QR_CODE_ANSWER_TYPE]: null,
  [Configuration.BARCODE_CODE_ANSWER_TYPE]: null,
  [Configuration.SHORT_TEXT_ANSWER_TYPE]: loadTextEditor,
  [Configuration.URL_ANSWER_TYPE]: loadTextEditor,
  [Configuration.ADDRESS_ANSWER_TYPE]: async () => (await import('./address-answer.component')).AddressAnswerComponent,
  [Configuration.MAINTENANCE_VALUE]: async () =>
    (await import('./maintenance-answer.component')).MaintenanceAnswerComponent,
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
  [Configuration.YES_NO_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.YES_NO_NA_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.OK_NA_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.YES_NO_REASON_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.NO_YES_REASON_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.NA_YES_NO_REASON_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.NA_NO_YES_REASON_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.CONDITIONAL_SECTION_HEADER]: loadChoiceEditor,
  [Configuration.MULTI_CHOICE_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.MULTI_CHOICE_MULTI_SELECT_ANSWER_TYPE]: loadChoiceEditor,
  [Configuration.STAR_RATING_ANSWER_TYPE]: async () =>
    (await import('./star-rating-answer.component')).StarRatingAnswerComponent,
  [Configuration.CHECK_BOX_ANSWER_TYPE]: async () =>
    (await import('./checkbox-answer.component')).CheckboxAnswerComponent,
  [Configuration.ADD_IMAGE_ANSWER_TYPE]: async () => (await import('./photo-answer.component')).PhotoAnswerComponent,
  [Configuration.RISK_MATRIX_ANSWER_TYPE]: async () =>
    (await import('./risk-matrix-answer.component')).RiskMatrixAnswerComponent,
  [Configuration.BLUETOOTH_TEMP_ANSWER_TYPE]: async () =>
    (await import('./bluetooth-temperature-answer.component')).BluetoothTemperatureAnswerComponent,
  [Configuration.TEMP_PROFILE_ANSWER_TYPE]: async () =>
    (await import('./temp-profile-answer.component')).TempProfileAnswerComponent,
  [Configuration.SIGNATURE_ANSWER_TYPE]: async () =>
    (await import('./signature-entry.component')).SignatureEntryComponent,
  [Configuration.STAFF_MULTI_SELECT_ANSWER_TYPE]: async () =>
    (await import('./staff-multiple-answer.component')).StaffMultipleAnswerComponent,
  [Configuration.STAFF_LIST_SELECT_ANSWER_TYPE]: async () =>
    (await import('./staff-list-answer.component')).StaffListAnswerComponent,
  [Configuration.SUPPLIER_LIST_SELECT_ANSWER_TYPE]: async () =>
    (await import('./supplier-list-answer.component')).SupplierListAnswerComponent,
  [Configuration.EQUIPMENT_LIST_ANSWER_TYPE]: async () =>
    (await import('./plant-list-answer.component')).PlantListAnswerComponent,
  [Configuration.FOOD_ITEMS_ANSWER_TYPE]: loadResourceListEditor,
  [Configuration.HAZARD_RISKS_ANSWER_TYPE]: field =>
    field.question.canHaveMultipleAnswers ? loadAcmListEditor(field) : loadResourceListEditor(field),
  [Configuration.ACTION_CONTROL_MEASURES_ANSWER_TYPE]: loadAcmListEditor,
  [Configuration.RESOURCE_LIST_SELECT_ANSWER_TYPE]: loadResourceEditor,
  [Configuration.SELECTED_RESOURCE_ANSWER_TYPE]: loadResourceEditor,
  [Configuration.LINK_TO_COMPLETED_FORM_ANSWER_TYPE]: async () =>
    (await import('./link-to-complete-form-answer.component')).LinkToCompleteFormAnswerComponent,
};

/** Null for an answer type that this version cannot edit. */
export const loadEditor = async (field: EditedField) =>
  (await editors[field.answerType as AnswerType]?.(field)) ?? null;
