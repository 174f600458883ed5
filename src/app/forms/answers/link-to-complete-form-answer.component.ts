import { Component, inject } from '@angular/core';
import dayjs from 'dayjs';
import { StaffModel } from '../../people/staff-model';
import { AppStore } from '../../store/app-store';
import { type Choice, ChoiceListComponent } from '../../ui/choice-list.component';
import { findStaff } from '../engine/display-values';
import type { FormInstance } from '../engine/form';
import { isSameInstance } from '../engine/instance-identity';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes another form that has been filled in, with a tap. */
@Component({
  selector: 'app-link-to-complete-form-answer',
  imports: [AnswerFrameComponent, ChoiceListComponent],
  template: `
    <app-answer-frame
      [scrolls]="false"
      [disableSave]="!selectedItem || !hasChanged()"
      [hasExistingAnswer]="!!field.fieldData"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      @if (itemList.length) {
        <app-choice-list
          nothingFound="No form by this name"
          [choices]="itemList"
          [selectedIds]="selectedItem ? [selectedItem.id] : []"
          [readOnly]="field.readOnly"
          (picked)="save($event)"
        />
      } @else {
        <h2>You haven't completed any forms for '{{ field.question.formCategory }}' category.</h2>
      }
    </app-answer-frame>
  `,
  styles: `
    h2 {
      margin: 0;
      padding: 40px 24px;
      color: var(--app-muted);
      font-size: 1rem;
      line-height: 1.4;
      text-align: center;
    }
  `,
})
export class LinkToCompleteFormAnswerComponent extends AnswerCommonComponent {
  private readonly state = inject(AppStore).getState();
  protected readonly itemList = this.findCandidates().map(instance => this.describe(instance));
  protected readonly selectedItem = this.itemList.find(({ id }) => id === this.field.fieldData);

  protected update(): void {
    this.save(this.selectedItem!.item);
  }

  /** Those that the server knows, the newest first. */
  private findCandidates(): FormInstance[] {
    const { formInstances, formInstancesCompact, selectedFormAndInstance: open } = this.state.formState;
    const known = formInstancesCompact?.length ? formInstancesCompact : (formInstances ?? []);
    return known
      .filter(
        instance =>
          instance.formCategory === this.field.question.formCategory &&
          Number(instance.formInstanceId) > 0 &&
          !(open && isSameInstance(instance, open)),
      )
      .sort((one, other) => Number(other.answerDate) - Number(one.answerDate));
  }

  private describe(instance: FormInstance): Choice<FormInstance> {
    const { answerDate, formInstanceId, formName, lastModifiedByStaffId: staffId } = instance;
    const details = [dayjs(Number(answerDate)).format('DD/MM/YY')];
    if (staffId) details.push(`By: ${StaffModel.displayName(findStaff(this.state.staffState.staffList, staffId))}`);
    return { id: formInstanceId!, name: formName ?? '', details, item: instance };
  }
}
