/** Finds the records of a list whose text holds what is searched for, in any letter case; each text is prepared once. */
export function searchBy<Item extends object>(textOf: (item: Item) => string) {
  const texts = new WeakMap<Item, string>();
  const searchTextOf = (item: Item): string => {
    let text = texts.get(item);
    if (text === undefined) texts.set(item, (text = textOf(item).toLowerCase()));
    return text;
  };
  return (list: readonly Item[], term: string): readonly Item[] => {
    const wanted = term.trim().toLowerCase();
    return wanted ? list.filter(item => searchTextOf(item).includes(wanted)) : list;
  };
}
