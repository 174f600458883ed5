/** How equipment is made; each is sent with its name alone. */
export const EquipmentAnalyticsEvents = {
  CREATE_MANUAL: 'equipment_create_manual',
  SUCCESS_MANUAL: 'equipment_create_success_manual',
  CANCEL_MANUAL: 'equipment_create_cancel_manual',
} as const;
