import { DatePipe } from '@angular/common';
import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import type { FormAndInstance, FormInstance } from '../forms/engine/form';
import { hasAction, hasNote } from '../forms/screens/saved-form-list';
import { OrdinalPipe } from '../ui/ordinal.pipe';
import { RowIconComponent } from '../ui/row-icon.component';
import { WorkRowComponent } from './work-row.component';

/** A checklist that is due, a form that somebody has begun, or a register. */
@Component({
  selector: 'form-and-instance-renderer',
  imports: [DatePipe, OrdinalPipe, RowIconComponent, WorkRowComponent],
  template: `
    @let item = formAndInstance();
    <app-work-row
      [icon]="formTypeIcon()"
      [colour]="formTypeColour()"
      [name]="formName()"
      [state]="state()"
      [isDone]="!!item.isComplete && !isPinned()"
      [mark]="isActionMarked() ? 'action' : isNoteMarked() ? 'note' : null"
      (itemClicked)="itemClicked.emit()"
    >
      @if (!item.isComplete) {
        @if (dueTimesOfDay()) {
          Due {{ dueTimesOfDay() }}
        }
        @if (dueDateOfMonth()) {
          Due {{ dueDateOfMonth() | ordinal }} of the month
        }
      } @else if (item.whenLastModifiedInMobile) {
        @if (isPinned()) {
          {{ item.whenLastModifiedInMobile | date: 'd MMM y, h:mm a' }}
        } @else {
          Complete {{ item.whenLastModifiedInMobile | date: (showCompletedDate() ? 'dd MMM h:mm a' : 'h:mm a') }}
        }
      }
      @if (isNoteMarked()) {
        <row-icon class="note" name="description" role="img" aria-hidden="false" aria-label="Has a note" />
      }
      @if (isActionMarked()) {
        <row-icon class="action" name="task" role="img" aria-hidden="false" aria-label="Has a task" />
      }
    </app-work-row>
  `,
  host: { '[class.coloured]': '!!formTypeColour()' },
  styles: `
    :host(.coloured) {
      --started: var(--app-late);
    }
    row-icon {
      font-size: 1.0625rem;
      vertical-align: -0.2em;
    }
    .note {
      color: var(--app-note);
    }
    .action {
      color: var(--app-action);
    }
  `,
})
export class FormAndInstanceRendererComponent {
  readonly formAndInstance = input.required<FormAndInstance | FormInstance>();
  readonly formName = input.required<string | null | undefined>();
  readonly formTypeIcon = input.required<string | null | undefined>();
  /** Without one, the icon is grey. */
  readonly formTypeColour = input<string | null>();
  readonly dueTimesOfDay = input<string | null>();
  readonly dueDateOfMonth = input<number | null>();
  /** For what may have been completed on another day. */
  readonly showCompletedDate = input(false, { transform: booleanAttribute });
  readonly isPinned = input(false, { transform: booleanAttribute });
  readonly itemClicked = output();

  private readonly instance = computed(() => this.formAndInstance() as FormInstance);
  protected readonly isNoteMarked = computed(() => hasNote(this.instance()));
  protected readonly isActionMarked = computed(() => hasAction(this.instance()));
  protected readonly state = computed(() => {
    const { answerDate, isComplete } = this.instance();
    if (this.isPinned()) return 'Pinned';
    if (!answerDate) return 'To do';
    return isComplete ? 'Complete' : 'Started';
  });
}
