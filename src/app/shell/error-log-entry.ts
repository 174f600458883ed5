export interface ErrorLogEntry {
  /** The moment and the message. */
  errorMsg: string;
  /** The innermost frames first; an empty text when none are known. */
  stacktrace: string[] | '';
}
