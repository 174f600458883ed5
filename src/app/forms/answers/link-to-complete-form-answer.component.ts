import { Component, computed, inject } from '@angular/core';
import dayjs from 'dayjs';
import { StaffModel } from '../../people/staff-model';
import { AppStore } from '../../store/app-store';
import { type Choice, ChoiceListComponent } from '../../ui/choice-list.component';
import { NoRowsComponent } from '../../ui/no-rows.component';
import { findStaff } from '../engine/display-values';
import type { FormInstance } from '../engine/form';
import { FormsToLink } from '../engine/forms-to-link';
import { isSameInstance } from '../engine/instance-identity';
import { momentOf } from '../engine/scheduled-forms';
import { AnswerCommonComponent } from './answer-common.component';
import { AnswerFrameComponent } from './answer-frame.component';

/** Takes another form that has been filled in, with a tap. */
@Component({
  selector: 'app-link-to-complete-form-answer',
  imports: [AnswerFrameComponent, ChoiceListComponent, NoRowsComponent],
  template: `
    <app-answer-frame
      [scrolls]="false"
      [disableSave]="!keepsValue()"
      [hasExistingAnswer]="!!field.fieldData"
      (closeQuestion)="dismiss()"
      (saveChanges)="update()"
    >
      @if (itemList().length) {
        <app-choice-list
          [choices]="itemList()"
          [selectedIds]="linkedId ? [linkedId] : []"
          [readOnly]="field.readOnly"
          (picked)="save($event)"
        />
      } @else {
        <no-rows
          isLoading
          heading="You haven't completed any forms for '{{ field.question.formCategory }}' category."
          [text]="isOnline() ? undefined : 'Without a network connection, only the forms on this device are offered.'"
          [isKnown]="!isLoading()"
        />
      }
    </app-answer-frame>
  `,
})
export class LinkToCompleteFormAnswerComponent extends AnswerCommonComponent {
  private readonly store = inject(AppStore);

  private readonly formState = this.store.selectSignal(({ formState }) => formState);
  protected readonly isLoading = computed(() => this.formState().isLoadingData.loadingFormInstances);
  protected readonly isOnline = this.store.selectSignal(({ networkStatus }) => networkStatus);
  /** Those that the server knows, the newest first. */
  private readonly offered = computed(() => {
    const { formInstances, formInstancesCompact, selectedFormAndInstance: open } = this.formState();
    const known = formInstancesCompact?.length ? formInstancesCompact : (formInstances ?? []);
    return known
      .filter(
        instance =>
          instance.formCategory === this.field.question.formCategory &&
          Number(instance.formInstanceId) > 0 &&
          !(open && isSameInstance(instance, open)),
      )
      .sort((one, other) => momentOf(other) - momentOf(one))
      .map(instance => this.describe(instance));
  });
  protected readonly linkedId = Number(this.field.fieldData);
  /** The form that was linked before comes first where it is too old to be offered. */
  protected readonly itemList = computed((): Choice<FormInstance | undefined>[] => {
    const offered = this.offered();
    return !this.linkedId || offered.some(({ id }) => id === this.linkedId)
      ? offered
      : [this.describeLinked(), ...offered];
  });

  constructor() {
    super();
    // more may have been finished since the form was opened
    if (!this.field.readOnly) inject(FormsToLink).load();
  }

  protected update(): void {
    this.save(undefined);
  }

  /** From what the answer says of it. */
  private describeLinked(): Choice<undefined> {
    const [name = '', , answerDate, editor] = this.field.question.answer?.answerText?.split('|') ?? [];
    const details = [answerDate && dayjs(Number(answerDate)).format('DD/MM/YY'), editor && `By: ${editor}`];
    return { id: this.linkedId, name, details: details.filter(detail => !!detail) as string[], item: undefined };
  }

  private describe(instance: FormInstance): Choice<FormInstance> {
    const { formInstanceId, formName, lastModifiedByStaffId: staffId } = instance;
    const { staffList } = this.store.getState().staffState;
    return {
      id: formInstanceId!,
      name: formName ?? '',
      // only for the rows that are drawn: there may be thousands
      get details() {
        const editor = staffId && `By: ${StaffModel.displayName(findStaff(staffList, staffId))}`;
        return [dayjs(momentOf(instance)).format('DD/MM/YY'), ...(editor ? [editor] : [])];
      },
      item: instance,
    };
  }
}
