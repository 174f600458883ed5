import { computed, inject, Injectable } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import type { FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { Confirmation } from '../services/confirmation';
import { AppStore } from '../store/app-store';
import { siteNameOf } from '../ui/site-name.pipe';

/** Further away, the user may have the wrong site selected. */
const NEAR_METRES = 1000;

/** A user is on a site from the moment that they check in until that visit is complete. */
export const isCheckedIn = (visit: FormInstance | null): visit is FormInstance => !!visit && !visit.isComplete;

/** What the user can do about being on the selected site. */
@Injectable({ providedIn: 'root' })
export class CheckIn {
  private readonly alertController = inject(AlertController);
  private readonly confirmation = inject(Confirmation);
  private readonly formActions = inject(FormActions);
  private readonly store = inject(AppStore);

  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  /** Where the organisation keeps a record of who is on its sites. */
  readonly isUsed = this.store.selectSignal(
    ({ formState, organisationState }) => !!organisationState?.useCheckInFeature && !!formState.checkInCheckOutForm,
  );
  /** Until it is known whether the user is there already. */
  readonly isFindingVisit = this.store.selectSignal(
    ({ formState }) => formState.isFindingVisit && !formState.lastCheckInFormInstance,
  );
  /** Null while the user is not on any site. Who was on one when the organisation gave check-in up cannot check out. */
  readonly visit = this.store.selectSignal(
    ({ formState: { lastCheckInFormInstance: visit }, organisationState: organisation }) =>
      organisation?.useCheckInFeature && isCheckedIn(visit) ? visit : null,
  );
  /** The same while another site is selected. */
  readonly visitElsewhere = computed(() => {
    const [site, visit] = [this.selectedSite(), this.visit()];
    return site && visit?.siteId && visit.siteId !== site.siteId ? visit : null;
  });
  readonly isSaving = this.store.selectSignal(state => state.formState.isCheckingInOrOut);

  async checkIn(): Promise<void> {
    const { formState, organisationState, siteState } = this.store.getState();
    const site = siteState.selectedSite;
    if (!site) return this.refuse();
    if ((site.distanceMetres ?? 0) > NEAR_METRES) {
      const label = organisationState?.sitePageName || 'Site';
      const question = `Do you have the correct ${label} selected? You don't appear to be near  ${siteNameOf(site)}.`;
      if (!(await this.confirmation.ask('Distance Warning', question, 'Yes', 'No'))) return;
    }
    // another device may have said so meanwhile
    if (!this.visit()) this.formActions.checkInOrOut(true, formState.lastCheckInFormInstance);
  }

  checkOut(): void {
    this.formActions.checkInOrOut(false, this.visit());
  }

  private async refuse(): Promise<void> {
    const alert = await this.alertController.create({
      header: 'No Site Selected',
      message: 'Please select a site before checking in',
      backdropDismiss: false,
      buttons: ['OK'],
    });
    await alert.present();
  }
}
