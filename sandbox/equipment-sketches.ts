import type { CustomField } from '../src/app/equipment/custom-field';
import type { EntityLimit, Equipment } from '../src/app/equipment/equipment';
import { type DemoOrganisation, systemForms } from './demo-organisation.ts';

type ByEdition<T> = Record<DemoOrganisation['edition'], T>;
type Edges = Pick<EntityLimit, 'lowerLimit' | 'lowerWarning' | 'upperWarning' | 'upperLimit'>;

interface CategorySketch {
  name: string;
  /** Place of the category that holds it, which comes before it. */
  within?: number;
  limits?: Edges;
  /** Variables of the custom fields that its items have. */
  fields?: string[];
  /** Initial id and name of a form that its items open. */
  form?: [initialFormId: number, name: string];
}

export const categorySketches: ByEdition<CategorySketch[]> = {
  kelvo: [
    { name: 'Plant' },
    { name: 'Earthmoving', within: 0, fields: ['year', 'hours'], form: [systemForms.dailyPrestart, 'Daily pre-start'] },
    { name: 'Lifting', within: 0, fields: ['year', 'hours', 'nextService'] },
    { name: 'Power and air', within: 0, fields: ['hours', 'nextService'] },
    { name: 'Vehicles', fields: ['year', 'odometer'] },
    { name: 'Hand tools' },
    { name: 'Concrete curing', limits: { lowerLimit: -10, lowerWarning: 5, upperWarning: 32, upperLimit: 60 } },
  ],
  ostrel: [
    { name: 'Refrigeration' },
    {
      name: 'Chillers',
      within: 0,
      fields: ['refrigerant', 'nextService'],
      limits: { lowerLimit: -10, lowerWarning: 0, upperWarning: 5, upperLimit: 25 },
    },
    {
      name: 'Freezers',
      within: 0,
      fields: ['refrigerant', 'nextService'],
      limits: { lowerLimit: -40, lowerWarning: -25, upperWarning: -15, upperLimit: 10 },
    },
    {
      name: 'Hot holding',
      fields: ['nextService'],
      limits: { lowerLimit: 0, lowerWarning: 60, upperWarning: 95, upperLimit: 120 },
    },
    { name: 'Cleaning', fields: ['nextService'] },
    { name: 'Timed Sensors', limits: { lowerLimit: -10, lowerWarning: 0, upperWarning: 5, upperLimit: 25 } },
  ],
};

type CustomFieldSketch = Pick<CustomField, 'variableMapping' | 'label' | 'type'> & Partial<CustomField>;

export const customFieldSketches: ByEdition<CustomFieldSketch[]> = {
  kelvo: [
    { variableMapping: 'year', label: 'Year of manufacture', type: 'year' },
    { variableMapping: 'hours', label: 'Hour meter', type: 'numeric', unit: 'h', precision: 1, groupingName: 'Use' },
    { variableMapping: 'odometer', label: 'Odometer', type: 'numeric', unit: 'km|miles', groupingName: 'Use' },
    { variableMapping: 'nextService', label: 'Next service', type: 'date', groupingName: 'Service' },
  ],
  ostrel: [
    { variableMapping: 'refrigerant', label: 'Refrigerant', type: 'text' },
    { variableMapping: 'nextService', label: 'Next service', type: 'date', groupingName: 'Service' },
  ],
};

export interface EquipmentSketch extends Partial<Equipment> {
  name: string;
  /** Place of its category. */
  category: number;
  /** Name of the symbol that its photo shows. */
  photo?: string;
}

export const equipmentSketches: ByEdition<EquipmentSketch[]> = {
  kelvo: [
    {
      name: 'Site generator',
      photo: 'bolt',
      category: 3,
      make: 'Voltane',
      model: 'G40',
      serialNumber: 'G40-88213',
    },
    {
      name: 'Tower crane',
      photo: 'precision_manufacturing',
      category: 2,
      make: 'Altura',
      model: 'TC 160',
      serialNumber: 'TC160-0417',
      primaryIdName: 'serialNumber',
      ownership: 'Hired',
    },
    {
      name: 'Excavator 8 t',
      photo: 'front_loader',
      category: 1,
      make: 'Okano',
      model: 'E8',
      serialNumber: 'E8-31877',
      primaryIdName: 'linkingCode',
    },
    {
      name: 'Excavator 20 t',
      description:
        'Works on the piers. The quick hitch takes the 600 and the 900 mm bucket; the tilting one needs its own pins, which hang in the container by the gate. Grease the slew ring every Monday, and call the workshop before the undercarriage is washed.',
      photo: 'front_loader',
      category: 1,
      make: 'Okano',
      model: 'E20',
      serialNumber: 'E20-50962',
    },
    {
      name: 'Padfoot roller',
      photo: 'agriculture',
      category: 1,
      make: 'Grunder',
      model: 'P70',
      serialNumber: 'P70-1203',
    },
    {
      name: 'Scissor lift',
      photo: 'elevator',
      category: 2,
      make: 'Liftwell',
      model: 'S10',
      serialNumber: 'S10-7740',
      status: 'outOfService',
      statusReason: 'underMaintenance',
    },
    {
      name: 'Ute, blue',
      photo: 'local_shipping',
      category: 4,
      make: 'Corran',
      model: 'Trail',
      licensePlateNumber: 'NHK482',
      primaryIdName: 'licensePlateNumber',
      ownership: 'Leased',
    },
    { name: 'Compressor', category: 3, make: 'Voltane', model: 'C88', serialNumber: 'C88-5521' },
    { name: 'Drop saw', photo: 'carpenter', category: 5, make: 'Brask', model: 'DS 300' },
    { name: 'Curing sensor, pier 3', category: 6, sensorId: 'K20417', sensorActive: true },
    { name: 'Curing box, test cubes', category: 6 },
    { name: 'Curing blanket, slab 2', category: 6 },
  ],
  ostrel: [
    { name: 'Dishwasher', photo: 'dishwasher_gen', category: 4, make: 'Rinsa', model: 'M2', serialNumber: 'M2-40128' },
    {
      name: 'Walk-in chiller',
      description: 'Raw meat on the lowest shelf. The door closes by itself only from the first half of its way.',
      photo: 'mode_cool',
      category: 1,
      make: 'Frostline',
      model: 'Coolroom 3',
      sensorId: 'M10231',
      sensorActive: true,
      primaryIdName: 'linkingCode',
    },
    { name: 'Salad bench', category: 1, make: 'Frostline', model: 'B18', serialNumber: 'B18-2209' },
    { name: 'Dairy fridge', photo: 'kitchen', category: 1, make: 'Frostline', model: 'F65', serialNumber: 'F65-1178' },
    {
      name: 'Chest freezer',
      photo: 'ac_unit',
      category: 2,
      make: 'Polara',
      model: 'C700',
      sensorId: 'K30558',
      sensorActive: true,
    },
    { name: 'Bain-marie', photo: 'soup_kitchen', category: 3, make: 'Calda', model: 'B4', serialNumber: 'B4-0935' },
    {
      name: 'Rice warmer',
      photo: 'rice_bowl',
      category: 3,
      make: 'Calda',
      model: 'R10',
      status: 'outOfService',
      statusReason: 'damaged',
    },
    { name: 'Delivery van cold box', category: 5, sensorId: 'K30561' },
  ],
};
