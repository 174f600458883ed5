/*
 * Checks which sections and fields the editor lays out for new and saved items, and that
 * incomplete data from the server still gives a valid form. Each case puts its state in place
 * before it asks TestBed for the service, which then reads that state.
 */
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { holdState } from '../../../testing/stand-ins';
import type { Equipment, EquipmentCategory } from '../equipment';
import { EquipmentTreeBuildingService } from './equipment-tree-building-service';

/**
 * The parentTypeId has to equal Configuration.EQUIPMENT_PARENT_TYPE_ID, or buildFormStructure
 * would filter the field out.
 */
const customField = (customFieldId: number, groupingName: string) => ({
  ...{ customFieldId, groupingName, parentTypeId: 4 },
  ...{ label: `${customFieldId}`, variableMapping: `own${customFieldId}`, type: 'text' },
});

function layOut(appName: string, item: Partial<Equipment>, category: Partial<EquipmentCategory> | null) {
  const customFields = [customField(1, 'Zone'), customField(2, 'Asset data'), customField(3, 'Key Information')];
  holdState({ appName, customFieldState: { customFields }, organisationState: { supplierLabel: 'Contractor' } });
  const builder = TestBed.inject(EquipmentTreeBuildingService);
  const structure = builder.buildFormStructure();
  const shown = builder.showHideSectionFields(item as Equipment, category as EquipmentCategory, structure);
  // The last label is enough to show whether an own field was appended: "Key information" ends in
  // "Tags" without one and in "3" with field 3.
  return shown.sections.map(({ id, fields }) => [id, fields.at(-1)!.label]);
}

it('shows of a new item what its category gives it, and of a saved one what it has', () => {
  const fixed = [
    ['photo', 'Photo'],
    ['identification', 'Serial Number'],
    ['ownership', 'Date of purchase/leased/hired'],
    ['qrcode', 'QR Code'],
  ];
  // Field 4 has no definition in the state, so it must not appear anywhere.
  const category = { categoryCustomFields: [1, 2, 3, 4].map(customFieldId => ({ customFieldId })) };
  expect(layOut('Kelvo', { plantId: 0 }, null)).toEqual([['keyinformation', 'Tags'], ...fixed]);
  expect(layOut('Kelvo', { plantId: 0 }, category)).toEqual([
    ['keyinformation', '3'],
    ...fixed,
    ['assetdata', '2'],
    ['zone', '1'],
  ]);
  // With plantId 5 the item's own list counts: field 1 shows, while 2 and 3 stay hidden although
  // the category names them. The edition brings in the limits, which come after "zone".
  const customFields = [{ customFieldId: 1 }] as Equipment['customFields'];
  expect(layOut('Ostrel', { plantId: 5, customFields }, category)).toEqual([
    ['keyinformation', 'Tags'],
    ...fixed,
    ['zone', '1'],
    ['limits', 'Entity Limits'],
  ]);
});

it('lets an item be edited whose category came without its name', () => {
  // Null custom fields and a null organisation must both be tolerated while the structure is
  // built.
  holdState({ customFieldState: { customFields: null }, organisationState: null });
  const builder = TestBed.inject(EquipmentTreeBuildingService);
  const item = { plantId: 5, name: 'Crane', plantCategoryId: 7, plantCategoryName: null } as unknown as Equipment;
  expect(builder.initForm(builder.buildFormStructure(), item, false).valid).toBe(true);
});
