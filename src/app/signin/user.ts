import { Configuration } from '../store/configuration';

/** The account that signs in: one record per person and organisation. */
export interface User {
  userId: number;
  /** The account's `uid` at the cloud identity service. */
  firebaseId: string;
  firstName: string;
  lastName: string;
  email: string;
  organisationId: number;
  organisationName: string;
  /** The roster entry of the same person, with which they sign. */
  staffId: number | null;
  roleId: number;
  /** Set for a user who belongs to a supplier, and restricts their pages. */
  supplierId: number | null;
  /** JSON text of the settings applied to the device after sign-in. */
  mobileSettings: string | null;
  avatarPath: string | null;
  phone: string | null;
  externalId: string | null;
  /** JSON text of the current `EngagementRecord`. */
  engagementScore: string | null;
  lastModifiedByUserId?: number;
  /** Kept on the device only: `engagementScore`, parsed. */
  engagementObject?: EngagementRecord | null;
  /** Kept on the device only: oldest first. */
  engagementHistory?: EngagementRecord[] | null;
}

/** A user as invited: the server gives it its ids, the person the rest. */
export type NewUser = Pick<User, 'organisationId' | 'organisationName' | 'roleId' | 'supplierId'> & {
  [Field in keyof User]: User[Field] | null;
};

/** How much somebody used the app in a period. */
export interface EngagementRecord {
  recordDate: number;
  engagementScore: number;
  checkIns: number;
  checkOuts: number;
  completedForms: number;
  draftForms: number;
  hazardAcknowledges: number;
  activeDays: number;
}

/** Pages of the main menu that the user may open. */
export interface PageAccess {
  readonly actionsPage: boolean;
  readonly messagesPage: boolean;
  readonly sitesPage: boolean;
  readonly suppliersPage: boolean;
  readonly equipmentPage: boolean;
  readonly usersPage: boolean;
}

/** What the user may see and change. */
export interface UserFeatures {
  readonly dragSitePinOnMap: boolean;
  readonly viewIncidentFormInstance: boolean;
  readonly accessStaffList: boolean;
  readonly addEditStaff: boolean;
  /** An id may stand here twice. */
  readonly roleIdsUserCanEdit: readonly number[];
  readonly viewOtherUsersSavedForms: boolean;
  readonly editSupplier: boolean;
  readonly editEquipment: boolean;
  readonly editSite: boolean;
  readonly viewOtherUsersActions: boolean;
  readonly editAllHazards: boolean;
  readonly addNewHazards: boolean;
  readonly pageAccess: PageAccess;
  readonly openAnyWorkflowChildDetailsInReadOnly: boolean;
  readonly editUserGroup: boolean;
  readonly closeWorkflow: boolean;
  readonly voidWorkflow: boolean;
  readonly fullAccessToTasks: boolean;
  readonly canCreateTrainingTasks: boolean;
}

const DEFAULT_PAGE_ACCESS: PageAccess = {
  actionsPage: true,
  messagesPage: true,
  sitesPage: true,
  suppliersPage: false,
  equipmentPage: false,
  usersPage: false,
};

export const DEFAULT_USER_FEATURES: UserFeatures = {
  dragSitePinOnMap: false,
  viewIncidentFormInstance: false,
  accessStaffList: false,
  addEditStaff: false,
  roleIdsUserCanEdit: [],
  viewOtherUsersSavedForms: false,
  editSupplier: false,
  editEquipment: false,
  editSite: false,
  viewOtherUsersActions: false,
  editAllHazards: false,
  addNewHazards: false,
  pageAccess: DEFAULT_PAGE_ACCESS,
  openAnyWorkflowChildDetailsInReadOnly: false,
  editUserGroup: false,
  closeWorkflow: false,
  voidWorkflow: false,
  fullAccessToTasks: false,
  canCreateTrainingTasks: false,
};

const {
  ADMIN_ROLE_ID: ADMIN,
  TABLET_ROLE_ID: TABLET,
  MANAGER_ROLE_ID: MANAGER,
  CONTRACTOR_ROLE_ID: CONTRACTOR,
  VERIFIER_ROLE_ID: VERIFIER,
  EXTERNAL_VERIFIER_ROLE_ID: EXTERNAL_VERIFIER,
  TABLET_MANAGER_ROLE_ID: TABLET_MANAGER,
  SUPPLIER_ROLE_ID: SUPPLIER,
} = Configuration;

export class UserModel {
  /** Somebody to be invited: a field worker, unless their role is changed. */
  static createUser(organisationId: number, organisationName: string, supplierId: number | null): NewUser {
    return {
      userId: null,
      firebaseId: null,
      firstName: null,
      lastName: null,
      email: null,
      organisationId,
      organisationName,
      staffId: null,
      roleId: TABLET,
      supplierId: supplierId && supplierId > 0 ? supplierId : null,
      mobileSettings: null,
      avatarPath: null,
      phone: null,
      externalId: null,
      engagementScore: null,
    };
  }

  /** The rights of a user, or of the staff member who signs or authorises by PIN. */
  static determineFeatureAccess(person: Pick<User, 'roleId' | 'supplierId'> | null): UserFeatures {
    if (!person) {
      return DEFAULT_USER_FEATURES;
    }
    const { roleId } = person;
    const trains = [ADMIN, MANAGER, TABLET_MANAGER].includes(roleId);
    const manages = trains || roleId === VERIFIER;
    const supplies = roleId === SUPPLIER;
    const worksForSupplier = (person.supplierId ?? 0) > 0;
    return {
      dragSitePinOnMap: manages,
      viewIncidentFormInstance: manages || supplies,
      accessStaffList: manages || supplies,
      addEditStaff: manages || supplies,
      roleIdsUserCanEdit: [
        ...(manages ? [TABLET, CONTRACTOR, SUPPLIER] : []),
        ...(roleId === MANAGER || roleId === ADMIN ? [TABLET_MANAGER] : []),
        ...(roleId === ADMIN ? [SUPPLIER, MANAGER, TABLET_MANAGER, VERIFIER, EXTERNAL_VERIFIER, ADMIN] : []),
        ...(supplies ? [TABLET, CONTRACTOR, TABLET_MANAGER] : []),
      ],
      viewOtherUsersSavedForms: manages || supplies,
      editSupplier: manages,
      editEquipment: manages,
      editSite: manages,
      viewOtherUsersActions: manages || supplies,
      editAllHazards: manages,
      addNewHazards: true,
      pageAccess: {
        actionsPage: true,
        messagesPage: true,
        sitesPage: !worksForSupplier || supplies,
        suppliersPage: !worksForSupplier,
        equipmentPage: !worksForSupplier,
        usersPage: !worksForSupplier || supplies,
      },
      openAnyWorkflowChildDetailsInReadOnly: manages,
      editUserGroup: manages,
      closeWorkflow: manages,
      voidWorkflow: manages,
      fullAccessToTasks: manages,
      canCreateTrainingTasks: trains,
    };
  }
}
