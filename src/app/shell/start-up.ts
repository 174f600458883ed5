import { inject, Injectable, Injector } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { Device } from '@capacitor/device';
import { SplashScreen } from '@capacitor/splash-screen';
import { Platform } from '@ionic/angular/platform';
import { defer, firstValueFrom, retry, timeout } from 'rxjs';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { AnalyticService } from '../notifications/analytic-service';
import { FirstLogin } from '../people/first-login';
import { Accessibility } from '../services/accessibility';
import { EventService } from '../services/event-service';
import { IdentityService } from '../services/identity-service';
import { isHeldBack } from '../services/leaving';
import { Logger, LogLevel } from '../services/logger';
import { LoginCredentials } from '../services/login-credentials';
import { NetworkService } from '../services/network-service';
import { PhoneOrientation } from '../services/phone-orientation';
import { stopStraySecondTaps } from '../services/second-taps';
import { LoginActions } from '../signin/login-actions';
import { followOtherTabs } from '../signin/other-tabs';
import { Restart } from '../signin/restart';
import { AppActions } from '../store/app-actions';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { DeepLinkService } from '../links/deep-link-service';
import { Display } from '../services/display';
import { LocalSettingsService } from '../settings/local-settings-service';
import { UnsavedChanges } from '../ui/unsaved-changes';
import { BrowserBack } from './browser-back';

const STEP_LIMIT = 5000;
/** A busy device may need as long for a step; the others do not wait for it. */
const PATIENCE = 30_000;
const SPLASH_TIME = 3000;

/** Brings the app up behind the sign-in page, which can be used meanwhile. */
@Injectable({ providedIn: 'root' })
export class StartUp {
  private readonly analyticService = inject(AnalyticService);
  private readonly appActions = inject(AppActions);
  private readonly deepLinkService = inject(DeepLinkService);
  private readonly display = inject(Display);
  private readonly environment = inject(APP_ENVIRONMENT);
  private readonly eventService = inject(EventService);
  private readonly firstLogin = inject(FirstLogin);
  private readonly identityService = inject(IdentityService);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly loginActions = inject(LoginActions);
  private readonly loginCredentials = inject(LoginCredentials);
  private readonly networkService = inject(NetworkService);
  private readonly phoneOrientation = inject(PhoneOrientation);
  private readonly platform = inject(Platform);
  private readonly restart = inject(Restart);
  private readonly store = inject(AppStore);
  private readonly waitingForms = inject(WaitingForms);

  constructor() {
    inject(Accessibility);
    inject(BrowserBack);
    stopStraySecondTaps();
    const injector = inject(Injector);
    followOtherTabs(
      () => this.store.getState().organisationState?.organisationId,
      async () => isHeldBack() || injector.get(UnsavedChanges).areThere(),
    );
  }

  async initializeApp(): Promise<void> {
    this.appActions.loadConfig(this.environment);
    this.appActions.loadAppName(this.environment.appName);
    this.firstLogin.init();
    await this.platform.ready();
    await this.step(
      () => this.waitingForms.open(),
      'Forms cannot be kept on this device right now. Please close the app and open it again before you work without a network.',
    );
    await this.step(
      () => this.networkService.restoreServer(),
      "Your organisation's server could not be chosen. Please close the app and open it again.",
    );
    await this.step(() => this.introduceDevice());
    await this.step(() => this.restart.open());
    this.followIdentity();
    void this.analyticService.finishGivingUpToken();
    this.deepLinkService.init();
    void this.step(() => this.phoneOrientation.lockToPortraitOnPhone());
    void this.step(() => this.display.setFontSizeForET51());
    void this.step(() => this.display.updateZoomLevel(true));
    void this.step(() => this.display.showKeyboardBar());
    void this.step(() => this.localSettingsService.showChecklistAsChosen());
    void this.step(() => this.setupTheme());
    void this.step(() => this.loginCredentials.replaceStoredPassword());
    setTimeout(() => void this.step(() => SplashScreen.hide()), SPLASH_TIME);
  }

  /** A step that fails, answers false or hangs holds up no other; the user hears of it where it takes something away. */
  private async step(work: () => Promise<unknown>, complaint?: string): Promise<void> {
    const finished = firstValueFrom(defer(work).pipe(timeout(PATIENCE)))
      .catch(error => {
        Logger.log(LogLevel.ERROR, 'start-up', 'initializeApp', error);
        return false;
      })
      .then(done => {
        if (done === false && complaint) this.appActions.showAlertMessage(complaint);
      });
    await Promise.race([finished, new Promise(resolve => setTimeout(resolve, STEP_LIMIT))]);
  }

  /** The server hears of the device with the first request for the user. */
  private async introduceDevice(): Promise<void> {
    if (!Capacitor.isNativePlatform()) this.appActions.loadDeviceInfo('pc, development');
    const [{ identifier }, { model, platform, osVersion }] = await Promise.all([Device.getId(), Device.getInfo()]);
    this.appActions.loadDeviceDetails({ deviceId: identifier, model, platform });
    if (!Capacitor.isNativePlatform()) return;
    const { name, version } = await App.getInfo();
    const system = platform === 'ios' ? 'iOS' : 'Android';
    this.appActions.loadDeviceInfo(`${system} v${osVersion}, Application v${version}`);
    this.appActions.loadAppName(name);
  }

  /** Whoever is signed in to the cloud identity service, now or later, gets their account loaded. */
  private followIdentity(): void {
    this.identityService.user$.pipe(retry({ delay: STEP_LIMIT })).subscribe(user => {
      const presence = user ? 'truthy' : 'falsy';
      this.eventService.logErrorLocallyEvent.emit(new Error(`Identity state updated, user is ${presence}`));
      void this.restart.confirm(user?.uid);
      if (!user) return;
      this.loginActions.firebaseLoggedIn(user);
      if (this.store.getState().userState.user?.firebaseId !== user.uid) this.loginActions.loadUser(user.uid);
    });
  }

  private async setupTheme(): Promise<void> {
    await this.localSettingsService.applyUsersThemePreference(await this.localSettingsService.getUserThemePreference());
  }
}
