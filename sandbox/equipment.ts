import type { CustomField } from '../src/app/equipment/custom-field';
import type {
  Equipment,
  EquipmentCategory,
  EquipmentCustomFieldValue,
  EquipmentSequence,
} from '../src/app/equipment/equipment';
import type { Calls } from './call.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import {
  categorySketches,
  customFieldSketches,
  type EquipmentSketch,
  equipmentSketches,
} from './equipment-sketches.ts';

const DAY = 24 * 3_600_000;
const LARGEST_REGISTER = 5000;

const equipmentParentType = 4;
const formParentType = 15;

/** The app learns of these only for its own organisation, so their records do not name it. */
type Owned<T> = T & { organisationId: number };

export function makeEquipment(organisation: DemoOrganisation) {
  const customFields = makeCustomFields(organisation);
  const equipmentCategories = makeCategories(organisation, customFields);
  const equipments = makeItems(organisation, equipmentCategories, customFields);
  const equipmentSequences = makeSequences(organisation, equipments);
  return { customFields, equipmentCategories, equipments, equipmentSequences };
}

const makeCustomFields = ({ organisationId, firstId, edition }: DemoOrganisation): Owned<CustomField>[] =>
  customFieldSketches[edition].map((sketch, index) => ({
    customFieldId: firstId + index,
    organisationId,
    parentTypeId: equipmentParentType,
    unit: null,
    precision: 0,
    groupingName: 'Details',
    skipGenericCustomFieldTemplate: false,
    ...sketch,
  }));

const makeCategories = (
  { organisationId, firstId, edition }: DemoOrganisation,
  customFields: CustomField[],
): Owned<EquipmentCategory>[] =>
  categorySketches[edition].map(({ name, within, limits, fields = [], form }, index) => ({
    plantCategoryId: firstId + index,
    organisationId,
    name,
    parentCategoryId: within === undefined ? null : firstId + within,
    primaryIdName: null,
    entityLimit: limits
      ? {
          entityLimitId: firstId + index,
          ...limits,
          lowerWarningMessage: 'Colder than it should be. Check again in ten minutes.',
          upperWarningMessage: 'Warmer than it should be. Check again in ten minutes.',
          lowerAutoRejectThreshold: null,
          lowerAutoRejectMessage: '',
          upperAutoRejectThreshold: null,
          upperAutoRejectMessage: '',
          unitName: 'Degrees Celsius',
          unitSymbol: '°C',
          showAsSlider: false,
        }
      : null,
    categoryCustomFields: customFields
      .filter(({ variableMapping }) => fields.includes(variableMapping))
      .map(({ customFieldId }) => ({ customFieldId })),
    quickAccess: form ? [{ parentTypeId: formParentType, parentId: form[0], formName: form[1], sequence: 1 }] : [],
  }));

function makeItems(
  organisation: DemoOrganisation,
  categories: EquipmentCategory[],
  customFields: CustomField[],
): Equipment[] {
  const { organisationId, firstId, edition, size, users, now } = organisation;
  const sketches = equipmentSketches[edition];

  const makeItem = (index: number, { category, ...sketch }: EquipmentSketch): Equipment => {
    const plantId = firstId + index;
    const { plantCategoryId, name: plantCategoryName, entityLimit, categoryCustomFields } = categories[category];
    const ownFields = customFields.filter(({ customFieldId }) =>
      categoryCustomFields.some(field => field.customFieldId === customFieldId),
    );
    const item: Equipment = {
      plantId,
      organisationId,
      description: '',
      plantCategoryId,
      plantCategoryName,
      status: 'active',
      statusReason: null,
      ownership: 'Owned',
      ownershipSupplierId: sketch.ownership ? firstId + 2 : null,
      dateOfOwnership: now - (200 + (index % 900)) * DAY,
      systemId: `EQ-${String(index + 1).padStart(4, '0')}`,
      externalId: null,
      serialNumber: '',
      linkingCode: index % 3 === 1 || sketch.primaryIdName === 'linkingCode' ? `Q${plantId}` : null,
      primaryIdName: 'systemId',
      sensorId: null,
      sensorActive: false,
      entityLimit: entityLimit && { ...entityLimit, entityLimitId: plantId },
      customFields: ownFields.map((field, place) => demoValue(field, plantId * 4 + place, now)),
      attachments: [],
      tags: '',
      tagItems: [],
      resources: [],
      maintenanceFrequencyIntervalId: 4,
      maintenanceFrequencyValue: 1,
      maintenanceFrequencyValueIntervalName: '1 Year(s)',
      maintainedBySupplierName: 'Internal',
      whenLastModified: now - (1 + (index % 60)) * DAY,
      createdByUserId: users[0].userId,
      ...sketch,
    };
    return { ...item, primaryIdValue: String(item[item.primaryIdName!] ?? '') };
  };

  return Array.from({ length: size === 'large' ? LARGEST_REGISTER : sketches.length }, (_, index) => {
    const sketch = sketches[index % sketches.length];
    const round = Math.floor(index / sketches.length);
    const { name, sensorId } = sketch;
    return makeItem(
      index,
      round ? { ...sketch, name: `${name} ${round + 1}`, sensorId: sensorId && `${sensorId}-${round}` } : sketch,
    );
  });
}

function demoValue(field: CustomField, customFieldValueId: number, now: number): EquipmentCustomFieldValue {
  const { customFieldId, type, unit, groupingName, variableMapping } = field;
  const numbers = { year: 2014 + (customFieldValueId % 11), numeric: 320 + ((customFieldValueId * 173) % 9000) };
  return {
    customFieldValueId,
    customFieldId,
    type,
    unit: unit?.split('|')[0] ?? null,
    valueNumeric: type === 'year' || type === 'numeric' ? numbers[type] : null,
    valueText: type === 'text' ? 'R290' : null,
    valueDate: type === 'date' ? now + (5 + (customFieldValueId % 120)) * DAY : null,
    groupingName,
    variableMapping,
  };
}

/** The first round past everything that has limits, in the order in which one walks past it. */
function makeSequences({ organisationId, firstId, edition }: DemoOrganisation, items: Equipment[]) {
  const measured = items.slice(0, equipmentSketches[edition].length).filter(({ entityLimit }) => entityLimit);
  const round: Owned<EquipmentSequence> = {
    plantSequenceId: firstId,
    organisationId,
    plants: measured.map(({ plantId, name }, index) => ({ plantId, name, sequence: index + 1 })),
  };
  return [round];
}

export const equipmentCalls: Calls = {
  'GET /api/plants': ({ world, organisationId }) =>
    world.equipments.filter(item => item.organisationId === organisationId),

  'GET /api/organisations/searchQRCode': ({ world, organisationId, user, query }) => {
    const equipment = world.equipments.find(
      item => item.organisationId === organisationId && item.linkingCode === query.qrCodeId,
    );
    if (equipment && query.updateLocation && query.latitude && query.longitude) {
      equipment.latitude = Number(query.latitude);
      equipment.longitude = Number(query.longitude);
      equipment.whenLocationLastModified = Date.now();
      equipment.locationLastModifiedByUserId = String(user.userId);
    }
    return equipment ? { equipment } : {};
  },

  'GET /api/plantCategories': ({ world, organisationId }) =>
    world.equipmentCategories.filter(category => category.organisationId === organisationId),

  'GET /api/plantSequences': ({ world, organisationId, query }) =>
    world.equipmentSequences
      .filter(sequence => sequence.organisationId === organisationId)
      .map(sequence => (query.includePlants === 'true' ? sequence : { ...sequence, plants: [] })),

  'GET /api/customFields': ({ world, organisationId, query }) =>
    world.customFields.filter(
      field =>
        field.organisationId === organisationId && (!query.parentTypeId || field.parentTypeId === +query.parentTypeId),
    ),
};
