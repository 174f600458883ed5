import { computed, Directive, inject, output } from '@angular/core';
import { Logger, LogLevel } from '../../services/logger';
import type { AnswerEditResult, AnswerValue } from '../engine/fill-answer';
import { AnswerAdditions } from './answer-additions';
import { EDITED_FIELD } from './edited-field';

/** What the editors of all answer types have in common. An editor emits once: a result when the user saves, else nothing. */
@Directive({ host: { style: 'display: contents' } })
export abstract class AnswerCommonComponent {
  readonly answerValueChangeEvent = output<AnswerEditResult | undefined>();

  protected readonly field = inject(EDITED_FIELD);
  protected readonly additions = inject(AnswerAdditions);
  protected readonly hasChanged = this.additions.hasChanged;
  /** What was chosen may have left its list since: photos and notes are added to it all the same. */
  protected readonly keepsValue = computed(() => this.hasChanged() && (this.field.fieldData ?? '') !== '');

  protected abstract update(): void;

  /** Whether there is something that nobody can enter again with a tap or two. */
  hasNew(): boolean {
    return this.additions.hasNew();
  }

  protected dismiss(): void {
    Logger.log(LogLevel.DEBUG, 'answer-common', 'dismiss', 'Dismissing answer popup');
    this.answerValueChangeEvent.emit(undefined);
  }

  protected save(value: AnswerValue | undefined, more?: Partial<AnswerEditResult>): void {
    const { attachmentToDelete, bulletinCreation, fileToUpload, notes } = this.additions;
    this.answerValueChangeEvent.emit({
      value,
      attachments: fileToUpload(),
      attachmentToDelete: attachmentToDelete(),
      notes: notes(),
      bulletinCreation: bulletinCreation(),
      ...more,
    });
  }
}
