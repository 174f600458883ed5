import { Component, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AppStore } from '../store/app-store';
import type { SavedForApproval } from './approval-settings.page';
import { ApprovalStepComponent } from './approval-step.component';
import { WorkflowCardComponent } from './workflow-card.component';
import type { WorkflowContainer } from './workflow-container';
import { longDate } from './workflow-dates';
import type { WorkflowFact } from './workflow-facts';
import { WorkflowUtil } from './workflow-util';

/** Says that a form waits for its approval, and leads on to where a signed form leads. */
@Component({
  selector: 'workflow-approval-confirmation',
  imports: [ApprovalStepComponent, WorkflowCardComponent],
  template: `
    <approval-step icon="assets/icon/mdi/error.svg" heading="Approval Required" (continued)="continue()">
      <workflow-card [facts]="facts" />
      <p><strong>Requires Approval</strong></p>
      <p>You cannot start work until the approval process is complete</p>
      <p>You will be notified of approval status updates</p>
    </approval-step>
  `,
  styles: `
    p {
      margin: 0 24px 8px;
      line-height: 1.4;
      text-align: center;
    }
  `,
})
export class WorkflowApprovalConfirmationPage {
  private readonly navController = inject(NavController);
  private readonly store = inject(AppStore);

  private readonly opened = (history.state ?? {}) as Partial<
    SavedForApproval & { workflowContainer: WorkflowContainer }
  >;
  protected readonly facts = factsOf(this.opened.workflowContainer);

  protected continue(): void {
    const { formInstanceDetail, selectedForm, workflowContainer } = this.opened;
    const isRepeated =
      selectedForm?.repeatForm &&
      selectedForm.isAdHoc &&
      selectedForm.formPurpose !== 'Quiz' &&
      !formInstanceDetail?.pinnedInstance &&
      workflowContainer?.initiatingFormInstanceId === formInstanceDetail?.formInstanceId;
    if (!isRepeated) {
      void this.navController.navigateBack(this.store.getState().previousPage || 'home', { replaceUrl: true });
      return;
    }
    const { formId, name: formName } = selectedForm;
    const { formInstanceId, organisationId } = formInstanceDetail!;
    const state = { organisationId, formId, formInstanceId, formName };
    void this.navController.navigateForward('repeat-form', { replaceUrl: true, state });
  }
}

const factsOf = (container: WorkflowContainer | undefined): WorkflowFact[] => [
  ['For', container?.childDetails[0]?.formName],
  ['Reference Number', WorkflowUtil.makeWorkflowLabel(container?.numberPrefix, container?.workflowNumber)],
  ['Created on', longDate(container?.whenCreated)],
];
