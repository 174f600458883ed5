import { DatePipe, DecimalPipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import dayjs from 'dayjs';
import type { Task } from '../tasks/task';
import { RowIconComponent } from '../ui/row-icon.component';
import { WorkRowComponent } from './work-row.component';

type ListedAction = Pick<
  Task,
  'message' | 'opensFormId' | 'opensResourceId' | 'taskCreationValue' | 'unitSymbol' | 'whenDue'
> & { status?: string | null };

/** A corrective action or a task. */
@Component({
  selector: 'app-action-row',
  imports: [DatePipe, DecimalPipe, RowIconComponent, WorkRowComponent],
  template: `
    @let item = action();
    <app-work-row
      icon="assets/icon/mdi/content_paste.svg"
      [name]="item.message"
      [state]="state()"
      (itemClicked)="itemClicked.emit()"
    >
      <span [class.overdue]="isOverdue()">
        @if (isOverdue()) {
          <row-icon name="error" />
        }
        Due
        @if (item.taskCreationValue) {
          {{ item.taskCreationValue | number }} {{ item.unitSymbol }}
        } @else if (item.whenDue) {
          {{ item.whenDue | date: 'dd MMM' }}
        }
      </span>
      | {{ item.status }}
      @if (item.opensFormId) {
        <row-icon name="description" role="img" aria-hidden="false" aria-label="With a form" />
      }
      @if (item.opensResourceId) {
        <row-icon class="resource" name="badge" role="img" aria-hidden="false" aria-label="With a document" />
      }
    </app-work-row>
  `,
  styles: `
    row-icon {
      font-size: 1.0625rem;
      vertical-align: -0.2em;
    }
    .overdue {
      color: var(--app-mandatory);
      font-weight: 600;
    }
    .resource {
      color: var(--app-mandatory);
    }
  `,
})
export class ActionRowComponent {
  readonly action = input.required<ListedAction>();
  readonly itemClicked = output();

  protected readonly isOverdue = computed(() => {
    const { taskCreationValue, whenDue } = this.action();
    return !taskCreationValue && !!whenDue && whenDue < dayjs().startOf('day').valueOf();
  });
  protected readonly state = computed(() => {
    const { status } = this.action();
    if (status === 'To Do') return 'To do';
    return status === 'Started' || status === 'In Progress' ? 'Started' : null;
  });
}
