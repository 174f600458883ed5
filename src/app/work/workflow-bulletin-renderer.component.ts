/*
 * Shows a workflow bulletin as a work row, with texts taken from the lines of its message. The
 * first line stands above the name; a form is named by the second, while other items are named by
 * the third and have the second as detail. The status is looked up in a table that the rows of a
 * workflow's child forms use too, and one that is not in it gives a row without a state icon.
 */
import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { type Bulletin, BulletinItemType } from '../bulletins/bulletin';
import { AppStore } from '../store/app-store';
import { WorkflowApprovalIconColorPipe } from '../ui/workflow-approval-icon-color.pipe';
import { workflowIcon, workflowLines } from '../workflow/workflow-message';
import { workflowBulletinIsComplete } from './work-list';
import { WorkRowComponent, type WorkRowState } from './work-row.component';

/** By the status of a workflow's form or approval. */
export const workflowRowStates: Partial<Record<string, WorkRowState>> = {
  'To Do': 'To do',
  Draft: 'Started',
  Complete: 'Complete',
  Submitted: 'Submitted',
  Approved: 'Approved',
  Declined: 'Declined',
};

/** What an approval workflow asks of the user, or has decided. */
@Component({
  selector: 'workflow-bulletin-renderer',
  imports: [WorkflowApprovalIconColorPipe, WorkRowComponent],
  template: `
    @let isForm = workflowBulletin().itemType === formType;
    <app-work-row
      [icon]="icon()"
      [colour]="formIconColorLookup() ? (workflowBulletin().colour | WorkflowApprovalIconColorPipe) : null"
      [name]="isForm ? lines()[1] : lines()[2]"
      [detail]="isForm ? '' : lines()[1]"
      [state]="states[workflowBulletin().status ?? ''] ?? null"
      [isDone]="isComplete()"
      (itemClicked)="bulletinClicked.emit()"
      >{{ lines()[0] }}</app-work-row
    >
  `,
})
export class WorkflowBulletinRendererComponent {
  private readonly categories = inject(AppStore).selectSignal(state => state.formState.formCategoryList);

  /**
   * Replace the bulletin rather than change it in place: the computed values below follow the
   * reference, and would keep the old icon, lines and completion.
   */
  readonly workflowBulletin = input.required<Bulletin>();
  /** In the colour of its form category. */
  readonly formIconColorLookup = input(false, { transform: booleanAttribute });
  readonly bulletinClicked = output();

  /**
   * Kept as a field because a template reaches members of its class, not imports.
   */
  protected readonly formType = BulletinItemType.FORM;
  protected readonly states = workflowRowStates;
  protected readonly icon = computed(() => workflowIcon(this.workflowBulletin(), this.categories()));
  protected readonly lines = computed(() => workflowLines(this.workflowBulletin().message));
  /**
   * True for a completed form and for an approval task that is approved or declined; an approval
   * update never counts as complete.
   */
  protected readonly isComplete = computed(() => workflowBulletinIsComplete(this.workflowBulletin()));
}
