/** Said when another corrective action is wanted while one still waits for the next save: only one can travel with it. */
export const UNSAVED_ACTION = [
  'There is already an existing Action that has not been saved yet',
  'Unable to create Action',
] as const;
