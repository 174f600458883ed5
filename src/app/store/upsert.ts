/** The list with the record in place of those that share its key, or at the end when none does. */
export function upsert<Item>(list: Item[] | null, key: keyof Item, record: Item): Item[] {
  const present = list ?? [];
  return present.some(item => item[key] === record[key]) ? replace(present, key, record) : [...present, record];
}

/** The list with the record in place of those that share its key; the same list where that changes nothing. */
export function replace<Item>(list: Item[], key: keyof Item, record: Item): Item[] {
  return list.some(item => item[key] === record[key] && item !== record)
    ? list.map(item => (item[key] === record[key] ? record : item))
    : list;
}
