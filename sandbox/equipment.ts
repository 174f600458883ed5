import type { CustomField } from '../src/app/equipment/custom-field';
import type {
  Equipment,
  EquipmentCategory,
  EquipmentCustomFieldValue,
  EquipmentSequence,
} from '../src/app/equipment/equipment';
import type { EquipmentChanges } from '../src/app/equipment/equipment-service';
import type { Attachment } from '../src/app/services/attachment';
import { upsert } from '../src/app/store/upsert.ts';
import { type Call, type Calls, Refusal } from './call.ts';
import { addSensor, removeSensor } from './dashboard.ts';
import type { DemoOrganisation } from './demo-organisation.ts';
import { photoAttachment } from './equipment-photos.ts';
import {
  categorySketches,
  customFieldSketches,
  type EquipmentSketch,
  equipmentSketches,
} from './equipment-sketches.ts';
import { idsIn, newId } from './ids.ts';

const DAY = 24 * 3_600_000;
const LARGEST_REGISTER = 5000;
const ROUNDS_WITH_SENSORS = 66;

const equipmentParentType = 4;
const formParentType = 15;

/** The app learns of these only for its own organisation, so their records do not name it. */
type Owned<T> = T & { organisationId: number };

export function makeEquipment(organisation: DemoOrganisation) {
  const customFields = makeCustomFields(organisation);
  const equipmentCategories = makeCategories(organisation, customFields);
  const equipments = makeItems(organisation, equipmentCategories, customFields);
  const equipmentSequences = makeSequences(organisation, equipments);
  const equipmentPhotos = makePhotos(organisation, equipments);
  return { customFields, equipmentCategories, equipments, equipmentSequences, equipmentPhotos };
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

  const makeItem = (index: number, { category, photo: _photo, ...sketch }: EquipmentSketch): Equipment => {
    const plantId = firstId + index;
    const { plantCategoryId, name: plantCategoryName, entityLimit, categoryCustomFields } = categories[category];
    const ownFields = customFields.filter(({ customFieldId }) =>
      categoryCustomFields!.some(field => field.customFieldId === customFieldId),
    );
    const item: Equipment = {
      ...blankItem(organisationId, plantId),
      plantCategoryId,
      plantCategoryName,
      ownership: 'Owned',
      ownershipSupplierId: sketch.ownership ? firstId + 2 : null,
      dateOfOwnership: now - (200 + (index % 900)) * DAY,
      systemId: `EQ-${String(index + 1).padStart(4, '0')}`,
      linkingCode: index % 3 === 1 || sketch.primaryIdName === 'linkingCode' ? `Q${plantId}` : null,
      entityLimit: entityLimit && { ...entityLimit, entityLimitId: plantId },
      customFields: ownFields.map((field, place) => demoValue(field, plantId * 4 + place, now)),
      whenLastModified: now - (1 + (index % 60)) * DAY - index * 60_000,
      createdByUserId: users[0].userId,
      ...lastSeen(organisation, index),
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
      round
        ? {
            ...sketch,
            name: `${name} ${round + 1}`,
            sensorId: sensorId && round < ROUNDS_WITH_SENSORS ? `${sensorId}-${round}` : null,
          }
        : sketch,
    );
  });
}

/** Spread over the sites; a few items have not been seen anywhere. */
function lastSeen({ sites, users, now }: DemoOrganisation, index: number): Partial<Equipment> {
  const site = index % 5 ? sites[index % sites.length] : undefined;
  if (!site?.longitude) return { latitude: null, longitude: null };
  return {
    latitude: site.latitude,
    longitude: site.longitude + index / 1e5,
    derivedAddress: site.address ?? undefined,
    whenLocationLastModified: now - (1 + (index % 60)) * DAY,
    locationLastModifiedByUserId: String(users[index % users.length].userId),
  };
}

const blankItem = (organisationId: number, plantId: number): Equipment => ({
  plantId,
  organisationId,
  name: '',
  description: '',
  plantCategoryId: null,
  plantCategoryName: '',
  status: 'active',
  statusReason: null,
  ownership: null,
  ownershipSupplierId: null,
  dateOfOwnership: null,
  systemId: `EQ-${plantId}`,
  externalId: null,
  serialNumber: '',
  linkingCode: null,
  primaryIdName: 'systemId',
  sensorId: null,
  sensorActive: false,
  entityLimit: null,
  customFields: [],
  attachments: [],
  tags: '',
  tagItems: [],
  resources: [],
  maintenanceFrequencyIntervalId: 4,
  maintenanceFrequencyValue: 1,
  maintenanceFrequencyValueIntervalName: '1 Year(s)',
  maintainedBySupplierName: 'Internal',
  whenLastModified: null,
});

/** Of what has one: the demo organisation's items are photographed, except for a few. */
const makePhotos = ({ organisationId, edition }: DemoOrganisation, items: Equipment[]): Attachment[] =>
  items.flatMap(({ plantId }, index) => {
    const sketches = equipmentSketches[edition];
    const { photo } = sketches[index % sketches.length];
    return photo ? [photoAttachment(photo, plantId, organisationId)] : [];
  });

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

/** With the files that belong to them. */
function withFiles({ world }: Call, items: Equipment[]): Equipment[] {
  const files = new Map<number, Attachment[]>();
  for (const file of world.attachments) {
    if (file.parentTypeId === equipmentParentType)
      files.set(file.parentId, [...(files.get(file.parentId) ?? []), file]);
  }
  return items.map(item => ({ ...item, attachments: files.get(item.plantId) ?? [] }));
}

function findItem({ world, organisationId }: Call, plantId: number): Equipment {
  const item = world.equipments.find(item => item.plantId === plantId && item.organisationId === organisationId);
  if (!item) throw new Refusal(404, 'There is no such equipment');
  return item;
}

function createItem({ world, organisationId, user }: Call, plantCategoryId: number | null | undefined): Equipment {
  const category = world.equipmentCategories.find(category => category.plantCategoryId === plantCategoryId);
  const plantId = newId();
  const item: Equipment = {
    ...blankItem(organisationId, plantId),
    createdByUserId: user.userId,
    primaryIdName: category?.primaryIdName ?? 'systemId',
  };
  world.equipments.push(item);
  return item;
}

function refuseTakenCode({ world }: Call, { plantId, linkingCode }: EquipmentChanges): void {
  const isTaken = world.equipments.some(item => item.plantId !== plantId && item.linkingCode === linkingCode);
  if (linkingCode && isTaken) throw new Refusal(400, 'This QR code is on another piece of equipment');
}

/** Takes over what was sent, and leaves everything else as it is. */
function change(call: Call, item: Equipment, { customFields, entityLimit, ...sent }: Partial<Equipment>): void {
  const { world, organisationId } = call;
  if (sent.sensorId === null) removeSensor(call, item);
  Object.assign(item, sent, { plantId: item.plantId, organisationId, whenLastModified: Date.now() });
  item.plantCategoryName =
    world.equipmentCategories.find(({ plantCategoryId }) => plantCategoryId === item.plantCategoryId)?.name ?? '';
  item.tagItems = world.tags.filter(({ tagId }) => idsIn(item.tags, '|').includes(tagId!));
  if (entityLimit !== undefined) {
    item.entityLimit = entityLimit && { ...entityLimit, entityLimitId: entityLimit.entityLimitId ?? newId() };
  }
  for (const value of customFields ?? []) {
    const { groupingName, variableMapping } = world.customFields.find(
      ({ customFieldId }) => customFieldId === value.customFieldId,
    )!;
    const saved = { ...value, groupingName, variableMapping, customFieldValueId: value.customFieldValueId ?? newId() };
    item.customFields = upsert(item.customFields ?? [], 'customFieldValueId', saved);
  }
  item.primaryIdValue = String(item[item.primaryIdName!] ?? '');
}

export const equipmentCalls: Calls = {
  'GET /api/plants': call => {
    const { world, organisationId, query } = call;
    const ours = world.equipments.filter(item => item.organisationId === organisationId);
    return withFiles(call, query.id ? ours.filter(({ plantId }) => plantId === Number(query.id)) : ours);
  },

  'POST /api/plants': call => {
    const sent = call.body as EquipmentChanges;
    refuseTakenCode(call, sent);
    const item = sent.plantId ? findItem(call, sent.plantId) : createItem(call, sent.plantCategoryId);
    change(call, item, sent);
    return withFiles(call, [item])[0];
  },

  'POST /api/plants/updateSensorActive': call => {
    const { plantId, sensorActive } = call.body as Pick<Equipment, 'plantId' | 'sensorActive'>;
    const item = Object.assign(findItem(call, plantId), { sensorActive });
    return withFiles(call, [item])[0];
  },

  'POST /api/sensorAdmin/addSensor': call => {
    const { serialNumber, plantId } = call.body as { serialNumber: string; plantId: number };
    return addSensor(call, findItem(call, plantId), serialNumber) && { serialNumber };
  },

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
