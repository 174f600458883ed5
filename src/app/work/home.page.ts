import { Component, computed, inject, linkedSignal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { EquipmentCodes } from '../equipment/equipment-codes';
import type { Form } from '../forms/engine/form';
import { FormOpening } from '../forms/engine/form-opening';
import { DeepLinkActions } from '../links/deep-link-actions';
import { DeepLinkService } from '../links/deep-link-service';
import { DashboardActions } from '../reports/dashboard-actions';
import { uploadAddress } from '../services/attachment';
import { CameraUtil } from '../services/camera-util';
import { FileService } from '../services/file-service';
import { Logger, LogLevel } from '../services/logger';
import { PopUpService } from '../services/pop-up-service';
import { OrganisationActions } from '../signin/organisation-actions';
import { CheckIn } from '../sites/check-in';
import { SelectSiteButtonComponent } from '../sites/select-site-button.component';
import { SiteActions } from '../sites/site-actions';
import { AppActions } from '../store/app-actions';
import { APP_ENVIRONMENT } from '../store/app-environment';
import type { AppState } from '../store/app-state';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { TasksActions } from '../tasks/tasks-actions';
import { DebounceClickDirective } from '../ui/debounce-click.directive';
import { justChanged } from '../ui/just-changed';
import { MaintenanceWindowToolbarComponent } from '../ui/maintenance-window-toolbar.component';
import { AddFormButtonComponent } from './add-form-button.component';
import { DayButtonsComponent } from './day-buttons.component';
import { DayTitleComponent } from './day-title.component';
import { HomePageButtonComponent } from './home-page-button.component';
import { MissingWorkComponent } from './missing-work.component';
import { selectOpenCount } from './work-list';

const AVATAR_PIXELS = 200;

function findForm({ formState }: AppState, initialFormId: number | undefined): Form | undefined {
  return initialFormId ? formState.availableForms?.find(form => form.initialFormId === initialFormId) : undefined;
}

/** Where the day begins on a site: who the user is, where they are, and what waits for them. */
@Component({
  selector: 'app-home',
  imports: [
    AddFormButtonComponent,
    DayButtonsComponent,
    DayTitleComponent,
    DebounceClickDirective,
    HomePageButtonComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonMenuButton,
    IonSkeletonText,
    IonTitle,
    IonToolbar,
    MaintenanceWindowToolbarComponent,
    MissingWorkComponent,
    SelectSiteButtonComponent,
  ],
  templateUrl: './home.page.html',
  styleUrl: './home.page.scss',
})
export class HomePage {
  private readonly appActions = inject(AppActions);
  protected readonly checkIn = inject(CheckIn);
  private readonly dashboardActions = inject(DashboardActions);
  private readonly deepLinkActions = inject(DeepLinkActions);
  private readonly deepLinkService = inject(DeepLinkService);
  private readonly equipmentCodes = inject(EquipmentCodes);
  private readonly fileService = inject(FileService);
  private readonly formOpening = inject(FormOpening);
  private readonly navController = inject(NavController);
  private readonly organisationActions = inject(OrganisationActions);
  private readonly popUpService = inject(PopUpService);
  private readonly siteActions = inject(SiteActions);
  private readonly store = inject(AppStore);
  private readonly tasksActions = inject(TasksActions);

  protected readonly appName = inject(APP_ENVIRONMENT).appName;
  protected readonly edition = editionOf(inject(APP_ENVIRONMENT));
  protected readonly nativeDevice = Capacitor.isNativePlatform();

  protected readonly user = this.store.selectSignal(state => state.userState.user);
  /** Null when there is none, and when it could not be loaded. */
  protected readonly avatar = linkedSignal(() => {
    const path = this.user()?.avatarPath;
    return path ? uploadAddress(path) : null;
  });
  protected readonly engagementScore = computed(() => this.user()?.engagementObject?.engagementScore.toFixed());

  private readonly organisation = this.store.selectSignal(state => state.organisationState);
  protected readonly siteLabel = computed(() => this.organisation()?.sitePageName || 'Site');
  protected readonly inductionLabel = computed(() =>
    ['canada', 'usa'].includes(this.organisation()?.country?.toLowerCase() ?? '') ? 'Orientation' : 'Induction',
  );
  protected readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly isFindingSite = this.store.selectSignal(
    ({ organisationState, siteState }) => siteState.isFindingSite || !organisationState,
  );

  protected readonly siteInductionForm = this.store.selectSignal(state =>
    findForm(state, state.globalConstant?.siteInductionInitialFormId),
  );
  protected readonly siteInduction = this.store.selectSignal(state => state.formState.siteInductionFormInstance);
  protected readonly isFindingInduction = this.store.selectSignal(state => state.formState.isFindingInduction);
  private readonly isInductionKnown = this.store.selectSignal(state => state.formState.isInductionKnown);
  protected readonly inductionState = computed(() => {
    const induction = this.siteInduction();
    if (induction?.isComplete) return { name: 'complete', icon: 'check_circle-fill' };
    if (induction) return { name: 'begun', icon: 'pause_circle-fill' };
    return this.isInductionKnown() ? { name: 'missing', icon: 'error' } : null;
  });
  /** Null until the forms are there: its button keeps its place meanwhile. */
  protected readonly incidentForm = this.store.selectSignal(state => {
    const { incidentInitialFormId, reportIncidentInitialFormId } = state.globalConstant ?? {};
    const isFull = state.organisationState?.useIncidents === false;
    const initialFormId = isFull ? incidentInitialFormId : reportIncidentInitialFormId;
    return initialFormId && !state.formState.availableForms ? null : findForm(state, initialFormId);
  });

  protected readonly hasJustComeOrGone = justChanged(computed(() => !!this.checkIn.visit()));
  protected readonly openCount = selectOpenCount(this.store);
  protected readonly unacknowledgedHazardCount = this.store.selectSignal(
    ({ hazardState }) => hazardState.hazardBoard?.unacknowledgedHazardCount ?? 0,
  );

  constructor() {
    this.appActions.setPreviousPage('home');
    this.deepLinkService.waitAndSetupDeepLinkToEntity();
  }

  /** The page speaks of today: what is reported here must not be filed for a day that the to-do list has shown. */
  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('home');
    const { currentDate, selectedDate } = this.store.getState();
    if (currentDate && selectedDate !== currentDate) this.appActions.setSelectedDate(currentDate);
  }

  /** What may have changed since is asked for once the page has come to rest. */
  ionViewDidEnter(): void {
    const { networkStatus, siteState, userState } = this.store.getState();
    if (networkStatus && userState.user) {
      this.dashboardActions.loadEngagementScore(userState.user);
      if (siteState.siteList) this.siteActions.updateSiteDistances(siteState.siteList);
    }
    this.tasksActions.reloadTasksWithCooldown();
  }

  protected showListPage(): void {
    this.appActions.setPreviousPage('home');
    void this.navController.navigateRoot('to-do-list');
  }

  protected openPage(path: string): void {
    this.appActions.setPreviousPage('home');
    void this.navController.navigateForward(path);
  }

  protected openIncidentForm(form: Form): void {
    void this.formOpening.open(form, { previousPage: 'home' });
  }

  protected openSiteInductionForm(form: Form): void {
    void this.formOpening.open(this.siteInduction() ?? form, { previousPage: 'home' });
  }

  protected async scanQRCode(): Promise<void> {
    const text = await this.equipmentCodes.scan();
    // whoever could not scan has been told why
    if (!text) return;
    let code: string;
    try {
      code = this.deepLinkService.parseFullDeepLink(text);
    } catch {
      return this.openCouldNotOpen();
    }
    this.deepLinkActions.registerDeepLinkId(code);
  }

  protected async getAvatarPhoto(): Promise<void> {
    const { user } = this.store.getState().userState;
    const photo = await CameraUtil.pickImage().catch(() => CameraUtil.showUnsupportedFileTypeError(this.popUpService));
    if (!photo || !user) return;
    try {
      const avatar = await CameraUtil.cutSquare(photo.value, AVATAR_PIXELS);
      const picture = await FileService.savePicture(avatar);
      this.organisationActions.uploadUserAvatar(user, avatar);
      this.fileService.storePicture(picture);
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'home.page', 'getAvatarPhoto', 'failed', error);
      this.appActions.showAlertMessage('Sorry, there was a problem processing your photo');
    }
  }

  private openCouldNotOpen(): void {
    void this.popUpService.showAlert({
      header: 'No Results Found',
      subHeader: 'No linked entity could be found.',
      message: this.store.getState().networkStatus ? '' : 'You are offline, please try again when online.',
      backdropDismiss: false,
      buttons: ['OK'],
    });
  }
}
