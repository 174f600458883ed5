import { Pipe, type PipeTransform } from '@angular/core';

type Rule = [pattern: RegExp, replacement: string];

/** The same for one and for many. */
const uncountable =
  /^(sheep|fish|deer|moose|series|species|money|rice|information|equipment|bison|cod|offspring|pike|salmon|shrimp|swine|trout|aircraft|hovercraft|spacecraft|sugar|tuna|you|wood)$/i;

/** Tried from the top; they also match at the end of longer words. */
const irregular = [
  ['move', 'moves'],
  ['foot', 'feet'],
  ['goose', 'geese'],
  ['sex', 'sexes'],
  ['child', 'children'],
  ['man', 'men'],
  ['tooth', 'teeth'],
  ['person', 'people'],
];

const pluralRules: Rule[] = [
  ...irregular.map(([one, many]): Rule => [new RegExp(`${one}$`, 'i'), many]),
  [/(quiz)$/i, '$1zes'],
  [/^(ox)$/i, '$1en'],
  [/([m|l])ouse$/i, '$1ice'],
  [/(matr|vert|ind)ix|ex$/i, '$1ices'],
  [/(x|ch|ss|sh)$/i, '$1es'],
  [/([^aeiouy]|qu)y$/i, '$1ies'],
  [/(hive)$/i, '$1s'],
  [/(?:([^f])fe|([lr])f)$/i, '$1$2ves'],
  [/(shea|lea|loa|thie)f$/i, '$1ves'],
  [/sis$/i, 'ses'],
  [/([ti])um$/i, '$1a'],
  [/(tomat|potat|ech|her|vet)o$/i, '$1oes'],
  [/(bu)s$/i, '$1ses'],
  [/(alias)$/i, '$1es'],
  [/(octop)us$/i, '$1i'],
  [/(ax|test)is$/i, '$1es'],
  [/(us)$/i, '$1es'],
  [/([^s]+)$/i, '$1s'],
];

const singularRules: Rule[] = [
  ...irregular.map(([one, many]): Rule => [new RegExp(`${many}$`, 'i'), one]),
  [/(quiz)zes$/i, '$1'],
  [/(matr)ices$/i, '$1ix'],
  [/(vert|ind)ices$/i, '$1ex'],
  [/^(ox)en$/i, '$1'],
  [/(alias)es$/i, '$1'],
  [/(octop|vir)i$/i, '$1us'],
  [/(cris|ax|test)es$/i, '$1is'],
  [/(shoe)s$/i, '$1'],
  [/(o)es$/i, '$1'],
  [/(bus)es$/i, '$1'],
  [/([ml])ice$/i, '$1ouse'],
  [/(x|ch|ss|sh)es$/i, '$1'],
  [/(m)ovies$/i, '$1ovie'],
  [/(s)eries$/i, '$1eries'],
  [/([^aeiouy]|qu)ies$/i, '$1y'],
  [/([lr])ves$/i, '$1f'],
  [/(tive)s$/i, '$1'],
  [/(hive)s$/i, '$1'],
  [/(li|wi|kni)ves$/i, '$1fe'],
  [/(shea|loa|lea|thie)ves$/i, '$1f'],
  [/(^analy)ses$/i, '$1sis'],
  [/((a)naly|(b)a|(d)iagno|(p)arenthe|(p)rogno|(s)ynop|(t)he)ses$/i, '$1sis'],
  [/([ti])a$/i, '$1um'],
  [/(n)ews$/i, '$1ews'],
  [/(h|bl)ouses$/i, '$1ouse'],
  [/(corpse)s$/i, '$1'],
  [/(cact)i$/i, '$1us'],
  [/(us)es$/i, '$1'],
  [/(s)$/i, ''],
];

/** The first rule that matches applies. */
function inflect(text: string, rules: Rule[]): string {
  if (uncountable.test(text)) return text;
  const rule = rules.find(([pattern]) => pattern.test(text));
  return rule ? text.replace(...rule) : text;
}

/** An organisation's own word for one of its things, such as "Branch", for many. */
@Pipe({ name: 'plural' })
export class PluralPipe implements PipeTransform {
  transform(text: string | null | undefined): string {
    return text ? inflect(text, pluralRules) : '';
  }
}

@Pipe({ name: 'singular' })
export class SingularPipe implements PipeTransform {
  transform(text: string | null | undefined): string {
    if (!text) return '';
    return text.length > 50 ? text : inflect(text, singularRules);
  }
}
