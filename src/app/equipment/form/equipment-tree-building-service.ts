/*
 * Turns the fixed field definitions and the organisation's custom fields into the sections of the
 * equipment editor, and an item into the form behind them. buildFormStructure gives everything
 * possible, showHideSectionFields narrows that to one item, and initForm makes the controls,
 * sorted into one group per page. The service keeps no state of its own beyond the store that it
 * reads. Section ids tie the steps together: they decide where custom fields land and which group
 * holds a control.
 */
import { inject, Injectable } from '@angular/core';
import { FormControl, FormGroup, type ValidatorFn } from '@angular/forms';
import { AppStore } from '../../store/app-store';
import { Configuration } from '../../store/configuration';
import { CoreFieldType, CustomFieldValueHelper, UnitHelper } from '../../store/custom-field-value';
import { editionOf } from '../../store/edition';
import { CustomFieldConverter } from '../custom-field-converter';
import type { Equipment, EquipmentCategory } from '../equipment';
import { EQUIPMENT_CORE_FIELDS, type EquipmentFormField, type EquipmentFormStructure } from '../equipment-core-fields';

/** One for each page of the editor; "other" holds every section that has no page of its own. */
export const equipmentFormGroups = ['keyinformation', 'photo', 'other', 'qrcode'] as const;
export type EquipmentFormGroupName = (typeof equipmentFormGroups)[number];
export type EquipmentFormGroup = FormGroup<Record<string, FormControl>>;
/**
 * The groups are fixed, but the controls inside are known only at run time, so a misspelt control
 * name is not caught by the compiler.
 */
export type EquipmentForm = FormGroup<Record<EquipmentFormGroupName, EquipmentFormGroup>>;

/** Lays out what an organisation keeps about its equipment. */
@Injectable({ providedIn: 'root' })
export class EquipmentTreeBuildingService {
  private readonly store = inject(AppStore);

  /** All there can be: the fixed fields, and the organisation's own under the titles that it gave them. */
  buildFormStructure(customFields = this.store.getState().customFieldState.customFields): EquipmentFormStructure {
    // An empty label falls back too, which ?? would not do.
    const supplierLabel = this.store.getState().organisationState?.supplierLabel || 'Supplier';
    // Sections and their field arrays are copied, because custom fields are pushed into them
    // below; otherwise EQUIPMENT_CORE_FIELDS would grow with each call.
    const sections = EQUIPMENT_CORE_FIELDS.sections.map(section => ({
      ...section,
      fields: section.fields.map(field =>
        field.formControlName === 'supplier' ? { ...field, label: supplierLabel } : field,
      ),
    }));
    // Sorting by title sets the order of the added sections. The sort is stable, so fields under
    // the same title keep the order in which they came.
    const ownFields = (customFields ?? [])
      .filter(({ parentTypeId }) => parentTypeId === Configuration.EQUIPMENT_PARENT_TYPE_ID)
      .map(field => ({ field, title: field.groupingName || 'Details' }))
      .sort((one, other) => one.title.localeCompare(other.title));
    for (const { field, title } of ownFields) {
      // Matching by id rather than title lets "Key Information" join the fixed section
      // "keyinformation". Titles that differ only in case or spaces share one section, which bears
      // the title met first.
      const id = toSectionId(title);
      let section = sections.find(section => section.id === id);
      if (!section) sections.push((section = { id, title, fields: [] }));
      section.fields.push(CustomFieldConverter.convertCustomFieldToFormField(field));
    }
    // Limits are moved behind the sections just added; the others keep their order.
    const isLast = ({ id }: { id: string }) => id === 'limits';
    return { sections: [...sections.filter(section => !isLast(section)), ...sections.filter(isLast)] };
  }

  /** What there is of it for an item: for a new one its category decides, for a saved one the fields that it has. */
  showHideSectionFields(
    equipment: Equipment,
    category: EquipmentCategory | null,
    { sections }: EquipmentFormStructure,
    offersLimits = true,
  ): EquipmentFormStructure {
    // A plantId of 0 marks a new item. Without a category, or with a null list, the set below is
    // empty and no custom field is shown.
    const customFields = equipment.plantId ? equipment.customFields : category?.categoryCustomFields;
    const customFieldIds = new Set(customFields?.map(({ customFieldId }) => customFieldId));
    // Limits show when the item, or for a new one its category, has some. The edition "ostrel"
    // shows them even without any, unless the caller turns that off.
    const hasLimits =
      !!(equipment.plantId ? equipment : category)?.entityLimit ||
      (offersLimits && editionOf(this.store.getState()) === 'ostrel');
    // Limits follow their own rule first; a fixed field that is not always displayed has no id to
    // be found in the set and stays hidden.
    const isShown = ({ type, alwaysDisplayed, customFieldId }: EquipmentFormField) =>
      type === CoreFieldType.limits ? hasLimits : alwaysDisplayed || customFieldIds.has(customFieldId!);
    // Filtering makes new arrays, so the full structure can be used again for another category.
    // Sections left without fields are dropped.
    return {
      sections: sections
        .map(section => ({ ...section, fields: section.fields.filter(isShown) }))
        .filter(({ fields }) => fields.length),
    };
  }

  /** Holds what the item has; nothing in it counts as changed. */
  initForm({ sections }: EquipmentFormStructure, equipment: Equipment, useMiles: boolean): EquipmentForm {
    // Every group gets its own object, even if no section fills it, so that form.controls.other
    // can be relied on.
    const groups = Object.fromEntries(equipmentFormGroups.map(name => [name, {} as Record<string, FormControl>]));
    for (const { id, fields } of sections) {
      const controls = groups[this.getFormSectionName(id)];
      for (const field of fields) {
        const { formControlName: name, customFieldId, unit } = field;
        const stored = customFieldId && equipment.customFields?.find(value => value.customFieldId === customFieldId);
        // A custom field without a stored value starts as null, by way of readCoreValue.
        const value = stored ? CustomFieldValueHelper.readCustomFieldValue(stored) : readCoreValue(equipment, field);
        controls[name] = new FormControl(value, validatorsOf(field));
        // The unit is a control beside the value: a field with the control "depth" gets
        // "depth_unit". The stored unit wins, and the default for the user's system is taken when
        // it is missing or empty.
        if (customFieldId && unit) {
          const storedUnit = stored && stored.unit;
          controls[`${name}_unit`] = new FormControl(storedUnit || UnitHelper.getDefaultUnit(unit, useMiles));
        }
      }
    }
    return new FormGroup(
      Object.fromEntries(
        equipmentFormGroups.map(name => [name, new FormGroup(groups[name])]),
      ) as EquipmentForm['controls'],
    );
  }

  /** The group of the form that holds a section. */
  getFormSectionName(sectionId: string): EquipmentFormGroupName {
    // Thus "qrcode" has a group of its own, while "ownership" and "limits" land in "other".
    return equipmentFormGroups.find(name => name === sectionId) ?? 'other';
  }

  /** What a new item takes over from its category; after another one, what the user has chosen instead stays. */
  inheritValuesFromSelectedCategory(
    { primaryIdName, entityLimit }: EquipmentCategory,
    form: EquipmentForm,
    former?: EquipmentCategory | null,
  ): void {
    // The form must have been built from a structure that contains both primaryIdName and the
    // limits; with a control missing, setValue below would throw.
    const { controls } = form.controls.other;
    // Suppose the former category gave "vin". If the control still says "vin", the new category's
    // choice replaces it; if the user has switched to "externalId", that stays. Without a former
    // category it is always replaced. An unset choice counts as "systemId" on both sides.
    if (!former || controls['primaryIdName'].value === (former.primaryIdName || 'systemId')) {
      controls['primaryIdName'].setValue(primaryIdName || 'systemId');
      controls['primaryIdName'].markAsDirty();
    }
    controls['entityLimits'].setValue(entityLimit ?? null);
    controls['entityLimits'].markAsDirty();
  }

  /** The way to a category from the root, as in "Kitchen \ Fridges \ Walk-in". */
  buildBreadcrumbDisplay(plantCategoryId: number | null, categories: readonly EquipmentCategory[] | null): string {
    const path: EquipmentCategory[] = [];
    const find = (id: number | null) => categories?.find(category => category.plantCategoryId === id);
    // Climbs from the category to the root, putting each parent in front. It stops at a null
    // parent, at one that is not in the list, or at one already in the path, which keeps a
    // circular tree from looping forever. An unknown id or a null list gives an empty string.
    for (let next = find(plantCategoryId); next && !path.includes(next); next = find(next.parentCategoryId)) {
      path.unshift(next);
    }
    return path.map(({ name }) => name).join(' \\ ');
  }
}

const toSectionId = (title: string) => title.toLowerCase().replace(/\s/g, '');

/** Where a control does not simply hold the field that it is for. */
const coreValues: Partial<Record<string, (equipment: Equipment) => unknown>> = {
  // 0 becomes null, since checkRequired would take 0 for a value.
  plantCategoryId: ({ plantCategoryId }) => plantCategoryId || null,
  tags: ({ tagItems }) => tagItems ?? [],
  // The form holds one photo, not the list; an empty list gives null.
  attachments: ({ attachments }) => attachments?.[0] ?? null,
  primaryIdName: ({ primaryIdName }) => primaryIdName || 'systemId',
  entityLimits: ({ entityLimit }) => entityLimit ?? null,
};

function readCoreValue(equipment: Equipment, { customFieldId, variableMapping }: EquipmentFormField): unknown {
  // A custom field's variableMapping must not be looked up on the item, where it might match an
  // unrelated property.
  if (customFieldId) return null;
  const read = coreValues[variableMapping];
  return read ? read(equipment) : (equipment[variableMapping as keyof Equipment] ?? null);
}

/**
 * Blank text and an empty array count as missing, as both end up as an empty string; 0 and false
 * count as values.
 */
const checkRequired: ValidatorFn = ({ value }) => (String(value ?? '').trim() ? null : { required: true });

function validatorsOf({ isRequired, regexValidationString }: EquipmentFormField): ValidatorFn[] {
  const validators = isRequired ? [checkRequired] : [];
  if (!regexValidationString) return validators;
  // The pattern describes what must not occur, so a match is the error. Having no flags, it
  // carries no position from one test to the next and can be shared by all checks of the control.
  const forbidden = new RegExp(regexValidationString);
  return [...validators, ({ value }) => (forbidden.test(value ?? '') ? { invalidCharacters: true } : null)];
}
