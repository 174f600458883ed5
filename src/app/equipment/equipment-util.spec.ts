import { expect, it } from 'vitest';
import type { Form } from '../forms/engine/form';
import type { SensorReading } from '../reports/dashboard';
import type { Equipment, EquipmentCategory } from './equipment';
import { EquipmentUtil } from './equipment-util';

it.each([
  { sensorId: 'K10', voltage: 3, percentage: 83 },
  { sensorId: 'M10', voltage: 3, percentage: 100 },
  { sensorId: 'm10', voltage: 2.8, percentage: 78 },
  { sensorId: 'K10', voltage: 0, percentage: 0 },
  { sensorId: 'K10', voltage: null, percentage: null },
])('reads $voltage V of $sensorId as $percentage %', ({ sensorId, voltage, percentage }) => {
  expect(EquipmentUtil.getVoltagePercentage(sensorId, { voltage } as SensorReading)).toBe(percentage);
});

it('names the shortcuts to forms as the forms are called now', () => {
  const quickAccess = [
    { parentTypeId: 15, parentId: 8, formName: 'Gone', sequence: 3 },
    { parentTypeId: 15, parentId: 7, formName: 'Old name', displayName: 'Check', sequence: 1 },
    { parentTypeId: 1, parentId: 7, formName: 'Manual', sequence: 2 },
  ];
  const categories = [{ plantCategoryId: 4, quickAccess }] as EquipmentCategory[];
  const forms = [{ initialFormId: 7, name: 'New name' }] as Form[];
  const options = EquipmentUtil.getQuickAccessOptions({ plantCategoryId: 4 } as Equipment, categories, forms);
  expect(options.map(({ formName }) => formName)).toEqual(['New name', 'Manual', null]);
  expect(options[0].displayName).toBe('Check');
});
