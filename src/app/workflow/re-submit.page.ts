import { Component, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { firstValueFrom } from 'rxjs';
import { FormOpening } from '../forms/engine/form-opening';
import { OfflineServiceProvider } from '../services/offline-service';
import { PATIENCE_MS } from '../services/saving';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { WorkflowCardComponent } from './workflow-card.component';
import { isToBeSubmitted, type WorkflowChildDetail, WorkflowChildDetailsStates } from './workflow-container';
import type { WorkflowFact } from './workflow-facts';
import { reviewOf } from './workflow-review-state';
import { WorkflowService } from './workflow-service';

/** Tells why a form was declined, before it is corrected and sent again. */
@Component({
  selector: 'workflow-re-submit',
  imports: [IonBackButton, IonButton, IonButtons, IonContent, IonFooter, IonHeader, IonToolbar, WorkflowCardComponent],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button text="" defaultHref="workflow-container" /></ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content><workflow-card [state]="childDetails.status" [facts]="facts" /></ion-content>
    <ion-footer>
      <ion-toolbar>
        <ion-button expand="block" [disabled]="isOpening()" (click)="bottomButtonClick()">Re-Submit</ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
})
export class WorkflowReSubmitPage {
  private readonly appActions = inject(AppActions);
  private readonly formOpening = inject(FormOpening);
  private readonly navController = inject(NavController);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly router = inject(Router);
  private readonly store = inject(AppStore);
  private readonly workflowService = inject(WorkflowService);

  private readonly workflowContainerId: number = history.state?.workflowContainerId ?? 0;
  protected readonly childDetails: Partial<WorkflowChildDetail> = history.state?.childDetails ?? {};
  protected readonly facts: WorkflowFact[] =
    this.childDetails.status === WorkflowChildDetailsStates.DECLINED
      ? [['Declined with the following reason:', this.childDetails.reason]]
      : [];
  protected readonly isOpening = signal(false);

  protected async bottomButtonClick(): Promise<void> {
    if (this.isOpening()) return;
    this.isOpening.set(true);
    try {
      if (await this.offlineService.alertWhenOffline('You must be online to re-submit this form.')) return;
      await this.open();
    } finally {
      this.isOpening.set(false);
    }
  }

  /** It may have been corrected, and even approved, while this page was open. */
  private async open(): Promise<void> {
    const { workflowContainerId } = this;
    const { url } = this.router;
    const { formCategory, formId, formInstanceId } = this.childDetails;
    this.appActions.showLoading();
    const container$ = this.workflowService.askForWorkflowContainer(workflowContainerId, PATIENCE_MS);
    const container = await firstValueFrom(container$).catch(() => null);
    // on a slow line, the user may have gone back
    if (this.router.url !== url) return void this.appActions.hideLoading();
    if (isToBeSubmitted(container, formInstanceId)) {
      const form = { formCategory, formId: formId!, formInstanceId, workflowContainerId };
      await this.formOpening.open(form, { forceFormInstanceLoad: true });
      return;
    }
    this.appActions.hideLoading();
    if (container) {
      const state = reviewOf(container, formInstanceId, this.store.getState().userState.user);
      await this.navController.navigateBack('workflow-container', { state });
    } else this.appActions.showAlertMessage('This workflow could not be loaded. Please try again.');
  }
}
