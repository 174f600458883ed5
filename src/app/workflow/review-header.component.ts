import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { StaffUserIdNamePipe } from '../ui/staff-name.pipe';
import { hasLook, WorkflowCardComponent } from './workflow-card.component';
import {
  type ApprovalTask,
  type WorkflowChildDetail,
  type WorkflowContainer,
  WorkflowContainerStates,
} from './workflow-container';
import { factsOfState, type WorkflowFact } from './workflow-facts';
import { WorkflowUtil } from './workflow-util';

/** How a workflow stands, or one of its forms. Whoever approves that form is asked to decide. */
@Component({
  selector: 'workflow-review-header',
  imports: [IonButton, LoadingSkeletonComponent, WorkflowCardComponent],
  providers: [StaffUserIdNamePipe],
  template: `
    @if (loadingSelectedFormAndInstance()) {
      <loading-skeleton />
    } @else if (isApprover() && currentState() === states.SUBMITTED) {
      <section>
        <h2>Approval Required</h2>
        <p class="quiet" role="status">
          {{ isDeciding() ? 'Your decision is on its way' : 'Work cannot start until the following has been approved' }}
        </p>
        <p>{{ associatedApprovalTask()?.status }}</p>
      </section>
      <div class="decision">
        <ion-button fill="outline" [disabled]="isDeciding()" (click)="approvalDecision.emit(false)">Decline</ion-button>
        <ion-button [disabled]="isDeciding()" (click)="approvalDecision.emit(true)">Approve</ion-button>
      </div>
    } @else if (hasLook(currentState())) {
      <workflow-card [state]="currentState()" [facts]="facts()" />
    }
  `,
  styles: `
    /* the buttons stay in sight while the answers scroll by */
    :host {
      display: contents;
    }
    section,
    .decision {
      box-sizing: border-box;
      width: calc(100% - 32px);
      max-width: calc(var(--app-column) - 32px);
      margin: 0 auto;
      padding: 0 16px;
      border: 2px solid var(--workflow-awaiting-approval);
      background: var(--app-surface);
    }
    section {
      margin-top: var(--app-gap);
      padding-block: 16px 4px;
      border-bottom: 0;
      border-radius: var(--app-radius) var(--app-radius) 0 0;
      text-align: center;
      overflow-wrap: anywhere;
    }
    h2 {
      margin: 0 0 4px;
      font-size: 1.375rem;
      font-weight: 650;
    }
    p {
      margin: 0;
      line-height: 1.4;
    }
    .quiet {
      color: var(--app-muted);
    }
    .decision {
      position: sticky;
      z-index: 1;
      top: 0;
      display: grid;
      /* side by side, unless the text is large */
      grid-template-columns: repeat(auto-fit, minmax(min(7em, 100%), 1fr));
      gap: 12px;
      padding-block: 8px 12px;
      border-top: 0;
      border-radius: 0 0 var(--app-radius) var(--app-radius);
    }
    ion-button {
      margin: 0;
    }
  `,
})
export class WorkflowReviewHeaderComponent {
  private readonly staffUserIdName = inject(StaffUserIdNamePipe);

  readonly isApprover = input(false);
  readonly workflowContainer = input.required<WorkflowContainer>();
  readonly associatedApprovalTask = input<ApprovalTask>();
  readonly associatedChildDetails = input<WorkflowChildDetail>();
  readonly currentState = input<string>();
  readonly loadingSelectedFormAndInstance = input(false);
  /** A decision is on its way. */
  readonly isDeciding = input(false);
  /** True for "Approve". */
  readonly approvalDecision = output<boolean>();

  protected readonly hasLook = hasLook;
  protected readonly states = WorkflowContainerStates;

  protected readonly facts = computed((): WorkflowFact[] => {
    const container = this.workflowContainer();
    const { endedByUserId, numberPrefix, workflowNumber } = container;
    const endedBy = this.staffUserIdName.transform(endedByUserId);
    return [
      ['Reference Number', WorkflowUtil.makeWorkflowLabel(numberPrefix, workflowNumber)],
      ...factsOfState(
        this.currentState(),
        container,
        this.associatedApprovalTask(),
        this.associatedChildDetails(),
        endedBy,
      ),
    ];
  });
}
