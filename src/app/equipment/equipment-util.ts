import type { FormGroup } from '@angular/forms';
import type { Form } from '../forms/engine/form';
import type { SensorReading } from '../reports/dashboard';
import { Configuration } from '../store/configuration';
import {
  type EntityLimit,
  type Equipment,
  type EquipmentCategory,
  type EquipmentQuickAccess,
  EquipmentStatusLabel,
} from './equipment';
import type { EquipmentFolder } from './equipment-entries';

const FULL_VOLTAGE = 3.6;
/** Of the sensors whose id begins with an "M". */
const FULL_VOLTAGE_OF_M = 2.8;

export class EquipmentUtil {
  /** A new item, with limits wide enough for any reading. */
  static createEquipment(organisationId: number): Equipment {
    return {
      plantId: 0,
      name: '',
      plantCategoryId: 0,
      plantCategoryName: '',
      status: 'active',
      ownership: null,
      ownershipSupplierId: null,
      dateOfOwnership: null,
      systemId: '',
      serialNumber: '',
      sensorActive: false,
      sensorId: null,
      maintenanceFrequencyIntervalId: 4,
      maintenanceFrequencyValue: 1,
      maintainedBySupplierName: 'Internal',
      maintenanceFrequencyValueIntervalName: '1 Year(s)',
      description: '',
      organisationId,
      resources: [],
      externalId: null,
      tags: '',
      tagItems: [],
      whenLastModified: null,
      entityLimit: {
        lowerLimit: -40,
        lowerWarning: 0,
        lowerWarningMessage: Configuration.EQUIPMENT_LOWER_WARNING_MESSAGE,
        upperLimit: 120,
        upperWarning: 100,
        upperWarningMessage: Configuration.EQUIPMENT_UPPER_WARNING_MESSAGE,
        lowerAutoRejectThreshold: null,
        lowerAutoRejectMessage: Configuration.EQUIPMENT_LOWER_AUTO_REJECT_MESSAGE,
        upperAutoRejectThreshold: null,
        upperAutoRejectMessage: Configuration.EQUIPMENT_UPPER_AUTO_REJECT_MESSAGE,
        showAsSlider: false,
      },
    };
  }

  /** Categories and items share one list. */
  static createDummyEquipmentFromCategory(category: EquipmentCategory): EquipmentFolder {
    return {
      isFolder: true,
      plantId: category.plantCategoryId,
      name: category.name,
      // some servers write 0 at the root
      plantCategoryId: category.parentCategoryId || null,
      plantCategoryName: category.name,
      serialNumber: '',
    };
  }

  /** Takes a control's value over into a record that holds only what the user has changed. */
  static insertIfValueIsDirty<Target extends object>(
    target: Target,
    formGroup: FormGroup,
    controlName: string | undefined,
    key = controlName,
  ): Target {
    const control = controlName ? formGroup.get(controlName) : null;
    if (control?.dirty) Object.assign(target, { [key!]: control.value });
    return target;
  }

  /** For another record: limits have an id of their own there, or none until saved. */
  static copyEntityLimits(limits: EntityLimit, entityLimitId: number | null = null): EntityLimit {
    return { ...limits, entityLimitId };
  }

  /** An item that names no primary id is known by its system id. */
  static setPrimaryIdName(item: Equipment): Equipment {
    return item.primaryIdName ? item : { ...item, primaryIdName: 'systemId' };
  }

  /** Undefined for a status that this version does not know. */
  static statusDisplayValue(status: string): string | undefined {
    return (EquipmentStatusLabel as Partial<Record<string, string>>)[status];
  }

  /** Null where the battery is not known. */
  static getVoltagePercentage(sensorId: string | null, reading: SensorReading | null | undefined): number | null {
    if (!sensorId || typeof reading?.voltage !== 'number') return null;
    const full = sensorId.startsWith('M') ? FULL_VOLTAGE_OF_M : FULL_VOLTAGE;
    return Math.min(100, Math.round((reading.voltage / full) * 100));
  }

  /** The shortcuts of an item's category; one to a form has the name that the form has now. */
  static getQuickAccessOptions(
    item: Equipment,
    categories: readonly EquipmentCategory[],
    forms: readonly Form[],
  ): EquipmentQuickAccess[] {
    const category = categories.find(({ plantCategoryId }) => plantCategoryId === item.plantCategoryId);
    if (!category?.quickAccess || !forms.length) return [];
    const nameOf = ({ parentTypeId, parentId, formName }: EquipmentQuickAccess) =>
      parentTypeId === Configuration.FORM_PARENT_TYPE_ID
        ? (forms.find(({ initialFormId }) => initialFormId === parentId)?.name ?? null)
        : (formName ?? null);
    return category.quickAccess
      .map(entry => ({ ...entry, formName: nameOf(entry) }))
      .sort((one, other) => one.sequence - other.sequence);
  }
}
