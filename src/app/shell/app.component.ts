import { Component, inject, viewChild } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { Platform } from '@ionic/angular/platform';
import { firstValueFrom } from 'rxjs';
import { IdentityService } from '../services/identity-service';
import { Logger, LogLevel } from '../services/logger';
import { LoginCredentials } from '../services/login-credentials';
import { NetworkService } from '../services/network-service';
import { PopUpService } from '../services/pop-up-service';
import { LoginActions } from '../signin/login-actions';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Display } from '../services/display';
import { DayTurn } from './day-turn';
import { MainMenuComponent } from './main-menu.component';

/** The frame around every page; shows what the state asks for and follows the life of the app. */
@Component({
  selector: 'app-root',
  imports: [IonApp, IonRouterOutlet, MainMenuComponent],
  template: `
    <ion-app>
      @defer (when organisationName() !== null) {
        <app-main-menu [organisationName]="organisationName()" />
      }
      <ion-router-outlet id="main-content" />
    </ion-app>
  `,
  host: { '(document:ionModalWillDismiss)': 'takeNoMoreTaps($event)' },
})
export class AppComponent {
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly dayTurn = inject(DayTurn);
  private readonly display = inject(Display);
  private readonly identityService = inject(IdentityService);
  private readonly loginActions = inject(LoginActions);
  private readonly loginCredentials = inject(LoginCredentials);
  private readonly networkService = inject(NetworkService);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);

  protected readonly organisationName = this.store.selectSignal(
    ({ organisationState }) => organisationState && (organisationState.tradingName || organisationState.name || ''),
  );

  private readonly pages = viewChild.required(IonRouterOutlet);

  private hasOnline = false;

  constructor() {
    this.store.select(state => state.loadingEventId).subscribe(() => this.showOrHideLoading());
    this.store.select(state => state.alertMessage).subscribe(message => message && this.presentAlert(message));
    this.store.select(state => state.toastMessage).subscribe(message => message && this.presentToast(message));
    this.store.select(state => state.networkStatus).subscribe(isOnline => this.networkChanged(isOnline));
    void App.addListener('resume', () => void this.resume());
    void App.addListener('pause', () => void this.appActions.appRunningBackground());
    // after everybody who has something to go back from
    inject(Platform).backButton.subscribeWithPriority(-1, () => {
      if (Capacitor.isNativePlatform() && !this.pages().canGoBack()) void App.minimizeApp();
    });
  }

  /** A second tap on what closes a modal would do it all again while the modal leaves. */
  protected takeNoMoreTaps({ target }: Event): void {
    // the modal itself still keeps the tap from the page below
    for (const content of (target as HTMLElement).children) content.toggleAttribute('inert', true);
  }

  private showOrHideLoading(): void {
    const { showLoadingStatus, loadingMessage, loadingDuration } = this.store.getState();
    if (showLoadingStatus) void this.popUpService.showLoading(loadingMessage, loadingDuration ?? undefined);
    else void this.popUpService.dismissCurrentLoading();
  }

  private async presentAlert(message: string): Promise<void> {
    const { alertTitle, showLoadingStatus } = this.store.getState();
    // a loading overlay on its way out would lie over the alert and take its taps
    if (!showLoadingStatus) await this.popUpService.untilLoadingHasClosed();
    const alert = await this.alertController.create({
      header: alertTitle ?? 'We found a problem',
      message,
      backdropDismiss: false,
      buttons: [{ text: 'Ok', handler: () => void this.appActions.showAlertMessage('') }],
    });
    await alert.present();
  }

  private presentToast(message: string): void {
    // cleared soon, so that the same text can be asked for again
    setTimeout(() => this.appActions.showToastMessage(null), 500);
    void this.popUpService.showToast({ message, position: 'top' }, 2000);
  }

  /** Somebody who signed in without a network is signed in at the cloud identity service once it is back. */
  private async networkChanged(isOnline: boolean): Promise<void> {
    const isBack = isOnline && !this.hasOnline;
    this.hasOnline = isOnline;
    const isUnknown = () => {
      const { loginState, networkStatus, organisationState } = this.store.getState();
      // at the sign-in page it is for the person there to do
      return networkStatus && !!organisationState && !loginState.fireBaseUser;
    };
    if (!isBack || !isUnknown()) return;
    // soon after a start, it may only have yet to say who is signed in there
    await firstValueFrom(this.identityService.user$).catch(() => null);
    const credential = await this.loginCredentials.getLoginCredential();
    if (!credential || !isUnknown()) return;
    Logger.log(LogLevel.INFO, 'app.component', 'networkChanged', 'network is back, signing in');
    this.loginActions.firebaseLogin(credential.id, credential.password);
  }

  private async resume(): Promise<void> {
    this.dayTurn.turn();
    this.appActions.appRunningForeground();
    await this.networkService.isOnline();
    await this.display.updateZoomLevel();
  }
}
