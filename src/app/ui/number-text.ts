/** Cuts the decimals beyond the precision, without rounding; a trailing point stays while the user types on. */
export function validatePrecision(text: string, precision: number): string {
  const [whole, decimals] = text.split('.');
  if (!(precision > 0)) return whole;
  return decimals?.length > precision ? `${whole}.${decimals.slice(0, precision)}` : text;
}

/** A number whose thousands are grouped, by the sign that groups them. */
const grouped = { ',': /^-?[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/, '.': /^-?[1-9]\d{0,2}(\.\d{3})+(,\d*)?$/ };

const findGroupSign = () =>
  new Intl.NumberFormat().formatToParts(1_234_567).find(({ type }) => type === 'group')?.value;

/**
 * Has a point for the decimal sign. A comma or a point is one, unless the device's language groups thousands with it:
 * three digits follow it then. Where there can be decimals, a point always is their sign: keyboards offer no other.
 */
export function withDecimalPoint(text: string, hasDecimals: boolean, groupSign = findGroupSign()): string {
  const isGrouped = (groupSign === ',' || (groupSign === '.' && !hasDecimals)) && grouped[groupSign].test(text);
  return (isGrouped ? text.replaceAll(groupSign, '') : text).replace(',', '.');
}
