/** Cuts the decimals beyond the precision, without rounding; a trailing point stays while the user types on. */
export function validatePrecision(text: string, precision: number): string {
  const [whole, decimals] = text.split('.');
  if (!(precision > 0)) return whole;
  return decimals?.length > precision ? `${whole}.${decimals.slice(0, precision)}` : text;
}
