/** How equipment is made; each is sent with its name alone. */
export const EquipmentAnalyticsEvents = {
  CREATE_MANUAL: 'equipment_create_manual',
  CREATE_SNAP_AI: 'equipment_create_snap_ai',
  CREATE_UPLOAD_AI: 'equipment_create_upload_ai',
  SUCCESS_AI: 'equipment_create_success_ai',
  SUCCESS_MANUAL: 'equipment_create_success_manual',
  CANCEL_AI: 'equipment_create_cancel_ai',
  CANCEL_MANUAL: 'equipment_create_cancel_manual',
  ERROR_SNAP_AI: 'equipment_error_snap_ai',
  ERROR_UPLOAD_AI: 'equipment_error_upload_ai',
  NO_CONTENT_SNAP_AI: 'equipment_no_content_snap_ai',
  NO_CONTENT_UPLOAD_AI: 'equipment_no_content_upload_ai',
  // a field's word follows
  ACCEPTED_AI_PREFIX: 'equipment_create_accepted_ai_',
  REJECTED_AI_PREFIX: 'equipment_create_rejected_ai_',
  NO_RESULT_AI_PREFIX: 'equipment_create_no_result_ai_',
} as const;
