import {
  CoreFieldType,
  CustomFieldType,
  EQUIPMENT_NAME_CHARACTERS_MESSAGE,
  INVALID_NAME_CHARACTERS_PATTERN,
} from '../store/custom-field-value';
import type { Equipment } from './equipment';

export interface EquipmentFormField {
  label: string;
  formControlName: string;
  /** The field of the equipment that it edits, or the key of a custom field; the limits go by a name of their own. */
  variableMapping: string;
  type: CustomFieldType | CoreFieldType;
  /** Name of the option list that the form supplies. */
  options?: string;
  isRequired: boolean;
  placeholder: string;
  /** Whatever the category. */
  alwaysDisplayed: boolean;
  /** The form draws the field with a control of its own. */
  skipGenericCustomFieldTemplate: boolean;
  unit: string | null;
  /** Of a custom field only. */
  customFieldId?: number;
  precision?: number;
  regexValidationString?: string;
  validationErrorMessage?: string;
}

export interface EquipmentFormSection {
  id: string;
  title: string;
  fields: EquipmentFormField[];
}

export interface EquipmentFormStructure {
  sections: EquipmentFormSection[];
}

const section = (id: string, title: string, fields: EquipmentFormField[]): EquipmentFormSection => ({
  id,
  title,
  fields,
});

const field = (
  label: string,
  formControlName: string,
  variableMapping: keyof Equipment | 'entityLimits',
  type: EquipmentFormField['type'],
  more: Partial<EquipmentFormField>,
): EquipmentFormField => ({
  label,
  formControlName,
  variableMapping,
  type,
  isRequired: false,
  placeholder: '',
  alwaysDisplayed: true,
  skipGenericCustomFieldTemplate: false,
  unit: null,
  ...more,
});

/** The fixed part of the equipment form; the organisation's custom fields join a copy of it. */
export const EQUIPMENT_CORE_FIELDS: EquipmentFormStructure = {
  sections: [
    section('keyinformation', 'Key information', [
      field('Make', 'make', 'make', CustomFieldType.text, { placeholder: 'Make' }),
      field('Model', 'model', 'model', CustomFieldType.text, { placeholder: 'Model' }),
      field('Name', 'name', 'name', CustomFieldType.text, {
        isRequired: true,
        placeholder: 'Name',
        regexValidationString: INVALID_NAME_CHARACTERS_PATTERN.source,
        validationErrorMessage: EQUIPMENT_NAME_CHARACTERS_MESSAGE,
      }),
      field('Category', 'categoryId', 'plantCategoryId', CustomFieldType.numeric, {
        isRequired: true,
        skipGenericCustomFieldTemplate: true,
      }),
      field('Select category', 'categoryName', 'plantCategoryName', CustomFieldType.text, {
        options: 'categories',
        placeholder: 'Category',
        skipGenericCustomFieldTemplate: true,
      }),
      field('Tags', 'tags', 'tags', CoreFieldType.tags, { placeholder: 'Tags', skipGenericCustomFieldTemplate: true }),
    ]),
    section('photo', 'Photo', [
      field('Photo', 'attachments', 'attachments', CoreFieldType.file, {
        placeholder: 'Upload photo',
        skipGenericCustomFieldTemplate: true,
      }),
    ]),
    section('identification', 'Identification', [
      field('Choose primary ID', 'primaryIdName', 'primaryIdName', CoreFieldType.list, {
        options: 'primaryIdOptions',
        placeholder: 'Primary ID',
      }),
      field('External ID', 'externalId', 'externalId', CustomFieldType.text, { placeholder: 'External ID' }),
      field('Serial Number', 'serialNumber', 'serialNumber', CustomFieldType.text, { placeholder: 'Serial Number' }),
    ]),
    section('ownership', 'Ownership', [
      field('Ownership', 'ownership', 'ownership', CoreFieldType.list, {
        options: 'ownershipOptions',
        placeholder: 'Ownership',
      }),
      field('Supplier', 'supplier', 'ownershipSupplierId', CoreFieldType.modalList, {
        options: 'suppliers',
        placeholder: 'Supplier',
      }),
      field('Date of purchase/leased/hired', 'purchaseDate', 'dateOfOwnership', CustomFieldType.date, {
        placeholder: 'Date',
      }),
    ]),
    section('limits', 'Limits & Warnings', [
      field('Entity Limits', 'entityLimits', 'entityLimits', CoreFieldType.limits, {
        placeholder: 'Entity Limits',
        alwaysDisplayed: false,
        skipGenericCustomFieldTemplate: true,
      }),
    ]),
    section('qrcode', 'QR Code', [
      field('QR Code', 'qrCode', 'linkingCode', CustomFieldType.text, {
        placeholder: 'QR Code',
        skipGenericCustomFieldTemplate: true,
      }),
    ]),
  ],
};
