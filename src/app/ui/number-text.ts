/** Cuts the decimals beyond the precision, without rounding; a trailing point stays while the user types on. */
export function validatePrecision(text: string, precision: number): string {
  const [whole, decimals] = text.split('.');
  if (!(precision > 0)) return whole;
  return decimals?.length > precision ? `${whole}.${decimals.slice(0, precision)}` : text;
}

/** Has a point for the decimal sign. A comma is one too, unless it groups thousands: three digits follow it then. */
export function withDecimalPoint(text: string): string {
  const isGrouped = /^-?[1-9]\d{0,2}(,\d{3})+(\.\d*)?$/.test(text);
  return isGrouped ? text.replaceAll(',', '') : text.replace(',', '.');
}
