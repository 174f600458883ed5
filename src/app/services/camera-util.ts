/** A file chosen in a browser, ready to be shown and uploaded. */
export interface PreparedFile extends File {
  /** Shows it in the page; whoever drops the file revokes it. */
  objectUrl: string;
  /** True for a PDF. */
  nonPicture: boolean;
}
