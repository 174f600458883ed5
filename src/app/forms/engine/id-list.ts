/** An item of the library, or with the id 0 one that somebody typed. */
export interface ListedItem {
  resourceId: number;
  name: string;
}

/** Stands before the items of a list: "#v2|12:Gloves|0:Mask" holds Gloves and Mask. */
const MARK = '#v2';

/** People write "Hose #v2", too. */
export const isIdList = (text: unknown): text is string => typeof text === 'string' && text.split('|')[0] === MARK;

export function readIdList(text: string): ListedItem[] {
  return text
    .split('|')
    .slice(1)
    .map(part => {
      const colon = part.indexOf(':');
      return { resourceId: Number(part.slice(0, colon)), name: part.slice(colon + 1) };
    });
}

export const writeIdList = (items: readonly ListedItem[]) => [MARK, ...items.map(writeListedItem)].join('|');

/** A "|" would end the item. */
export const writeListedItem = ({ resourceId, name }: ListedItem) => `${resourceId}:${name.replaceAll('|', '-')}`;
