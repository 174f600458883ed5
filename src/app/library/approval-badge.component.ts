import { Component, input } from '@angular/core';
import type { Resource } from './resource';

/** Says when a resource is not approved. */
@Component({
  selector: 'app-approval-badge',
  template: `
    @if (approvalStatus() === 'In Progress') {
      <span class="pending">Pending</span>
    } @else if (approvalStatus() === 'Rejected') {
      <span class="rejected">Rejected</span>
    }
  `,
  styles: `
    span {
      padding: 2px 8px;
      border-radius: 24px;
      color: var(--ion-text-color);
      font-size: 0.75rem;
      font-weight: 650;
      white-space: nowrap;
    }
    .pending {
      background: var(--status-pill-warning);
    }
    .rejected {
      background: var(--status-pill-critical);
    }
  `,
})
export class ApprovalBadgeComponent {
  readonly approvalStatus = input<Resource['approvalStatus']>();
}
