export type UserThemePreference = 'light' | 'dark' | 'system';

/** The settings that follow the user: the server keeps them and hands them out at sign-in. */
export interface MobileSettings {
  userThemePreference: UserThemePreference;
  preventPhotoFromGallery: boolean;
  /** Unset counts as on. */
  autorotateET51CameraImages: boolean;
  preventAutoTimeAnswers: boolean;
  showInlineDateShortcuts: boolean;
  useRecentResourceItems: boolean;
  /** Ask `getCompletedFormDuplicationEnabled`, which knows what the organisation allows. */
  useCompletedFormDuplication: boolean;
  autoRefresh: boolean;
  hideComplete: boolean;
  enableInlineAnswers: boolean;
  autoScanProbes: boolean;
  enableColourCode: boolean;
  /** Ask `getUseMilesInsteadOfKilometresSettings`, which falls back to the organisation's choice. */
  useMilesInsteadOfKilometres: boolean;
  preventExactNotificationsPermissionRequest: boolean;
  showInProgressFormInstanceSection: boolean;
  /** Unset counts as on. */
  allowLocationChecks: boolean;
  /** The most recent first. */
  recentFoodItemsV2: { resourceId: number; initialFormId?: number }[];
  favResources: { resourceId: number; resourceCategory: string }[];
  /** Ask `getSimplifiedTaskCreationEnabled`, which falls back to the organisation's choice. */
  useSimplifiedTaskCreation: boolean;
  /** Unset counts as on. */
  playTaskCompletionSound: boolean;
  favAdHocForms: { formId: number; formCategory: string }[];
}

/** Every setting of the device, each under its own storage key. */
export interface LocalSettings extends MobileSettings {
  enableAlwaysShowMaps: boolean;
  equipmentShowSystemId: boolean;
  skipIntroEquipmentQRCode: boolean;
  equipmentResourcesSortOrder: 'aToZ' | 'zToA';
  lastSelectedAssignee: object;
}

/** Which settings travel to the server, and so leave with the user: the compiler asks for every one. */
const travels: { [Key in keyof LocalSettings]: Key extends keyof MobileSettings ? true : false } = {
  userThemePreference: true,
  preventPhotoFromGallery: true,
  autorotateET51CameraImages: true,
  preventAutoTimeAnswers: true,
  showInlineDateShortcuts: true,
  useRecentResourceItems: true,
  useCompletedFormDuplication: true,
  autoRefresh: true,
  hideComplete: true,
  enableInlineAnswers: true,
  autoScanProbes: true,
  enableColourCode: true,
  useMilesInsteadOfKilometres: true,
  preventExactNotificationsPermissionRequest: true,
  showInProgressFormInstanceSection: true,
  allowLocationChecks: true,
  recentFoodItemsV2: true,
  favResources: true,
  useSimplifiedTaskCreation: true,
  playTaskCompletionSound: true,
  favAdHocForms: true,
  enableAlwaysShowMaps: false,
  equipmentShowSystemId: false,
  skipIntroEquipmentQRCode: false,
  equipmentResourcesSortOrder: false,
  lastSelectedAssignee: false,
};

export const settingKeys = Object.keys(travels) as (keyof LocalSettings)[];
/** In the order in which the server's text has them. */
export const mobileSettingKeys = settingKeys.filter(key => travels[key]) as (keyof MobileSettings)[];
