import type { BulletinState } from '../bulletins/bulletin-reducer';
import type { CustomFieldState } from '../equipment/custom-field-reducer';
import type { EquipmentState } from '../equipment/equipment-reducer';
import type { FormState } from '../forms/engine/form-reducer';
import type { ResourceState } from '../library/resource-reducer';
import type { StaffState } from '../people/staff-reducer';
import type { SupplierState } from '../people/supplier-reducer';
import type { DashboardState } from '../reports/dashboard-reducer';
import type { FormReportState } from '../reports/form-report-reducer';
import type { DeepLinkState } from '../links/deep-link-reducer';
import type { LocalNotificationKeys } from '../notifications/local-notification-reducer';
import type { LoginState, UserState } from '../signin/login-reducer';
import type { OrganisationKeys } from '../signin/organisation-reducer';
import type { SiteState } from '../sites/site-reducer';
import type { TagState, TasksState } from '../tasks/tasks-reducer';
import type { HazardState } from '../work/hazard-reducer';
import type { WorkflowContainerState } from '../workflow/workflow-reducer';
import type { AppKeys } from './app-reducer';

/** The single state tree: the app's own keys, then one slice for each domain. */
export interface AppState extends AppKeys, OrganisationKeys, LocalNotificationKeys {
  userState: UserState;
  loginState: LoginState;
  formState: FormState;
  staffState: StaffState;
  siteState: SiteState;
  hazardState: HazardState;
  supplierState: SupplierState;
  equipmentState: EquipmentState;
  resourceState: ResourceState;
  bulletinState: BulletinState;
  formReportState: FormReportState;
  dashboardState: DashboardState;
  workflowContainerState: WorkflowContainerState;
  deepLinkState: DeepLinkState;
  tagState: TagState;
  customFieldState: CustomFieldState;
  tasksState: TasksState;
}
