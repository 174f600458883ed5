import { TitleCasePipe } from '@angular/common';
import { Component, computed, DestroyRef, inject, signal } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { NavController } from '@ionic/angular/nav-controller';
import dayjs, { type ManipulateType } from 'dayjs';
import { firstValueFrom } from 'rxjs';
import type { Form, FormInstance } from '../forms/engine/form';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService } from '../services/pop-up-service';
import { PATIENCE_MS } from '../services/saving';
import { AppStore } from '../store/app-store';
import { findBy } from '../store/find-by';
import { replyUnless } from '../store/while-signed-in';
import { NoRowsComponent } from '../ui/no-rows.component';
import { SelectDateTimeButtonComponent } from '../ui/select-date-time-button.component';
import { ApprovalStepComponent } from './approval-step.component';
import { WorkflowActions } from './workflow-actions';
import { WorkflowCardComponent } from './workflow-card.component';
import { WorkflowChanges } from './workflow-changes';
import { isEnded, isToBeSubmitted, type WorkflowContainer } from './workflow-container';
import { durationBetween, formerTerms } from './workflow-duration';
import type { WorkflowFact } from './workflow-facts';
import { workflowIcon } from './workflow-message';
import { WorkflowService } from './workflow-service';
import { WorkflowUtil } from './workflow-util';

const NEVER_EXPIRES = -1;

const findContainer = findBy<WorkflowContainer, 'workflowContainerId'>('workflowContainerId');

/** What the form page leads here with. */
export interface SavedForApproval {
  formInstanceDetail: FormInstance;
  selectedForm: Form;
}

/** Asks from when and for how long a form that was just signed is to be approved. */
@Component({
  selector: 'workflow-approval-settings',
  imports: [
    ApprovalStepComponent,
    IonIcon,
    IonSelect,
    IonSelectOption,
    NoRowsComponent,
    SelectDateTimeButtonComponent,
    TitleCasePipe,
    WorkflowCardComponent,
  ],
  templateUrl: './approval-settings.page.html',
  styleUrl: './approval-settings.page.scss',
  host: { '(window:beforeunload)': 'holdBack($event)' },
})
export class WorkflowApprovalSettingsPage {
  private readonly destroyRef = inject(DestroyRef);
  private readonly navController = inject(NavController);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly workflowActions = inject(WorkflowActions);
  private readonly workflowChanges = inject(WorkflowChanges);
  private readonly workflowService = inject(WorkflowService);

  private readonly saved = (history.state ?? {}) as Partial<SavedForApproval>;
  private readonly template = activeOf(this.saved.selectedForm?.workflowTemplate);
  private readonly approvers = activeOf(this.saved.selectedForm?.approvalTemplate);

  protected readonly durationUnits = this.template?.durationUnits;
  protected readonly workflowMaximumDuration = this.template?.maximumDuration ?? 0;
  /** Units without a number of them set no end. */
  protected readonly willExpire =
    !!this.durationUnits && this.durationUnits !== 'never' && this.workflowMaximumDuration > 0;
  protected readonly durationOptions = Array.from(
    { length: this.willExpire ? this.workflowMaximumDuration : 0 },
    (_, place) => place + 1,
  );
  protected readonly approverNames = this.approvers?.approverUserGroup
    ? [`${this.approvers.approverUserGroup} - User Group`]
    : (this.approvers?.approverNames ?? '').split(',').filter(name => name.trim());

  protected readonly icon = workflowIcon(
    { colour: this.saved.formInstanceDetail?.formCategory },
    this.store.getState().formState.formCategoryList,
  );
  protected readonly facts: WorkflowFact[] = [
    ['For', this.saved.formInstanceDetail?.formName],
    [
      'Reference Number',
      WorkflowUtil.makeWorkflowLabel(
        this.saved.formInstanceDetail?.numberPrefix,
        this.saved.formInstanceDetail?.workflowNumber,
      ),
    ],
  ];

  private readonly containers = this.store.selectSignal(state => state.workflowContainerState.workflowContainers);
  private readonly container = computed(() =>
    findContainer(this.containers(), this.saved.formInstanceDetail?.workflowContainerId ?? 0),
  );
  /** While the form was filled in, say. */
  private readonly hasEnded = computed(() => {
    const container = this.container();
    return !!container && isEnded(container);
  });
  protected readonly isLoading = signal(false);
  /** One that another form began keeps its dates; undefined until it is known whether there was one. */
  protected readonly isBegunByOther = computed(() => {
    const container = this.container();
    return container && container.initiatingFormInstanceId !== this.saved.formInstanceDetail?.formInstanceId;
  });
  protected readonly runningDates = computed(() => {
    const { startDate, endDate } = this.container() ?? {};
    return { start: shown(startDate), end: endDate ? shown(endDate) : null };
  });

  /** A declined form is sent again for the same time. */
  private readonly former = computed(() =>
    formerTerms(this.container(), this.saved.formInstanceDetail?.formInstanceId, this.durationUnits),
  );
  private readonly now = dayjs().format();
  protected readonly chosenStart = signal('');
  protected readonly iso8601StartDate = computed(() => this.chosenStart() || this.former()?.start || this.now);
  protected readonly chosenDuration = signal<number | null>(null);
  protected readonly selectedDuration = computed(
    () => this.chosenDuration() ?? this.durationOptions.find(option => option === this.former()?.duration) ?? null,
  );
  private readonly duration = computed(() => this.selectedDuration() ?? this.workflowMaximumDuration);
  protected readonly endDate = computed(() =>
    shown(dayjs(this.iso8601StartDate()).add(this.duration(), this.durationUnits as ManipulateType)),
  );
  protected readonly isSending = signal(false);
  /** Whoever leaves has nothing more to learn: it is sent or on its way, or they have read that it is not. */
  private isAnswered = false;

  constructor() {
    // the signature has changed also one that is known, and Saved Forms goes by the device's copy
    void this.load(this.container() && PATIENCE_MS);
  }

  /** A browser is asked to stay: it may be closed for good. */
  protected holdBack(leaving: Event): void {
    if (!Capacitor.isNativePlatform() && this.isForgotten()) leaving.preventDefault();
  }

  ionViewWillLeave(): void {
    if (!this.isForgotten()) return;
    const message =
      'Nobody has been asked to approve this form yet. To send it, open it in Saved Forms and save it again.';
    void this.popUpService.showAlert({ header: 'Not sent for approval', message, buttons: ['Ok'] });
  }

  private isForgotten(): boolean {
    const { formInstanceDetail: form } = this.saved;
    if (this.isAnswered || !form || !this.store.getState().userState.user) return false;
    const container = this.container();
    return !container || isToBeSubmitted(container, form.formInstanceId);
  }

  protected async load(limit?: number): Promise<void> {
    this.isLoading.set(true);
    const { workflowContainerId } = this.saved.formInstanceDetail ?? {};
    // it comes by way of the store
    await firstValueFrom(this.workflowService.askForWorkflowContainer(workflowContainerId!, limit)).catch(() => null);
    this.isLoading.set(false);
    if (this.hasEnded() && !this.destroyRef.destroyed) this.displayErrorMessages();
  }

  protected async submitApprovalSettings(): Promise<void> {
    if (this.isSending()) return;
    this.isSending.set(true);
    try {
      const message = 'You must be online to submit this form for approval.';
      if (await this.offlineService.alertWhenOffline(message)) return;
      await this.workflowChanges.make(
        this.saved.formInstanceDetail?.workflowContainerId,
        signal => {
          this.isAnswered = true;
          return this.send(signal);
        },
        () => this.displayErrorMessages(),
      );
    } finally {
      this.isSending.set(false);
    }
  }

  private async send(signal: AbortSignal): Promise<void> {
    if (!this.container()) throw new Error('It is not known whether the workflow runs already');
    const { formInstanceDetail, selectedForm } = this.saved;
    const { startDate, duration, durationUnits } = this.isBegunByOther()
      ? this.runningSettings()
      : this.chosenSettings();
    const workflowContainer = await replyUnless(
      signal,
      this.workflowService.updateWorkflowContainer(
        formInstanceDetail!.workflowContainerId!,
        startDate,
        duration,
        durationUnits,
        null,
        formInstanceDetail!.formInstanceId!,
      ),
    );
    if (!workflowContainer) throw new Error('The server has sent no workflow');
    if (this.destroyRef.destroyed) return;
    const state = { workflowContainer, selectedForm, formInstanceDetail };
    await this.navController.navigateForward('workflow-approval-confirmation', { replaceUrl: true, state });
  }

  private chosenSettings() {
    return {
      startDate: dayjs(this.iso8601StartDate()).valueOf(),
      duration: this.willExpire ? this.duration() : NEVER_EXPIRES,
      durationUnits: this.durationUnits,
    };
  }

  private runningSettings() {
    const { endDate, startDate: start } = this.container()!;
    const startDate = Number(start);
    const duration = endDate
      ? durationBetween(startDate, Number(endDate))
      : { duration: NEVER_EXPIRES, durationUnits: this.durationUnits };
    return { startDate, ...duration };
  }

  private displayErrorMessages(): void {
    const [header, message] = this.hasEnded()
      ? ['Workflow ended', 'Somebody has voided or closed this workflow, so nobody will be asked to approve this form.']
      : [
          'Error saving Approval Settings',
          'There was an error saving Approval Settings. Please re-try from "Saved Forms Page"',
        ];
    this.workflowActions.workflowApprovalUpdateError(message, header);
    const leave = () => {
      void this.navController.navigateBack(this.store.getState().previousPage || 'home', { replaceUrl: true });
    };
    const stay = () => {
      this.isAnswered = false;
    };
    const buttons = this.destroyRef.destroyed
      ? ['Ok']
      : [
          { text: 'Ok', handler: leave },
          { text: 'Dismiss', handler: stay },
        ];
    void this.popUpService.showAlert({ header, message, backdropDismiss: false, buttons });
  }
}

const shown = (date: dayjs.ConfigType) => dayjs(date).format('ddd, D MMM YY, hh:mm A');

const activeOf = <Template extends { isActive: boolean }>(template: Template | null | undefined) =>
  template?.isActive ? template : undefined;
