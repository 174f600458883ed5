import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { RouterLink } from '@angular/router';
import { FormActions } from '../forms/engine/form-actions';
import { DeepLinkService } from '../links/deep-link-service';
import { CheckIn } from '../sites/check-in';
import { CheckInCardComponent } from '../sites/check-in-card.component';
import { SelectSiteButtonComponent } from '../sites/select-site-button.component';
import { SiteActions } from '../sites/site-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { MaintenanceWindowToolbarComponent } from '../ui/maintenance-window-toolbar.component';

/** What greets a user after sign-in, on whichever page their organisation starts. */
@Component({
  selector: 'app-first-page',
  imports: [
    CheckInCardComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonMenuButton,
    IonSkeletonText,
    IonTitle,
    IonToolbar,
    MaintenanceWindowToolbarComponent,
    RouterLink,
    SelectSiteButtonComponent,
  ],
  templateUrl: './first-page.component.html',
  styleUrl: './first-page.component.scss',
})
export class FirstPageComponent {
  private readonly formActions = inject(FormActions);
  private readonly siteActions = inject(SiteActions);
  private readonly store = inject(AppStore);

  constructor() {
    inject(DeepLinkService).waitAndSetupDeepLinkToEntity();
  }

  protected readonly organisation = this.store.selectSignal(state => state.organisationState);
  protected readonly user = this.store.selectSignal(state => state.userState.user);
  protected readonly initials = computed(
    () => `${this.user()?.firstName?.[0] ?? ''}${this.user()?.lastName?.[0] ?? ''}`,
  );

  protected readonly isLoadingForms = this.store.selectSignal(state => state.formState.isLoadingData.loadingForms);
  protected readonly hasForms = this.store.selectSignal(state => state.formState.availableForms !== null);
  protected readonly hasSites = this.store.selectSignal(state => editionOf(state) === 'kelvo');
  protected readonly checkIn = inject(CheckIn);
  /** There, a user who is on a site leaves it before they turn to another. */
  protected readonly isHome = this.store.selectSignal(state => state.currentPage === 'home');
  protected readonly siteLabel = computed(() => this.organisation()?.sitePageName || 'Site');
  protected readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  protected readonly siteList = this.store.selectSignal(state => state.siteState.siteList);
  protected readonly unreadHazards = this.store.selectSignal(
    ({ hazardState }) => hazardState.hazardBoard?.unacknowledgedHazardCount,
  );
  protected readonly attempts = signal(0);

  protected loadForms(): void {
    this.formActions.loadAvailableFormList(this.organisation()!.organisationId, false, false, true);
  }

  protected loadSites(): void {
    this.attempts.update(attempts => attempts + 1);
    this.siteActions.loadSiteList(this.organisation()!.organisationId);
  }
}
