import { Component, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { formsToUpload } from '../forms/waiting/upload-times';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';

/** At the top of a page that the day begins on: what waits on the device, and the way to the messages. */
@Component({
  selector: 'app-day-buttons',
  imports: [IonButton, IonIcon],
  template: `
    <ion-button
      [disabled]="!isOnline() || isUploading()"
      [aria-label]="isOnline() ? 'Upload saved forms (' + waiting() + ')' : 'No network'"
      (click)="upload()"
    >
      <ion-icon
        slot="icon-only"
        [class.offline]="!isOnline()"
        [src]="isOnline() ? 'assets/icon/mdi/cloud_done.svg' : 'assets/icon/mdi/cloud_off.svg'"
        aria-hidden="true"
      />
    </ion-button>
    @if (waiting()) {
      <b>{{ waiting() }}</b>
    }
    <ion-button [aria-label]="hasNews() ? 'New messages' : 'Messages'" (click)="openMessage()">
      <ion-icon slot="icon-only" src="assets/icon/mdi/chat_bubble.svg" aria-hidden="true" />
    </ion-button>
    @if (hasNews()) {
      <b></b>
    }
  `,
  styles: `
    :host {
      display: flex;
    }
    .offline {
      color: var(--app-mandatory);
    }
    /* says that there is no network, so it must be seen */
    ion-button:has(.offline) {
      opacity: 1;
    }
    /* over the corner of the button before it */
    b {
      z-index: 1;
      box-sizing: border-box;
      width: fit-content;
      min-width: 1.125rem;
      height: 1.125rem;
      margin: 2px 0 0 -1.125rem;
      padding: 0 4px;
      border-radius: 0.5625rem;
      background: var(--ion-color-danger);
      color: var(--ion-color-danger-contrast);
      font-size: 0.75rem;
      line-height: 1.125rem;
      text-align: center;
      pointer-events: none;

      &:empty {
        min-width: 0;
        width: 10px;
        height: 10px;
        margin: 8px 8px 0 -18px;
        padding: 0;
      }
    }
  `,
})
export class DayButtonsComponent {
  private readonly appActions = inject(AppActions);
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);

  protected readonly isOnline = this.store.selectSignal(state => state.networkStatus);
  protected readonly isUploading = this.store.selectSignal(state => state.offlineUploadInProgress);
  protected readonly waiting = this.store.selectSignal(state => formsToUpload(state).length);
  protected readonly hasNews = this.store.selectSignal(state => state.bulletinState.numOfNewBulletin > 0);

  protected upload(): void {
    if (Capacitor.isNativePlatform()) this.appActions.uploadOfflineData();
  }

  protected openMessage(): void {
    this.appActions.setPreviousPage(this.store.getState().currentPage ?? 'home');
    void this.navController.navigateForward('messages');
  }
}
