import { Component, computed, DestroyRef, effect, inject, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { NavController } from '@ionic/angular/nav-controller';
import type { FormAndInstance } from '../forms/engine/form';
import { FormOpening } from '../forms/engine/form-opening';
import { FormService, isDeleted } from '../forms/engine/form-service';
import { rootPageOf } from '../forms/screens/root-page';
import { Modals } from '../services/modals';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService } from '../services/pop-up-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { replyUnless } from '../store/while-signed-in';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { openedWith } from '../ui/opened-with';
import { PageHeadComponent } from '../ui/page-head.component';
import type { DecisionSummary } from './decision-summary.page';
import { WorkflowReviewAnswersComponent } from './review-answers.component';
import { WorkflowReviewDetailsComponent } from './review-details.component';
import { WorkflowReviewHeaderComponent } from './review-header.component';
import { WorkflowChanges } from './workflow-changes';
import { isEnded, isSamePeriod, type WorkflowReviewNavState } from './workflow-container';
import { reviewOf, waitsForDecision } from './workflow-review-state';
import { WorkflowService } from './workflow-service';
import { WorkflowUtil } from './workflow-util';

const ALREADY_DECIDED = 'This form is no longer waiting for your approval.';

/** Where an approver reads a form and decides about it. */
@Component({
  selector: 'workflow-review',
  imports: [
    IonContent,
    LoadingSkeletonComponent,
    PageHeadComponent,
    WorkflowReviewAnswersComponent,
    WorkflowReviewDetailsComponent,
    WorkflowReviewHeaderComponent,
  ],
  template: `
    @let container = review().workflowContainer;
    <app-page-head heading="{{ container?.workflowName }} {{ workflowLabel() }}" [backTo]="rootPage()" />
    <ion-content>
      @if (container && loadingWorkflowContainer() === false) {
        @let open = selectedFormAndInstance();
        <workflow-review-header
          [isApprover]="review().openAsApprover ?? false"
          [workflowContainer]="container"
          [associatedApprovalTask]="review().associatedApprovalTask"
          [associatedChildDetails]="review().associatedChildDetails"
          [currentState]="currentState()"
          [loadingSelectedFormAndInstance]="!open"
          [isDeciding]="isDeciding()"
          (approvalDecision)="approvalDecisionClicked($event)"
        />
        <workflow-review-details [workflowContainer]="container" [loadingSelectedFormAndInstance]="!open" />
        @if (open) {
          <workflow-review-answers [formAndInstance]="open" />
        }
      } @else {
        <loading-skeleton />
      }
    </ion-content>
  `,
})
export class WorkflowReviewComponent {
  private readonly appActions = inject(AppActions);
  private readonly destroyRef = inject(DestroyRef);
  private readonly formOpening = inject(FormOpening);
  private readonly formService = inject(FormService);
  private readonly modals = inject(Modals);
  private readonly navController = inject(NavController);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly workflowChanges = inject(WorkflowChanges);
  private readonly workflowService = inject(WorkflowService);

  private readonly opened = openedWith<WorkflowReviewNavState>();
  protected readonly review = linkedSignal(this.opened);
  protected readonly isDeciding = computed(() =>
    this.workflowChanges.isUnderWay(this.review().workflowContainer?.workflowContainerId),
  );
  private isBusy = false;
  /** Written for a decision that did not reach the server. */
  private readonly declineReason = linkedSignal({ source: this.opened, computation: () => '' });

  protected readonly rootPage = this.store.selectSignal(rootPageOf);
  protected readonly loadingWorkflowContainer = this.store.selectSignal(
    state => state.workflowContainerState.loadingWorkflowContainer,
  );
  protected readonly workflowLabel = computed(() => {
    const { numberPrefix, workflowNumber } = this.review().workflowContainer ?? {};
    return WorkflowUtil.makeWorkflowLabel(numberPrefix, workflowNumber);
  });
  protected readonly currentState = computed(() => {
    const { associatedChildDetails, workflowContainer } = this.review();
    return workflowContainer && isEnded(workflowContainer)
      ? workflowContainer.currentState
      : associatedChildDetails?.status;
  });
  private readonly selected = this.store.selectSignal(state => state.formState.selectedFormAndInstance);
  /** The form to decide about and no other; it stays while its answers are read anew. */
  protected readonly selectedFormAndInstance = linkedSignal<FormAndInstance | null, FormAndInstance | null>({
    source: this.selected,
    computation: (selected, former) => {
      const { formInstanceId } = this.review().associatedChildDetails ?? {};
      return [selected, former?.value].find(form => form && form.formInstanceId === formInstanceId) ?? null;
    },
  });

  constructor() {
    effect(() => {
      if (this.selected()) this.appActions.hideLoading('workflow review');
    });
  }

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('workflow-review');
  }

  protected async approvalDecisionClicked(isApprove: boolean): Promise<void> {
    if (this.isBusy) return;
    this.isBusy = true;
    try {
      const message = 'You must be online to approve or decline this form.';
      if (await this.offlineService.alertWhenOffline(message)) return;
      if (!isApprove && !(await this.askForReason())) return;
      await this.workflowChanges.make(
        this.review().workflowContainer?.workflowContainerId,
        signal => this.sendApproval(isApprove, signal),
        () => this.reportFailure(),
      );
    } finally {
      this.isBusy = false;
    }
  }

  private async askForReason(): Promise<boolean> {
    const load = async () => (await import('./review-approval-reason.component')).WorkflowReviewApprovalReasonComponent;
    const props = { isRejection: true, reason: this.declineReason() };
    const { data } = await this.modals.open<{ reason: string }>('Decline Reason', load, props, {
      backdropDismiss: false,
    });
    if (data) this.declineReason.set(data.reason);
    return !!data;
  }

  private async sendApproval(isApproved: boolean, signal: AbortSignal): Promise<void> {
    const { associatedApprovalTask, workflowContainer } = this.review();
    const { user } = this.store.getState().userState;
    if (!associatedApprovalTask || !workflowContainer || !user) return;
    if (!(await this.isAsRead(signal))) return;
    const declineMessage = isApproved ? undefined : this.declineReason();
    const reply = await replyUnless(
      signal,
      this.workflowService.approveWorkflow(
        isApproved,
        associatedApprovalTask.approvalTaskId,
        declineMessage,
        user.userId,
        `${user.firstName} ${user.lastName}`,
        this.review().workflowContainer!,
      ),
    );
    if (!reply) throw new Error('The server has saved no decision');
    if (this.destroyRef.destroyed) return;
    const state: DecisionSummary = {
      isApproved,
      workflowContainer: this.review().workflowContainer!,
      declineMessage,
    };
    await this.navController.navigateForward('workflow-review/workflow-review-decision-summary', {
      replaceUrl: true,
      state,
    });
  }

  /** What the server has by now is decided about, so it has to be what was read. If it is not, the user gets to see it. */
  private async isAsRead(signal: AbortSignal): Promise<boolean> {
    const { associatedApprovalTask, workflowContainer: former } = this.review();
    const read = this.selectedFormAndInstance()!;
    const [workflowContainer, instance] = await Promise.all([
      replyUnless(signal, this.workflowService.askForWorkflowContainer(former!.workflowContainerId)),
      replyUnless(signal, this.formService.retrieveAndSaveFormInstanceDetail(read.formInstanceId!)),
    ]);
    if (!workflowContainer || !instance) throw new Error('The form is not known any more');
    const now = reviewOf(workflowContainer, read.formInstanceId, this.store.getState().userState.user);
    this.review.set(now);
    if (isDeleted(instance) || !waitsForDecision(now)) {
      this.showMessage(ALREADY_DECIDED);
      return false;
    }
    const isSameTask = now.associatedApprovalTask?.approvalTaskId === associatedApprovalTask?.approvalTaskId;
    const hasNewAnswers = !isSameTask || instance.whenLastModified !== read.whenLastModified;
    const hasNewDates = !isSamePeriod(workflowContainer, former!);
    if (!hasNewAnswers && !hasNewDates) return true;
    const changed = [...(hasNewAnswers ? ['answers'] : []), ...(hasNewDates ? ['dates'] : [])].join(' and the ');
    this.showMessage(`The ${changed} have changed since you opened this form. Please read them again.`);
    if (!hasNewAnswers) return false;
    const { formId, formInstanceId } = instance;
    const { workflowContainerId } = workflowContainer;
    void this.formOpening.open(
      { formId, formInstanceId, workflowContainerId },
      { forceFormInstanceLoad: true, page: null },
    );
    return false;
  }

  /** Somebody else may have decided in the same instant. */
  private reportFailure(): void {
    const { associatedChildDetails, workflowContainer } = this.review();
    const latest = this.workflowService.latest(workflowContainer!);
    const now = reviewOf(latest, associatedChildDetails?.formInstanceId, this.store.getState().userState.user);
    this.review.set(now);
    this.showMessage(waitsForDecision(now) ? 'There was an error saving your approval decision' : ALREADY_DECIDED);
  }

  private showMessage(message: string): void {
    void this.popUpService.showAlert({ message, buttons: ['Ok'] });
  }
}
