import { inject, Injectable } from '@angular/core';
import { BulletinEpics } from '../bulletins/bulletin-epics';
import { KeptMessages } from '../bulletins/kept-messages';
import { CustomFieldEpics } from '../equipment/custom-field-epics';
import { EquipmentEpics } from '../equipment/equipment-epics';
import { BulkAnswerEpics } from '../forms/engine/bulk-answer-epics';
import { DynamicFormEpics } from '../forms/engine/dynamic-form-epics';
import { DynamicFormSavingEpics } from '../forms/engine/dynamic-form-saving-epics';
import { QuestionListEpics } from '../forms/engine/question-list-epics';
import { SignedFormEpics } from '../forms/screens/signed-form-epics';
import { StartFormEpics } from '../forms/screens/start-form-epics';
import { FormEpics } from '../forms/engine/form-epics';
import { FormerFormEpics } from '../forms/engine/former-form-epics';
import { TodoListEpics } from '../forms/engine/todo-list-epics';
import { OpenFormNews } from '../forms/engine/open-form-news';
import { OfflineFormEpics } from '../forms/waiting/offline-form-epics';
import { SecondLook } from '../forms/waiting/second-look';
import { UploadTimes } from '../forms/waiting/upload-times';
import { ResourceEpics } from '../library/resource-epics';
import { InvitationEpics } from '../people/invitation-epics';
import { StaffEpics } from '../people/staff-epics';
import { SupplierEpics } from '../people/supplier-epics';
import { DashboardEpics } from '../reports/dashboard-epics';
import { FormReportEpics } from '../reports/form-report-epics';
import { AppEpics } from '../services/app-epics';
import { AuditEpics } from '../services/audit-epics';
import { DeepLinkEpics } from '../links/deep-link-epics';
import { LocalNotificationEpics } from '../notifications/local-notification-epics';
import { CheckInOutEpics } from '../sites/check-in-out-epics';
import { LoginEpics } from '../signin/login-epics';
import { OrganisationEpics } from '../signin/organisation-epics';
import { SiteEpics } from '../sites/site-epics';
import { TasksEpics } from '../tasks/tasks-epics';
import { HazardEpics } from '../work/hazard-epics';
import { UnsentReminder } from '../workflow/unsent-reminder';
import { WorkflowEpics } from '../workflow/workflow-epics';
import type { Epic } from '../store/app-store';
import { combineEpics } from '../store/combine-epics';
import { AfterPause } from './after-pause';
import { Deliveries } from './deliveries';

/** All handlers, in the order in which they receive each action. */
@Injectable({ providedIn: 'root' })
export class RootEpics {
  private readonly loginEpics = inject(LoginEpics);
  private readonly appEpics = inject(AppEpics);
  private readonly localNotifications = inject(LocalNotificationEpics);
  private readonly dashboardEpics = inject(DashboardEpics);
  private readonly orgEpics = inject(OrganisationEpics);
  private readonly resourceEpics = inject(ResourceEpics);
  private readonly formEpics = inject(FormEpics);
  private readonly formerFormEpics = inject(FormerFormEpics);
  private readonly offlineFormEpics = inject(OfflineFormEpics);
  private readonly secondLook = inject(SecondLook);
  private readonly uploadTimes = inject(UploadTimes);
  private readonly bulkAnswerEpics = inject(BulkAnswerEpics);
  private readonly dynamicFormEpics = inject(DynamicFormEpics);
  private readonly dynamicFormSavingEpics = inject(DynamicFormSavingEpics);
  private readonly questionListEpics = inject(QuestionListEpics);
  private readonly signedFormEpics = inject(SignedFormEpics);
  private readonly startFormEpics = inject(StartFormEpics);
  private readonly hazardEpics = inject(HazardEpics);
  private readonly staffEpics = inject(StaffEpics);
  private readonly invitationEpics = inject(InvitationEpics);
  private readonly equipmentEpics = inject(EquipmentEpics);
  private readonly tasksEpics = inject(TasksEpics);
  private readonly supplierEpics = inject(SupplierEpics);
  private readonly bulletinEpics = inject(BulletinEpics);
  private readonly formReportEpics = inject(FormReportEpics);
  private readonly siteEpics = inject(SiteEpics);
  private readonly auditEpics = inject(AuditEpics);
  private readonly checkInOutEpics = inject(CheckInOutEpics);
  private readonly todoListEpics = inject(TodoListEpics);
  private readonly deepLinkEpics = inject(DeepLinkEpics);
  private readonly customFieldEpics = inject(CustomFieldEpics);
  private readonly workflowEpics = inject(WorkflowEpics);
  private readonly unsentReminder = inject(UnsentReminder);
  private readonly afterPause = inject(AfterPause);
  private readonly openFormNews = inject(OpenFormNews);
  private readonly deliveries = inject(Deliveries);
  private readonly keptMessages = inject(KeptMessages);

  readonly epics: Epic = combineEpics([
    this.loginEpics.loginToFirebase,
    this.loginEpics.loadUser,
    this.loginEpics.loggedIn,
    this.loginEpics.globalConstantsLoaded,
    this.loginEpics.getToken,
    this.loginEpics.registerToken,
    this.loginEpics.logout,
    this.invitationEpics.createNewUser,
    this.dashboardEpics.getEngagementScore,
    this.loginEpics.saveUserMobileSettings,
    this.formEpics.selectedDateChanged,
    this.offlineFormEpics.uploadOfflineData,
    this.uploadTimes.uploadOnceSettled,
    this.uploadTimes.uploadAgain,
    this.secondLook.lookAgain,
    this.appEpics.loadGlobalConstants,
    this.invitationEpics.sendTextMessage,
    this.offlineFormEpics.syncFormInstancesToOfflineStorageReducer,
    this.equipmentEpics.syncEquipmentToOfflineStorageReducer,
    this.equipmentEpics.syncEquipmentCategoryListToOfflineStorageReducer,
    this.customFieldEpics.syncCustomFieldsToOfflineStorageReducer,
    this.tasksEpics.syncTasksToOfflineStorageReducer,
    this.appEpics.testingCrashThrowError,
    this.appEpics.testingCrashThrowErrorAsync,
    this.appEpics.testingCrashHeartBeat,
    this.localNotifications.addLocalNotification,
    this.localNotifications.removeAllLocalNotification,
    this.localNotifications.rebuildNotifications,
    this.localNotifications.getAllScheduled,
    this.localNotifications.localNotificationAdded,
    this.dashboardEpics.loadDashboardTemperatures,
    this.dashboardEpics.loadDashboardStatistics,
    this.dashboardEpics.processDashboardStatistics,
    this.dashboardEpics.loadSensors,
    this.dashboardEpics.loadSensorReadings,
    this.orgEpics.loadOrganisationInfo,
    this.orgEpics.organisationInfoLoaded,
    this.orgEpics.renewDaily,
    this.orgEpics.uploadUserAvatar,
    this.orgEpics.saveUserAvatarPath,
    this.resourceEpics.loadResourceList,
    this.resourceEpics.loadResourceAttachments,
    this.resourceEpics.searchDrovexProducts,
    this.resourceEpics.saveResourceItem,
    this.formEpics.loadFormList,
    this.formEpics.formInstanceListLoaded,
    this.formEpics.loadFormInstanceList,
    this.formEpics.loadFormInstancesForPeriod,
    this.formEpics.processFormInstanceAfterSave,
    this.formEpics.sendEmail,
    this.formEpics.loadPinnedFormList,
    this.formEpics.emptyPinnedFormList,
    this.formerFormEpics.readFormerForms,
    this.formerFormEpics.loadFormerForms,
    this.formerFormEpics.loadInstancesOfFormerForms,
    this.bulkAnswerEpics.saveBulkAnswers,
    this.dynamicFormEpics.openFormAndInstance,
    this.dynamicFormEpics.loadFormInstanceForOpeningForm,
    this.dynamicFormEpics.processFormInstanceForOpeningForm,
    this.dynamicFormEpics.leaveEmptyPage,
    this.dynamicFormEpics.openFormFromNotification,
    this.dynamicFormEpics.openFormInstanceFromNotification,
    this.dynamicFormSavingEpics.saveFormInstanceBeforeOpening,
    this.dynamicFormSavingEpics.listNewForm,
    this.dynamicFormSavingEpics.saveDynamicForm,
    this.dynamicFormSavingEpics.saveFormLevelBulletinAndNote,
    this.dynamicFormSavingEpics.saveDynamicFormWithAudit,
    this.dynamicFormSavingEpics.dynamicFormSaved,
    this.signedFormEpics.tellOfOthers,
    this.signedFormEpics.followUpSignedForm,
    this.questionListEpics.repeatDynamicFormQuestion,
    this.questionListEpics.repeatDynamicFormSection,
    this.questionListEpics.deleteDynamicFormSection,
    this.questionListEpics.toggleCSH,
    this.questionListEpics.renewEquipmentRows,
    this.startFormEpics.startFormWithOptions,
    this.hazardEpics.loadHazardBoard,
    this.hazardEpics.acknowledgeHazards,
    this.hazardEpics.saveHazard,
    this.hazardEpics.keepHazardBoard,
    this.staffEpics.loadStaffList,
    this.staffEpics.addModifyStaff,
    this.staffEpics.storeSavedStaff,
    this.staffEpics.loadStaffDetail,
    this.equipmentEpics.loadEquipmentList,
    this.equipmentEpics.loadEquipmentListForForm,
    this.equipmentEpics.saveEquipmentItem,
    this.equipmentEpics.loadEquipmentItem,
    this.equipmentEpics.switchEquipmentSensor,
    this.equipmentEpics.sensorsLoaded,
    this.equipmentEpics.loadEquipmentCategoryList,
    this.equipmentEpics.loadEquipmentSequenceList,
    this.tasksEpics.loadTasks,
    this.tasksEpics.loadTask,
    this.tasksEpics.trackFormInstanceCreatedFromTask,
    this.supplierEpics.loadSupplierList,
    this.supplierEpics.loadSupplierDetail,
    this.supplierEpics.saveSupplier,
    this.supplierEpics.storeSavedSupplier,
    this.bulletinEpics.loadBulletins,
    this.bulletinEpics.storeBulletins,
    this.bulletinEpics.updateBulletinStatus,
    this.bulletinEpics.updateBulletin,
    this.bulletinEpics.saveBulletins,
    this.formReportEpics.loadFormReportList,
    this.formReportEpics.deleteFormReport,
    this.formReportEpics.addFormReport,
    this.formReportEpics.storeFormReports,
    this.siteEpics.setSelectSite,
    this.siteEpics.renewSite,
    this.siteEpics.loadSiteList,
    this.siteEpics.saveSite,
    this.siteEpics.storeSavedSite,
    this.siteEpics.initializeSelectedSite,
    this.siteEpics.loadCheckinVisitorList,
    this.siteEpics.loadCheckinUserList,
    this.siteEpics.updateSiteDistances,
    this.auditEpics.sendAppLogData,
    this.checkInOutEpics.loadCheckInForm,
    this.checkInOutEpics.checkInOrOut,
    this.checkInOutEpics.loadCheckInFormInstances,
    this.checkInOutEpics.presentPreStartForm,
    this.checkInOutEpics.followCheckInForm,
    this.checkInOutEpics.keepVisit,
    this.checkInOutEpics.followOtherDevices,
    this.todoListEpics.configureSiteInductionForm,
    this.workflowEpics.retrieveAndSelectWorkflowContainer,
    this.workflowEpics.selectWorkflowContainer,
    this.workflowEpics.learnOfUploadedForm,
    this.unsentReminder.remind,
    this.deepLinkEpics.loadDeepLinkedEntityDetails,
    this.customFieldEpics.loadCustomFields,
    this.afterPause.followTimeZone,
    this.afterPause.askForNews,
    this.afterPause.renewOpenForm,
    this.openFormNews.renewRegister,
    this.deliveries.deliver,
    this.keptMessages.followUnsent,
  ]);
}
