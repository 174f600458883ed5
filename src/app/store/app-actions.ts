import { inject, Injectable } from '@angular/core';
import type { EquipmentCategory, Equipment } from '../equipment/equipment';
import type { CustomField } from '../equipment/custom-field';
import type { FormInstance } from '../forms/engine/form';
import type { GlobalConstant } from '../services/global-constant';
import type { Task } from '../tasks/task';
import type { AppEnvironment } from './app-environment';
import { AppStore } from './app-store';

export interface DeviceDetails {
  deviceId: string;
  model: string;
  platform: string;
}

export type NetworkConnectionType = 'wifi' | 'cellular' | 'none' | 'unknown';

/** What a form that already has instances is started from. */
export const FormStartMode = { startNew: 0, startFromCompleted: 1, editExisting: 2 } as const;
export type FormStartMode = (typeof FormStartMode)[keyof typeof FormStartMode];

/** The actions that belong to no domain. */
@Injectable({ providedIn: 'root' })
export class AppActions {
  private readonly store = inject(AppStore);

  /** What a handler emits when there is nothing to report. */
  noOp() {
    return { type: 'NO_OP' } as const;
  }

  loadDeviceInfo(deviceInfo: string) {
    return this.store.dispatch({ type: 'DEVICE_INFO_LOAD', deviceInfo } as const);
  }

  loadAppName(appName: string) {
    return this.store.dispatch({ type: 'APP_NAME_LOAD', appName } as const);
  }

  loadDeviceDetails(deviceDetails: DeviceDetails) {
    return this.store.dispatch({ type: 'DEVICE_DETAILS_LOAD', deviceDetails } as const);
  }

  appRunningForeground() {
    return this.store.dispatch({ type: 'APP_RUNNING_FOREGROUND', isRunningForeground: true } as const);
  }

  appRunningBackground() {
    return this.store.dispatch({ type: 'APP_RUNNING_BACKGROUND', isRunningForeground: false } as const);
  }

  hasBlueNote() {
    return this.store.dispatch({ type: 'HAS_BLUE_NOTE' } as const);
  }

  noBlueNote() {
    return this.store.dispatch({ type: 'NO_BLUE_NOTE' } as const);
  }

  loadConfig(config: AppEnvironment) {
    return this.store.dispatch({ type: 'LOAD_CONFIGURATION', config } as const);
  }

  setNetworkConnectionType(
    connectionType: NetworkConnectionType,
    isOnline: boolean,
    inMaintenanceWindow: boolean,
    maintenanceWindowMessage: string | null,
  ) {
    return this.store.dispatch({
      type: 'SET_NETWORK_CONNECTION_TYPE',
      connectionType,
      isOnline,
      inMaintenanceWindow,
      maintenanceWindowMessage,
    } as const);
  }

  setThemeMode(theme: 'light' | 'dark') {
    return this.store.dispatch({ type: 'SET_THEME_MODE', theme } as const);
  }

  loadGlobalConstant(organisationId: number, forMaintenanceWindow = false) {
    return { type: 'LOAD_GLOBAL_CONSTANT', organisationId, forMaintenanceWindow } as const;
  }

  globalConstantLoaded(globalConstant: GlobalConstant, organisationId: number, forMaintenanceWindow = false) {
    return { type: 'GLOBAL_CONSTANT_LOADED', globalConstant, organisationId, forMaintenanceWindow } as const;
  }

  globalConstantLoadError(message: string) {
    return { type: 'LOAD_GLOBAL_CONSTANT_ERROR', message } as const;
  }

  isTodayClosed(isClosed: boolean) {
    return this.store.dispatch({ type: 'IS_TODAY_CLOSED', isClosed } as const);
  }

  /** Uploads one saved form, or without one all that wait on the device; quietly, people only hear of what went up. */
  uploadOfflineData(formInstanceDetailsToFindAndUpload?: FormInstance, isQuiet = false) {
    return this.store.dispatch({ type: 'OFFLINE_UPLOAD', formInstanceDetailsToFindAndUpload, isQuiet } as const);
  }

  offlineDataUploaded(numOfList: number) {
    return { type: 'OFFLINE_UPLOADED', numOfList } as const;
  }

  offlineUploadError(message: string) {
    return { type: 'OFFLINE_UPLOAD_ERROR', message } as const;
  }

  offlineUploadSkipDueToUploadInProgress() {
    return { type: 'OFFLINE_UPLOAD_SKIP_DUE_TO_UPLOAD_IN_PROGRESS' } as const;
  }

  offlineUploadInProgress() {
    return this.store.dispatch({ type: 'OFFLINE_UPLOAD_IN_PROGRESS' } as const);
  }

  /** The pages that the day begins on say so meanwhile. */
  showUpload(isShown: boolean) {
    return this.store.dispatch({ type: 'OFFLINE_UPLOAD_SHOWN', isShown } as const);
  }

  setOfflineData(offlineDataList: FormInstance[]) {
    return this.store.dispatch({ type: 'SET_OFFLINE_DATA', offlineDataList } as const);
  }

  emptyOfflineData() {
    return { type: 'EMPTY_OFFLINE_DATA' } as const;
  }

  removeSpecificOfflineData(offlineLocalIDList: number[]) {
    return this.store.dispatch({ type: 'REMOVE_SPECIFIC_DATA', offlineLocalIDList } as const);
  }

  offlineStorageFormInstanceSync(formInstances: FormInstance[]) {
    return { type: 'OFFLINE_STORAGE_FORM_INSTANCE_SYNC', formInstances } as const;
  }

  offlineStorageEquipmentSync(equipment: Equipment[]) {
    return { type: 'OFFLINE_STORAGE_EQUIPMENT_SYNC', equipment } as const;
  }

  offlineStorageEquipmentCategoryListSync(equipmentCategoryList: EquipmentCategory[]) {
    return { type: 'OFFLINE_STORAGE_EQUIPMENT_CATEGORY_LIST_SYNC', equipmentCategoryList } as const;
  }

  offlineStorageCustomFieldSync(customFields: CustomField[]) {
    return { type: 'OFFLINE_STORAGE_CUSTOM_FIELDS_SYNC', customFields } as const;
  }

  offlineStorageTaskListSync(taskList: Task[]) {
    return { type: 'OFFLINE_STORAGE_TASK_LIST_SYNC', taskList } as const;
  }

  setCurrentDate(currentDate: string) {
    return this.store.dispatch({ type: 'CURRENT_DATE_SET', currentDate } as const);
  }

  setSelectedDate(selectedDate: string) {
    return this.store.dispatch({ type: 'SELECTED_DATE_SET', selectedDate } as const);
  }

  showLoading(devMsg?: string) {
    return this.store.dispatch({ type: 'SHOW_LOADING', showLoading: true, devMsg } as const);
  }

  showLoadingWithMessage(message: string) {
    return this.store.dispatch({ type: 'SHOW_LOADING_WITH_MESSAGE', message } as const);
  }

  showLoadingWithMessageAndTime(message: string, duration: number) {
    return this.store.dispatch({ type: 'SHOW_LOADING_WITH_MESSAGE_AND_TIME', message, duration } as const);
  }

  hideLoading(devMsg?: string) {
    return this.store.dispatch({ type: 'HIDE_LOADING', showLoading: false, devMsg } as const);
  }

  showCompleteChecklist() {
    return this.store.dispatch({ type: 'CHECKLIST_SHOW_COMPLETE' } as const);
  }

  hideCompleteChecklist() {
    return this.store.dispatch({ type: 'CHECKLIST_HIDE_COMPLETE' } as const);
  }

  showToastMessage(toastMessage: string | null) {
    return this.store.dispatch({ type: 'UPDATE_TOAST_MESSAGE', toastMessage } as const);
  }

  /** Two empty texts clear the alert. */
  showAlertMessage(alertMessage: string, alertHeader = '') {
    return this.store.dispatch({ type: 'UPDATE_ALERT_MESSAGE', alertMessage, alertHeader } as const);
  }

  setCurrentPage(currentPage: string) {
    return this.store.dispatch({ type: 'CURRENT_PAGE_SET', currentPage } as const);
  }

  setPreviousPage(previousPage: string) {
    return this.store.dispatch({ type: 'PREVIOUS_PAGE_SET', previousPage } as const);
  }

  setLastRequestUrl(lastRequestUrl: string) {
    return this.store.dispatch({ type: 'LAST_REQUEST_URL_SET', lastRequestUrl } as const);
  }

  // A developer dispatches these to see that the handlers live on after a failure.

  testingCrashThrowErrorInEpic() {
    return { type: 'TESTING_CRASH_THROW_ERROR_IN_EPIC' } as const;
  }

  testingCrashThrowErrorInEpicComplete() {
    return { type: 'TESTING_CRASH_THROW_ERROR_IN_EPIC_COMPLETE' } as const;
  }

  testingCrashThrowErrorInEpicFailed(errorMessage: string) {
    return { type: 'TESTING_CRASH_THROW_ERROR_IN_EPIC_FAILED', errorMessage } as const;
  }

  testingCrashThrowErrorInEpicAsync() {
    return { type: 'TESTING_CRASH_THROW_ERROR_IN_EPIC_ASYNC' } as const;
  }

  testingCrashThrowErrorInEpicAsyncComplete() {
    return { type: 'TESTING_CRASH_THROW_ERROR_IN_EPIC_ASYNC_COMPLETE' } as const;
  }

  testingCrashThrowErrorInEpicAsyncFailed(errorMessage: string) {
    return { type: 'TESTING_CRASH_THROW_ERROR_IN_EPIC_ASYNC_FAILED', errorMessage } as const;
  }

  testingCrashHeartBeat(logValue?: string) {
    return { type: 'TESTING_CRASH_HEART_BEAT', logValue } as const;
  }

  testingCrashHeartBeatComplete() {
    return { type: 'TESTING_CRASH_HEART_BEAT_COMPLETE' } as const;
  }
}
