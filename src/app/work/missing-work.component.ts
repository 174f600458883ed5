import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { FormActions } from '../forms/engine/form-actions';
import { FormService } from '../forms/engine/form-service';
import { SiteActions } from '../sites/site-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { selectAreFormsLoading, selectDaySource } from './work-list';

/** Says what the pages of the day lack, and asks for it again. */
@Component({
  selector: 'app-missing-work',
  imports: [IonButton],
  template: `
    @if (!hasForms()) {
      @if (!areFormsLoading()) {
        <p role="alert">
          Your forms could not be loaded
          <ion-button size="small" fill="outline" aria-label="Try again to load your forms" (click)="loadForms()">
            Try again
          </ion-button>
        </p>
      }
    } @else if (daySource() === null) {
      @if (isOnline()) {
        <p role="alert">
          What is done could not be loaded
          <ion-button
            size="small"
            fill="outline"
            aria-label="Try again to load what is done"
            [disabled]="isDayLoading()"
            (click)="loadDay()"
          >
            Try again
          </ion-button>
        </p>
      } @else {
        <p>No network: what is done may be missing here.</p>
      }
    }
    @if (areSitesMissing()) {
      <p role="alert">
        Your sites could not be loaded
        <ion-button size="small" fill="outline" aria-label="Try again to load your sites" (click)="loadSites()">
          Try again
        </ion-button>
      </p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    :host:not(:has(> p)) {
      display: none;
    }
    p {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 4px 12px;
      margin: 0;
      padding: 8px 14px;
      border: 1px solid var(--app-late);
      border-radius: var(--app-radius);
      background: var(--app-surface);
      font-weight: 600;
    }
  `,
})
export class MissingWorkComponent {
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly siteActions = inject(SiteActions);
  private readonly store = inject(AppStore);

  protected readonly isOnline = this.store.selectSignal(state => state.networkStatus);
  protected readonly hasForms = this.store.selectSignal(state => state.formState.availableForms !== null);
  protected readonly areFormsLoading = selectAreFormsLoading(this.store);
  protected readonly isDayLoading = this.store.selectSignal(
    state => state.formState.isLoadingData.loadingFormInstances,
  );
  protected readonly daySource = selectDaySource(this.store);
  /** A kitchen has none to choose from. */
  protected readonly areSitesMissing = this.store.selectSignal(
    state => editionOf(state) === 'kelvo' && !state.siteState.siteList && state.siteState.isSiteListMissing,
  );

  protected loadForms(): void {
    this.formActions.loadAvailableFormList(this.organisationId(), false, false, true);
  }

  protected loadDay(): void {
    this.formService.reloadScheduledFormInstances();
  }

  protected loadSites(): void {
    this.siteActions.loadSiteList(this.organisationId());
  }

  private organisationId(): number {
    return this.store.getState().organisationState!.organisationId;
  }
}
