import { Component, inject } from '@angular/core';
import { FormActions } from '../forms/engine/form-actions';
import { FormService } from '../forms/engine/form-service';
import { SiteActions } from '../sites/site-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { MissingPartComponent } from '../ui/missing-part.component';
import { selectAreFormsLoading, selectDaySource } from './work-list';

/** Says what the pages of the day lack, and asks for it again. */
@Component({
  selector: 'app-missing-work',
  imports: [MissingPartComponent],
  template: `
    @if (!hasForms()) {
      @if (!areFormsLoading()) {
        <missing-part text="Your forms could not be loaded" (retry)="loadForms()" />
      }
    } @else if (daySource() === null) {
      <missing-part
        [text]="isOnline() ? 'What is done could not be loaded' : 'No network: what is done may be missing here.'"
        [canRetry]="isOnline()"
        [isLoading]="isDayLoading()"
        (retry)="loadDay()"
      />
    }
    @if (areSitesMissing()) {
      <missing-part text="Your sites could not be loaded" (retry)="loadSites()" />
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    :host:not(:has(> missing-part)) {
      display: none;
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
