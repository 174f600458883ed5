import { Component, computed, inject, signal } from '@angular/core';
import { listStaff } from '../../people/listed-person';
import { NoStaffComponent } from '../../people/no-staff.component';
import type { Staff } from '../../people/staff';
import { NOT_ON_THE_LIST } from '../../people/staff-model';
import { AppActions } from '../../store/app-actions';
import { AppStore } from '../../store/app-store';
import { ChoiceListComponent } from '../../ui/choice-list.component';
import { findStaff } from '../engine/display-values';
import { answerWillBecomeTooLong } from '../engine/form-logic';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';
import { TOO_MANY_SELECTIONS } from './too-many-selections';

/** Takes any number of staff members. */
@Component({
  selector: 'app-staff-multiple-answer',
  imports: [AnswerFrameComponent, ChoiceListComponent, NoStaffComponent],
  template: `
    <app-answer-frame
      [scrolls]="false"
      [disableSave]="!selectedValues().length || !hasChanged()"
      [hasExistingAnswer]="!!field.fieldData"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      <app-choice-list
        isMultiple
        [choices]="people()"
        [selectedIds]="selectedValues()"
        [readOnly]="field.readOnly"
        (picked)="onAnswerSelect($event)"
      >
        <no-staff />
      </app-choice-list>
    </app-answer-frame>
  `,
})
export class StaffMultipleAnswerComponent extends AnswerCommonComponent {
  private readonly appActions = inject(AppActions);

  private readonly storedIds = idsIn(this.field.fieldData);
  private readonly staffList = inject(AppStore).selectSignal(state => state.staffState.staffList);
  /** First those of the answer who have left since: they stay in it until somebody unticks them. */
  protected readonly people = computed(() => {
    const staffList = this.staffList();
    if (!staffList) return null;
    const leavers = this.storedIds.filter(id => !findStaff(staffList, id));
    return [
      ...leavers.map(id => ({ id, name: NOT_ON_THE_LIST, details: [], item: { staffId: id } })),
      ...listStaff(staffList),
    ];
  });
  /** In the order in which they were chosen. */
  protected readonly selectedValues = signal(this.storedIds);

  protected onAnswerSelect({ staffId }: Pick<Staff, 'staffId'>): void {
    const chosen = this.selectedValues();
    const others = chosen.filter(id => id !== staffId);
    if (others.length === chosen.length && answerWillBecomeTooLong(chosen, String, staffId)) {
      this.appActions.showAlertMessage(...TOO_MANY_SELECTIONS);
      return;
    }
    this.selectedValues.set(others.length < chosen.length ? others : [...chosen, staffId]);
    this.hasChanged.set(true);
  }

  protected update(): void {
    this.save(this.selectedValues().join(','));
  }
}

const idsIn = (list: unknown): number[] => [
  ...new Set(
    String(list ?? '')
      .split(',')
      .map(Number)
      .filter(id => id),
  ),
];
