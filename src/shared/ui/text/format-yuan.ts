/** Cents as yuan with two decimals; trimmed, 12.50 becomes 12.5 and 12.00 becomes 12. */
export function formatYuan(amountCents: number, trimTrailingZeros = false) {
  const figures = (amountCents / 100).toFixed(2);
  return trimTrailingZeros ? figures.replace(/\.00$|0$/, '') : figures;
}
