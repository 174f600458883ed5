/*
 * Leads the user through two steps in one modal: first the PIN, which is needed, then the
 * signature, which may be left out. Both go through the same save(), which sends the whole staff
 * record and reports success as a boolean instead of throwing. The edited record carries the saved
 * PIN over into the signature's save. Whoever opened the modal learns from its data whether a PIN
 * was saved.
 */
import { Component, inject, input, linkedSignal, signal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { AnswerPopup } from '../forms/answers/answer-popup';
import { StaffActions } from './staff-actions';
import { StaffService } from './staff-service';
import { Confirmation } from '../services/confirmation';
import { Logger, LogLevel } from '../services/logger';
import { Modals } from '../services/modals';
import { PopUpService } from '../services/pop-up-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { Configuration } from '../store/configuration';
import { PinEntryComponent } from './pin-entry.component';
import type { Staff } from './staff';
import { PinModeEnum } from './staff-model';

/**
 * Has the user choose a PIN and draw a signature before they sign anything.
 * Closes with true once the PIN is saved, and without it when the server cannot take it and the user puts it off.
 */
@Component({
  selector: 'app-first-login',
  imports: [IonButton, IonContent, IonFooter, IonIcon, IonToolbar, TranslatePipe],
  templateUrl: './first-login.page.html',
  styleUrl: './first-login.page.scss',
})
export class FirstLoginPage {
  private readonly answerPopup = inject(AnswerPopup);
  private readonly appActions = inject(AppActions);
  private readonly confirmation = inject(Confirmation);
  private readonly modals = inject(Modals);
  private readonly ownModal = inject(IonModalToken);
  private readonly popUpService = inject(PopUpService);
  private readonly staffActions = inject(StaffActions);
  private readonly staffService = inject(StaffService);
  private readonly store = inject(AppStore);

  /** The user's own entry on the roster. */
  readonly staff = input.required<Staff>();
  /**
   * Starts as the roster entry and follows the input if that changes. Successful saves are kept
   * here, so that the next one builds on them.
   */
  private readonly edited = linkedSignal(this.staff);

  protected readonly isOstrel = this.store.selectSignal(state => editionOf(state) === 'ostrel');
  protected readonly isSaving = signal(false);

  /**
   * Closing the PIN entry without a PIN leaves this page open, so the user can start again.
   */
  protected async openPinSetup(): Promise<void> {
    const load = async () => PinEntryComponent;
    const { data: pin } = await this.modals.open<string>('Create PIN', load, { pinMode: PinModeEnum.setUp });
    if (!pin) return;
    // The chosen PIN is kept between tries, so after a failure nobody has to enter it again. The
    // loop ends with a save or with 'Later', which closes the modal without data.
    while (!(await this.save('pin', pin))) {
      if (!(await this.mayTryAgain())) return void this.ownModal.dismiss();
    }
    this.staffActions.loadStaffList(this.staff().organisationId);
    await this.openSignature();
  }

  private async mayTryAgain(): Promise<boolean> {
    // save() has only just asked for the loading indicator to be hidden, so the question waits
    // until it is gone.
    await this.popUpService.untilLoadingHasClosed();
    return this.confirmation.ask(
      'We found a problem',
      'Your PIN could not be saved. Please check your connection and try again.',
      'Try again',
      'Later',
    );
  }

  private async openSignature(): Promise<void> {
    const drawn = await this.answerPopup.editText({
      answerType: Configuration.SIGNATURE_ANSWER_TYPE,
      questionText: 'Signature',
      fieldData: this.staff().signature,
    });
    // Without a drawing nothing is sent. A signature that fails does not undo the PIN, so the
    // modal closes with true in either case.
    if (drawn && !(await this.save('signature', drawn))) {
      this.appActions.showAlertMessage('Your signature could not be saved. You can add it later.');
    }
    await this.ownModal.dismiss(true);
  }

  /** True when the server has it. */
  private async save(field: 'pin' | 'signature', value: string): Promise<boolean> {
    // Built from edited, not from the input: the input may still lack the PIN saved a moment ago,
    // and sending it with the signature would send the old PIN along.
    const staff = { ...this.edited(), [field]: value, lastModifiedByUserId: this.staff().userId };
    this.isSaving.set(true);
    this.appActions.showLoading();
    try {
      // The unchanged input goes along as the second argument. A stream that ends without a value
      // rejects here, and so counts as a failed save.
      const saved = await firstValueFrom(this.staffService.addStaff(staff, this.staff()));
      // An empty reply leaves edited as it was, so a value that was not confirmed does not slip
      // into the next save.
      if (saved) this.edited.set(staff);
      return !!saved;
    } catch (error) {
      // the message alone: a reply may hold the record
      const { message } = error as Error;
      Logger.log(LogLevel.ERROR, 'first-login.page', 'save', `Could not update ${field}`, message);
      return false;
    } finally {
      // Runs after both returns above as well, so neither outcome leaves the page marked as
      // saving.
      this.appActions.hideLoading();
      this.isSaving.set(false);
    }
  }
}
