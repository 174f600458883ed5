import { Component, inject } from '@angular/core';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { FormOpening } from '../forms/engine/form-opening';
import { OfflineServiceProvider } from '../services/offline-service';
import { AppActions } from '../store/app-actions';
import { AppStore } from '../store/app-store';
import { WorkflowCardComponent } from './workflow-card.component';
import { type WorkflowChildDetail, WorkflowChildDetailsStates } from './workflow-container';
import type { WorkflowFact } from './workflow-facts';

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
        <ion-button expand="block" (click)="bottomButtonClick()">Re-Submit</ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
})
export class WorkflowReSubmitPage {
  private readonly formOpening = inject(FormOpening);
  private readonly navController = inject(NavController);
  private readonly offlineService = inject(OfflineServiceProvider);
  private readonly store = inject(AppStore);

  protected readonly childDetails: Partial<WorkflowChildDetail> = history.state?.childDetails ?? {};
  protected readonly facts: WorkflowFact[] =
    this.childDetails.status === WorkflowChildDetailsStates.DECLINED
      ? [['Declined with the following reason:', this.childDetails.reason]]
      : [];

  constructor() {
    // the form opens while the user reads
    inject(AppActions).hideLoading('re-submit');
  }

  protected async bottomButtonClick(): Promise<void> {
    if (await this.offlineService.alertWhenOffline('You must be online to re-submit this form.')) return;
    const { formState, workflowContainerState } = this.store.getState();
    const { formId, formInstanceId } = this.childDetails;
    // the form is closed when the user comes back from it
    if (formId && formState.selectedFormAndInstance?.formInstanceId !== formInstanceId) {
      const { selectedWorkflowContainerId: workflowContainerId } = workflowContainerState;
      await this.formOpening.open({ formId, formInstanceId, workflowContainerId }, { forceFormInstanceLoad: true });
    } else {
      await this.navController.navigateForward('dynamic-form');
    }
  }
}
