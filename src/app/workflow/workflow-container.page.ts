import { Component, computed, DestroyRef, inject, linkedSignal } from '@angular/core';
import { Router } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { firstValueFrom } from 'rxjs';
import type { FormInstance } from '../forms/engine/form';
import { FormOpening, type Opening } from '../forms/engine/form-opening';
import { rootPageOf } from '../forms/screens/root-page';
import { Logger, LogLevel } from '../services/logger';
import { Modals } from '../services/modals';
import { OfflineServiceProvider } from '../services/offline-service';
import { PopUpService } from '../services/pop-up-service';
import { PATIENCE_MS } from '../services/saving';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { Configuration } from '../store/configuration';
import { replyUnless } from '../store/while-signed-in';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { MenuSheet } from '../ui/menu-sheet';
import { openedWith } from '../ui/opened-with';
import { PageHeadComponent } from '../ui/page-head.component';
import { AddFormButtonComponent } from '../work/add-form-button.component';
import { WorkflowChildDetailsRendererComponent } from '../work/workflow-child-details-renderer.component';
import { approvalTaskOf } from './approvals';
import { accessTo, type ChildAccess } from './child-access';
import { WorkflowReviewDetailsComponent } from './review-details.component';
import { WorkflowReviewHeaderComponent } from './review-header.component';
import { WorkflowChanges } from './workflow-changes';
import {
  findBegunSince,
  type FollowOnForm,
  isEnded,
  standsAsBefore,
  type WorkflowChildDetail,
  WorkflowChildDetailsStates,
  type WorkflowContainer,
  type WorkflowReviewNavState,
} from './workflow-container';
import { WorkflowService } from './workflow-service';
import { WorkflowUtil } from './workflow-util';

/** A workflow as a whole: how it stands, its forms, and what can be done with them. */
@Component({
  selector: 'workflow-container',
  imports: [
    AddFormButtonComponent,
    IonButton,
    IonContent,
    IonIcon,
    LoadingSkeletonComponent,
    PageHeadComponent,
    WorkflowChildDetailsRendererComponent,
    WorkflowReviewDetailsComponent,
    WorkflowReviewHeaderComponent,
  ],
  templateUrl: './workflow-container.page.html',
  styles: `
    .forms {
      display: grid;
      gap: 8px;
      box-sizing: border-box;
      width: 100%;
      max-width: var(--app-column);
      margin: 0 auto;
      /* the last one is not covered by the button */
      padding: 0 16px 88px;
    }
  `,
})
export class WorkflowContainerComponent {
  private readonly appActions = inject(AppActions);
  private readonly destroyRef = inject(DestroyRef);
  private readonly formOpening = inject(FormOpening);
  private readonly menuSheet = inject(MenuSheet);
  private readonly modals = inject(Modals);
  private readonly navController = inject(NavController);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly popUpService = inject(PopUpService);
  private readonly store = inject(AppStore);
  private readonly workflowChanges = inject(WorkflowChanges);
  private readonly workflowService = inject(WorkflowService);

  private readonly opened = openedWith<WorkflowReviewNavState>();
  /** Whoever comes back to it finds it as it was last read, not as it was opened. */
  protected readonly workflowContainer = linkedSignal(() => {
    const { workflowContainer } = this.opened();
    return workflowContainer && this.workflowService.latest(workflowContainer);
  });
  /** Whoever approves the workflow itself may also end it. */
  private readonly ownApprovalTask = computed(() => this.workflowContainer()?.childApprovalTasks[0]);
  /** What the workflow's state comes from: one of its further forms may have been declined, or wait. */
  protected readonly approvalTaskOfState = computed(() => {
    const { childApprovalTasks = [], currentState } = this.workflowContainer() ?? {};
    return childApprovalTasks.find(({ status }) => status === currentState) ?? this.ownApprovalTask();
  });
  protected readonly workflowLabel = computed(() =>
    WorkflowUtil.makeWorkflowLabel(this.workflowContainer()?.numberPrefix, this.workflowContainer()?.workflowNumber),
  );
  /** What brought the user here may have changed since: they come back from a form, or by the browser's Back. */
  private isOutdated = inject(Router).currentNavigation()?.trigger === 'popstate';

  protected readonly rootPage = this.store.selectSignal(rootPageOf);
  protected readonly loadingWorkflowContainer = this.store.selectSignal(
    state => state.workflowContainerState.loadingWorkflowContainer,
  );
  private readonly userState = this.store.selectSignal(state => state.userState);
  private readonly ways = computed(() => {
    const { user, userFeatures } = this.userState();
    const container = this.workflowContainer();
    const isOpen =
      !!container && !isEnded(container) && !this.workflowChanges.isUnderWay(container.workflowContainerId);
    const isApprover = WorkflowUtil.userIsAnInternalApprover(this.ownApprovalTask(), user);
    return {
      canVoid: isOpen && (userFeatures.voidWorkflow || isApprover),
      canClose: isOpen && (userFeatures.closeWorkflow || isApprover),
    };
  });

  private isBusy = false;
  /** Written for a request that did not reach the server. */
  private readonly reason = linkedSignal({ source: this.opened, computation: () => '' });

  ionViewWillEnter(): void {
    this.appActions.setCurrentPage('workflow-container');
    this.appActions.hideLoading('workflow container');
    if (this.isOutdated) void this.renew();
    this.isOutdated = true;
  }

  protected async openMenu(): Promise<void> {
    const { canVoid, canClose } = this.ways();
    const chosen = await this.menuSheet.choose('Workflow', [
      { icon: 'assets/icon/mdi/block.svg', label: 'Void this workflow', value: true, disabled: !canVoid },
      { icon: 'assets/icon/mdi/lock.svg', label: 'Close this workflow', value: false, disabled: !canClose },
    ]);
    if (chosen) await this.handleVoidOrCloseClick(chosen.value);
  }

  protected openWorkflowChildTask(listed: WorkflowChildDetail): Promise<void> {
    return this.whileOnline('You must be online to open forms.', async () => {
      const child = listed.formInstanceId || this.findWaiting(listed) ? listed : await this.findBegun(listed);
      if (this.destroyRef.destroyed) return;
      const { user, userFeatures } = this.userState();
      const { staffList } = this.store.getState().staffState;
      const access = accessTo(child, this.workflowContainer()!, user, userFeatures, staffList);
      if (access === 'none' && child.userGroup && !staffList) {
        this.appActions.showAlertMessage('Your user groups are not known yet. Please try again in a moment.');
      } else if (access === 'none') {
        this.appActions.showAlertMessage('This item is not assigned to you.', 'Access Denied');
      } else {
        await this.openFormOrFormInstance(child, access);
      }
    });
  }

  protected readonly navigateToAddHoc = (): void => {
    void this.whileOnline('You must be online to add an ad-hoc/library form.', async () => {
      const { workflowContainerId } = this.workflowContainer()!;
      const state = {
        associatedWorkflowContainerId: workflowContainerId,
        sourceTypeId: Configuration.WORKFLOW_CONTAINER_PARENT_TYPE_ID,
        sourceId: workflowContainerId,
      };
      await this.navController.navigateForward('ad-hoc', { state });
    });
  };

  private async openFormOrFormInstance(child: WorkflowChildDetail, access: ChildAccess): Promise<void> {
    if (access === 'fill in' && child.status === WorkflowChildDetailsStates.DECLINED) {
      const state = { childDetails: child, workflowContainerId: this.workflowContainer()!.workflowContainerId };
      await this.navController.navigateForward('workflow-container/workflow-re-submit', { state });
      return;
    }
    const { formCategory, formInstanceId } = child;
    const { workflowContainerId } = this.workflowContainer()!;
    const waiting = formInstanceId ? undefined : this.findWaiting(child);
    const formId = formInstanceId ? child.formId : (waiting?.formId ?? child.initialFormId);
    if (!formId) {
      const message = 'openFormOrFormInstance has no formIdToOpen';
      Logger.log(LogLevel.DEBUG, 'workflow-container.component', 'setupOpenFormOrFormInstance', message);
      this.appActions.showAlertMessage('Sorry, unable to open this form. Please try again', 'Access Denied');
      return;
    }
    this.appActions.showLoading();
    await this.formOpening.open(
      { formCategory, formId, formInstanceId, localId: waiting?.localId, workflowContainerId },
      {
        // others may have gone on with it since it was last read here
        forceFormInstanceLoad: !!formInstanceId,
        followOn: formInstanceId || waiting ? undefined : this.asFound(child),
        link: { sourceTypeId: Configuration.WORKFLOW_CONTAINER_PARENT_TYPE_ID, sourceId: workflowContainerId },
        ...this.pageFor(child, access),
      },
    );
  }

  private pageFor(child: WorkflowChildDetail, access: ChildAccess): Pick<Opening, 'navigation' | 'page'> {
    if (access === 'review') {
      const state: WorkflowReviewNavState = {
        openAsApprover: true,
        workflowContainer: this.workflowContainer()!,
        associatedApprovalTask: approvalTaskOf(this.workflowContainer()!, child.formInstanceId),
        associatedChildDetails: child,
      };
      return { page: 'workflow-review', navigation: { state } };
    }
    return access === 'read' ? { page: 'read-only-dynamic-form' } : {};
  }

  /** The form as somebody has begun it since the page was opened, so that nobody begins another one. */
  private async findBegun(listed: WorkflowChildDetail): Promise<WorkflowChildDetail> {
    const opened = this.asFound(listed);
    const loadingId = await this.popUpService.showLoading();
    await this.renew();
    void this.popUpService.dismiss(loadingId);
    return findBegunSince(this.workflowContainer()!, opened) ?? listed;
  }

  private asFound(entry: WorkflowChildDetail): FollowOnForm {
    return { entry, known: this.workflowContainer()!.childDetails.map(({ formInstanceId }) => formInstanceId) };
  }

  /** Without news, the page stays as it is. */
  private async renew(): Promise<void> {
    const { workflowContainerId } = this.workflowContainer() ?? {};
    if (!workflowContainerId) return;
    const news$ = this.workflowService.askForWorkflowContainer(workflowContainerId, PATIENCE_MS);
    const container = await firstValueFrom(news$).catch(() => null);
    const isStillOpen = workflowContainerId === this.workflowContainer()?.workflowContainerId;
    if (container && isStillOpen) this.workflowContainer.set(container);
  }

  /** Begun here while there was no network, so that the server does not know of it yet. */
  private findWaiting({ initialFormId }: WorkflowChildDetail): FormInstance | undefined {
    return this.store
      .getState()
      .offlineState.find(
        instance =>
          instance.workflowContainerId === this.workflowContainer()!.workflowContainerId &&
          instance.initialFormId === initialFormId &&
          !instance.formInstanceId,
      );
  }

  private handleVoidOrCloseClick(isVoid: boolean): Promise<void> {
    return this.whileOnline('You must be online to end this workflow.', async () => {
      const load = async () =>
        (await import('./review-approval-reason.component')).WorkflowReviewApprovalReasonComponent;
      const { data } = await this.modals.open<{ reason?: string }>(
        isVoid ? 'Void Reason' : 'Close Reason',
        load,
        { isVoidingWorkflowContainer: isVoid, isClosingWorkflowContainer: !isVoid, reason: this.reason() },
        { backdropDismiss: false, showBackdrop: false },
      );
      if (!data) return;
      this.reason.set(data.reason ?? '');
      await this.workflowChanges.make(
        this.workflowContainer()!.workflowContainerId,
        signal => this.voidOrCloseWorkflow(isVoid, signal),
        () => this.reportFailure(isVoid),
      );
    });
  }

  private reportFailure(isVoid: boolean): void {
    const latest = this.workflowService.latest(this.workflowContainer()!);
    const failure = `There was an error while ${isVoid ? 'voiding' : 'closing'} this workflow`;
    this.showLatest(latest, failure, 'Something went wrong');
  }

  private showLatest(latest: WorkflowContainer, news: string, header: string): void {
    this.workflowContainer.set(latest);
    const message = isEnded(latest) ? 'Somebody else has ended this workflow already.' : news;
    this.appActions.showAlertMessage(message, header);
  }

  /** Only a workflow that stands as the page shows it: it may have been corrected and approved since. */
  private async voidOrCloseWorkflow(isVoid: boolean, signal: AbortSignal): Promise<void> {
    const { organisationId, userId } = this.userState().user!;
    const shown = this.workflowContainer()!;
    const { workflowContainerId } = shown;
    const latest = await replyUnless(signal, this.workflowService.askForWorkflowContainer(workflowContainerId));
    if (!latest) throw new Error('The workflow is not known any more');
    if (!standsAsBefore(shown, latest)) {
      const news = 'This workflow has changed since you opened it. Please read it again.';
      this.showLatest(latest, news, isVoid ? 'Not voided' : 'Not closed');
      return;
    }
    const reply = await replyUnless(
      signal,
      this.workflowService.voidOrCloseWorkflowContainer(
        workflowContainerId,
        organisationId,
        isVoid,
        this.reason(),
        userId,
      ),
    );
    const { networkStatus, previousPage } = this.store.getState();
    // the server may say nothing when it has done it, but in a maintenance window nothing was done
    if (reply === null && !networkStatus) throw new Error('The server is in a maintenance window');
    this.appActions.showToastMessage(`Workflow successfully ${isVoid ? 'voided' : 'closed'}`);
    if (!this.destroyRef.destroyed) await this.navController.navigateBack(previousPage || this.rootPage());
  }

  /** What is tapped while the last tap is still being answered is left alone. */
  private async whileOnline(messageWhenOffline: string, work: () => Promise<void>): Promise<void> {
    if (this.isBusy || !this.workflowContainer()) return;
    this.isBusy = true;
    try {
      if (!(await this.offlineService.alertWhenOffline(messageWhenOffline))) await work();
    } finally {
      this.isBusy = false;
    }
  }
}
