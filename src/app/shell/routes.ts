import { inject } from '@angular/core';
import { Routes } from '@angular/router';
import { hasForm, mayLeaveForm } from '../forms/screens/form-guard';
import type { AddEditSupplierPage } from '../people/add-edit-supplier.page';
import { firstPage } from '../signin/first-page';
import { LoginPage } from '../signin/login.page';
import { AppStore } from '../store/app-store';
import type { ReportAddPage } from '../reports/report-add.page';
import { isTaskStillOpen } from '../tasks/task-guard';
import type { AddEditHazardPage } from '../work/add-edit-hazard.page';
import { afterTap, authGuard, signInGuard } from './auth-guard';

const canActivate = [authGuard, afterTap];

export const appRoutes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'login' },
  // every start leads here: it comes with the first download
  { path: 'login', canActivate: [signInGuard, afterTap], component: LoginPage },
  {
    path: 'forgot-password',
    loadComponent: async () => (await import('../signin/forgot-password.page')).ForgotPasswordPage,
  },
  { path: 'home', canActivate, loadComponent: async () => (await import('../work/home.page')).HomePage },
  {
    path: 'to-do-list',
    canActivate,
    loadComponent: async () => (await import('../work/to-do-list.page')).ToDoListPage,
  },
  { path: 'ad-hoc', canActivate, loadComponent: async () => (await import('../work/ad-hoc.page')).AdHocPage },
  {
    path: 'hazard-board',
    canActivate,
    loadComponent: async () => (await import('../work/hazard-board.page')).HazardBoardPage,
  },
  {
    path: 'add-edit-hazard',
    canActivate,
    canDeactivate: [(page: AddEditHazardPage) => page.mayLeave()],
    loadComponent: async () => (await import('../work/add-edit-hazard.page')).AddEditHazardPage,
  },
  {
    path: 'dynamic-form',
    canActivate: [authGuard, hasForm],
    canDeactivate: [mayLeaveForm],
    loadComponent: async () => (await import('../forms/screens/dynamic-form.page')).DynamicFormPage,
  },
  {
    path: 'saved-form-instance-list',
    canActivate,
    loadComponent: async () => (await import('../forms/screens/saved-form-instances.page')).SavedFormInstancesPage,
  },
  {
    path: 'bluenote',
    canActivate,
    loadComponent: async () => (await import('../forms/screens/bluenote.page')).BluenotePage,
  },
  {
    path: 'read-only-dynamic-form',
    canActivate,
    loadComponent: async () =>
      (await import('../forms/screens/read-only-dynamic-form.page')).ReadOnlyDynamicFormComponent,
  },
  {
    path: 'repeat-form',
    loadComponent: async () => (await import('../forms/screens/repeat-form.page')).RepeatFormPage,
  },
  {
    path: 'site-list',
    canActivate,
    loadComponent: async () => (await import('../sites/site-list.page')).SiteListPage,
  },
  {
    path: 'equipment',
    canActivate,
    loadComponent: async () => (await import('../equipment/equipment.page')).EquipmentPage,
  },
  {
    path: 'equipment/details',
    canActivate,
    loadComponent: async () => (await import('../equipment/equipment-details.page')).EquipmentDetailsPage,
  },
  // a site opens in a modal over the list
  { path: 'siteDetail', redirectTo: 'site-list' },
  {
    path: 'resourceList',
    canActivate,
    loadComponent: async () => (await import('../library/resource.page')).ResourcePage,
  },
  {
    path: 'resourceDetail',
    canActivate,
    loadComponent: async () => (await import('../library/resource-details.component')).ResourceDetailsComponent,
  },
  {
    path: 'staff-users',
    canActivate,
    loadComponent: async () => (await import('../people/staff-users.page')).StaffUsersPage,
  },
  {
    path: 'supplier',
    canActivate,
    loadComponent: async () => (await import('../people/supplier.page')).SupplierPage,
  },
  {
    path: 'supplierDetail',
    canActivate,
    canDeactivate: [(page: AddEditSupplierPage) => page.mayLeave()],
    loadComponent: async () => (await import('../people/add-edit-supplier.page')).AddEditSupplierPage,
  },
  {
    path: 'corrective-actions',
    canActivate,
    loadComponent: async () => (await import('../tasks/corrective-actions.page')).CorrectiveActionsPage,
  },
  {
    path: 'taskDetail/:id/:staffId',
    canActivate: [...canActivate, isTaskStillOpen],
    loadComponent: async () => (await import('../tasks/task-details.component')).TaskDetailsComponent,
  },
  {
    path: 'messages',
    canActivate,
    loadComponent: async () => (await import('../bulletins/messages.page')).MessagesPage,
  },
  {
    path: 'workflow-container/workflow-re-submit',
    canActivate,
    loadComponent: async () => (await import('../workflow/re-submit.page')).WorkflowReSubmitPage,
  },
  {
    path: 'workflow-review',
    canActivate,
    loadComponent: async () => (await import('../workflow/review.page')).WorkflowReviewComponent,
  },
  {
    path: 'workflow-review/workflow-review-decision-summary',
    canActivate,
    loadComponent: async () => (await import('../workflow/decision-summary.page')).WorkflowReviewDecisionSummaryPage,
  },
  {
    path: 'dashboard',
    canActivate,
    loadComponent: async () => (await import('../reports/dashboard.page')).DashboardPage,
  },
  {
    path: 'engagement-score',
    canActivate,
    loadComponent: async () => (await import('../reports/engagement-score.page')).EngagementScorePage,
  },
  {
    path: 'report-form-list',
    canActivate,
    loadComponent: async () => (await import('../reports/report-form-list.page')).ReportFormListPage,
  },
  {
    path: 'report-form-instance-list',
    canActivate,
    loadComponent: async () => (await import('../reports/report-form-instance-list.page')).ReportFormInstanceListPage,
  },
  {
    path: 'report-add',
    canActivate,
    canDeactivate: [(page: ReportAddPage) => page.mayLeave()],
    loadComponent: async () => (await import('../reports/report-add.page')).ReportAddPage,
  },
  {
    path: 'settings',
    canActivate,
    loadComponent: async () => (await import('../settings/settings.page')).SettingsPage,
  },
  { path: 'error-log', loadComponent: async () => (await import('../settings/error-log.page')).ErrorLogPage },
  { path: 'checklist', canActivate, loadComponent: async () => (await import('../work/checklist.page')).ChecklistPage },
  {
    path: 'workflow-approval-settings',
    canActivate,
    loadComponent: async () => (await import('../workflow/approval-settings.page')).WorkflowApprovalSettingsPage,
  },
  {
    path: 'workflow-approval-confirmation',
    canActivate,
    loadComponent: async () =>
      (await import('../workflow/approval-confirmation.page')).WorkflowApprovalConfirmationPage,
  },
  {
    path: 'workflow-container',
    canActivate,
    loadComponent: async () => (await import('../workflow/workflow-container.page')).WorkflowContainerComponent,
  },
  // a mistyped address
  { path: '**', redirectTo: () => firstPage(inject(AppStore).getState()) },
];
