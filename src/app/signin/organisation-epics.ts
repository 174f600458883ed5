import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { NavController } from '@ionic/angular/nav-controller';
import {
  catchError,
  combineLatest,
  debounceTime,
  delayWhen,
  EMPTY,
  filter,
  first,
  map,
  mergeMap,
  of,
  switchMap,
  take,
  tap,
  timer,
} from 'rxjs';
import { BulletinActions } from '../bulletins/bulletin-actions';
import { EquipmentActions } from '../equipment/equipment-actions';
import { FormActions } from '../forms/engine/form-actions';
import { FormService } from '../forms/engine/form-service';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { ResourceActions } from '../library/resource-actions';
import { StaffActions } from '../people/staff-actions';
import { SupplierActions } from '../people/supplier-actions';
import { DashboardActions } from '../reports/dashboard-actions';
import { FormReportActions } from '../reports/form-report-actions';
import { FileService } from '../services/file-service';
import { KeyValueStore } from '../services/key-value-store';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { LocalNotificationActions } from '../notifications/local-notification-actions';
import { ServerOrDevice } from '../services/server-or-device';
import { LocalSettingsService } from '../settings/local-settings-service';
import { actionsOfType } from '../store/actions-of-type';
import { AppActions } from '../store/app-actions';
import { AppStore, type Epic } from '../store/app-store';
import { editionOf } from '../store/edition';
import { TasksActions } from '../tasks/tasks-actions';
import { firstPage } from './first-page';
import type { Organisation } from './organisation';
import { OrganisationActions } from './organisation-actions';
import { OrganisationService } from './organisation-service';
import { tellOtherTabsOfOrganisation } from './other-tabs';
import { SiteActions } from '../sites/site-actions';
import { whileSignedIn } from '../store/while-signed-in';

const CONNECTED_AFTER = 5000;
const REST_WITHIN = 5 * 60_000;

@Injectable({ providedIn: 'root' })
export class OrganisationEpics {
  private readonly appActions = inject(AppActions);
  private readonly bulletinActions = inject(BulletinActions);
  private readonly dashboardActions = inject(DashboardActions);
  private readonly equipmentActions = inject(EquipmentActions);
  private readonly fileService = inject(FileService);
  private readonly formActions = inject(FormActions);
  private readonly formReportActions = inject(FormReportActions);
  private readonly formService = inject(FormService);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly localNotificationActions = inject(LocalNotificationActions);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly navController = inject(NavController);
  private readonly organisationActions = inject(OrganisationActions);
  private readonly organisationService = inject(OrganisationService);
  private readonly popUpService = inject(PopUpService);
  private readonly resourceActions = inject(ResourceActions);
  private readonly siteActions = inject(SiteActions);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);
  private readonly supplierActions = inject(SupplierActions);
  private readonly tasksActions = inject(TasksActions);
  private readonly waitingForms = inject(WaitingForms);

  /** Whoever wakes the device in the morning does so before it has found its network. */
  private readonly onceConnected$ = inject(ServerOrDevice).canTellWhoAsks$.pipe(
    debounceTime(CONNECTED_AFTER),
    first(Boolean),
  );

  readonly loadOrganisationInfo: Epic = action$ =>
    action$.pipe(
      actionsOfType('ORGANISATION_DETAIL_LOAD'),
      // the reply to an earlier sign-in would take the user off the page they are on by now
      switchMap(({ organisationId }) =>
        combineLatest([
          this.organisationService.retrieveOrganisationDetail(organisationId),
          action$.pipe(
            actionsOfType('GLOBAL_CONSTANT_LOADED'),
            first(loaded => loaded.organisationId === organisationId),
          ),
        ]).pipe(
          map(([details]) =>
            details
              ? this.organisationActions.organisationInfoLoaded(details)
              : this.refuse(this.whyUnknown(), 'No org returned'),
          ),
          catchError((error: Error) => {
            const message = 'There was error loading organisation';
            return of(this.refuse(message, error.message || message));
          }),
          whileSignedIn(this.store),
        ),
      ),
    );

  /** Once for each organisation that is opened: later news of it only takes its place. */
  readonly organisationInfoLoaded: Epic = action$ =>
    action$.pipe(
      actionsOfType('ORGANISATION_DETAIL_LOAD'),
      switchMap(() => action$.pipe(actionsOfType('ORGANISATION_DETAIL_LOADED'), take(1))),
      switchMap(async ({ organisationDetails: { organisation } }) => {
        const { organisationId } = organisation;
        this.appActions.hideLoading('organisation loaded');
        void this.keyValueStore.flush().then(() => tellOtherTabsOfOrganisation(organisationId));
        // they stand above the checklists, which would jump
        const areApprovalsFirst = firstPage(this.store.getState()) !== '/home';
        if (areApprovalsFirst) this.bulletinActions.loadBulletins(organisationId, 0);
        this.loadSitesAndForms(organisationId);
        void this.showFormsKeptOnDevice(organisationId);
        void this.localSettingsService.fillDefaults();
        this.formActions.editingFormDone();
        await this.openFirstPage(organisation);
        if (!areApprovalsFirst && this.isOpen(organisationId)) this.bulletinActions.loadBulletins(organisationId, 0);
        return organisationId;
      }),
      filter(organisationId => this.isOpen(organisationId)),
      map(organisationId => {
        this.loadOtherLists(organisationId);
        return this.resourceActions.loadResourceListFromEpic(organisationId);
      }),
    );

  /** A device that is never closed has to hear of new checklists, new people of their PIN there, and so on. */
  readonly renewDaily: Epic = action$ =>
    action$.pipe(
      actionsOfType('CURRENT_DATE_SET'),
      // at the start, the organisation has yet to come
      map(() => this.store.getState().organisationState?.organisationId),
      switchMap(organisationId =>
        organisationId
          ? this.onceConnected$.pipe(
              tap(() => {
                this.formActions.loadAvailableFormList(organisationId, false, false, true);
                this.staffActions.loadStaffList(organisationId);
              }),
              // all devices that are awake at midnight would ask at once, while nobody waits for the rest
              delayWhen(() => timer(new Date().getHours() ? 0 : Math.random() * REST_WITHIN)),
              switchMap(() => this.onceConnected$),
              map(() => {
                if (editionOf(this.store.getState()) === 'kelvo') this.siteActions.renewSiteList(organisationId);
                this.supplierActions.loadSupplierList(organisationId);
                return this.resourceActions.loadResourceListFromEpic(organisationId);
              }),
            )
          : EMPTY,
      ),
    );

  readonly uploadUserAvatar: Epic = action$ =>
    action$.pipe(
      actionsOfType('ORGANISATION_UPLOAD_USER_AVATAR'),
      mergeMap(({ user, base64Image }) => {
        this.appActions.showToastMessage('Saving your photo...');
        return this.fileService.uploadAvatarPhoto(base64Image, user.userId, user.organisationId).pipe(
          map(({ path }) => this.organisationActions.userAvatarUploaded(path, user)),
          catchError(error => of(this.refusePhoto('Could not save avatar', error))),
          whileSignedIn(this.store),
        );
      }),
    );

  readonly saveUserAvatarPath: Epic = action$ =>
    action$.pipe(
      actionsOfType('ORGANISATION_USER_AVATAR_UPLOADED'),
      mergeMap(({ filePath, user }) => {
        this.appActions.showToastMessage('Updating your profile...');
        // what else has changed since the photo was chosen stays
        const current = this.store.getState().userState.user ?? user;
        return this.organisationService.saveUser({ ...current, avatarPath: filePath }).pipe(
          map(saved => {
            if (!saved) throw new Error('The server took no photo');
            return this.organisationActions.userSaved(saved);
          }),
          catchError(error => of(this.refusePhoto('Could not save User record with avatar path', error))),
          whileSignedIn(this.store),
        );
      }),
    );

  private refusePhoto(reason: string, error: unknown) {
    Logger.log(LogLevel.ERROR, 'organisation-epics', 'refusePhoto', reason, error);
    this.appActions.showToastMessage('Your photo could not be saved. Please try again later.');
    return this.organisationActions.organisationInfoLoadError(reason);
  }

  /** Whoever signed out has taken the organisation off the device, where their password still lets them in. */
  private whyUnknown(): string {
    const { inMaintenanceWindow, networkStatus } = this.store.getState();
    if (inMaintenanceWindow) return 'System maintenance is currently ongoing, please try again later';
    if (!networkStatus) return 'Your organisation can only be opened with a network. Please connect and sign in again.';
    return 'There was an error loading organisation details';
  }

  private refuse(alertMessage: string, reason: string) {
    this.appActions.hideLoading('organisation not loaded');
    this.appActions.showAlertMessage(alertMessage);
    // a switch leaves the page of an organisation that is no longer open
    void this.navController.navigateRoot('/login');
    return this.organisationActions.organisationInfoLoadError(reason);
  }

  private loadSitesAndForms(organisationId: number): void {
    if (editionOf(this.store.getState()) === 'kelvo') this.siteActions.loadSiteList(organisationId);
    // nobody is logging in any more: only the spinner stays, until the load of the available forms hides it
    void this.popUpService.showLoading(null, undefined, undefined, true);
    this.formActions.loadAvailableFormList(organisationId, false, false, true);
  }

  /** The first page does not wait for them. */
  private loadOtherLists(organisationId: number): void {
    this.localNotificationActions.getAllScheduled();
    this.staffActions.loadStaffList(organisationId);
    this.equipmentActions.loadEquipmentList(organisationId, true);
    this.equipmentActions.loadEquipmentCategoryList();
    this.equipmentActions.loadEquipmentSequenceList();
    this.supplierActions.loadSupplierList(organisationId);
    this.tasksActions.loadTasks();
    this.formReportActions.loadFormReportList(organisationId, this.store.getState().userState.user!.userId);
    this.dashboardActions.loadSensors();
  }

  private async showFormsKeptOnDevice(organisationId: number): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    const waiting = await this.waitingForms.load();
    if (!waiting.length || !this.isOpen(organisationId)) return;
    Logger.log(LogLevel.INFO, 'organisation-epics', 'organisationInfoLoaded', 'adding saved forms:', waiting.length);
    this.formActions.formInstanceListLoaded(waiting, true);
  }

  private async openFirstPage({ useScheduledFormsInTeamMode }: Organisation): Promise<void> {
    const state = this.store.getState();
    const page = firstPage(state);
    if (page === '/to-do-list') {
      if (useScheduledFormsInTeamMode) this.formService.reloadScheduledFormInstances();
      const site = state.siteState.selectedSite;
      if (site?.pinnedInitialFormIds) this.formActions.loadPinnedFormList(site.siteId, site.pinnedInitialFormIds);
    }
    try {
      await this.navController.navigateRoot(page);
    } catch (error) {
      // the user has been asked to try again
      Logger.log(LogLevel.ERROR, 'organisation-epics', 'openFirstPage', error);
    }
  }

  /** Whether what was read for the organisation is still wanted. */
  private isOpen(organisationId: number): boolean {
    return this.store.getState().organisationState?.organisationId === organisationId;
  }
}
