import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { ActionSheet } from '../../services/action-sheet';
import { AppActions } from '../../store/app-actions';
import { TaskEditors } from '../../tasks/task-editors';
import { RowIconComponent } from '../../ui/row-icon.component';
import { AddPhotos } from '../answers/add-photos';
import { EditNote } from '../answers/edit-note';
import type { Answer } from '../engine/form';
import type { InlineAnswerEdit } from './inline-answer-change';

/** Adds photos and a note to an answer, on its card. */
@Component({
  selector: 'app-common-inline-footer',
  imports: [RowIconComponent],
  template: `
    @if (answer()) {
      @if (!disablePicture()) {
        <button
          type="button"
          aria-label="Add photos"
          [class.needs-room]="hideCameraOnSmallDevices()"
          (click)="addPhotos($event)"
        >
          <row-icon name="photo_camera" />
          @if (answer()?.attachments?.length; as count) {
            <span class="count" aria-hidden="true">{{ count }}</span>
          }
        </button>
      }
      <button type="button" class="more" aria-label="More" (click)="presentOptionActionSheet($event)">
        <row-icon name="more_vert" />
        @if (mark(); as mark) {
          <span class="dot {{ mark }}"></span>
        }
      </button>
    }
  `,
  styleUrl: './common-inline-footer.component.scss',
})
export class CommonInlineFooterComponent {
  private readonly actionSheet = inject(ActionSheet);
  private readonly appActions = inject(AppActions);
  private readonly photos = inject(AddPhotos);
  private readonly editNote = inject(EditNote);
  private readonly taskEditors = inject(TaskEditors);

  readonly answer = input<Answer | null>();
  readonly disablePicture = input(false, { transform: booleanAttribute });
  /** Where three choices leave no room for it. */
  readonly hideCameraOnSmallDevices = input(false);
  readonly formTypeId = input<number | null>();
  /** What comes of a tap, some time later; by then the card may show another question. */
  readonly changed = output<Promise<InlineAnswerEdit | undefined>>();

  protected readonly mark = computed(() => {
    const answer = this.answer();
    if (answer?.bulletins?.length || answer?.createBulletin) return 'task';
    return answer?.notes ? 'note' : '';
  });

  protected addPhotos(tap: Event): void {
    tap.stopPropagation();
    this.changed.emit(this.choosePhotos());
  }

  protected presentOptionActionSheet(tap: Event): void {
    tap.stopPropagation();
    this.changed.emit(this.chooseOption(this.answer(), this.formTypeId()));
  }

  private async choosePhotos(): Promise<InlineAnswerEdit | undefined> {
    const attachments = await this.photos.choose();
    return attachments.length ? { attachments } : undefined;
  }

  private async chooseOption(
    answer: Answer | null | undefined,
    formTypeId: number | null | undefined,
  ): Promise<InlineAnswerEdit | undefined> {
    const option = await this.actionSheet.choose([
      { text: 'Add Note', data: () => this.openNoteEdit(answer, formTypeId) },
      { text: 'Add Action', data: () => this.openActionEdit(answer) },
    ]);
    return option?.();
  }

  private async openNoteEdit(
    answer: Answer | null | undefined,
    formTypeId: number | null | undefined,
  ): Promise<InlineAnswerEdit | undefined> {
    const notes = (await this.editNote.edit(answer?.notes, formTypeId, { isOnAnswer: true }))?.notes;
    return notes ? { notes, attachments: [] } : undefined;
  }

  private async openActionEdit(answer: Answer | null | undefined): Promise<InlineAnswerEdit | undefined> {
    const { createBulletin, notes } = answer ?? {};
    if (createBulletin) {
      this.appActions.showAlertMessage(
        'There is already an existing bulletin that has not been saved yet',
        'Unable to create bulletin',
      );
      return undefined;
    }
    const bulletinCreation = await this.taskEditors.editCorrectiveAction(null, notes ?? '');
    return bulletinCreation ? { bulletinCreation, attachments: [] } : undefined;
  }
}
