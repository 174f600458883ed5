import type { FormInstance } from '../forms/engine/form';
import type { GlobalConstant } from '../services/global-constant';
import type { DeviceDetails, NetworkConnectionType } from './app-actions';
import type { AppEnvironment } from './app-environment';
import { leafReducer } from './leaf-reducer';

/** The keys of the state tree that belong to no domain. */
export interface AppKeys {
  /** The device as the server hears of it. */
  deviceInfo: string | null;
  deviceDetails: DeviceDetails | null;
  isForeground: boolean;
  appName: string | null;
  configState: AppEnvironment | null;
  themeMode: 'light' | 'dark';
  globalConstant: GlobalConstant | null;
  /** Today, "YYYY-MM-DD". */
  currentDate: string | null;
  selectedDate: string | null;
  currentPage: string | null;
  previousPage: string | null;
  isTodayClosedState: boolean;
  isHidingCompleteCheckList: boolean;
  blueNoteState: boolean;
  initialLoading: boolean;
  lastRequestUrl: string;

  showLoadingStatus: boolean;
  loadingMessage: string | null;
  loadingDuration: number | null;
  /** Grows with every loading request, so that two equal ones are told apart. */
  loadingEventId: number;
  toastMessage: string | null;
  alertMessage: string | null;
  alertTitle: string | null;

  /** The server can be reached: connected, and not in a maintenance window. */
  networkStatus: boolean;
  networkConnectionType: NetworkConnectionType;
  inMaintenanceWindow: boolean;
  maintenanceWindowMessage: string | null;

  /** The forms that wait on the device. */
  offlineState: FormInstance[];
  offlineUploadInProgress: boolean;
  /** Not for attempts that nobody has asked for. */
  isUploadShown: boolean;
}

const nextId = (id: number) => id + 1;

export const appReducers = {
  deviceInfo: leafReducer<AppKeys['deviceInfo']>(null, {
    DEVICE_INFO_LOAD: (_, { deviceInfo }) => deviceInfo,
  }),
  deviceDetails: leafReducer<AppKeys['deviceDetails']>(null, {
    DEVICE_DETAILS_LOAD: (_, { deviceDetails }) => deviceDetails,
  }),
  isForeground: leafReducer<AppKeys['isForeground']>(true, {
    APP_RUNNING_FOREGROUND: () => true,
    APP_RUNNING_BACKGROUND: () => false,
  }),
  appName: leafReducer<AppKeys['appName']>(null, {
    APP_NAME_LOAD: (_, { appName }) => appName,
  }),
  configState: leafReducer<AppKeys['configState']>(null, {
    LOAD_CONFIGURATION: (_, { config }) => config,
  }),
  themeMode: leafReducer<AppKeys['themeMode']>('light', {
    SET_THEME_MODE: (_, { theme }) => theme,
  }),
  globalConstant: leafReducer<AppKeys['globalConstant']>(null, {
    GLOBAL_CONSTANT_LOADED: (_, { globalConstant }) => globalConstant,
  }),
  currentDate: leafReducer<AppKeys['currentDate']>(null, {
    CURRENT_DATE_SET: (_, { currentDate }) => currentDate,
  }),
  selectedDate: leafReducer<AppKeys['selectedDate']>(null, {
    SELECTED_DATE_SET: (_, { selectedDate }) => selectedDate,
  }),
  currentPage: leafReducer<AppKeys['currentPage']>(null, {
    CURRENT_PAGE_SET: (_, { currentPage }) => currentPage,
  }),
  previousPage: leafReducer<AppKeys['previousPage']>(null, {
    PREVIOUS_PAGE_SET: (_, { previousPage }) => previousPage,
  }),
  isTodayClosedState: leafReducer<AppKeys['isTodayClosedState']>(false, {
    IS_TODAY_CLOSED: (_, { isClosed }) => isClosed,
  }),
  isHidingCompleteCheckList: leafReducer<AppKeys['isHidingCompleteCheckList']>(false, {
    CHECKLIST_HIDE_COMPLETE: () => true,
    CHECKLIST_SHOW_COMPLETE: () => false,
  }),
  blueNoteState: leafReducer<AppKeys['blueNoteState']>(false, {
    HAS_BLUE_NOTE: () => true,
    NO_BLUE_NOTE: () => false,
    USER_LOGOUT: () => false,
  }),
  initialLoading: leafReducer<AppKeys['initialLoading']>(true, {
    FORM_INSTANCE_LIST_LOADED: (isInitial, { fromLocalStore }) => isInitial && fromLocalStore,
    USER_LOGOUT: () => true,
  }),
  lastRequestUrl: leafReducer<AppKeys['lastRequestUrl']>('', {
    LAST_REQUEST_URL_SET: (_, { lastRequestUrl }) => lastRequestUrl,
    USER_LOGGED_OUT: () => '',
  }),

  showLoadingStatus: leafReducer<AppKeys['showLoadingStatus']>(false, {
    SHOW_LOADING: () => true,
    SHOW_LOADING_WITH_MESSAGE: () => true,
    SHOW_LOADING_WITH_MESSAGE_AND_TIME: () => true,
    HIDE_LOADING: () => false,
    // the next organisation is being opened
    USER_LOGOUT: (isShown, { switchingOrg }) => isShown && switchingOrg,
  }),
  loadingMessage: leafReducer<AppKeys['loadingMessage']>(null, {
    SHOW_LOADING: () => null,
    SHOW_LOADING_WITH_MESSAGE: (_, { message }) => message,
    SHOW_LOADING_WITH_MESSAGE_AND_TIME: (_, { message }) => message,
    HIDE_LOADING: () => null,
  }),
  loadingDuration: leafReducer<AppKeys['loadingDuration']>(null, {
    SHOW_LOADING_WITH_MESSAGE_AND_TIME: (_, { duration }) => duration,
  }),
  loadingEventId: leafReducer<AppKeys['loadingEventId']>(0, {
    SHOW_LOADING: nextId,
    SHOW_LOADING_WITH_MESSAGE: nextId,
    SHOW_LOADING_WITH_MESSAGE_AND_TIME: nextId,
    HIDE_LOADING: nextId,
    USER_LOGOUT: () => 0,
  }),
  toastMessage: leafReducer<AppKeys['toastMessage']>(null, {
    UPDATE_TOAST_MESSAGE: (_, { toastMessage }) => toastMessage,
    EQUIPMENT_SAVE_EQUIPMENT: (_, { equipment }) => `Saving ${equipment.name}...`,
    EQUIPMENT_SAVED_OR_LOADED: (message, { saved }) => (saved ? 'Equipment saved' : message),
    EQUIPMENT_ERROR: (_, { message }) => message,
  }),
  alertMessage: leafReducer<AppKeys['alertMessage']>(null, {
    UPDATE_ALERT_MESSAGE: (_, { alertMessage }) => alertMessage,
  }),
  alertTitle: leafReducer<AppKeys['alertTitle']>(null, {
    UPDATE_ALERT_MESSAGE: (_, { alertHeader }) => alertHeader || null,
  }),

  networkStatus: leafReducer<AppKeys['networkStatus']>(false, {
    SET_NETWORK_CONNECTION_TYPE: (_, { isOnline, inMaintenanceWindow }) => isOnline && !inMaintenanceWindow,
  }),
  networkConnectionType: leafReducer<AppKeys['networkConnectionType']>('none', {
    SET_NETWORK_CONNECTION_TYPE: (_, { connectionType }) => connectionType,
  }),
  inMaintenanceWindow: leafReducer<AppKeys['inMaintenanceWindow']>(false, {
    SET_NETWORK_CONNECTION_TYPE: (_, { inMaintenanceWindow }) => inMaintenanceWindow,
  }),
  maintenanceWindowMessage: leafReducer<AppKeys['maintenanceWindowMessage']>(null, {
    SET_NETWORK_CONNECTION_TYPE: (_, { inMaintenanceWindow, maintenanceWindowMessage }) =>
      (inMaintenanceWindow && maintenanceWindowMessage) || null,
  }),

  offlineState: leafReducer<AppKeys['offlineState']>([], {
    SET_OFFLINE_DATA: (_, { offlineDataList }) => offlineDataList,
    REMOVE_SPECIFIC_DATA: (waiting, { offlineLocalIDList }) => {
      const left = waiting.filter(({ localId }) => !offlineLocalIDList.includes(localId));
      return left.length === waiting.length ? waiting : left;
    },
    EMPTY_OFFLINE_DATA: () => [],
    USER_LOGGED_OUT: () => [],
  }),
  offlineUploadInProgress: leafReducer<AppKeys['offlineUploadInProgress']>(false, {
    OFFLINE_UPLOAD_IN_PROGRESS: () => true,
    OFFLINE_UPLOADED: () => false,
    OFFLINE_UPLOAD_ERROR: () => false,
  }),
  isUploadShown: leafReducer<AppKeys['isUploadShown']>(false, {
    OFFLINE_UPLOAD_SHOWN: (_, { isShown }) => isShown,
  }),
};
