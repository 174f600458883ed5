/** The list with the record in place of those that share its key, or at the end when none does. */
export function upsert<Item>(list: Item[] | null, key: keyof Item, record: Item): Item[] {
  const present = list ?? [];
  const replaced = replace(present, key, record);
  return replaced === present ? [...present, record] : replaced;
}

/** The list with the record in place of those that share its key; the same list when none does. */
export function replace<Item>(list: Item[], key: keyof Item, record: Item): Item[] {
  return list.some(item => item[key] === record[key])
    ? list.map(item => (item[key] === record[key] ? record : item))
    : list;
}
