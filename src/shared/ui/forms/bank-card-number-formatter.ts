import { rewriting } from './input-formatter.ts';

const mostDigits = 30;

/** Keeps a card number in groups of four, as it is printed on the card: `6222 0212 34`. */
export const bankCardNumberFormatter = rewriting((text) => {
  const digits = text.replace(/\D/g, '').slice(0, mostDigits);
  return (digits.match(/.{1,4}/g) ?? []).join(' ');
});
