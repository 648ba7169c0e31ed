/** The way to a place: `850米`, `1.0公里`, `12.3公里`. Some screens name the unit 千米 or set a gap before it. */
export function placeDistanceText(
  meters: number,
  { unit = '公里', gap = '' }: { unit?: '公里' | '千米'; gap?: '' | ' ' } = {},
) {
  return meters < 1000 ? `${Math.round(meters)}${gap}米` : `${(meters / 1000).toFixed(1)}${gap}${unit}`;
}

/** How far away a technician is: `850米`, `1千米`, `1.5千米`. */
export function workerDistanceText(meters: number) {
  if (meters < 1000) return `${Math.round(meters)}米`;
  return `${(meters / 1000).toFixed(meters % 1000 === 0 ? 0 : 1)}千米`;
}

/** A limit to choose from: `10km`. */
export function distanceLimitText(meters: number) {
  return `${meters / 1000}km`;
}
