import type { ClientDeviceGroup } from '#core/config/client-device-group.ts';
import { integer, lenient, type ModelOf, mapOf, record, text, trueOnlyWhenTrue } from './json/index.ts';

/** What the backend can switch off for a family of devices. */
export const clientFeatures = [
  'consultation',
  'posts',
  'invitation',
  'reviews',
  'workerRecruitment',
] as const;
export type ClientFeature = (typeof clientFeatures)[number];

export const ClientFeatureFlags = record({
  consultationEnabled: trueOnlyWhenTrue,
  postsEnabled: trueOnlyWhenTrue,
  invitationEnabled: trueOnlyWhenTrue,
  reviewsEnabled: trueOnlyWhenTrue,
  workerRecruitmentEnabled: trueOnlyWhenTrue,
});
export type ClientFeatureFlags = ModelOf<typeof ClientFeatureFlags>;

/** The switches by device group. */
export const ClientFeatureSettingsModel = record({
  groups: lenient(mapOf(lenient(ClientFeatureFlags)), {}),
});
export type ClientFeatureSettingsModel = ModelOf<typeof ClientFeatureSettingsModel>;

/** A group that is unknown or not described has every feature off. */
export function isFeatureEnabled(
  { groups }: ClientFeatureSettingsModel,
  deviceGroup: ClientDeviceGroup | undefined,
  feature: ClientFeature,
) {
  return (deviceGroup && groups[deviceGroup]?.[`${feature}Enabled`]) ?? false;
}

/** A notice that switches changed. What it doesn't name it is about as a whole, so an empty one is for everybody. */
export const ClientFeatureSettingsChange = record({
  appVersion: lenient(text),
  buildNumber: lenient(integer),
  clientGroup: lenient(text),
});
export type ClientFeatureSettingsChange = ModelOf<typeof ClientFeatureSettingsChange>;

/** This installation, as far as it is known. */
export interface ClientIdentity {
  readonly versionName?: string;
  readonly buildNumber?: number;
  readonly deviceGroup?: ClientDeviceGroup;
}

export function concernsClient(change: ClientFeatureSettingsChange, client: ClientIdentity) {
  const agrees = <T>(named: T | undefined, own: T | undefined) =>
    named === undefined || own === undefined || named === own;
  return (
    agrees(change.appVersion || undefined, client.versionName) &&
    agrees((change.buildNumber ?? 0) > 0 ? change.buildNumber : undefined, client.buildNumber) &&
    agrees(change.clientGroup, client.deviceGroup)
  );
}
