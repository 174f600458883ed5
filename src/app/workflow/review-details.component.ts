import { Component, computed, inject, input } from '@angular/core';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { LoadingSkeletonComponent } from '../ui/loading-skeleton.component';
import { SiteNamePipe } from '../ui/site-name.pipe';
import { StaffUserIdNamePipe } from '../ui/staff-name.pipe';
import { WorkflowCardComponent } from './workflow-card.component';
import type { WorkflowContainer } from './workflow-container';
import { longDate } from './workflow-dates';
import type { WorkflowFact } from './workflow-facts';

/** Where a workflow belongs, who started it, and from when to when it runs. */
@Component({
  selector: 'workflow-review-details',
  imports: [LoadingSkeletonComponent, WorkflowCardComponent],
  providers: [SiteNamePipe, StaffUserIdNamePipe],
  template: `
    @if (loadingSelectedFormAndInstance()) {
      <loading-skeleton />
    } @else {
      <workflow-card [facts]="facts()" />
    }
  `,
})
export class WorkflowReviewDetailsComponent {
  private readonly siteName = inject(SiteNamePipe);
  private readonly staffUserIdName = inject(StaffUserIdNamePipe);
  private readonly store = inject(AppStore);

  readonly workflowContainer = input.required<WorkflowContainer>();
  readonly loadingSelectedFormAndInstance = input(false);

  private readonly edition = this.store.selectSignal(editionOf);
  private readonly siteLabel = this.store.selectSignal(state => state.organisationState?.sitePageName || 'Site');

  protected readonly facts = computed((): WorkflowFact[] => {
    const { createdByUserId, endDate, siteId, startDate, whenEnded } = this.workflowContainer();
    const site: WorkflowFact[] =
      this.edition() === 'kelvo' ? [[this.siteLabel(), this.siteName.transform(siteId)]] : [];
    return [
      ...site,
      ['Created by', this.staffUserIdName.transform(createdByUserId, '', 'Not available')],
      ['Start date', longDate(startDate) || 'Not available'],
      whenEnded ? ['End date', longDate(whenEnded)] : ['Expiry date', longDate(endDate) || 'Not available'],
    ];
  });
}
