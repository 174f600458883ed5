import type { Attachment } from '../services/attachment';
import type { CustomFieldValue } from '../store/custom-field-value';
import type { Tag } from '../tasks/task';

/** A machine, fridge, vehicle or other asset of the organisation; the server calls it a plant. */
export interface Equipment {
  /** 0 until saved. */
  plantId: number;
  organisationId: number;
  name: string;
  make?: string;
  model?: string;
  description: string;
  plantCategoryId: number | null;
  plantCategoryName: string;
  status: EquipmentStatus;
  statusReason?: EquipmentStatusReason | null;
  ownership: EquipmentOwnership | null;
  /** Whom it is bought, hired or leased from. */
  ownershipSupplierId: number | null;
  dateOfOwnership: number | null;
  systemId: string;
  externalId: string | null;
  serialNumber: string;
  vin?: string;
  licensePlateNumber?: string;
  /** The QR code on the item. */
  linkingCode?: string | null;
  /** Which of its identifiers people know it by. */
  primaryIdName?: EquipmentPrimaryIdName;
  primaryIdValue?: string;
  /** The remote temperature sensor in it, and whether that delivers readings. */
  sensorId: string | null;
  sensorActive: boolean;
  entityLimit: EntityLimit | null;
  customFields?: EquipmentCustomFieldValue[] | null;
  /** The first one is the item's photo. */
  attachments?: Attachment[] | null;
  /** Tag ids joined by "|": how changed tags are sent; `tagItems` is how they arrive. */
  tags: string;
  tagItems: Tag[] | null;
  resources: unknown[];
  maintenanceFrequencyIntervalId: number;
  maintenanceFrequencyValue: number;
  maintenanceFrequencyValueIntervalName: string;
  maintainedBySupplierName: string;
  whenLastModified: number | null;
  /** This user may edit all of its details. */
  createdByUserId?: number;
  /** Where it was last seen, when, and by whom. */
  latitude?: number | null;
  longitude?: number | null;
  whenLocationLastModified?: number;
  locationLastModifiedByUserId?: string;
  lastLocationFormInstanceId?: number | null;
  derivedAddress?: string;
}

export const EquipmentStatusLabel = {
  inactive: 'Inactive',
  active: 'Active',
  outOfService: 'Out of Service',
  archived: 'Archived',
} as const;
export type EquipmentStatus = keyof typeof EquipmentStatusLabel;

export const EquipmentStatusReasonLabels = {
  underMaintenance: 'Under maintenance',
  damaged: 'Damaged',
  criticalFault: 'Critical fault',
} as const;
export type EquipmentStatusReason = keyof typeof EquipmentStatusReasonLabels;

/** What an item can be known by; the icons are files. */
export const primaryIdOptions = [
  { value: 'systemId', label: 'System ID', iconName: 'system-id' },
  { value: 'externalId', label: 'External ID', iconName: 'ext-id' },
  { value: 'linkingCode', label: 'QR code', iconName: 'qr_code' },
  { value: 'serialNumber', label: 'Serial number', iconName: 'serial-no' },
  { value: 'vin', label: 'VIN', iconName: 'vin' },
  { value: 'licensePlateNumber', label: 'License Plate Number', iconName: 'rego_no' },
] as const;
export type EquipmentPrimaryIdName = (typeof primaryIdOptions)[number]['value'];

export const ownershipOptions = [
  { value: 'Owned', label: 'Owned' },
  { value: 'Hired', label: 'Hired' },
  { value: 'Leased', label: 'Leased' },
] as const;
export type EquipmentOwnership = (typeof ownershipOptions)[number]['value'];

/** Limits for readings, in the unit of the readings. */
export interface EntityLimit {
  /** Null until saved. */
  entityLimitId?: number | null;
  /** Nothing beyond these two can be entered. */
  upperLimit: number;
  lowerLimit: number;
  /** Beyond these two a reading is acceptable only with a warning. */
  upperWarning: number;
  lowerWarning: number;
  upperWarningMessage: string;
  lowerWarningMessage: string;
  /** Beyond these two a reading is rejected. */
  upperAutoRejectThreshold: number | null;
  lowerAutoRejectThreshold: number | null;
  upperAutoRejectMessage: string;
  lowerAutoRejectMessage: string;
  unitSymbol?: string;
  unitName?: string;
  showAsSlider: boolean;
  warningEmailList?: string;
}

/** The server adds where the definition of the field puts it. */
export type EquipmentCustomFieldValue = CustomFieldValue & { groupingName?: string; variableMapping?: string };

/** Categories form a tree. */
export interface EquipmentCategory {
  plantCategoryId: number;
  name: string;
  /** Null at the root. */
  parentCategoryId: number | null;
  // what a new item of the category starts with
  primaryIdName: EquipmentPrimaryIdName | null;
  entityLimit: EntityLimit | null;
  categoryCustomFields: { customFieldId: number }[] | null;
  quickAccess: EquipmentQuickAccess[] | null;
}

/** A shortcut on the page of each item; one to a form names its initial form id. */
export interface EquipmentQuickAccess {
  parentTypeId: number;
  parentId: number;
  formName: string | null;
  /** Shown in place of the form's name. */
  displayName?: string | null;
  sequence: number;
}

/** The order in which a form asks for the items of a category. */
export interface EquipmentSequence {
  plantSequenceId: number;
  plants: { plantId: number; sequence: number | null; name: string }[];
}
