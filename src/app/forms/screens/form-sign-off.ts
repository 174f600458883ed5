/*
 * Takes a form from the save button to the signed save action: it checks that saving is possible,
 * has empty repeats confirmed, asks who signs, then collects the position and waits briefly for
 * equipment data. The chosen staff member stays in selectedStaff, so a later save on the same
 * visit needs no new question. Store state is read anew after the waits, because dialogs and
 * positioning leave time for it to change. Location permission is requested as soon as an instance
 * is created.
 */
import { inject, Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { NavController } from '@ionic/angular/nav-controller';
import { filter, firstValueFrom, takeUntil, timer } from 'rxjs';
import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import { Logger, LogLevel } from '../../services/logger';
import { Modals } from '../../services/modals';
import { PositionService } from '../../services/position-service';
import { LocalSettingsService } from '../../settings/local-settings-service';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { SignedForms } from '../../workflow/signed-forms';
import { FormActions } from '../engine/form-actions';
import { isEquipmentCategoryQuestion } from '../engine/form-logic';
import { emptyRepeats } from '../engine/repeats';

/**
 * In milliseconds.
 */
const RENEWAL_LIMIT = 3000;

/** Saves the form that one form page shows in the name of whoever signs for it. */
@Injectable()
export class FormSignOff {
  private readonly alertController = inject(AlertController);
  private readonly appActions = inject(AppActions);
  private readonly formActions = inject(FormActions);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly modals = inject(Modals);
  private readonly navController = inject(NavController);
  private readonly positionService = inject(PositionService);
  private readonly signedForms = inject(SignedForms);
  private readonly store = inject(AppStore);

  /** Who signed on this visit. */
  selectedStaff: Staff | null = null;
  /**
   * Starts during construction, so it has to stand below the injected services it uses. The
   * promise does not reject, as the method catches its own errors.
   */
  private readonly canLocate = this.checkLocationChecks();
  private isAsking = false;

  /** One question at a time: the back button asks for the same as the buttons of the page. */
  async saveFromButton(): Promise<void> {
    const { formState, networkStatus, previousPage } = this.store.getState();
    // May be missing. The check below compares with false strictly, so a missing form does not
    // count as signed.
    const open = formState.selectedFormAndInstance;
    // once it is signed, the page is about to close
    if (this.isAsking || formState.isSigning || open?.hasUnsignedChanges === false) return;
    // Such a form needs no signature from this user: a message appears and the page closes without
    // the save action.
    if (open && this.signedForms.isOnlyHelped(open)) {
      this.appActions.showToastMessage(`${open.form.name} has been saved`);
      void this.navController.navigateBack(previousPage || 'home');
      return;
    }
    // Offline, a native app goes on and signs, while in a browser the attempt ends here.
    if (!networkStatus && !Capacitor.isNativePlatform()) {
      alert('Sorry, we cannot save this Form at the moment as we cannot detect a network connection');
      return;
    }
    // Set before the first await, so a second tap finds it. The finally block clears it after a
    // "No", a cancelled signature or an error, too.
    this.isAsking = true;
    try {
      if (!(await this.checkForEmptyRepeatedSections())) return;
      const state = this.store.getState();
      const staff = await StaffModel.getStaffPinSigning(
        editionOf(state) === 'ostrel',
        this.modals,
        state.staffState.staffList,
        state.userState.user?.staffId,
      );
      // Whoever signed earlier on this visit stays in selectedStaff when this signature is
      // cancelled.
      if (!staff) return;
      this.selectedStaff = staff;
      await this.saveFormInstanceWithAudit();
    } finally {
      this.isAsking = false;
    }
  }

  /**
   * Also called without the button, when a report is opened; it then relies on selectedStaff from
   * before and does nothing if there is none.
   */
  async saveFormInstanceWithAudit(): Promise<void> {
    if (!this.selectedStaff) return;
    this.appActions.showLoading();
    // Compared again after the waits: if it was 4 and is now 5, another form has been opened and
    // the save is dropped.
    const { formsOpened } = this.store.getState().formState;
    // Both waits run side by side. A failed position comes back as undefined, so it does not stop
    // the save.
    const [position] = await Promise.all([
      this.canLocate.then(canLocate => (canLocate ? this.locate() : undefined)),
      this.equipmentRenewed(),
    ]);
    // the position may take long, and nobody has signed the form that was opened meanwhile
    if (this.store.getState().formState.formsOpened !== formsOpened) return void this.appActions.hideLoading();
    // what nobody answers there is not missing
    this.formActions.removeEmptyRepeats();
    // Read after the removal, so the counts leave out the dropped repeats. With 6 answered of 8
    // mandatory, two of them in an empty repeat, the form becomes 6 of 6 and is saved as complete.
    const open = this.store.getState().formState.selectedFormAndInstance;
    this.formActions.saveDynamicFormWithAudit(
      this.selectedStaff,
      !!open && open.numAnsweredQuestions >= open.numMandatoryQuestions,
      position?.latitude ?? null,
      position?.longitude ?? null,
    );
  }

  /** Nobody signs for a fridge that is gone, or without the one that has come, where that is known soon. */
  private async equipmentRenewed(): Promise<void> {
    const questions = this.store.getState().formState.selectedFormAndInstance?.form.questions;
    // A form without an equipment question skips the wait.
    if (!questions?.some(({ answerType }) => isEquipmentCategoryQuestion(answerType))) return;
    const renewed$ = this.store
      .select(({ equipmentState }) => equipmentState.isRenewing)
      .pipe(
        filter(isRenewing => !isRenewing),
        takeUntil(timer(RENEWAL_LIMIT)),
      );
    // When the time limit ends the stream without a value, the default lets the promise resolve;
    // without it firstValueFrom would reject and the save would fail.
    await firstValueFrom(renewed$, { defaultValue: null });
  }

  private async checkForEmptyRepeatedSections(): Promise<boolean> {
    const rows = this.store.getState().formState.selectedFormAndInstance?.questionsAndAnswers ?? [];
    if (!emptyRepeats(rows).length) return true;
    const alert = await this.alertController.create({
      header: 'Empty Section',
      subHeader: 'You have an empty repeated section. By saving the form, the empty sections will be removed.',
      message: 'Do you want to proceed?',
      backdropDismiss: false,
      buttons: [
        { text: 'Yes', role: 'proceed' },
        { text: 'No', role: 'cancel' },
      ],
    });
    await alert.present();
    // Any other way of closing counts as "No". Nothing is removed yet: that happens during the
    // save, so cancelling the signature keeps the repeats.
    return (await alert.onDidDismiss()).role === 'proceed';
  }

  /** Asked for at once, so that the position is at hand when the form is signed. */
  private async checkLocationChecks(): Promise<boolean> {
    try {
      // Just an explicit false switches the checks off; a setting without a value goes on to the
      // permission.
      if ((await this.localSettingsService.getAllowLocationChecks()) === false) return false;
      const isGranted = await this.positionService.requestLocationPermissionIfNeeded();
      // The result is dropped here; the save asks for the position again.
      if (isGranted) void this.locate();
      return isGranted;
    } catch (error) {
      Logger.log(LogLevel.WARN, 'dynamic-form.page', 'checkLocationChecks', error);
      return false;
    }
  }

  private async locate(): Promise<{ latitude: number; longitude: number } | undefined> {
    try {
      return (await this.positionService.getCurrentPosition())?.coords;
    } catch (error) {
      // A failure is logged and the form is signed without coordinates.
      Logger.log(LogLevel.WARN, 'dynamic-form.page', 'locate', error);
      return undefined;
    }
  }
}
