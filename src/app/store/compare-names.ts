/** To sort by name, capital letters first. */
export const compareNames = (one: { name: string }, other: { name: string }): number =>
  one.name < other.name ? -1 : one.name > other.name ? 1 : 0;
