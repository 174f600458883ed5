/*
 * Draws one action as a card whose tap hands the record to OpenAction, with an optional second
 * button that opens the form it belongs to. Two sources feed the card. Its text, colour, status,
 * priority and due date come from `shown()`, which prefers the matching task in the store, while
 * the picture, the names and the form button stay with the `bulletin` input. All of it is derived
 * through signals, so a new input or a changed task list redraws the card.
 */
import { DatePipe } from '@angular/common';
import { booleanAttribute, Component, computed, inject, input, linkedSignal } from '@angular/core';
import { uploadAddress } from '../services/attachment';
import { AppStore } from '../store/app-store';
import { editionOf } from '../store/edition';
import { findTask, TaskStatusEnum } from '../tasks/task';
import { priorityIcon } from '../tasks/task-icons';
import { RowIconComponent } from '../ui/row-icon.component';
import { type Bulletin, BulletinStatuses } from './bulletin';
import { OpenAction } from './open-action';

/** A corrective action in a list: a tap opens its task. */
@Component({
  selector: 'app-action-detail',
  imports: [DatePipe, RowIconComponent],
  template: `
    <button type="button" class="card" (click)="openAction.openAction(bulletin())">
      <span class="badge" [style.background]="'var(--ca-' + (shown().colour || 'marker-none') + ')'">
        @if (picture(); as address) {
          <img [src]="address" alt="" (error)="picture.set(null)" />
        } @else {
          <row-icon name="task" />
        }
      </span>
      <span class="text">
        <strong>{{ shown().message }}</strong>
        <span>
          {{ shown().status }}
          @if (shown().priority === 'High' || shown().priority === 'Low') {
            <row-icon class="{{ shown().priority }}" [name]="priorityIcon(shown().priority)" />
          }
        </span>
        <span [class.overdue]="isOverdue()">Due: {{ shown().whenDue | date: 'd MMM yy' }}</span>
        @if (isOstrel()) {
          <span>{{ names() ? 'Assigned to: ' + names() : '​' }}</span>
        }
      </span>
    </button>
    @if (showLinkToAttachedFI() && bulletin().formInstanceId) {
      <button type="button" class="form" aria-label="Open the form" (click)="openAction.openForm(bulletin())">
        <row-icon name="open_in_new" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      background: var(--app-surface);
    }
    button {
      border: 0;
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    .card {
      display: flex;
      flex: 1;
      align-items: center;
      min-width: 0;
      padding: 12px 14px;
      gap: 14px;
    }
    .form {
      display: grid;
      flex: none;
      width: 48px;
      height: 48px;
      color: var(--ion-color-primary);
      font-size: 1.5rem;
      place-items: center;
    }
    .badge {
      display: grid;
      flex: none;
      place-items: center;
      width: 40px;
      height: 40px;
      overflow: hidden;
      border-radius: 50%;
      color: #1b1b1b;
      font-size: 1.375rem;
    }
    img {
      box-sizing: border-box;
      width: 100%;
      height: 100%;
      padding: 3px;
      border-radius: 50%;
      object-fit: cover;
    }
    .text {
      display: grid;
      flex: 1;
      min-width: 0;
      gap: 2px;
      color: var(--app-muted);
      font-size: 0.9375rem;

      > * {
        overflow: hidden;
        text-overflow: ellipsis;
        white-space: nowrap;
      }
    }
    strong {
      color: var(--ion-text-color);
      font-size: 1rem;
      font-weight: 650;
    }
    .text row-icon {
      font-size: 1.125rem;
      vertical-align: -0.2em;
    }
    .High,
    .overdue {
      color: var(--app-mandatory);
    }
    .Low {
      color: var(--status-positive);
    }
  `,
})
export class ActionDetailComponent {
  protected readonly openAction = inject(OpenAction);

  readonly bulletin = input.required<Bulletin>();
  /**
   * The bare attribute is enough to switch this on, as `booleanAttribute` reads an empty string as
   * true. The button still needs a `formInstanceId` on the bulletin to appear.
   */
  readonly showLinkToAttachedFI = input(false, { transform: booleanAttribute });

  private readonly store = inject(AppStore);
  /**
   * Decides whether the template has a line for the assignees at all.
   */
  protected readonly isOstrel = this.store.selectSignal(state => editionOf(state) === 'ostrel');
  private readonly tasks = this.store.selectSignal(state => state.tasksState.tasksList);
  /** Its task may have gone on since the form was loaded. */
  protected readonly shown = computed(() => {
    const bulletin = this.bulletin();
    // A bulletin without an id skips the search, and one whose task is not in the list finds
    // nothing. Both fall back to the bulletin itself, so the template has a record to read in
    // either case.
    return (bulletin.bulletinId && findTask(this.tasks(), bulletin.bulletinId)) || bulletin;
  });
  /**
   * Writable, because the template sets it to null when the image fails to load, which brings back
   * the task icon. A new bulletin runs the computation again, so a failure does not stick to the
   * next record shown by the same card.
   */
  protected readonly picture = linkedSignal(() => {
    const { sentByUserAvatarPath } = this.bulletin();
    return sentByUserAvatarPath ? uploadAddress(sentByUserAvatarPath) : null;
  });
  /**
   * The names arrive in one string: 'Ann|Bob' becomes 'Ann, Bob'. Null becomes an empty string,
   * for which the template leaves out 'Assigned to:'.
   */
  protected readonly names = computed(() => (this.bulletin().assignmentListNames ?? '').replaceAll('|', ', '));
  /**
   * The status is compared with both enumerations because `shown()` may be a bulletin or a task.
   * Without a due date nothing is overdue, and a due time equal to the present moment already
   * counts.
   */
  protected readonly isOverdue = computed(() => {
    const { status, whenDue } = this.shown();
    return (
      !!whenDue &&
      status !== BulletinStatuses.DONE &&
      status !== TaskStatusEnum.COMPLETED &&
      Number(whenDue) <= Date.now()
    );
  });
  protected readonly priorityIcon = priorityIcon;
}
