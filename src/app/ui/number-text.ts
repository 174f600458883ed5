/** Cuts the decimals beyond the precision, without rounding; a trailing point stays while the user types on. */
export function validatePrecision(text: string, precision: number): string {
  const [whole, decimals] = text.split('.');
  if (!(precision > 0)) return whole;
  return decimals?.length > precision ? `${whole}.${decimals.slice(0, precision)}` : text;
}

/** A number whose thousands are grouped, by the sign that groups them. */
const grouped = { ',': /^-?[1-9]\d{0,2}(,\d{3})+$/, '.': /^-?[1-9]\d{0,2}(\.\d{3})+$/ };

const findGroupSign = () =>
  new Intl.NumberFormat().formatToParts(1_234_567).find(({ type }) => type === 'group')?.value;

/** Keeps what belongs to a number, also as Arabic, Persian and Japanese keyboards write it. */
export const withPlainDigits = (text: string): string =>
  text
    .replace(/[٠-٩۰-۹０-９]/g, digit => String(digit.charCodeAt(0) & 0xf))
    .replaceAll('٫', '.')
    .replaceAll('−', '-')
    .replace(/[^\d.,-]/g, '');

/**
 * Has a point for the decimal sign. A comma or a point is one, unless another one follows it or the device's language
 * groups thousands with it: three digits follow it then. Where there can be decimals, a point always is their sign:
 * keyboards offer no other.
 */
export function withDecimalPoint(text: string, hasDecimals: boolean, groupSign = findGroupSign()): string {
  if (text.includes(',') && text.includes('.')) {
    const end = Math.max(text.lastIndexOf(','), text.lastIndexOf('.'));
    return `${text.slice(0, end).replace(/[.,]/g, '')}.${text.slice(end + 1)}`;
  }
  const isGrouped = (groupSign === ',' || (groupSign === '.' && !hasDecimals)) && grouped[groupSign].test(text);
  return isGrouped ? text.replaceAll(groupSign, '') : text.replace(',', '.');
}
