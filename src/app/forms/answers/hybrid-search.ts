import type { Resource } from '../../library/resource';
import { toSearchText } from '../../store/search-by';

const wordsOf = (text: string) => toSearchText(text).split(/\s+/).filter(Boolean);

/** "chk brst" finds "Chicken Breast": each word may leave letters out, in whatever order the words come. */
export function hybridSearch() {
  const words = new WeakMap<Resource, string[]>();
  return (resources: readonly Resource[], term: string): readonly Resource[] => {
    const wanted = wordsOf(term);
    if (!wanted.length) return resources;
    return resources.filter(resource => {
      let known = words.get(resource);
      if (!known) words.set(resource, (known = wordsOf(resource.name)));
      return wanted.every(token => known.some(word => isFuzzyMatch(word, token)));
    });
  };
}

function isFuzzyMatch(word: string, token: string): boolean {
  let matched = 0;
  for (const letter of word) if (letter === token[matched]) matched++;
  return matched === token.length;
}
