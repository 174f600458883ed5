import { bulletinReducer } from '../bulletins/bulletin-reducer';
import { customFieldReducer } from '../equipment/custom-field-reducer';
import { equipmentReducer } from '../equipment/equipment-reducer';
import { formReducer } from '../forms/engine/form-reducer';
import { withScheduledForms } from '../forms/engine/scheduled-forms';
import { resourceReducer } from '../library/resource-reducer';
import { staffReducer } from '../people/staff-reducer';
import { supplierReducer } from '../people/supplier-reducer';
import { dashboardReducer } from '../reports/dashboard-reducer';
import { formReportReducer } from '../reports/form-report-reducer';
import { deepLinkReducer } from '../links/deep-link-reducer';
import { localNotificationReducers } from '../notifications/local-notification-reducer';
import { loginReducer, userReducer } from '../signin/login-reducer';
import { organisationReducers } from '../signin/organisation-reducer';
import { siteReducer } from '../sites/site-reducer';
import { tagReducer, tasksReducer } from '../tasks/tasks-reducer';
import { hazardReducer } from '../work/hazard-reducer';
import { workflowReducer } from '../workflow/workflow-reducer';
import type { Action } from '../store/action';
import { appReducers } from '../store/app-reducer';
import type { AppState } from '../store/app-state';
import { combineReducers } from '../store/combine-reducers';
import type { TypedReducer } from '../store/leaf-reducer';

const reduce = combineReducers<AppState>({
  ...appReducers,
  ...organisationReducers,
  ...localNotificationReducers,
  userState: userReducer,
  loginState: loginReducer,
  formState: formReducer,
  staffState: staffReducer,
  siteState: siteReducer,
  hazardState: hazardReducer,
  supplierState: supplierReducer,
  equipmentState: equipmentReducer,
  resourceState: resourceReducer,
  bulletinState: bulletinReducer,
  formReportState: formReportReducer,
  dashboardState: dashboardReducer,
  workflowContainerState: workflowReducer,
  deepLinkState: deepLinkReducer,
  tagState: tagReducer,
  customFieldState: customFieldReducer,
  tasksState: tasksReducer,
});

/** The checklists follow from all the rest. */
export const rootReducer: TypedReducer<AppState> = Object.assign(
  (state: AppState | undefined, action: Action) => withScheduledForms(reduce(state, action), state),
  { types: reduce.types },
);
