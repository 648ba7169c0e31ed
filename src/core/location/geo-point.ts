/** A place on earth, in degrees. Everywhere but in the phone's own fix these are GCJ-02 coordinates. */
export interface GeoPoint {
  readonly latitude: number;
  readonly longitude: number;
}

export const isSamePoint = (a: GeoPoint, b: GeoPoint) =>
  a.latitude === b.latitude && a.longitude === b.longitude;
