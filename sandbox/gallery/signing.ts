import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { ModalController } from '@ionic/angular/modal-controller';
import { StaffActions } from '../../src/app/people/staff-actions';
import { PinEntryComponent } from '../../src/app/people/pin-entry.component';
import type { Staff } from '../../src/app/people/staff';
import { PinModeEnum, StaffModel } from '../../src/app/people/staff-model';
import { AppStore } from '../../src/app/store/app-store';
import { nameOf, signature } from './people';
import { SampleComponent } from './sample.component';

/** PINs count up from 1001; every fifth person has none, every second no signature. The 101st is a namesake of the first. */
function makeStaff(_: unknown, index: number): Staff {
  const { firstName, lastName } = nameOf(index);
  return {
    ...StaffModel.newStaff(1),
    staffId: index + 1,
    firstName,
    lastName: index <= 100 ? lastName : `${lastName} ${index + 1}`,
    initials: firstName[0] + lastName[0],
    employer: index < 100 ? 'Chef' : 'Waiter',
    pin: index % 5 === 4 ? null : String(1001 + index),
    signature: index % 2 ? null : signature,
  };
}

@Component({
  selector: 'app-gallery-signing',
  imports: [IonButton, SampleComponent],
  template: `
    <p role="status">{{ result() }}</p>
    @for (size of sizes; track size) {
      <app-sample [name]="size + ' people'">
        <ion-button fill="outline" (click)="enterPin(size, { pinMode: modes.signing })">Sign</ion-button>
        <ion-button fill="outline" (click)="enterPin(size, { pinMode: modes.logIn })">Authorise</ion-button>
      </app-sample>
    }
    <app-sample name="PINs that belong to nobody">
      <ion-button fill="outline" (click)="enterPin(0, site)">Enter a site</ion-button>
      <ion-button fill="outline" (click)="enterPin(0, { pinMode: modes.change, existingPin: '1234' })"
        >Change</ion-button
      >
      <ion-button fill="outline" (click)="enterPin(0, { pinMode: modes.setUp })">Set up</ion-button>
    </app-sample>
  `,
})
export default class GallerySigning {
  private readonly modalController = inject(ModalController);
  private readonly staffActions = inject(StaffActions);
  private readonly store = inject(AppStore);

  protected readonly sizes = [10, 2000];
  protected readonly modes = PinModeEnum;
  protected readonly site = { pinMode: PinModeEnum.sitePinEntering, title: 'Enter PIN for Lab', existingPin: '1234' };
  protected readonly result = signal('');

  protected async enterPin(size: number, componentProps: object): Promise<void> {
    this.store.dispatch(this.staffActions.staffListLoaded(Array.from({ length: size }, makeStaff)));
    const modal = await this.modalController.create({ component: PinEntryComponent, componentProps });
    await modal.present();
    const { data } = await modal.onWillDismiss<Staff | string>();
    this.result.set(typeof data === 'object' ? StaffModel.displayName(data) : (data ?? 'Cancelled'));
  }
}
