/** The kinds of value that a custom field can have. */
export const CustomFieldType = {
  text: 'text',
  textArea: 'text-area',
  numeric: 'numeric',
  year: 'year',
  date: 'date',
} as const;
export type CustomFieldType = (typeof CustomFieldType)[keyof typeof CustomFieldType];

/** Further kinds that only the fixed fields of equipment use. */
export const CoreFieldType = {
  list: 'list',
  file: 'file',
  tags: 'tags',
  modalList: 'modal-list',
  limits: 'limits',
} as const;
export type CoreFieldType = (typeof CoreFieldType)[keyof typeof CoreFieldType];

/** The room in pixels that each kind of input takes in a form. */
export const CUSTOM_FIELD_INPUT_HEIGHTS: Record<CustomFieldType, number> = {
  text: 74,
  'text-area': 136,
  numeric: 74,
  year: 74,
  date: 74,
};

/** The value of one custom field on a record. */
export interface CustomFieldValue {
  /** Null until first saved. */
  customFieldValueId: number | null;
  customFieldId: number;
  valueNumeric: number | null;
  valueText: string | null;
  valueDate: string | number | null;
  type: CustomFieldType;
  /** One of the field's units. */
  unit: string | null;
}

export const INVALID_TAG_CHARACTERS_PATTERN = /[/^$.|?*+[\](){}<>\\]/;
export const TAG_CHARACTERS_MESSAGE =
  'Tags cannot contain the following characters: / ^ $ . | ? * + [ ] ( ) { } < > \\';
export const INVALID_NAME_CHARACTERS_PATTERN = /[\^$?*+]/;
export const EQUIPMENT_NAME_CHARACTERS_MESSAGE = 'Equipment name cannot contain the following characters: ^ $ ? * +';
export const TASK_NAME_CHARACTERS_MESSAGE = 'Task name cannot contain the following characters: ^ $ ? * +';
export const INVALID_CHARACTERS_MESSAGE = 'Contains invalid characters';

/** Where each kind of value is kept. */
const valueField = {
  text: 'valueText',
  'text-area': 'valueText',
  numeric: 'valueNumeric',
  year: 'valueNumeric',
  date: 'valueDate',
} as const satisfies Record<CustomFieldType, keyof CustomFieldValue>;

export class CustomFieldValueHelper {
  static createCustomFieldValue(
    customFieldId: number,
    type: CustomFieldType,
    unit: string | null = null,
  ): CustomFieldValue {
    return {
      customFieldValueId: null,
      customFieldId,
      valueNumeric: null,
      valueText: null,
      valueDate: null,
      type,
      unit,
    };
  }

  static readCustomFieldValue(value: CustomFieldValue): string | number | null {
    return value[valueField[value.type]] ?? null;
  }

  /** A kind of value that this version does not know is left as it is. */
  static populateCustomFieldValue(value: CustomFieldValue, input: string | number | null, unit?: string | null): void {
    const field = valueField[value.type] as (typeof valueField)[CustomFieldType] | undefined;
    Object.assign(value, field && { [field]: input }, unit && { unit });
  }
}

/** Reads the units of a field, one text in which they are joined by "|". */
export class UnitHelper {
  static parseUnits(units: string | null | undefined): string[] {
    return (units ?? '')
      .split('|')
      .map(unit => unit.trim())
      .filter(Boolean);
  }

  static isDistanceUnitField(units: string | null | undefined): boolean {
    return UnitHelper.parseUnits(units).some(unit => unit === 'km' || unit === 'miles');
  }

  static getDefaultUnit(units: string | null | undefined, useMiles: boolean): string | null {
    const choices = UnitHelper.parseUnits(units);
    if (choices.length > 1 && UnitHelper.isDistanceUnitField(units)) {
      return useMiles ? 'miles' : 'km';
    }
    return choices[0] ?? null;
  }

  static buildUnitOptions(units: string | null | undefined): { value: string; label: string }[] {
    return UnitHelper.parseUnits(units).map(unit => ({ value: unit, label: unit }));
  }
}
