import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { FormField } from '../ui/form-field';
import type { AssignmentDisplayItem } from './assignees';
import { AssignmentService } from './assignment-service';
import { TaskAssigneeComponent } from './task-assignee.component';

/** Whom a task is for. */
@Component({
  selector: 'app-assignees-input',
  imports: [IonButton, IonIcon, TaskAssigneeComponent],
  template: `
    <h4 [class.required]="required()">{{ label() }}</h4>
    @for (assignee of assignees(); track assignee.id) {
      <app-task-assignee [assignment]="assignee" [showRemoveButton]="true" (removeClicked)="remove(assignee)" />
    }
    <div class="ways">
      <ion-button fill="outline" (click)="select()">
        <ion-icon slot="start" src="assets/icon/mdi/person.svg" aria-hidden="true" />
        Select assignee
      </ion-button>
      @if (me(); as me) {
        <ion-button fill="clear" (click)="enter([...assignees(), me])">
          <ion-icon slot="start" src="assets/icon/mdi/swap_horiz.svg" aria-hidden="true" />
          Assign to me
        </ion-button>
      }
    </div>
  `,
  styles: `
    :host {
      display: block;
    }
    h4 {
      margin: 0 0 -2px;
      font-size: 0.875rem;
      font-weight: 600;

      &.required::after {
        content: ' *' / '';
        color: var(--app-mandatory);
      }
    }
    .ways {
      display: flex;
      margin-top: 8px;
      flex-wrap: wrap;
      gap: 8px;
    }
    ion-button {
      flex: 1 1 auto;
      margin: 0;
    }
  `,
})
export class AssigneesInputComponent extends FormField<AssignmentDisplayItem[]> {
  private readonly assignmentService = inject(AssignmentService);

  /** For whom the editor was opened: "me". */
  readonly openedAsStaffId = input<number | null>();

  protected readonly assignees = computed(() => this.value() ?? []);
  /** Null once they are on the list. */
  protected readonly me = computed(() => {
    const me = this.assignmentService.createAssignToMeAssignment(this.openedAsStaffId());
    return this.assignees().some(({ id }) => id === me?.id) ? null : me;
  });

  protected async select(): Promise<void> {
    const selection = await this.assignmentService.selectAssignees(
      'multi',
      this.assignees(),
      false,
      this.openedAsStaffId(),
    );
    if (!selection) return;
    const others = this.assignees().filter(({ type }) => type !== selection.selectionType);
    this.enter([...others, ...selection.items]);
  }

  protected remove(assignee: AssignmentDisplayItem): void {
    this.enter(this.assignees().filter(({ id }) => id !== assignee.id));
  }
}
