import { DatePipe, NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AppStore } from '../store/app-store';
import { RowIconComponent } from '../ui/row-icon.component';
import { findByResourceId, OpenTaskWork } from './open-task-work';
import type { Task } from './task';

interface Work {
  icon: string;
  label: string;
  status: 'not-started' | 'in-progress' | 'complete';
  /** When it was completed, in epoch milliseconds. */
  when?: number | null;
  /** Of a resource: when it last changed. */
  changed?: number | string | null;
  open: () => void;
}

/** The form or the resource that a task asks to be completed, and how far that is. */
@Component({
  selector: 'app-task-form-resource',
  imports: [DatePipe, IonButton, IonIcon, NgTemplateOutlet, RowIconComponent],
  template: `
    @for (work of works(); track work.icon) {
      <div class="card" [class]="work.status">
        @if (selectionMode() || disabled()) {
          <div class="work"><ng-container [ngTemplateOutlet]="content" [ngTemplateOutletContext]="{ work }" /></div>
          @if (selectionMode() && work.status === 'not-started') {
            <ion-button fill="clear" [attr.aria-label]="'Remove ' + work.label" (click)="remove.emit()">
              <ion-icon slot="icon-only" src="assets/icon/mdi/close.svg" aria-hidden="true" />
            </ion-button>
          }
        } @else {
          <button type="button" class="work" (click)="work.open()">
            <ng-container [ngTemplateOutlet]="content" [ngTemplateOutletContext]="{ work }" />
          </button>
        }
      </div>
    }

    <ng-template #content let-work="work">
      <span class="badge"><row-icon [name]="work.icon" /></span>
      <span class="lines">
        <span class="label">{{ work.label }}</span>
        @if (work.status === 'in-progress') {
          <small class="status">IN PROGRESS</small>
        } @else if (work.status === 'complete' && work.when) {
          <small>
            <row-icon name="calendar_month" /> {{ work.when | date: 'EEE, d MMM yyyy' }} <row-icon name="schedule" />
            {{ work.when | date: 'h:mm a' }}
          </small>
        } @else if (work.status === 'not-started' && work.changed) {
          <small>{{ work.changed | date: 'EEE, dd MMM yyyy' }}</small>
        }
      </span>
      @if (work.status === 'complete') {
        <row-icon class="done" name="check_circle-fill" role="img" aria-label="Completed" />
      }
    </ng-template>
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    .card {
      display: flex;
      align-items: center;
      border: 1px solid var(--app-line);
      border-radius: var(--app-radius);
      background: var(--app-surface);
    }
    .work {
      display: flex;
      flex: 1;
      align-items: center;
      gap: 12px;
      min-width: 0;
      min-height: 64px;
      padding: 8px 12px;
      border-radius: var(--app-radius);
      background: none;
      color: inherit;
      font: inherit;
      text-align: start;
    }
    .badge {
      display: grid;
      flex: none;
      place-items: center;
      width: 44px;
      height: 44px;
      border-radius: 10px;
      background: rgba(var(--ion-color-primary-rgb), 0.12);
      font-size: 1.5rem;
    }
    .in-progress .badge {
      background: var(--status-pill-neutral);
    }
    .complete {
      border-color: var(--app-answered);

      .badge {
        background: var(--status-pill-positive);
      }
    }
    .lines {
      display: grid;
      flex: 1;
      gap: 2px;
      min-width: 0;
      line-height: 1.25;
    }
    .label {
      display: -webkit-box;
      overflow: hidden;
      font-weight: 600;
      overflow-wrap: anywhere;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    small {
      color: var(--app-muted);
      font-size: 0.8125rem;

      row-icon {
        vertical-align: -2px;
      }
    }
    .status {
      color: var(--app-note);
      font-weight: 700;
      letter-spacing: 0.04em;

      &::before {
        display: inline-block;
        width: 8px;
        height: 8px;
        margin-inline-end: 6px;
        border-radius: 50%;
        background: currentcolor;
        content: '';
      }
    }
    .done {
      flex: none;
      color: var(--app-answered);
      font-size: 1.5rem;
    }
    ion-button {
      flex: none;
      margin: 0 4px;
      color: var(--app-muted);
    }
  `,
})
export class TaskFormResourceComponent {
  private readonly openTaskWork = inject(OpenTaskWork);
  private readonly resourceList = inject(AppStore).selectSignal(state => state.resourceState.resourceList);

  readonly task = input.required<Task>();
  /** In an editor, which may take the link away but opens nothing. */
  readonly selectionMode = input(false);
  readonly disabled = input(false);
  readonly remove = output();

  protected readonly works = computed(() => {
    const task = this.task();
    return [
      ...(task.opensFormId ? [this.describeForm(task)] : []),
      ...(task.opensResourceId ? [this.describeResource(task)] : []),
    ];
  });

  private describeForm(task: Task): Work {
    const isStarted = !!(task.completedFormInstanceId || task.completedFormInstanceLocalId);
    return {
      icon: 'list_alt',
      label: task.opensFormName || 'Open form',
      status: !isStarted ? 'not-started' : task.formInstanceIsCompleted ? 'complete' : 'in-progress',
      when: task.formInstanceAnswerDate,
      open: () => void this.openTaskWork.openForm(task),
    };
  }

  private describeResource(task: Task): Work {
    const resource = findByResourceId(this.resourceList(), task.opensResourceId!);
    return {
      icon: 'library_books',
      label: task.opensResourceName || 'Open resource',
      status: (task.resourceCompletedDate ?? 0) > 0 ? 'complete' : 'not-started',
      when: task.resourceCompletedDate,
      changed: resource?.whenLastModified ?? resource?.whenCreated,
      open: () => this.openTaskWork.openResource(task),
    };
  }
}
