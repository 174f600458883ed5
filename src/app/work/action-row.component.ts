import { DatePipe, DecimalPipe } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import dayjs from 'dayjs';
import { AppStore } from '../store/app-store';
import type { Task } from '../tasks/task';
import { RowIconComponent } from '../ui/row-icon.component';
import { WorkRowComponent } from './work-row.component';

type ListedAction = Pick<
  Task,
  'message' | 'opensFormId' | 'opensResourceId' | 'taskCreationValue' | 'unitSymbol' | 'whenDue'
> & { bulletinId?: number | null; status?: string | null };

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
      | {{ status() }}
      @if (unsavedStatus()) {
        | <b>Not saved yet</b>
      }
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
    b,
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
  private readonly store = inject(AppStore);

  readonly action = input.required<ListedAction>();
  readonly itemClicked = output();

  protected readonly isOverdue = computed(() => {
    const { taskCreationValue, whenDue } = this.action();
    return !taskCreationValue && !!whenDue && whenDue < dayjs().startOf('day').valueOf();
  });
  private readonly unsavedActions = this.store.selectSignal(state => state.bulletinState.unsavedActions);
  private readonly unsavedStatuses = this.store.selectSignal(state => state.tasksState.unsavedStatuses);
  /** What the user has chosen, until the server has it. */
  protected readonly unsavedStatus = computed(() => {
    const { bulletinId } = this.action();
    const edit = this.unsavedActions().find(({ isRefused, opened }) => !isRefused && opened.bulletinId === bulletinId);
    return edit?.edited.status ?? this.unsavedStatuses()[bulletinId ?? 0];
  });
  protected readonly status = computed(() => this.unsavedStatus() ?? this.action().status);
  protected readonly state = computed(() => {
    const status = this.status();
    if (status === 'Done' || status === 'Completed') return 'Complete';
    if (status === 'To Do') return 'To do';
    return status === 'Started' || status === 'In Progress' ? 'Started' : null;
  });
}
