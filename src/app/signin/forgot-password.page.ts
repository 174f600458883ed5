import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NonNullableFormBuilder, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { ModalController } from '@ionic/angular/modal-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { IdentityService } from '../services/identity-service';
import { Logger, LogLevel } from '../services/logger';
import { AppActions } from '../store/app-actions';
import { RowIconComponent } from '../ui/row-icon.component';

/** Has a password-reset e-mail sent; a modal of the sign-in page, and a page of its own. */
@Component({
  selector: 'app-forgot-password',
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    ReactiveFormsModule,
    RowIconComponent,
    TranslatePipe,
  ],
  templateUrl: './forgot-password.page.html',
  styleUrl: './forgot-password.page.scss',
})
export class ForgotPasswordPage implements OnInit {
  private readonly appActions = inject(AppActions);
  private readonly identityService = inject(IdentityService);
  private readonly modalController = inject(ModalController);
  private readonly navController = inject(NavController);

  readonly emailAddress = input('');

  protected readonly authForm = inject(NonNullableFormBuilder).group({
    email: ['', [Validators.required, Validators.minLength(5)]],
  });
  private readonly formEvent = toSignal(this.authForm.events);
  protected readonly isValid = computed(() => !!this.formEvent() && this.authForm.valid);
  protected readonly isWrong = computed(() => !!this.formEvent() && this.authForm.invalid && this.authForm.touched);
  protected readonly emailSent = signal(false);
  protected readonly isSending = signal(false);

  ngOnInit(): void {
    this.authForm.setValue({ email: this.emailAddress() });
  }

  protected async resetPassword(): Promise<void> {
    // each e-mail makes the one before it useless
    if (this.isSending()) return;
    this.isSending.set(true);
    this.appActions.showLoading();
    try {
      await this.identityService.sendPasswordReset(this.authForm.getRawValue().email);
      Logger.log(LogLevel.INFO, 'forgot-password.page', 'resetPassword', 'reset email sent');
      this.emailSent.set(true);
      void this.identityService.signOut();
      this.appActions.hideLoading();
    } catch (error) {
      Logger.log(LogLevel.ERROR, 'forgot-password.page', 'resetPassword', 'failed to send reset email', error);
      this.appActions.hideLoading();
      this.appActions.showAlertMessage(
        'Failed to send the reset email, please check the email address provided',
        'Error',
      );
    } finally {
      this.isSending.set(false);
    }
  }

  protected async goBackToLogin(): Promise<void> {
    const modal = await this.modalController.getTop();
    if (modal) await modal.dismiss();
    else await this.navController.navigateBack('login');
  }
}
