import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import type { FormReport } from './form-report';

export interface FormReportState {
  formReportList: FormReport[];
  /** When the server last sent the list, in epoch milliseconds. */
  lastRefreshTime: number | null;
}

export const formReportReducer = combineReducers({
  formReportList: leafReducer<FormReportState['formReportList']>([], {
    FORM_REPORT_LIST_LOADED: (_, { formReportList }) => formReportList,
    FORM_REPORT_LIST_ADDED_ACTION: (reports, { newReport }) => [...reports, newReport],
    FORM_REPORT_LIST_DELETE_ACTION: (reports, { formReportId }) =>
      reports.filter(report => report.formReportId !== formReportId),
    USER_LOGOUT: () => [],
  }),
  lastRefreshTime: leafReducer<FormReportState['lastRefreshTime']>(null, {
    FORM_REPORT_UPDATE_LAST_REFRESH_TIME_ACTION: (_, { newRefreshTime }) => newRefreshTime,
    USER_LOGOUT: () => null,
  }),
});
