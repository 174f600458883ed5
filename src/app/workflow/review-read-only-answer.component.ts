import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { CommonAnswerPhotoGridComponent } from '../forms/answers/common-answer-photo-grid.component';
import { type AttachmentDisplayItem, setupAttachment } from '../forms/engine/answer-files';
import type { Answer, QuestionAndAnswer } from '../forms/engine/form';
import { BrowserService } from '../services/browser-service';
import { Configuration } from '../store/configuration';
import { TaskPriorityLabelPipe } from '../tasks/task-priority-label.pipe';
import { PictureModals } from '../ui/picture-modals';
import { ResourceNamePipe } from '../ui/resource-name.pipe';

/** What is read of a row; the one for the notes and tasks on the form as a whole has no question. */
export interface ReadOnlyRow extends Partial<
  Pick<QuestionAndAnswer, 'questionText' | 'prompt' | 'resourceId' | 'conditionalAnswerType'>
> {
  answerType: string;
  answer?: Partial<Answer> | null;
}

/** A question of a form that is only read, with its answer and the notes, tasks and files on that. */
@Component({
  selector: 'workflow-review-read-only-answer',
  imports: [CommonAnswerPhotoGridComponent, IonIcon, ResourceNamePipe, TaskPriorityLabelPipe],
  templateUrl: './review-read-only-answer.component.html',
  styleUrl: './review-read-only-answer.component.scss',
})
export class WorkflowReviewReadOnlyAnswerComponent {
  protected readonly browserService = inject(BrowserService);
  private readonly pictureModals = inject(PictureModals);

  readonly questionAndAnswer = input.required<ReadOnlyRow>();

  protected readonly types = Configuration;
  protected readonly isTickBox = computed(() => {
    const { answerType, conditionalAnswerType } = this.questionAndAnswer();
    const type = answerType === Configuration.CONDITIONAL_SECTION_HEADER ? conditionalAnswerType : answerType;
    return !type || type === Configuration.CHECK_BOX_ANSWER_TYPE;
  });
  protected readonly text = computed(() => {
    const { answer, answerType, prompt } = this.questionAndAnswer();
    return String((answerType === Configuration.HEADER_ANSWER_TYPE ? prompt : answer?.displayValue) ?? '');
  });
  protected readonly bulletins = computed(() => this.questionAndAnswer().answer?.bulletins?.filter(task => !!task));
  protected readonly photoArray = computed(() => setupAttachment(this.questionAndAnswer().answer?.attachments));

  protected viewPhoto({ value, name }: AttachmentDisplayItem): void {
    void this.pictureModals.view(value, name, true);
  }
}
