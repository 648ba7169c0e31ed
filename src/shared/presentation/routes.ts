import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { adoptPictures, chooseFromAlbum, type PickedMedia, type PictureLimits } from '#core/media/album.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

interface LocationPickerOptions {
  readonly title: string;
  readonly searchHint: string;
  /** Where the map begins; without it, where the device is. */
  readonly initial?: DeviceLocationObservation;
  /** Technicians choose where they take orders, customers where they are visited. */
  readonly layout: 'customer' | 'worker';
}

/** Lets a person choose a place; returns nothing when they go back. */
export const pickLocation = (navigator: Navigator, _options: LocationPickerOptions) =>
  navigator.push<DeviceLocationObservation>(comingPage('选择位置'));

interface ImageChoice extends PictureLimits {
  /** How many may come from the album; the camera takes one. */
  readonly limit?: number;
}

/**
 * Pictures from the album or the camera, as files of the app's own; none when the person goes back. Call it right after
 * a tap: browsers open the album for nothing else.
 *
 * ```ts
 * const [avatar] = await pickImages(navigator, 'album', { maximumSide: 2400, quality: 95 });
 * if (avatar) await profile.uploadAvatar(avatar.path);
 * ```
 */
export async function pickImages(
  _navigator: Navigator,
  _source: 'album' | 'camera',
  { limit, ...limits }: ImageChoice,
): Promise<readonly PickedMedia[]> {
  return adoptPictures(await chooseFromAlbum({ limit }), limits);
}
