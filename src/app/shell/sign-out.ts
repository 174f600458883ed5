import { inject, Injectable } from '@angular/core';
import { filter, firstValueFrom, of, timeout } from 'rxjs';
import { FormActions } from '../forms/engine/form-actions';
import { FormsBeingSaved } from '../forms/engine/forms-being-saved';
import { WaitingForms } from '../forms/waiting/waiting-forms';
import { Confirmation } from '../services/confirmation';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService } from '../services/pop-up-service';
import { LoginActions } from '../signin/login-actions';
import { OrganisationChoice } from '../signin/organisation-choice';
import { hasUnsavedWorkInOtherTabs } from '../signin/other-tabs';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { LocalSettingsService } from '../settings/local-settings-service';

const TIDY_UP_TIME = 5000;
/** A check-out that has not reached the server by then is on the device. */
const CHECK_OUT_LIMIT = 15_000;
const CHECK_OUT_HEAD_START = 500;

const wait = (time: number) => new Promise<void>(resolve => setTimeout(resolve, time));

/** The ways out of an organisation. They empty the device, but never of unsent forms that nobody has given up. */
@Injectable({ providedIn: 'root' })
export class SignOut {
  private readonly appActions = inject(AppActions);
  private readonly confirmation = inject(Confirmation);
  private readonly formActions = inject(FormActions);
  private readonly formsBeingSaved = inject(FormsBeingSaved);
  private readonly localSettingsService = inject(LocalSettingsService);
  private readonly loginActions = inject(LoginActions);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly organisationChoice = inject(OrganisationChoice);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly waitingForms = inject(WaitingForms);

  private isLeaving = false;

  signOut(): Promise<void> {
    return this.leaveOnce(() => this.askAndSignOut());
  }

  switchOrganisation(): Promise<void> {
    return this.leaveOnce(() => this.askAndSwitch());
  }

  /** A second tap must not leave questions behind that would sign out whoever comes next. */
  private async leaveOnce(leave: () => Promise<void>): Promise<void> {
    if (this.isLeaving) return;
    this.isLeaving = true;
    await this.finishCheckIn()
      .then(leave)
      .finally(() => (this.isLeaving = false));
  }

  /** Until it is saved, nobody could be asked whether to check out again. */
  private async finishCheckIn(): Promise<void> {
    if (!this.store.getState().formState.isCheckingInOrOut) return;
    const loading = await this.popUpService.showLoading('Tidying up', CHECK_OUT_LIMIT, 0, true);
    await this.visitSaved();
    await this.popUpService.dismiss(loading);
    await this.popUpService.untilLoadingHasClosed();
  }

  private async askAndSignOut(): Promise<void> {
    const { length: unsent } = this.store.getState().offlineState;
    if (!(await this.organisationChoice.mayLoseOfflineForms(unsent))) return;
    let checkedOut: Promise<boolean> | undefined;
    if (!unsent && this.isCheckedIn()) {
      if (!(await this.ask('You are checked in. Would you like to check out and sign out?'))) return;
      checkedOut = this.checkOut();
      await wait(CHECK_OUT_HEAD_START);
    }
    if (await this.tidyUp(unsent, checkedOut)) this.loginActions.logout();
  }

  private async askAndSwitch(): Promise<void> {
    const { offlineState, userState } = this.store.getState();
    const { length: unsent } = offlineState;
    if (this.isOffline() || !(await this.organisationChoice.mayLoseOfflineForms(unsent)) || this.isOffline()) return;
    const chosen = await this.organisationChoice.chooseUser(userState.multipleUser ?? []);
    if (!chosen || chosen.userId === userState.user?.userId) return;
    // they follow to the other organisation
    if (await hasUnsavedWorkInOtherTabs()) {
      const message = 'Something is not saved yet in another tab of your browser. Please save or close it there first.';
      this.appActions.showAlertMessage(message, 'Unsaved Changes');
      return;
    }
    const visit = this.store.getState().formState.lastCheckInFormInstance;
    const choice = visit && (await this.organisationChoice.askAboutVisit(visit.siteName));
    if (choice === undefined) return;
    const checkedOut = choice === 'checkOut' ? this.checkOut() : undefined;
    // without a network the other organisation could not be loaded, and this one would be gone
    if (!(await this.tidyUp(unsent, checkedOut)) || this.isOffline()) return;
    this.loginActions.logout(true);
    void this.offlineService.saveUser(chosen);
    this.loginActions.userLoadedFromServer(chosen);
  }

  private isCheckedIn(): boolean {
    return !!this.store.getState().formState.lastCheckInFormInstance;
  }

  private ask(message: string): Promise<boolean> {
    return this.confirmation.ask('Warning', message);
  }

  /** False when neither the server nor the device took it. */
  private checkOut(): Promise<boolean> {
    this.formActions.checkInOrOut(false, this.store.getState().formState.lastCheckInFormInstance);
    return this.visitSaved().then(isSaved => isSaved && !this.isCheckedIn());
  }

  private visitSaved(): Promise<boolean> {
    return firstValueFrom(
      this.store
        .select(state => !state.formState.isCheckingInOrOut)
        .pipe(filter(Boolean), timeout({ first: CHECK_OUT_LIMIT, with: () => of(false) })),
    );
  }

  /** Saves and uploads that are under way get their time. False when the user stays for what was not saved. */
  private async tidyUp(unsent: number, checkedOut?: Promise<boolean>): Promise<boolean> {
    // nobody else's end of loading may uncover the app: what is typed now would be lost
    const loading = this.popUpService.showLoading('Tidying up', TIDY_UP_TIME + CHECK_OUT_LIMIT, TIDY_UP_TIME, true);
    const settingsSent = this.localSettingsService.sendChanges();
    const [isCheckedOut = true] = await Promise.all([checkedOut, wait(TIDY_UP_TIME), settingsSent]);
    // a device that cannot keep forms has none
    const waiting = await this.waitingForms.load().catch(() => []);
    await this.popUpService.dismiss(await loading);
    await this.popUpService.untilLoadingHasClosed();
    const count = waiting.length + this.formsBeingSaved.count;
    if (count > unsent && !(await this.organisationChoice.mayLoseOfflineForms(count))) return false;
    const message = 'You are still checked in, as your check-out could not be saved. Would you like to sign out?';
    if (!isCheckedOut && !(await this.ask(message))) return false;
    return this.organisationChoice.mayLoseUnsentRecords();
  }

  private isOffline(): boolean {
    const isOffline = !this.store.getState().networkStatus;
    if (isOffline) {
      this.appActions.showAlertMessage(
        'You cannot switch account when offline. Please connect to the network.',
        'Network Required',
      );
    }
    return isOffline;
  }
}
