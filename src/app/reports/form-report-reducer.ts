import { combineReducers } from '../store/combine-reducers';
import { leafReducer } from '../store/leaf-reducer';
import type { RecordSave } from '../store/record-save';
import { upsert } from '../store/upsert';
import type { FormReport } from './form-report';

export interface FormReportState {
  /** Null until it has arrived from the server or the device. */
  formReportList: FormReport[] | null;
  /** Neither of them could say which reports there are. */
  loadFailed: boolean;
  /** When the server last sent the list, in epoch milliseconds. */
  lastRefreshTime: number | null;
  /** While a new report is on its way to the server. */
  isAddingReport: boolean;
  /** What became of the answer that was written into many instances last. */
  bulkSave: RecordSave;
}

export const formReportReducer = combineReducers({
  formReportList: leafReducer<FormReportState['formReportList']>(null, {
    FORM_REPORT_LIST_LOADED: (_, { formReportList }) => formReportList,
    FORM_REPORT_LIST_ADDED_ACTION: (reports, { newReport }) => upsert(reports, 'formReportId', newReport),
    FORM_REPORT_LIST_DELETE_ACTION: (reports, { formReportId }) =>
      reports && reports.filter(report => report.formReportId !== formReportId),
    USER_LOGOUT: () => null,
  }),
  loadFailed: leafReducer<FormReportState['loadFailed']>(false, {
    FORM_REPORT_LIST_LOAD: () => false,
    FORM_REPORT_LIST_LOAD_ERROR: () => true,
    USER_LOGOUT: () => false,
  }),
  lastRefreshTime: leafReducer<FormReportState['lastRefreshTime']>(null, {
    FORM_REPORT_UPDATE_LAST_REFRESH_TIME_ACTION: (_, { newRefreshTime }) => newRefreshTime,
    USER_LOGOUT: () => null,
  }),
  isAddingReport: leafReducer<FormReportState['isAddingReport']>(false, {
    FORM_REPORT_LIST_ADD_ACTION: () => true,
    FORM_REPORT_LIST_ADDED_ACTION: () => false,
    FORM_REPORT_ADD_ERROR_ACTION: () => false,
    USER_LOGOUT: () => false,
  }),
  bulkSave: leafReducer<FormReportState['bulkSave']>(null, {
    FORM_BULK_SAVE_ANSWER: () => 'saving',
    FORM_BULK_ANSWER_SAVED: (_, { failedCount }) => (failedCount ? 'failed' : 'saved'),
    FORM_BULK_ANSWER_ERROR: () => 'failed',
    USER_LOGOUT: () => null,
  }),
});
