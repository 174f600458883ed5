import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { StaffActions } from './staff-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import type { Staff } from './staff';

/** Where everything is signed by PIN, a user who has none chooses it before anything else. */
@Injectable({ providedIn: 'root' })
export class FirstLogin {
  private readonly modalController = inject(ModalController);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);
  /** Nobody is asked twice: who put it off is asked again after the next start. */
  private askedStaffId?: number;

  /** Called by start-up. */
  init(): void {
    this.store
      .select(state => state.staffState.staffList)
      .subscribe(staffList => staffList && this.checkLoginUserHasPin());
    this.store
      .select(({ loginState, networkStatus }) => networkStatus && !!loginState.fireBaseUser)
      .subscribe(canAskServer => canAskServer && this.renewNewcomer());
  }

  private async checkLoginUserHasPin(): Promise<void> {
    const staff = this.findNewcomer();
    // only the server can save a PIN
    if (!staff || !this.store.getState().networkStatus) return;
    this.askedStaffId = staff.staffId;
    const { FirstLoginPage } = await import('./first-login.page');
    const modal = await this.modalController.create({
      component: FirstLoginPage,
      componentProps: { staff },
      backdropDismiss: false,
      cssClass: 'full-screen',
      htmlAttributes: { 'aria-label': 'Your PIN and signature' },
    });
    await modal.present();
    const { data: hasPin } = await modal.onWillDismiss<true>();
    if (hasPin) this.staffActions.loadStaffList(staff.organisationId);
  }

  /** Once the server can be reached: what the device knows of the person may be old, and news brings the question. */
  private renewNewcomer(): void {
    const staff = this.findNewcomer();
    if (staff) this.staffActions.loadStaffDetail(staff);
  }

  private findNewcomer(): Staff | undefined {
    const state = this.store.getState();
    if (editionOf(state) === 'kelvo') return undefined;
    const { staffState, userState } = state;
    const own = staffState.staffList?.find(({ staffId }) => staffId === userState.user?.staffId);
    return own?.pin || own?.staffId === this.askedStaffId ? undefined : own;
  }
}
