import { computed, inject, Injectable, signal } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import type { FormInstance } from '../forms/engine/form';
import { FormActions } from '../forms/engine/form-actions';
import { FormService } from '../forms/engine/form-service';
import { Confirmation } from '../services/confirmation';
import { PositionService } from '../services/position-service';
import type { AppState } from '../store/app-state';
import { AppStore } from '../store/app-store';
import { siteNameOf } from '../ui/site-name.pipe';
import { askForVisit, measurePassage } from './passage';
import type { Site } from './site';

/** Further away, the user may have the wrong site selected. */
const NEAR_METRES = 1000;

/** A user is on a site from the moment that they check in until that visit is complete. */
export const isCheckedIn = (visit: FormInstance | null): visit is FormInstance => !!visit && !visit.isComplete;

/** 0 where nobody checks in. */
export const checkInFormIdOf = ({ organisationState: organisation }: AppState): number =>
  (organisation?.useCheckInFeature && organisation.checkInCheckOutFormId) || 0;

/** What the user can do about being on the selected site. */
@Injectable({ providedIn: 'root' })
export class CheckIn {
  private readonly alertController = inject(AlertController);
  private readonly confirmation = inject(Confirmation);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly positionService = inject(PositionService);
  private readonly store = inject(AppStore);

  private readonly selectedSite = this.store.selectSignal(state => state.siteState.selectedSite);
  /** Where the organisation keeps a record of who is on its sites. */
  readonly isUsed = this.store.selectSignal(
    ({ formState, organisationState }) => !!organisationState?.useCheckInFeature && !!formState.checkInCheckOutForm,
  );
  /** The same before the form for it is there, so that nothing on the page has to make room for it later. */
  readonly isExpected = this.store.selectSignal(state => checkInFormIdOf(state) > 0);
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
  private readonly isArriving = signal(false);
  private readonly isPassing = this.store.selectSignal(state => state.formState.isCheckingInOrOut);
  /** Whether the user can come or go now. */
  readonly isReady = computed(() => this.isUsed() && !this.isFindingVisit() && !this.isArriving() && !this.isPassing());

  async checkIn(): Promise<void> {
    const site = this.selectedSite();
    if (!site) return this.refuse();
    if (this.isArriving()) return;
    this.isArriving.set(true);
    await this.arriveAt(site).finally(() => this.isArriving.set(false));
  }

  checkOut(): void {
    this.formActions.checkInOrOut(false, this.visit());
  }

  private async arriveAt(site: Site): Promise<void> {
    const [passage, latest] = await Promise.all([
      measurePassage(this.positionService, site),
      askForVisit(this.formService, this.store.getState(), site.siteId),
    ]);
    // the user may have turned to another site meanwhile
    if (this.selectedSite()?.siteId !== site.siteId) return;
    if (isCheckedIn(latest)) return void this.formActions.updateLastCheckInFormInstance(true, latest);
    const { formState, organisationState } = this.store.getState();
    if ((passage.distanceMetres ?? 0) > NEAR_METRES) {
      const label = organisationState?.sitePageName || 'Site';
      const question = `Do you have the correct ${label} selected? You don't appear to be near  ${siteNameOf(site)}.`;
      if (!(await this.confirmation.ask('Distance Warning', question, 'Yes', 'No'))) return;
    }
    // another device may have said so meanwhile
    if (!this.visit()) this.formActions.checkInOrOut(true, formState.lastCheckInFormInstance, passage);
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
