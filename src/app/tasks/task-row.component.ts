/*
 * Draws one list entry as a button: type icon, name, priority, optionally what the task is about,
 * and a line with due date and status. Everything shown derives from the required `entry` input
 * through computed signals, so a new entry or a change in the store's unsaved statuses redraws the
 * row. A status still on its way to the server takes precedence over the task's own and replaces
 * the due date with a notice. A click emits the task and leaves the rest to the parent.
 */
import { DecimalPipe } from '@angular/common';
import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { selectNow } from '../store/select-now';
import { RowIconComponent } from '../ui/row-icon.component';
import { TaskTypeToIconPipe } from '../ui/task-type-to-icon.pipe';
import { DueDatePipe } from './due-date.pipe';
import type { Task } from './task';
import { priorityIcon, taskParentTypeToIcon } from './task-icons';
import type { ListedTask } from './task-list';

/** A task of a list: what, how urgent, about what, until when. */
@Component({
  selector: 'app-task-row',
  imports: [DecimalPipe, DueDatePipe, RowIconComponent, TaskTypeToIconPipe],
  template: `
    <button type="button" (click)="taskSelected.emit(task())">
      <row-icon class="type" [name]="(task().taskType | taskTypeToIcon).replace('.svg', '')" />
      <span class="name" [class.short]="showsParent()">{{ task().message }}</span>
      <row-icon class="priority {{ task().priority }}" [name]="priorityIcon()" />
      @if (showsParent()) {
        <span class="parent"><row-icon [name]="parentIcon()" />{{ task().parentName }}</span>
      }
      <span class="facts">
        <span class="due" [class.overdue]="entry().isOverdue || unsavedStatus()">
          @if (unsavedStatus()) {
            Not saved yet
          } @else if (task().whenDue) {
            <row-icon name="calendar_clock" />{{ task().whenDue | dueDatePipe: now() }}
          } @else if (entry().hasCustomFieldTrigger) {
            <row-icon name="arrow_forward" />
            @if (entry().triggerValue) {
              {{ entry().triggerValue | number }} {{ entry().customFieldUnit }}
            }
          }
        </span>
        <span class="status">{{ status() }}</span>
      </span>
    </button>
  `,
  styleUrl: './task-row.component.scss',
  host: {
    '[class]': 'statusClass()',
    '[style.--marker]': 'task().colour ? "var(--ca-" + task().colour + ")" : null',
    '[class.marked]': '!!task().colour',
  },
})
export class TaskRowComponent {
  private readonly store = inject(AppStore);
  /**
   * Read once when the row is created, not as a signal: a later change of edition would not reach
   * rows that already exist.
   */
  private readonly isKelvo = editionOf(this.store.getState()) === 'kelvo';
  protected readonly now = selectNow(this.store);

  readonly entry = input.required<ListedTask>();
  readonly showLinkingDetails = input(false, { transform: booleanAttribute });
  readonly taskSelected = output<Task>();

  protected readonly task = computed(() => this.entry().task);
  /**
   * Needs both the input and a parent type; null, undefined and 0 all count as no parent. The name
   * is shortened only when this holds.
   */
  protected readonly showsParent = computed(() => this.showLinkingDetails() && !!this.task().parentTypeId);
  protected readonly parentIcon = computed(() => taskParentTypeToIcon(this.task().parentTypeId, this.isKelvo));
  protected readonly priorityIcon = computed(() => priorityIcon(this.task().priority));
  private readonly unsavedStatuses = this.store.selectSignal(state => state.tasksState.unsavedStatuses);
  /**
   * A task without an id looks under key 0.
   */
  protected readonly unsavedStatus = computed(() => this.unsavedStatuses()[this.task().bulletinId ?? 0]);
  /**
   * Nullish steps: the unsaved status, then the task's own, then an empty string, so the template
   * and `statusClass` need no null check.
   */
  protected readonly status = computed(() => this.unsavedStatus() ?? this.task().status ?? '');
  /**
   * Turns "In Progress" into "status-in-progress"; without a status the class is just "status-".
   */
  protected readonly statusClass = computed(() => `status-${this.status().toLowerCase().replace(/\s+/g, '-')}`);
}
