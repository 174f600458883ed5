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
  private isOpen = false;

  async checkLoginUserHasPin(staffList: Staff[]): Promise<void> {
    const state = this.store.getState();
    // the page cannot be left without saving, which needs the server
    if (this.isOpen || !state.networkStatus || editionOf(state) === 'kelvo') return;
    const staff = staffList.find(({ staffId }) => staffId === state.userState.user?.staffId);
    if (!staff || staff.pin) return;
    this.isOpen = true;
    await this.setUpPin(staff).finally(() => (this.isOpen = false));
  }

  private async setUpPin(staff: Staff): Promise<void> {
    const { FirstLoginPage } = await import('./first-login.page');
    const modal = await this.modalController.create({
      component: FirstLoginPage,
      componentProps: { staff },
      backdropDismiss: false,
      cssClass: 'full-screen',
      htmlAttributes: { 'aria-label': 'Your PIN and signature' },
    });
    await modal.present();
    await modal.onWillDismiss();
    this.staffActions.loadStaffList(staff.organisationId);
  }
}
