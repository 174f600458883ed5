import { DestroyRef, Directive, inject, input, output, signal } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import type { AnswerEditResult } from '../engine/fill-answer';
import { Logger, LogLevel } from '../../services/logger';

/** What the editors of all answer types have in common. An editor emits once: a result when the user saves, else nothing. */
@Directive({ host: { style: 'display: contents' } })
export abstract class AnswerCommonComponent {
  /** The question. */
  readonly fieldName = input('');
  /** The value so far. */
  readonly fieldData = input<string | null>(null);
  readonly answerValueChangeEvent = output<AnswerEditResult | undefined>();

  protected readonly hasChanged = signal(false);

  constructor() {
    // for popups that a tap beside them does not close: the back button alone would leave the page below
    const backButton = inject(Platform).backButton.subscribeWithPriority(0, () => this.dismiss());
    inject(DestroyRef).onDestroy(() => backButton.unsubscribe());
  }

  protected dismiss(): void {
    Logger.log(LogLevel.DEBUG, 'answer-common', 'dismiss', 'Dismissing answer popup');
    this.answerValueChangeEvent.emit(undefined);
  }

  protected save(value: string): void {
    this.answerValueChangeEvent.emit({ value, attachments: [] });
  }
}
