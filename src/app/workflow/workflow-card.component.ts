import { Component, computed, input } from '@angular/core';
import { RowIconComponent } from '../ui/row-icon.component';
import { WorkflowContainerStates } from './workflow-container';
import type { WorkflowFact } from './workflow-facts';

const looks: Partial<Record<string, { label: string; icon: string; colour: string }>> = {
  [WorkflowContainerStates.SUBMITTED]: {
    label: 'Waiting for approval',
    icon: 'pending',
    colour: 'awaiting-approval',
  },
  [WorkflowContainerStates.APPROVED]: { label: 'Approved', icon: 'verified', colour: 'approved' },
  [WorkflowContainerStates.DECLINED]: { label: 'Declined', icon: 'cancel-fill', colour: 'declined' },
  [WorkflowContainerStates.VOID]: { label: 'Voided', icon: 'block', colour: 'voided' },
  [WorkflowContainerStates.IN_PROGRESS]: { label: 'In Progress', icon: 'verified', colour: 'in-progress' },
  [WorkflowContainerStates.CLOSED]: { label: 'Closed', icon: 'lock', colour: 'closed' },
  [WorkflowContainerStates.EXPIRED]: { label: 'Expired', icon: 'event_busy', colour: 'expired' },
};

/** Whether a card can be headed by this state. */
export const hasLook = (state: string | null | undefined): boolean => !!looks[state ?? ''];

/** What there is to know of a workflow, under the state that it, or one of its forms, is in. */
@Component({
  selector: 'workflow-card',
  imports: [RowIconComponent],
  template: `
    @if (look(); as look) {
      <header>
        <span>{{ look.label }}</span>
        <row-icon [name]="look.icon" />
      </header>
    }
    <dl>
      @for (fact of facts(); track fact[0]) {
        <div>
          <dt>{{ fact[0] }}</dt>
          <dd>{{ fact[1] }}</dd>
        </div>
      }
    </dl>
  `,
  host: {
    '[class.framed]': '!!look()',
    '[style.--state]': 'colour()',
  },
  styles: `
    :host {
      display: block;
      box-sizing: border-box;
      width: calc(100% - 32px);
      max-width: calc(var(--app-column) - 32px);
      margin: var(--app-gap) auto;
      padding: 14px 16px;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
    :host(.framed) {
      border: 2px solid var(--state);
    }
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: 12px;
      color: var(--state);
    }
    header span {
      padding: 5px 14px;
      border-radius: 20px;
      background: var(--state);
      color: var(--app-surface);
      font-size: 0.875rem;
      font-weight: 600;
    }
    row-icon {
      flex: none;
      font-size: 1.75rem;
    }
    dl {
      display: grid;
      gap: 12px;
      margin: 0;
    }
    header + dl:not(:empty) {
      margin-top: 14px;
    }
    dt {
      color: var(--app-muted);
      font-size: 0.8125rem;
    }
    dd {
      margin: 2px 0 0;
      font-weight: 500;
      line-height: 1.4;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
  `,
})
export class WorkflowCardComponent {
  readonly state = input<string | null>();
  readonly facts = input.required<readonly WorkflowFact[]>();

  protected readonly look = computed(() => looks[this.state() ?? '']);
  protected readonly colour = computed(() => {
    const look = this.look();
    return look ? `var(--workflow-${look.colour})` : null;
  });
}
