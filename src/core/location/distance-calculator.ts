/*
 * Measures distance on a sphere with the haversine formula, whose factor 2 is already in the
 * diameter.
 */
import type { GeoPoint } from './geo-point.ts';

const earthDiameterMeters = 12_742_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

export const DistanceCalculator = {
  /** The straight line between two places, in metres. */
  between(a: GeoPoint, b: GeoPoint): number {
    const north = Math.sin(radians(b.latitude - a.latitude) / 2);
    const east = Math.sin(radians(b.longitude - a.longitude) / 2);
    const share = north ** 2 + Math.cos(radians(a.latitude)) * Math.cos(radians(b.latitude)) * east ** 2;
    // For opposite points rounding can push `share` just above 1, and `asin` would then give NaN.
    return earthDiameterMeters * Math.asin(Math.sqrt(Math.min(1, share)));
  },
};
