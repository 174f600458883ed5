import { Component, computed, inject, input } from '@angular/core';
import { iconAndColour } from '../forms/engine/available-forms';
import type { FormInstance, ScheduledForms } from '../forms/engine/form';
import { isClosedOn } from '../forms/engine/scheduled-forms';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { GrowingListDirective } from '../ui/growing-list.directive';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { FormAndInstanceRendererComponent } from './form-and-instance-renderer.component';
import { MissingWorkComponent } from './missing-work.component';
import { OpenWork } from './open-work';
import { hasPushedForms, hasWork, onceKnown, selectChecklists } from './work-list';
import { WorkSectionComponent } from './work-section.component';
import { WorkflowBulletinRendererComponent } from './workflow-bulletin-renderer.component';

export const periodLabels = { daily: 'Today', weekly: 'This Week', monthly: 'This Month' };

/** The checklists of the selected day, its week or its month, with what else waits for the user. */
@Component({
  selector: 'app-checklist-content',
  imports: [
    FormAndInstanceRendererComponent,
    GrowingListDirective,
    LoadingSkeletonComponent,
    MissingWorkComponent,
    WorkSectionComponent,
    WorkflowBulletinRendererComponent,
  ],
  host: { '[class.just-changed]': 'hasPushedForms()' },
  templateUrl: './checklist-content.component.html',
  styleUrl: './checklist-content.component.scss',
})
export class ChecklistContentComponent {
  protected readonly openWork = inject(OpenWork);
  private readonly store = inject(AppStore);

  readonly frequencyPeriod = input.required<keyof ScheduledForms>();
  readonly displayInProgressFormInstances = input(false);

  protected readonly labels = periodLabels;
  protected readonly edition = editionOf(this.store.getState());
  private readonly organisation = this.store.selectSignal(state => state.organisationState);
  private readonly selectedDate = this.store.selectSignal(state => state.selectedDate);
  private readonly categories = this.store.selectSignal(state => state.formState.formCategoryList);
  protected readonly isOnline = this.store.selectSignal(state => state.networkStatus);
  protected readonly hasForms = this.store.selectSignal(state => state.formState.availableForms !== null);
  protected readonly isClosed = computed(() => isClosedOn(this.selectedDate(), this.organisation()));
  protected readonly work = onceKnown(this.store, selectChecklists(this.store));
  protected readonly hasPushedForms = hasPushedForms(this.work);
  protected readonly hasWork = hasWork;

  private readonly screenNudges = computed(() => this.organisation()?.screenNudges);
  /** One of the organisation's own; a single letter asks for the usual one. */
  protected readonly screenNudge = computed(() => {
    const nudges = (this.screenNudges() ?? '').split('|');
    const nudge = nudges[Math.floor(Math.random() * nudges.length)];
    if (nudge.length > 1) return nudge;
    return this.edition === 'ostrel' ? "Don't forget to WASH your HANDS" : "Don't forget to wear your PPE";
  });

  protected lookOf(form: FormInstance) {
    return iconAndColour(form, this.categories());
  }
}
