import type { CoreFieldType, CustomFieldType } from '../store/custom-field-value';

/** One choice of a list input. */
export interface SelectOption<Value = string | number> {
  /** Goes into the control. */
  value: Value;
  label: string;
  /** A second, quieter line where there is room for it. */
  secondValue?: string;
}

/** One field of an editing form, as the screen describes it. */
export interface FormFieldConfig {
  formControlName: string;
  label: string;
  type: CustomFieldType | CoreFieldType;
  isRequired: boolean;
  /** By this name the screen knows the choices of a list. */
  options?: string;
  /** The units that a number may have, joined by "|". */
  unit?: string | null;
  /** Decimal places of a number. */
  precision?: number;
  /** For a text with characters that the field forbids. */
  validationErrorMessage?: string;
  /** The screen draws the field itself. */
  skipGenericCustomFieldTemplate: boolean;
}
