import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { AppStore } from '../store/app-store';
import { StaffUserIdNamePipe } from '../ui/staff-name.pipe';
import { WorkflowCardComponent } from './workflow-card.component';
import { type WorkflowContainer, WorkflowContainerStates } from './workflow-container';
import { longDate } from './workflow-dates';
import type { WorkflowFact } from './workflow-facts';

/** What the page is opened with. */
export interface DecisionSummary {
  isApproved: boolean;
  /** As it was before the decision. */
  workflowContainer: WorkflowContainer;
  declineMessage?: string;
}

/** Confirms that the server has an approver's decision. */
@Component({
  selector: 'workflow-review-decision-summary',
  imports: [IonButton, IonContent, IonFooter, IonHeader, IonToolbar, WorkflowCardComponent],
  providers: [StaffUserIdNamePipe],
  template: `
    <ion-header class="ion-no-border"><ion-toolbar /></ion-header>
    <ion-content><workflow-card [state]="state" [facts]="facts()" /></ion-content>
    <ion-footer>
      <ion-toolbar>
        <ion-button expand="block" (click)="continueButtonClick()">Continue</ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
})
export class WorkflowReviewDecisionSummaryPage {
  private readonly navController = inject(NavController);
  private readonly staffUserIdName = inject(StaffUserIdNamePipe);
  private readonly store = inject(AppStore);

  private readonly decision: Partial<DecisionSummary> = history.state ?? {};
  protected readonly state = this.decision.isApproved
    ? WorkflowContainerStates.APPROVED
    : WorkflowContainerStates.DECLINED;
  protected readonly facts = computed((): WorkflowFact[] => {
    const { isApproved, declineMessage, workflowContainer } = this.decision;
    const { createdByUserId, endDate, startDate } = workflowContainer ?? {};
    const facts: WorkflowFact[] = [['From:', longDate(startDate)]];
    if (endDate) facts.push(['To:', longDate(endDate)]);
    facts.push(['Created by:', this.staffUserIdName.transform(createdByUserId, '', 'Not available')]);
    if (!isApproved) facts.push(['Declined with the following reason:', declineMessage]);
    return facts;
  });

  protected continueButtonClick(): void {
    void this.navController.navigateBack(this.store.getState().previousPage || 'home');
  }
}
