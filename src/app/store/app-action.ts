import type { BulletinActions } from '../bulletins/bulletin-actions';
import type { CustomFieldActions } from '../equipment/custom-field-actions';
import type { EquipmentActions } from '../equipment/equipment-actions';
import type { FormActions } from '../forms/engine/form-actions';
import type { ResourceActions } from '../library/resource-actions';
import type { StaffActions } from '../people/staff-actions';
import type { SupplierActions } from '../people/supplier-actions';
import type { DashboardActions } from '../reports/dashboard-actions';
import type { FormReportActions } from '../reports/form-report-actions';
import type { AuditActions } from '../services/audit-actions';
import type { DeepLinkActions } from '../links/deep-link-actions';
import type { LocalNotificationActions } from '../notifications/local-notification-actions';
import type { LoginActions } from '../signin/login-actions';
import type { OrganisationActions } from '../signin/organisation-actions';
import type { SiteActions } from '../sites/site-actions';
import type { TasksActions } from '../tasks/tasks-actions';
import type { HazardActions } from '../work/hazard-actions';
import type { WorkflowActions } from '../workflow/workflow-actions';
import type { ActionsOf } from './action';
import type { AppActions } from './app-actions';

/** Every action of the app; reducers and epics narrow it by type. */
export type AppAction =
  | ActionsOf<AppActions>
  | ActionsOf<AuditActions>
  | ActionsOf<BulletinActions>
  | ActionsOf<CustomFieldActions>
  | ActionsOf<DashboardActions>
  | ActionsOf<DeepLinkActions>
  | ActionsOf<EquipmentActions>
  | ActionsOf<FormActions>
  | ActionsOf<FormReportActions>
  | ActionsOf<HazardActions>
  | ActionsOf<LocalNotificationActions>
  | ActionsOf<LoginActions>
  | ActionsOf<OrganisationActions>
  | ActionsOf<ResourceActions>
  | ActionsOf<SiteActions>
  | ActionsOf<StaffActions>
  | ActionsOf<SupplierActions>
  | ActionsOf<TasksActions>
  | ActionsOf<WorkflowActions>;

/** The record of each action type, found by its key: a search through the union would cost more with each action. */
export type ActionOfType = { [Action in AppAction as Action['type']]: Action };
