import { UpperCasePipe } from '@angular/common';
import { Component, computed, type ElementRef, inject, Injector, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { AlertController } from '@ionic/angular/alert-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { filter } from 'rxjs';
import { IdentityService } from '../services/identity-service';
import { KeyValueStore } from '../services/key-value-store';
import { Modals } from '../services/modals';
import { NetworkService, ServerEnvironment } from '../services/network-service';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService, PopUpType } from '../services/pop-up-service';
import { AppVersion } from '../services/app-version';
import { AppActions } from '../store/app-actions';
import { APP_ENVIRONMENT } from '../store/app-environment';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { DebounceClickDirective } from '../ui/debounce-click.directive';
import { MaintenanceWindowToolbarComponent } from '../ui/maintenance-window-toolbar.component';
import { RowIconComponent } from '../ui/row-icon.component';
import { firstPage } from './first-page';
import { LoginActions } from './login-actions';
import { OrganisationChoice } from './organisation-choice';
import type { User } from './user';

const SIGN_IN_LIMIT_MSECS = 60_000;
/** The page of whoever is signed in is there long before; where it is not, they can sign in anew. */
const OPENING_LIMIT_MSECS = 5000;
/** So many taps on the logo do nothing; the next one offers the test servers. */
const IDLE_LOGO_TAPS = 5;

@Component({
  selector: 'app-login',
  imports: [
    DebounceClickDirective,
    MaintenanceWindowToolbarComponent,
    ReactiveFormsModule,
    RowIconComponent,
    TranslatePipe,
    UpperCasePipe,
  ],
  templateUrl: './login.page.html',
  styleUrl: './login.page.scss',
})
export class LoginPage {
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly identityService = inject(IdentityService);
  private readonly injector = inject(Injector);
  private readonly keyValueStore = inject(KeyValueStore);
  private readonly loginActions = inject(LoginActions);
  private readonly modals = inject(Modals);
  private readonly navController = inject(NavController);
  private readonly networkService = inject(NetworkService);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly organisationChoice = inject(OrganisationChoice);
  private readonly popUpService = inject(PopUpService);
  private readonly route = inject(ActivatedRoute);
  private readonly store = inject(AppStore);

  protected readonly appName = inject(APP_ENVIRONMENT).appName;
  protected readonly edition = editionOf(inject(APP_ENVIRONMENT));
  protected readonly applicationVersion = inject(AppVersion).label;

  protected readonly minimumPasswordLength = 6;
  protected readonly authForm = inject(NonNullableFormBuilder).group({
    email: ['', [Validators.required, Validators.minLength(5)]],
    password: ['', [Validators.required, Validators.minLength(this.minimumPasswordLength)]],
  });
  private readonly formEvent = toSignal(this.authForm.events);
  protected readonly isValid = computed(() => !!this.formEvent() && this.authForm.valid);
  protected readonly hasPassword = computed(() => !!this.formEvent() && !!this.authForm.controls.password.value);
  protected readonly showPassword = signal(false);
  private readonly emailField = viewChild.required<ElementRef<HTMLInputElement>>('email');

  /** Whether the device opens the account that it holds: whoever signed in meanwhile would be in its way. Null until known. */
  protected readonly isOpening = signal<boolean | null>(null);

  protected readonly server = signal<ServerEnvironment>(ServerEnvironment.PROD);
  private serverChanged = false;
  private numLogoClicked = 0;

  constructor() {
    void this.awaitAccount();
    void this.fillInEmail();
    void this.readServer();
    void this.showFormPreview();
    this.store
      // what fails for somebody who is signed in already says nothing about signing in
      .select(({ loginState, userState }) => (userState.user ? null : loginState.loginMessage))
      .pipe(takeUntilDestroyed())
      .subscribe(message => message && this.showLoginFailAlert(message));
    this.store
      .select(({ userState }) => (userState.user ? null : userState.multipleUser))
      .pipe(takeUntilDestroyed())
      .subscribe(users => users && void this.showUserSelectionDialog(users));
  }

  /** Nobody hears of it before they have left the field. */
  protected isWrong(name: 'email' | 'password'): boolean {
    const { invalid, touched } = this.authForm.controls[name];
    return !!this.formEvent() && invalid && touched;
  }

  protected togglePasswordText(): void {
    this.showPassword.update(shown => !shown);
  }

  protected loginWithEmail(): void {
    // the Enter key still works under the overlay of the sign-in that it started
    if (this.popUpService.getActivePopUpsByType(PopUpType.LOADING).length) return;
    const state = this.store.getState();
    if (state.organisationState) {
      // signed in already: on a slow line, only the first page is still on its way
      void this.navController.navigateRoot(firstPage(state));
      return;
    }
    // a start that is still under way would open the account of whoever was here before
    void this.offlineService.removeSignedInAccount();
    void this.identityService.signOut();
    const { email, password } = this.authForm.getRawValue();
    if (this.serverChanged) {
      void this.networkService.setServer(this.server());
      if (this.server() === ServerEnvironment.PROD) this.numLogoClicked = 0;
    }
    if (password.length <= 1) return;
    if (state.networkStatus) {
      this.appActions.showLoadingWithMessageAndTime('Logging In', SIGN_IN_LIMIT_MSECS);
    }
    this.loginActions.firebaseLogin(email, password);
  }

  protected showForgotPassword(): void {
    const load = async () => (await import('./forgot-password.page')).ForgotPasswordPage;
    void this.modals.open('Forgot Password', load, { emailAddress: this.authForm.controls.email.value });
  }

  protected async openEnvOption(): Promise<void> {
    this.numLogoClicked += 1;
    if (this.numLogoClicked <= IDLE_LOGO_TAPS && this.server() === ServerEnvironment.PROD) return;
    const alert = await this.alertController.create({
      header: 'Environment',
      inputs: Object.values(ServerEnvironment).map(server => ({
        type: 'radio',
        label: server,
        value: server,
        checked: server === this.server(),
      })),
      buttons: [
        { text: 'Cancel', role: 'cancel' },
        { text: 'Open debug menu', handler: () => void this.openDebugMenu() },
        { text: 'Ok', handler: (server: ServerEnvironment) => this.chooseServer(server) },
      ],
    });
    await alert.present();
  }

  private async openDebugMenu(): Promise<void> {
    const { DebugService } = await import('../settings/debug-service');
    await this.injector.get(DebugService).presentErrorActionSheet(false);
  }

  private chooseServer(server: ServerEnvironment): void {
    this.serverChanged = true;
    this.server.set(server);
    void this.networkService.setServer(server);
  }

  /** The message: a title, "|" and a text, or a text alone. */
  private showLoginFailAlert(loginMessage: string): void {
    const [title, text] = loginMessage.split('|');
    if (text) this.appActions.showAlertMessage(text, title.trim());
    else this.appActions.showAlertMessage(loginMessage);
  }

  private async showUserSelectionDialog(users: User[]): Promise<void> {
    await this.popUpService.untilLoadingHasClosed();
    const chosen = await this.organisationChoice.chooseUser(users);
    if (!chosen) {
      if (!(await this.isOpenInOtherTab())) await this.identityService.signOut();
      return;
    }
    const { DeviceOwner } = await import('./device-owner');
    if (!(await this.injector.get(DeviceOwner).become(chosen))) return this.showUserSelectionDialog(users);
    this.loginActions.userLoadedFromServer(chosen);
  }

  /** The tabs of a browser share the sign-in, and each of them asks for an organisation. */
  private async isOpenInOtherTab(): Promise<boolean> {
    const { offlineService } = this;
    return !!(await offlineService.getSignedInAccount()) && !!(await offlineService.getStaticOrganisationDetails());
  }

  /** A link to this page may ask for a form. */
  private async showFormPreview(): Promise<void> {
    const link = this.route.snapshot.queryParamMap;
    if (!link.has('formId')) return;
    const { FormPreview } = await import('./form-preview');
    await this.injector.get(FormPreview).show(link);
  }

  /** Until that is done or has failed, which somebody tells in an alert. */
  private async awaitAccount(): Promise<void> {
    setTimeout(() => this.isOpening.set(false), OPENING_LIMIT_MSECS);
    this.store
      .select(({ alertMessage, userState }) => !!alertMessage || (!userState.user && !!userState.multipleUser))
      .pipe(filter(Boolean), takeUntilDestroyed())
      .subscribe(() => this.isOpening.set(false));
    const account = await this.offlineService.getSignedInAccount();
    this.isOpening.update(isOpening => isOpening ?? !!account);
  }

  private async fillInEmail(): Promise<void> {
    const user = await this.offlineService.getUser();
    const { email } = this.authForm.controls;
    // whoever was quicker to type keeps what they typed, and whoever is about to type begins with an empty field
    const isInUse = !!email.value || this.emailField().nativeElement === document.activeElement;
    if (user?.email && !isInUse) email.setValue(user.email);
  }

  private async readServer(): Promise<void> {
    const stored = (await this.keyValueStore.get<unknown>('currentENV')) ?? ServerEnvironment.PROD;
    const server = Object.values(ServerEnvironment).find(name => name.toLowerCase() === String(stored).toLowerCase());
    if (!server) return;
    this.server.set(server);
    if (server !== stored) {
      // earlier versions wrote it in lower case, by which start-up finds no server
      await this.keyValueStore.set('currentENV', server);
      await this.networkService.restoreServer();
    }
  }
}
