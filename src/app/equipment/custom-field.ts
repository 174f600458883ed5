import type { CustomFieldType } from '../store/custom-field-value';

/** A field that the organisation added to a kind of record. */
export interface CustomField {
  customFieldId: number;
  parentTypeId: number;
  label: string;
  /** Key of the field's value, and of its control in the editor. */
  variableMapping: string;
  type: CustomFieldType;
  /** The units to choose from, joined by "|". */
  unit: string | null;
  /** Decimal places of a number; null for any number of them. */
  precision: number | null;
  /** Title of the editor's section that holds the field. */
  groupingName: string;
  /** The field has an editor of its own. */
  skipGenericCustomFieldTemplate: boolean;
}
