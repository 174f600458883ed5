import type { Bulletin } from '../bulletins/bulletin';
import type { CustomField } from '../equipment/custom-field';
import type { Equipment, EquipmentCategory, EquipmentSequence } from '../equipment/equipment';
import type { Form, FormInstance } from '../forms/engine/form';
import type { SentForm } from '../forms/waiting/offline-upload';
import type { Resource } from '../library/resource';
import type { Supplier } from '../people/supplier';
import type { SensorAdmin } from '../reports/dashboard';
import type { FormReport } from '../reports/form-report';
import type { Organisation, OrganisationDetails } from '../signin/organisation';
import type { CheckInUserData, CheckInVisitorData, Site } from '../sites/site';
import type { Staff } from '../people/staff';
import type { User } from '../signin/user';
import type { Task } from '../tasks/task';
import type { HazardBoard } from '../work/hazard';
import type { WorkflowContainer } from '../workflow/workflow-container';
import type { GlobalConstant } from './global-constant';
import * as records from './records';
import { anything, listOf, number, record, type Shape, text } from './shape';

export interface Invitation {
  email: string;
  siteId: number;
}

/** What is kept under each key, besides the settings. */
export interface StoredValues {
  actionListActiveFilter: unknown;
  actionListMineFilter: unknown;
  actionListOverdueFilter: unknown;
  bulletins: Bulletin[];
  checkInOutForm: Form;
  checkInUserData: CheckInUserData;
  checkInVisitorData: CheckInVisitorData;
  customFields: CustomField[];
  equipmentCategoryList: EquipmentCategory[];
  equipments: Equipment[];
  equipmentSequenceList: EquipmentSequence[];
  /** Versions that are no longer in use. */
  formerForms: Form[];
  formInstances: FormInstance[];
  forms: Form[];
  globalConstant: GlobalConstant;
  hazardBoard: HazardBoard;
  /** Whom a link has invited, and where they are to start. */
  invitation: Invitation;
  lastCheckInOutFI: FormInstance;
  latestSiteInduction: FormInstance | null;
  organisation: Organisation;
  pinnedFIList: FormInstance[];
  recentStaff: number[];
  reportList: FormReport[];
  resources: Resource[];
  /** Why the account may not go on, to be said at the sign-in page. */
  refusal: string;
  sensors: SensorAdmin[];
  /** Copies of registers that went up just now: their phone looks once more whether all of it is there. */
  sentRegisters: SentForm[];
  /** The cloud account with which the organisation on this device was open last. */
  signedInAccount: string;
  siteId: number;
  sites: Site[];
  staffs: Staff[];
  staticOrganisationDetails: OrganisationDetails;
  suppliers: Supplier[];
  taskList: Task[];
  /** In milliseconds. */
  timeout: number;
  user: User;
  workflowContainers: WorkflowContainer[];
}

export const storedShapes: { [Key in keyof StoredValues]: Shape<StoredValues[Key]> } = {
  actionListActiveFilter: anything,
  actionListMineFilter: anything,
  actionListOverdueFilter: anything,
  bulletins: listOf(records.bulletin),
  checkInOutForm: records.form,
  checkInUserData: record<CheckInUserData>({ siteId: number, checkInUsers: listOf(records.checkedInUser) }),
  checkInVisitorData: record<CheckInVisitorData>({ checkInVisitors: listOf(records.visitor) }),
  customFields: listOf(records.customField),
  equipmentCategoryList: listOf(records.equipmentCategory),
  equipments: listOf(records.equipment),
  equipmentSequenceList: listOf(records.equipmentSequence),
  formerForms: listOf(records.form),
  formInstances: listOf(records.formInstance),
  forms: listOf(records.form),
  globalConstant: records.globalConstant,
  hazardBoard: records.hazardBoard,
  invitation: record<Invitation>({ email: text, siteId: number }),
  lastCheckInOutFI: records.formInstance,
  latestSiteInduction: records.formInstance,
  organisation: records.organisation,
  pinnedFIList: listOf(records.formInstance),
  recentStaff: listOf(number),
  reportList: listOf(records.formReport),
  resources: listOf(records.resource),
  refusal: text,
  sensors: listOf(records.sensor),
  sentRegisters: listOf(record<SentForm>({ instance: records.formInstance })),
  signedInAccount: text,
  siteId: number,
  sites: listOf(records.site),
  staffs: listOf(records.staff),
  staticOrganisationDetails: records.organisationDetails,
  suppliers: listOf(records.supplier),
  taskList: listOf(records.task),
  timeout: number,
  user: records.user,
  workflowContainers: listOf(records.workflowContainer),
};

/** Whether the value goes at sign-out. What stays belongs to the device or lets the same person in without a network. */
const leavesWithUser: { [Key in keyof StoredValues]: boolean } = {
  actionListActiveFilter: false,
  actionListMineFilter: false,
  actionListOverdueFilter: false,
  bulletins: true,
  checkInOutForm: false,
  checkInUserData: true,
  checkInVisitorData: true,
  customFields: true,
  equipmentCategoryList: true,
  equipments: true,
  equipmentSequenceList: true,
  formerForms: true,
  formInstances: true,
  forms: true,
  globalConstant: false,
  hazardBoard: true,
  // the invited person may have yet to take the device over
  invitation: false,
  lastCheckInOutFI: true,
  latestSiteInduction: true,
  organisation: true,
  pinnedFIList: true,
  recentStaff: false,
  reportList: true,
  resources: true,
  refusal: true,
  sensors: true,
  sentRegisters: true,
  signedInAccount: true,
  siteId: true,
  sites: true,
  staffs: true,
  staticOrganisationDetails: true,
  suppliers: true,
  taskList: true,
  timeout: true,
  user: false,
  workflowContainers: true,
};

export const keysOfUser = (Object.keys(leavesWithUser) as (keyof StoredValues)[]).filter(key => leavesWithUser[key]);
