/** Said, below its heading, when an answer of several parts has no room for another. */
export const TOO_MANY_SELECTIONS = [
  'Sorry, you have selected more items than we can store!',
  'Too many selections!',
] as const;
