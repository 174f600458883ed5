const accents = /[\u0300-\u036f]/g;

/** As a search compares texts: in any letter case, and "Māori" is found as "maori" by those whose keyboard has no "ā". */
export const toSearchText = (text: string): string => text.normalize('NFD').replace(accents, '').toLowerCase();

/** Finds the records of a list whose text holds what is searched for; each text is prepared once. */
export function searchBy<Item extends object>(textOf: (item: Item) => string) {
  const texts = new WeakMap<Item, string>();
  const searchTextOf = (item: Item): string => {
    let text = texts.get(item);
    if (text === undefined) texts.set(item, (text = toSearchText(textOf(item))));
    return text;
  };
  return (list: readonly Item[], term: string): readonly Item[] => {
    const wanted = toSearchText(term.trim());
    return wanted ? list.filter(item => searchTextOf(item).includes(wanted)) : list;
  };
}
