/*
 * Builds the action menu of an open form page and carries out what is picked there, apart from
 * search and details, which go back to the caller as a value. State comes from the store as
 * signals, so the offered items follow the selected form and the loaded report list. Opening a
 * report leans on FormSignOff: whoever signed on this visit signs again before the app moves on to
 * the report. The quiz score and a hidden test of a lost form live here too. readNavigation has to
 * run before the menu opens, or the template item stays away.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
import { StaffModel } from '../../people/staff-model';
import { FormReportActions } from '../../reports/form-report-actions';
import { ReportService } from '../../reports/form-report-service';
import { Confirmation } from '../../services/confirmation';
import { Logger, LogLevel } from '../../services/logger';
import { Modals } from '../../services/modals';
import { PopUpService } from '../../services/pop-up-service';
import { LocalSettingsService } from '../../settings/local-settings-service';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { editionOf } from '../../store/edition';
import { MenuSheet } from '../../ui/menu-sheet';
import { onceOpen } from '../../ui/once-open';
import type { FormAndInstance } from '../engine/form';
import { FormActions } from '../engine/form-actions';
import { FormService } from '../engine/form-service';
import { findInstance } from '../engine/instance-identity';
import { FormSignOff } from './form-sign-off';
import { OpenSavedForm } from './open-saved-form';
import { Templates } from './templates';

/**
 * The sixth tap brings up the question; taps one to five are merely counted.
 */
const TAPS_FOR_TEST = 6;

/** What one form page offers beside its questions: e-mail, report, template and the score of a quiz. */
@Injectable()
export class FormMenu {
  private readonly appActions = inject(AppActions);
  private readonly confirmation = inject(Confirmation);
  private readonly formActions = inject(FormActions);
  private readonly formService = inject(FormService);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modals = inject(Modals);
  private readonly navController = inject(NavController);
  private readonly openSavedForm = inject(OpenSavedForm);
  private readonly popoverController = inject(PopoverController);
  private readonly popUpService = inject(PopUpService);
  private readonly reportService = inject(ReportService);
  private readonly signOff = inject(FormSignOff);
  private readonly store = inject(AppStore);
  private readonly templates = inject(Templates);

  readonly isFromDuplication = signal(false);
  /** The completed forms offer theirs as templates. */
  private readonly showDuplicateButton = signal(false);
  /**
   * Asked for once, when this object is created, and awaited each time the menu opens. A setting
   * changed later counts from the next instance on.
   */
  private readonly isDuplicationEnabled = inject(LocalSettingsService).getCompletedFormDuplicationEnabled();
  private readonly reports = this.store.selectSignal(state => state.formReportState.formReportList);
  private readonly open = this.store.selectSignal(state => state.formState.selectedFormAndInstance);
  /** The user's report on this form. */
  readonly matchingReport = computed(() =>
    this.reports()?.find(({ reportDetail }) => reportDetail?.formId === this.open()?.form.formId),
  );
  /**
   * Taps add up however far apart they are, since no timer sets them back.
   */
  private titleTaps = 0;

  /**
   * The ids fall back to -1 when no organisation or user is loaded. FormReportActions is injected
   * here, outside the callback, because inject() needs the injection context that the constructor
   * still has.
   */
  constructor() {
    const { organisationState, userState } = this.store.getState();
    const [organisationId, userId] = [organisationState?.organisationId ?? -1, userState.user?.userId ?? -1];
    const formReportActions = inject(FormReportActions);
    onceOpen(() => formReportActions.loadFormReportList(organisationId, userId, false));
  }

  /**
   * Both flags are written on each call, so a null state or a missing flag switches them off again
   * instead of leaving the former value.
   */
  readNavigation(state: { isFromDuplication?: boolean; showDuplicationButton?: boolean } | null): void {
    this.isFromDuplication.set(!!state?.isFromDuplication);
    this.showDuplicateButton.set(!!state?.showDuplicationButton);
  }

  /** Answers which part of the page the user wants to see. */
  async openMoreMenu(more: Event): Promise<'search' | 'details' | undefined> {
    // Read once and kept for the whole call: e-mail and template act on the form that was open
    // when the menu appeared, even if the selection changes while the sheet is up.
    const open = this.open();
    if (!open) return undefined;
    const { networkStatus } = this.store.getState();
    const isOZT = editionOf(this.store.getState()) === 'ostrel';
    // E-mail needs a connection and a formInstanceId. A form without that id shows the item greyed
    // out, and this is what allows the non-null assertion on the id further down. The report item
    // is greyed out in the same way until a report matches, whereas the template item is left out
    // altogether when it does not apply.
    const items = [
      {
        value: 'email',
        label: 'Email this form',
        icon: 'assets/icon/mdi/mail.svg',
        disabled: !networkStatus || !open.formInstanceId,
      },
      { value: 'search', label: 'Search answers', icon: 'assets/icon/mdi/search.svg' },
      { value: 'details', label: 'Details', icon: 'assets/icon/mdi/info.svg' },
      ...(isOZT
        ? []
        : [
            {
              value: 'report',
              label: 'Create form report',
              icon: 'assets/icon/mdi/list_alt.svg',
              disabled: !this.matchingReport(),
            },
          ]),
      ...((await this.canShowUseAsTemplate(open))
        ? [{ value: 'duplicate', label: 'Use as template', icon: 'assets/icon/mdi/content_copy.svg' }]
        : []),
    ];
    // Closing the sheet without a choice gives undefined, which falls through to the default
    // branch and tells the caller to show nothing.
    const choice = (await this.menuSheet.choose('Action', items))?.value;
    switch (choice) {
      case 'email':
        await this.presentEmailPopover(more, open.formInstanceId!);
        return undefined;
      case 'report':
        await this.openReport();
        return undefined;
      case 'duplicate': {
        // The template is made from the entry in the store's list of instances, not from the open
        // form itself; without such an entry nothing happens.
        const source = findInstance(this.store.getState().formState.formInstances, open);
        if (source) await this.templates.use(source);
        return undefined;
      }
      default:
        // The cast holds because the other three values have returned above. A new menu item needs
        // its own case, or its value would reach the caller under a wrong type.
        return choice as 'search' | 'details' | undefined;
    }
  }

  /** The report follows a form that was signed again. */
  async openReport(): Promise<void> {
    // Taken before the first await, so the report that is opened is the one that matched at the
    // tap.
    const report = this.matchingReport();
    const { formCategory } = this.open()?.form ?? {};
    if (!report || !(await this.openSavedForm.mayOpenReport(formCategory, this.signOff.selectedStaff))) return;
    // Returns at once if nobody has signed on this visit; the report then opens without another
    // save.
    await this.signOff.saveFormInstanceWithAudit();
    this.formService.selectedRepeatedAnswer = null;
    this.appActions.setPreviousPage('report-form-instance-list');
    // Handed over before the navigation, so that both are in place when the next page starts.
    Object.assign(this.reportService, { selectedReport: report, selectedStaff: this.signOff.selectedStaff });
    await this.navController.navigateForward('report-form-instance-list');
  }

  /**
   * Takes the form as an argument instead of reading the selection. Offline, or for a form saved
   * offline, it shows an alert whose button leads back to the previous page, or home if none is
   * known.
   */
  async presentScore({ form, actualScore, isSavedOffline, numMandatoryQuestions }: FormAndInstance): Promise<void> {
    const { networkStatus, previousPage } = this.store.getState();
    // only the server knows the score
    if (!networkStatus || isSavedOffline) {
      await this.popUpService.showAlert({
        header: 'No Network connection',
        message: 'A network connection is required to calculate quiz results.',
        backdropDismiss: false,
        buttons: [{ text: 'Ok', handler: () => void this.navController.navigateBack(previousPage || 'home') }],
      });
      return;
    }
    const load = async () => (await import('./round-progress.page')).RoundProgressPage;
    // The mandatory questions serve as the maximum: a score of 7 with 10 of them is shown as 7 out
    // of 10.
    await this.modals.open('Quiz Score', load, {
      formName: form.name,
      staffName: StaffModel.displayName(this.signOff.selectedStaff),
      actualScore,
      maxScore: numMandatoryQuestions,
    });
  }

  /** For whoever tests what the app makes of a form that it has lost. */
  async showQuestions(): Promise<void> {
    Logger.log(LogLevel.DEBUG, 'dynamic-form.page', 'showQuestions', this.open()?.questionsAndAnswers);
    this.titleTaps += 1;
    if (this.titleTaps < TAPS_FOR_TEST) return;
    // Set back before the question is asked, so after a "No" it takes six more taps.
    this.titleTaps = 0;
    const question = 'Do you really want to unselect formState.selectedFormAndInstance for testing purposes?';
    const isSure = await this.confirmation.ask('Force DynamicFormEpic Error?', question, 'Yes', 'No');
    if (isSure) this.formActions.unselectFormAndInstance();
  }

  private async presentEmailPopover(event: Event, formInstanceId: number): Promise<void> {
    const { EmailInputComponent } = await import('../../ui/email-input.component');
    const popover = await this.popoverController.create({
      component: EmailInputComponent,
      cssClass: 'EmailInputComponent',
      event,
      htmlAttributes: { 'aria-label': 'Email form' },
    });
    await popover.present();
    const { data } = await popover.onDidDismiss<string[]>();
    // Closing the popover without addresses sends nothing. Several addresses travel as one string:
    // ['a', 'b'] becomes 'a,b'.
    if (data?.length) this.formActions.sendEmail(data.join(','), formInstanceId);
  }

  private async canShowUseAsTemplate({ form, showCorrectAnswers }: FormAndInstance): Promise<boolean> {
    // All four conditions must hold. The cheap ones come first, so the stored setting is awaited
    // only when the rest already agree.
    return this.showDuplicateButton() && !showCorrectAnswers && !!form.isAdHoc && (await this.isDuplicationEnabled);
  }
}
