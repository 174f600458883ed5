import { inject, Injectable } from '@angular/core';
import { ModalController } from '@ionic/angular/modal-controller';
import { MAKE_WAY } from '../services/overlays';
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
    // the device's copy may lack a PIN that was chosen elsewhere, and only the server can save one
    this.store
      .select(({ networkStatus, staffState }) =>
        networkStatus && staffState.isStaffListCurrent ? staffState.staffList : null,
      )
      .subscribe(staffList => staffList && this.checkLoginUserHasPin());
  }

  private async checkLoginUserHasPin(): Promise<void> {
    const staff = this.findNewcomer();
    if (!staff) return;
    this.askedStaffId = staff.staffId;
    const { FirstLoginPage } = await import('./first-login.page');
    const modal = await this.modalController.create({
      component: FirstLoginPage,
      componentProps: { staff },
      backdropDismiss: false,
      // only from inside is there a way on
      canDismiss: async (_data, role) => role !== 'backdrop' && role !== MAKE_WAY,
      cssClass: 'full-screen',
      htmlAttributes: { 'aria-label': 'Your PIN and signature' },
    });
    await modal.present();
    const { data: hasPin } = await modal.onWillDismiss<true>();
    if (hasPin) this.staffActions.loadStaffList(staff.organisationId);
  }

  private findNewcomer(): Staff | undefined {
    const state = this.store.getState();
    if (editionOf(state) === 'kelvo') return undefined;
    const { staffState, userState } = state;
    const own = staffState.staffList?.find(({ staffId }) => staffId === userState.user?.staffId);
    return own?.pin || own?.staffId === this.askedStaffId ? undefined : own;
  }
}
