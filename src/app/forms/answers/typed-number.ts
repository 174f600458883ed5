/** More than a number can tell apart. */
const MAX_DIGITS = 15;

const digitsOf = (text: string) => text.replace(/\D/g, '').replace(/^0+/, '');

/** As on a till: digits come in from the right, and the decimal point keeps its place. */
function write(digits: string, precision: number, former: string): string {
  const padded = digits.padStart(precision + 1, '0');
  const whole = padded.slice(0, padded.length - precision);
  const decimals = padded.slice(padded.length - precision);
  return `${former.startsWith('-') ? '-' : ''}${whole}${decimals && '.'}${decimals}`;
}

export function addDigit(text: string, digit: string, precision: number): string {
  const digits = digitsOf(text) + digit;
  return digits.length > MAX_DIGITS ? text : write(digits, precision, text);
}

export const deleteDigit = (text: string, precision: number) => write(digitsOf(text).slice(0, -1), precision, text);

export const toggleSign = (text: string) => (text.startsWith('-') ? text.slice(1) : `-${text}`);
