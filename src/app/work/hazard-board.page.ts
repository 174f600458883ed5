import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import { PopUpService } from '../services/pop-up-service';
import { SelectedSiteLabelComponent } from '../sites/selected-site-label.component';
import { SiteActions } from '../sites/site-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { selectNow } from '../store/select-now';
import { justChanged } from '../ui/just-changed';
import { NoRowsComponent } from '../ui/no-rows.component';
import { PageHeadComponent } from '../ui/page-head.component';
import { type Hazard, HazardUtil, isLive, NO_BOARD, readIds, wordingOf } from './hazard';
import { HazardActions } from './hazard-actions';
import { HazardCardComponent } from './hazard-card.component';

/** What is dangerous on the selected site, and whether the user has read it. */
@Component({
  selector: 'app-hazard-board',
  imports: [HazardCardComponent, IonButton, IonContent, NoRowsComponent, PageHeadComponent, SelectedSiteLabelComponent],
  templateUrl: './hazard-board.page.html',
  styleUrl: './hazard-board.page.scss',
})
export class HazardBoardPage {
  private readonly appActions = inject(AppActions);
  private readonly hazardActions = inject(HazardActions);
  private readonly navController = inject(NavController);
  private readonly popUpService = inject(PopUpService);
  private readonly siteActions = inject(SiteActions);
  private readonly store = inject(AppStore);

  protected readonly state = this.store.selectSignal(({ hazardState }) => hazardState);
  protected readonly selectedSite = this.store.selectSignal(({ siteState }) => siteState.selectedSite);
  protected readonly userFeatures = this.store.selectSignal(({ userState }) => userState.userFeatures);

  private readonly hazardBoard = computed(() => this.state().hazardBoard);
  /** A board that is loaded again stays on the screen. */
  protected readonly isLoading = computed(() => this.state().isLoadingData && !this.hazardBoard());
  private readonly areSitesMissing = this.store.selectSignal(({ siteState }) => siteState.isSiteListMissing);
  protected readonly hasFailed = computed(() =>
    this.selectedSite() ? this.state().loadFailed : this.areSitesMissing(),
  );
  /** A kitchen's sites are listed only when somebody chooses one. */
  private readonly isWithoutSite = this.store.selectSignal(
    ({ organisationState, siteState }) =>
      !!siteState.siteList || (!!organisationState && !siteState.isFindingSite && !siteState.isSiteListMissing),
  );
  protected readonly isKnown = computed(() => {
    if (!this.selectedSite()) return this.isWithoutSite();
    return !!this.hazardBoard() || !(this.isLoading() || this.state().loadFailed);
  });
  protected readonly now = selectNow(this.store);
  protected readonly hazardBoardAnswers = computed(() =>
    (this.hazardBoard()?.answers ?? []).filter(hazard => isLive(hazard, this.now())),
  );
  protected readonly hasJustMoved = justChanged(computed(() => this.hazardBoardAnswers().map(wordingOf).join()));
  protected readonly acknowledged = computed(() => new Set(readIds(this.hazardBoard()?.acknowledgedAnswerIds)));
  protected readonly unacknowledgedAnswerCount = computed(
    () => this.hazardBoardAnswers().filter(({ answerId }) => !this.acknowledged().has(answerId ?? 0)).length,
  );

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('hazard-board');
    this.load();
  }

  protected load(): void {
    const site = this.selectedSite();
    if (site) this.hazardActions.hazardBoardLoad(site.siteId);
    else if (this.areSitesMissing()) {
      this.siteActions.loadSiteList(this.store.getState().organisationState!.organisationId);
    }
  }

  protected addEditHazard(hazard?: Hazard): void {
    const { globalConstant, hazardState, networkStatus, userState } = this.store.getState();
    if (!networkStatus) {
      void this.popUpService.showAlert({
        header: 'No Network connection',
        message: 'You must be online to add a new hazards.',
        buttons: ['OK'],
      });
      return;
    }
    if (!hazardState.hazardBoard || !globalConstant) {
      this.appActions.showAlertMessage(...NO_BOARD);
      return;
    }
    const { hazardBoardQuestionId } = globalConstant;
    this.hazardActions.editHazard(
      hazard ?? HazardUtil.createHazard(userState.user?.staffId, hazardBoardQuestionId, hazardState.hazardBoard),
    );
    void this.navController.navigateForward('/add-edit-hazard');
  }

  protected acknowledgeHazards(): void {
    const { hazardState, organisationState, userState } = this.store.getState();
    this.hazardActions.acknowledgeHazards(
      hazardState.hazardBoard!,
      this.hazardBoardAnswers(),
      userState.user!,
      organisationState?.ianaTimezone ?? '',
    );
  }
}
