/** What can be done about an item from its page. */
export const EquipmentDetailsMoreOptionsEnum = {
  editAllDetails: 0,
  editKeyInformation: 1,
  editOperationalDetails: 2,
  rename: 3,
  addPhoto: 4,
  assignQrCode: 5,
  move: 6,
  createNewTask: 8,
  formLibrary: 9,
  addSensor: 11,
  removeSensor: 12,
  sensorTroubleshooting: 13,
} as const;
export type EquipmentDetailsMoreOptionsEnum =
  (typeof EquipmentDetailsMoreOptionsEnum)[keyof typeof EquipmentDetailsMoreOptionsEnum];
