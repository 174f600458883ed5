/*
 * Draws one period's work under a heading that tells how much of it is done. The work input takes
 * two ways: whole into the count and percentage, and through a filter and a cut into the rows.
 * Hiding completed entries or showing only the first few therefore leaves the figures in the
 * heading as they are. Taps on rows end in OpenWork, which gets the entry itself.
 */
import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import type { FormAndInstance, ScheduledForms } from '../forms/engine/form';
import { AppStore } from '../store/app-store';
import { GrowingListDirective } from '../ui/growing-list.directive';
import { ActionRowComponent } from './action-row.component';
import { FormAndInstanceRendererComponent } from './form-and-instance-renderer.component';
import { OpenWork } from './open-work';
import { countWork, firstOf, openWorkOf, type PeriodWork } from './work-list';
import { WorkflowBulletinRendererComponent } from './workflow-bulletin-renderer.component';

/** What there is to do in a period, and how far it is done. */
@Component({
  selector: 'app-work-section',
  hostDirectives: [GrowingListDirective],
  imports: [ActionRowComponent, FormAndInstanceRendererComponent, WorkflowBulletinRendererComponent],
  template: `
    <h2>
      {{ heading() }}
      @if (isChecklist() || work().forms.length) {
        <span>{{ count().done }}/{{ count().total }} | {{ percentage() }}%</span>
        <i [style.--done.%]="percentage()"></i>
      }
    </h2>
    @let drawn = drawnWork();
    @for (item of drawn.approvalTasks; track item.bulletinId ?? $index) {
      <workflow-bulletin-renderer
        [workflowBulletin]="item"
        [formIconColorLookup]="isChecklist()"
        (bulletinClicked)="openWork.openApprovalTask(item)"
      />
    }
    @for (item of drawn.followOnForms; track item.bulletinId ?? $index) {
      <workflow-bulletin-renderer
        [workflowBulletin]="item"
        [formIconColorLookup]="isChecklist()"
        (bulletinClicked)="openWork.openApprovalTask(item)"
      />
    }
    @for (slot of drawn.forms; track keyOf(slot, $index)) {
      <form-and-instance-renderer
        [formAndInstance]="slot"
        [formName]="slot.form.name"
        [formTypeIcon]="slot.form.formTypeIcon"
        [formTypeColour]="isChecklist() ? slot.form.formTypeColour : null"
        [dueTimesOfDay]="period() === 'daily' ? slot.form.timesOfDay : null"
        [dueDateOfMonth]="period() === 'monthly' ? slot.form.dateOfMonth : null"
        [showCompletedDate]="period() !== 'daily'"
        (itemClicked)="openForm(slot)"
      />
    }
    @for (action of drawn.actions; track action.bulletinId || $index) {
      <app-action-row [action]="action" (itemClicked)="openWork.openOrFindAction(action)" />
    }
    @for (task of drawn.tasks; track task.bulletinId ?? $index) {
      <app-action-row [action]="task" (itemClicked)="openWork.openTaskDetails(task)" />
    }
  `,
  styleUrl: './work-section.component.scss',
})
export class WorkSectionComponent {
  protected readonly openWork = inject(OpenWork);

  readonly heading = input.required<string>();
  /**
   * Has to be the period that the work was taken from: it chooses which due times or dates the
   * rows show, and goes along when a form is opened.
   */
  readonly period = input.required<keyof ScheduledForms>();
  readonly work = input.required<PeriodWork>();
  /** Of a kitchen, whose staff go through it together: in the colours of the forms, on request without what is done. */
  readonly isChecklist = input(false, { transform: booleanAttribute });

  /**
   * Found on this component's own host element through hostDirectives, without which the injection
   * would have nothing to find there.
   */
  private readonly list = inject(GrowingListDirective);
  private readonly isHidingComplete = inject(AppStore).selectSignal(state => state.isHidingCompleteCheckList);
  /**
   * Filtered before it is cut, or completed entries would use up the places of open ones: with a
   * count of 10 and twelve forms, the first ten complete, this order draws the last two and the
   * other would draw none. The count runs on through the lists in drawing order, so with a count
   * of 5, two approval tasks leave room for three forms and no actions.
   */
  protected readonly drawnWork = computed(() => {
    const work = this.isChecklist() && this.isHidingComplete() ? openWorkOf(this.work()) : this.work();
    return firstOf(work, this.list.count());
  });
  protected readonly count = computed(() => countWork(this.work()));
  protected readonly percentage = computed(() => Math.round((100 * this.count().done) / this.count().total));

  protected openForm(slot: FormAndInstance): void {
    if (this.isChecklist()) void this.openWork.openSharedForm(slot, this.period());
    else void this.openWork.openOrFindEmptyForm(slot, this.period());
  }

  /**
   * The saved id comes first, then the local one, so a row is built anew once its key changes from
   * one to the other. A slot with neither is told apart by its times of day, or else by its place:
   * form 7 without times in the third place becomes "7 2". That keeps two empty slots of one form
   * from sharing a key.
   */
  protected keyOf({ form, formInstanceId, localId }: FormAndInstance, place: number): string | number {
    return formInstanceId || localId || `${form.formId} ${form.timesOfDay ?? place}`;
  }
}
