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
  styleUrl: './answer-fold.scss',
  styles: `
    li {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      padding: 12px 14px;
      gap: 4px 14px;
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
