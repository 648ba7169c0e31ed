import { boolean, dropped, integer, list, type ModelOf, record, text, withDefault } from './json/index.ts';

/** How a technician travels, and how far without a fare. */
export const WorkerCommercialPolicyModel = record({
  workerNo: dropped(text),
  supportedTravelModes: withDefault(list(text), ['TAXI', 'TRANSIT']),
  distanceOptionsKilometers: list(integer),
  freeTravelEnabled: boolean,
  freeTravelDistanceMeters: integer,
  freeTravelUsesPlatformDefault: dropped(boolean),
});
export type WorkerCommercialPolicyModel = ModelOf<typeof WorkerCommercialPolicyModel>;
