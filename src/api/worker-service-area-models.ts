import {
  boolean,
  dropped,
  integer,
  type ModelOf,
  mapOf,
  number,
  optional,
  record,
  text,
} from './json/index.ts';

/** From where and how far a technician travels, and whether they take orders now. */
export const WorkerServiceAreaModel = record({
  /** By `province`, `city` and `district`. */
  serviceRegion: optional(mapOf(text)),
  latitude: optional(number),
  longitude: optional(number),
  locationName: optional(text),
  /** Absent until the technician has chosen one. */
  radiusMeters: optional(integer),
  locationReady: dropped(boolean),
  /** `AVAILABLE`; any other means that the technician rests. */
  workStatus: text,
  minimumRadiusMeters: integer,
  defaultRadiusMeters: integer,
  maximumRadiusMeters: integer,
});
export type WorkerServiceAreaModel = ModelOf<typeof WorkerServiceAreaModel>;
