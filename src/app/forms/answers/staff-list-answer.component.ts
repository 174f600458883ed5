import { Component, computed, inject, signal } from '@angular/core';
import { listStaff } from '../../people/listed-person';
import { NoStaffComponent } from '../../people/no-staff.component';
import type { Staff } from '../../people/staff';
import { StaffModel } from '../../people/staff-model';
import { AppStore } from '../../store/app-store';
import { ChoiceListComponent } from '../../ui/choice-list.component';
import { findStaff } from '../engine/display-values';
import { parseAdvancedSettings } from '../engine/form-logic';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes one staff member with a tap; where the question allows it, the name of somebody who is not on the list. */
@Component({
  selector: 'app-staff-list-answer',
  imports: [AnswerFrameComponent, ChoiceListComponent, NoStaffComponent],
  template: `
    <app-answer-frame
      [scrolls]="false"
      [disableSave]="!newName() && !selectedItem() && !keepsValue()"
      [hasExistingAnswer]="!!field.fieldData"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <app-choice-list
        [choices]="people()"
        [selectedIds]="selectedIds()"
        [readOnly]="field.readOnly"
        [placeholder]="allowNewStaff ? 'Search or add new name' : 'Search'"
        [nothingFound]="allowNewStaff ? 'Save this name to add it' : undefined"
        [(searchTerm)]="searchTerm"
        (picked)="save($event)"
      >
        <no-staff />
      </app-choice-list>
    </app-answer-frame>
  `,
})
export class StaffListAnswerComponent extends AnswerCommonComponent {
  protected readonly allowNewStaff =
    parseAdvancedSettings(this.field.question.advancedSettings)['allowNewStaff'] === 'true';
  private readonly staffList = inject(AppStore).selectSignal(state => state.staffState.staffList);
  protected readonly people = computed(() => this.staffList() && listStaff(this.staffList()!));

  /** An id, or the name of somebody who was not on the list. */
  private readonly stored = this.field.fieldData;
  protected readonly searchTerm = signal(typeof this.stored === 'string' ? this.stored : '');
  protected readonly selectedItem = computed(() =>
    typeof this.stored === 'string' && this.stored
      ? newStaff(this.stored)
      : findStaff(this.staffList(), this.stored as number),
  );
  protected readonly selectedIds = computed(() => (this.selectedItem() ? [this.selectedItem()!.staffId] : []));
  protected readonly newName = computed(() =>
    this.allowNewStaff && this.searchTerm().trim() ? this.searchTerm() : '',
  );

  protected update(): void {
    this.save(this.newName() ? newStaff(this.newName()) : this.selectedItem());
  }
}

const newStaff = (firstName: string): Staff => ({ ...StaffModel.newStaff(-1), firstName });
