import { Component, input } from '@angular/core';
import dayjs from 'dayjs';
import { StaffNamePipe } from '../../ui/staff-name.pipe';
import type { AnswerHistoryEntry } from '../engine/form';

/** What the answer was before. */
@Component({
  selector: 'app-common-answer-history',
  imports: [StaffNamePipe],
  template: `
    @if (history().length) {
      <details [open]="isOpen()">
        <summary>History</summary>
        <ul>
          @for (entry of history(); track $index) {
            <li>
              <strong>{{ oldValue()(entry) }}</strong>
              <span>{{ entry.staffId | staffName }}</span>
              <time>{{ formatDate(entry.date) }}</time>
            </li>
          }
        </ul>
      </details>
    }
  `,
  styles: `
    details {
      padding-top: 4px;
      border-top: 1px solid var(--app-line);
    }
    summary {
      display: flex;
      align-items: center;
      min-height: 44px;
      gap: 12px;
      font-weight: 600;
    }
    summary::before {
      width: 8px;
      height: 8px;
      margin-inline: 4px;
      border: solid var(--app-muted);
      border-width: 0 2px 2px 0;
      content: '';
      rotate: -45deg;
    }
    [open] > summary::before {
      rotate: 45deg;
    }
    ul {
      margin: 0;
      padding: 0;
      border: 1px solid var(--app-line);
      border-radius: 12px;
      background: var(--app-surface);
      list-style: none;
    }
    li {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      padding: 12px 14px;
      gap: 4px 14px;
    }
    li + li {
      border-top: 1px solid var(--app-line);
    }
    strong {
      min-width: 56px;
      overflow-wrap: anywhere;
    }
    span {
      flex: 1;
    }
    time {
      color: var(--app-muted);
      font-size: 0.875rem;
      font-variant-numeric: tabular-nums;
    }
  `,
})
export class CommonAnswerHistoryComponent {
  readonly history = input.required<AnswerHistoryEntry[]>();
  readonly oldValue = input.required<(entry: AnswerHistoryEntry) => string>();

  readonly isOpen = input(false);

  protected readonly formatDate = (date?: number | null) => (date ? dayjs(date).format('hh:mm a ddd DD MMM') : '');
}
