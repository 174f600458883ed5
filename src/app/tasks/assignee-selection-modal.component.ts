import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonModalToken } from '@ionic/angular/common';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NoStaffComponent } from '../people/no-staff.component';
import { AppStore } from '../store/app-store';
import { type Choice, ChoiceListComponent } from '../ui/choice-list.component';
import { ModalHeadComponent } from '../ui/modal-head.component';
import {
  type AssignmentDisplayItem,
  AssignmentSelectionType,
  createGroupAssignment,
  createStaffAssignment,
  splitGroups,
} from './assignees';
import type { SelectionMode } from './assignment-service';

/** Picks people or groups, which it closes with. */
@Component({
  selector: 'app-assignee-selection-modal',
  imports: [ChoiceListComponent, IonButton, IonFooter, IonToolbar, ModalHeadComponent, NoStaffComponent],
  template: `
    <app-modal-head [heading]="title()" (closed)="close()" />
    <app-choice-list
      isMultiple
      [rowHeight]="73"
      [icon]="icon()"
      [choices]="choices()"
      [selectedIds]="selectedIds()"
      (picked)="onItemSelect($event)"
    >
      <no-staff [icon]="icon()" [text]="isForGroups() ? 'No user groups available' : 'No people available'" />
    </app-choice-list>
    <ion-footer>
      <ion-toolbar>
        <div class="actions">
          <ion-button fill="outline" (click)="close()">Cancel</ion-button>
          <ion-button [disabled]="!canSelect()" (click)="select()">Select</ion-button>
        </div>
      </ion-toolbar>
    </ion-footer>
  `,
})
export class AssigneeSelectionModalComponent {
  private readonly ownModal = inject(IonModalToken);
  private readonly store = inject(AppStore);

  readonly selectionType = input<AssignmentSelectionType>(AssignmentSelectionType.PERSON);
  readonly selectionMode = input<SelectionMode>('multi');
  readonly existingSelections = input<readonly AssignmentDisplayItem[]>([]);

  private readonly staffList = this.store.selectSignal(state => state.staffState.staffList);
  private readonly organisation = this.store.selectSignal(state => state.organisationState);

  protected readonly isForGroups = computed(() => this.selectionType() === AssignmentSelectionType.USER_GROUP);
  protected readonly icon = computed(() => (this.isForGroups() ? 'group' : 'person'));
  protected readonly title = computed(
    () => `Select ${this.isForGroups() ? 'User Group' : 'Assignee'}${this.selectionMode() === 'multi' ? '(s)' : ''}`,
  );
  /** Null until the people are known, of whom groups are made. */
  private readonly available = computed(() => {
    const staffList = this.staffList();
    if (!staffList) return null;
    if (!this.isForGroups()) return staffList.map(staff => createStaffAssignment(staff));
    const { staffPositions, groupStaffPositions } = this.organisation() ?? {};
    const groups = new Set([...splitGroups(staffPositions), ...splitGroups(groupStaffPositions)]);
    return [...groups].map(group => createGroupAssignment(group, staffList));
  });
  private readonly existingIds = computed(() => new Set(this.existingSelections().map(({ id }) => id)));
  /** Whoever was picked stays when another list arrives, unless it has lost them. */
  private readonly selected = linkedSignal<AssignmentDisplayItem[] | null, AssignmentDisplayItem[]>({
    source: this.available,
    computation: (available, former) => {
      if (!former?.source) return available?.filter(({ id }) => this.existingIds().has(id)) ?? [];
      return former.value.flatMap(({ id }) => available?.find(item => item.id === id) ?? []);
    },
  });
  protected readonly selectedIds = computed(() => this.selected().map(({ id }) => id));
  protected readonly canSelect = computed(() => this.selected().some(item => !this.isFixed(item)));
  protected readonly choices = computed(
    () => this.available()?.map(item => describe(item, this.isFixed(item))) ?? null,
  );

  protected onItemSelect(item: AssignmentDisplayItem): void {
    const others = this.selected().filter(({ id }) => id !== item.id);
    const isSelected = others.length < this.selected().length;
    const kept = this.selectionMode() === 'single' ? others.filter(other => this.isFixed(other)) : others;
    this.selected.set(isSelected ? kept : [...kept, item]);
  }

  protected close(items?: AssignmentDisplayItem[]): void {
    void this.ownModal.dismiss(items);
  }

  /** Whom the list does not offer, nobody can have taken away. */
  protected select(): void {
    const offered = new Set(this.available()?.map(({ id }) => id));
    const others = this.existingSelections().filter(
      ({ id, type }) => type === this.selectionType() && !offered.has(id),
    );
    this.close([...others, ...this.selected()]);
  }

  /** Who is there already stays when one more is picked. */
  private isFixed({ id }: AssignmentDisplayItem): boolean {
    return this.selectionMode() === 'single' && this.existingIds().has(id);
  }
}

function describe(item: AssignmentDisplayItem, isFixed: boolean): Choice<AssignmentDisplayItem> {
  const { id, name, person, staffCount } = item;
  const detail = person ? person.employer : `${staffCount} ${staffCount === 1 ? 'staff member' : 'staff members'}`;
  return { id, name, details: detail ? [detail] : [], person, isFixed, item };
}
