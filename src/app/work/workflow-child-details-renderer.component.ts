/*
 * Shows a form of an approval workflow as a work row, with its assignee as the detail. The child's
 * status serves twice: as the text above the name, and as the key to the state icon, which stays
 * away when the shared table lacks it. The row is never marked as done, even for a completed form.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { AppStore } from '../store/app-store';
import type { WorkflowChildDetail } from '../workflow/workflow-container';
import { workflowIcon } from '../workflow/workflow-message';
import { WorkRowComponent } from './work-row.component';
import { workflowRowStates } from './workflow-bulletin-renderer.component';

/** One of the forms that belong to an approval workflow, with whose it is. */
@Component({
  selector: 'workflow-child-details-renderer',
  imports: [WorkRowComponent],
  template: `
    @let child = childDetail();
    <app-work-row
      [icon]="icon()"
      [name]="child.formName"
      [detail]="child.assignee"
      [state]="states[child.status] ?? null"
      (itemClicked)="itemClicked.emit()"
      >{{ child.status }}</app-work-row
    >
  `,
})
export class WorkflowChildDetailsRendererComponent {
  private readonly categories = inject(AppStore).selectSignal(state => state.formState.formCategoryList);

  readonly childDetail = input.required<WorkflowChildDetail>();
  readonly itemClicked = output();

  protected readonly states = workflowRowStates;
  /**
   * A child has a form category but is no bulletin, so the category is handed over as the colour.
   */
  protected readonly icon = computed(() =>
    workflowIcon({ colour: this.childDetail().formCategory }, this.categories()),
  );
}
