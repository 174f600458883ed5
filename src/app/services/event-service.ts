import { EventEmitter, Injectable } from '@angular/core';
import type { InlineAnswerChange } from '../forms/inline/inline-answer-change';

/** Notifications that do not belong in the state tree; who listens hears them at once, nobody hears them later. */
@Injectable({ providedIn: 'root' })
export class EventService {
  /** An answer to a yes/no question on its card, or a tap on the card that asks for the answer popup. */
  readonly inlineYesNoAnswerValueChangeEvent = new EventEmitter<InlineAnswerChange>();
  /** An answer to any other question on its card. */
  readonly inlineDefaultAnswerValueChangeEvent = new EventEmitter<InlineAnswerChange>();
  /** A date or time that its card has already written into the row's answer. */
  readonly inlineDateTimeAnswerValueChangeEvent = new EventEmitter<Pick<InlineAnswerChange, 'question'>>();
  /** Forms that waited on the device have gone up to the server. */
  readonly offlineFormUploadedEvent = new EventEmitter<true>();
  /** An error to be recorded as if nobody had caught it. */
  readonly throwErrorEvent = new EventEmitter<unknown>();
  /** A breadcrumb for the error log on the device; its message is the text. */
  readonly logErrorLocallyEvent = new EventEmitter<Error>();
}
