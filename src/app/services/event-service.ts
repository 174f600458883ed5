import { EventEmitter, Injectable } from '@angular/core';

/** Notifications that do not belong in the state tree; who listens hears them at once, nobody hears them later. */
@Injectable({ providedIn: 'root' })
export class EventService {
  /** Forms that waited on the device have gone up to the server. */
  readonly offlineFormUploadedEvent = new EventEmitter<true>();
  /** An error to be recorded as if nobody had caught it. */
  readonly throwErrorEvent = new EventEmitter<unknown>();
  /** A breadcrumb for the error log on the device; its message is the text. */
  readonly logErrorLocallyEvent = new EventEmitter<Error>();
}
