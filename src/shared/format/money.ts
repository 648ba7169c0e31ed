/**
 * - `full`: 12.00, 12.50
 * - `even`: 12, 12.50
 * - `trimmed`: 12, 12.5
 */
type YuanDecimals = 'full' | 'even' | 'trimmed';

/** Cents as the figures of an amount in yuan. */
export function yuanFigures(cents: number, decimals: YuanDecimals = 'full') {
  const figures = (cents / 100).toFixed(2);
  if (decimals === 'full') return figures;
  return figures.replace(decimals === 'even' ? /\.00$/ : /\.?0+$/, '');
}

/** Cents as an amount with its sign: `¥12.50`. The minus of a negative amount is behind the ¥. */
export function yuanText(cents: number, decimals?: YuanDecimals) {
  return `¥${yuanFigures(cents, decimals)}`;
}

/** A rate to pay as people say it, in tenths of the price: 8500 basis points are `8.5`, to be followed by 折. */
export const couponRateNumber = (basisPoints: number) => String(Number((basisPoints / 1000).toFixed(3)));
