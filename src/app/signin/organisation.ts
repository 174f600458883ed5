/** What the organisation request answers: the organisation and the lists that rarely change. */
export interface OrganisationDetails {
  organisation: Organisation;
  formCategories?: FormCategory[] | null;
  activityTypes?: ActivityType[] | null;
  supplierTypes?: SupplierType[] | null;
  resourceCategories?: ResourceCategory[] | null;
}

export interface Organisation {
  organisationId: number;
  name: string;
  /** Shown instead of the name where it is set. */
  tradingName: string;
  organisationGroupId: number;
  ianaTimezone: string;
  /** Two letters. */
  countryCode: string;
  country: string;
  /** 0 is Sunday. */
  startOfWeekDay?: number;
  /** The organisation's word for a site. */
  sitePageName?: string;
  /** The organisation's word for a supplier. */
  supplierLabel?: string;
  /** First page after sign-in: "checkIn" is the home page, any other text the to-do list. */
  mobileHomePage: string | null;
  useCheckInFeature: boolean;
  checkInCheckOutFormId: number;
  forcePreStartOnCheckIn: boolean;
  /** Scheduled forms belong to everybody instead of being filtered to the user's own. */
  useScheduledFormsInTeamMode: boolean;
  /** Field workers and contractors load only their own saved forms. */
  restrictSavedFormAccess: boolean;
  allowCompletedFormDuplication: boolean;
  showDistanceInMiles: boolean;
  allowSuppliersToAccessNewSites: boolean;
  hasSiteRegister: boolean;
  /** Absent counts as true. */
  useIncidents?: boolean;
  /** 50 when absent. */
  maxUploadSizeMb?: number;
  /** Periods of "start|end" in epoch milliseconds, joined by commas. */
  closedDates: string;
  /** User groups, joined by commas. */
  staffPositions: string;
  groupStaffPositions: string;
  /** Short hints joined by "|"; one is shown while a list loads. */
  screenNudges: string;
  /** Store and department in the customer catalogue, and the organisation's own credentials for it. */
  externalId: string;
  groupExternalId: string;
  drovexApiUsername: string;
  drovexApiPassword: string;
  advancedSettings?: { useSimplifiedMobileTaskCreation?: boolean };
}

export interface FormCategory {
  name: string;
  icon?: string;
  colour?: string;
}

export interface ActivityType {
  activityTypeId: number;
  name: string;
  description: string;
}

export interface SupplierType {
  supplierTypeId: number;
  name: string;
}

export interface ResourceCategory {
  resourceCategoryId: number;
  name: string;
}
