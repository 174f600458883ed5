import { CustomFieldType } from '../store/custom-field-value';
import type { CustomField } from './custom-field';
import type { EquipmentFormField } from './equipment-core-fields';

export class CustomFieldConverter {
  static convertCustomFieldToFormField(field: CustomField): EquipmentFormField {
    const { customFieldId, label, variableMapping, type, unit, precision, skipGenericCustomFieldTemplate } = field;
    return {
      label,
      placeholder: label,
      formControlName: variableMapping,
      variableMapping,
      type,
      isRequired: false,
      alwaysDisplayed: false,
      skipGenericCustomFieldTemplate: skipGenericCustomFieldTemplate ?? false,
      unit,
      customFieldId,
      precision: precision ?? undefined,
      ...(type === CustomFieldType.year && { options: 'years' }),
    };
  }
}
