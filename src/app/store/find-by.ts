/** Finds the first record of a list by one of its keys, through an index that is made once for each list. */
export function findBy<Item, Key extends keyof Item>(key: Key) {
  const indexes = new WeakMap<readonly Item[], Map<Item[Key], Item>>();
  return (list: readonly Item[] | null, value: Item[Key]): Item | undefined => {
    if (!list) return undefined;
    let index = indexes.get(list);
    if (!index) {
      index = new Map();
      for (const item of list) {
        if (!index.has(item[key])) index.set(item[key], item);
      }
      indexes.set(list, index);
    }
    return index.get(value);
  };
}
