import { errorText } from '#core/errors/error-text.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { adoptPicture, chooseFromAlbum, type PickedMedia, type PictureLimits } from '#core/media/album.ts';
import type { CorvaneCameraCaptureResult } from '#core/media/camera-capture.ts';
import { appPermissionsProvider } from '#core/permissions/app-permissions.ts';
import { files } from '#platform/files/index.ts';
import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
import type { Providers } from '#runtime/providers/index.ts';
import type { ImageSource } from '#shared/ui/images/image-source.ts';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import type { AddressSearchPageProps } from './address-search-page.tsx';
import type { CorvaneCameraCapturePageProps } from './camera-capture-page.tsx';

export interface LocationPickerOptions {
  readonly title: string;
  /** Customers read it beneath the search field. */
  readonly searchHint?: string;
  /** Where to begin; without it, where the device is. */
  readonly initial?: DeviceLocationObservation | undefined;
  /** Technicians choose where they take orders, customers what they send to others. */
  readonly layout: 'customer' | 'worker';
}

const locationPickerPage = lazyPage(() =>
  import('./location-picker-page.tsx').then((module) => module.LocationPickerPage),
);

/** Lets a person pick a place near a point; returns nothing when they go back. */
export const pickLocation = (navigator: Navigator, options: LocationPickerOptions) =>
  navigator.push<DeviceLocationObservation>(locationPickerPage(options), { name: 'locationPicker' });

const addressSearchPage = lazyPage(() =>
  import('./address-search-page.tsx').then((module) => module.AddressSearchPage),
);

/** Lets a person find a place by its name; returns nothing when they go back. */
export const searchAddress = (navigator: Navigator, options: AddressSearchPageProps) =>
  navigator.push<DeviceLocationObservation>(addressSearchPage(options), { name: 'addressSearch' });

const cameraPage = lazyPage(() =>
  import('./camera-capture-page.tsx').then((module) => module.CorvaneCameraCapturePage),
);

/**
 * Lets a person take a photo, or a video if the kind allows it; returns nothing when they go back. The file that it
 * returns is the caller's, to send, to move or to remove.
 */
export const openCameraCapture = (navigator: Navigator, options: CorvaneCameraCapturePageProps) =>
  navigator.push<CorvaneCameraCaptureResult>(cameraPage(options), { name: 'camera' });

const videoPreviewPage = lazyPage(() =>
  import('./video-preview-page.tsx').then((module) => module.CorvaneVideoPreviewPage),
);

/** Plays a video over the page; resolves when it is closed. */
export const showVideoPreview = (navigator: Navigator, video: ImageSource) =>
  navigator.push(videoPreviewPage({ video }), { kind: 'overlay', name: 'videoPreview' });

interface ImageChoice extends PictureLimits {
  /** Says what they are for, before the system asks for the camera. */
  readonly cameraPurpose?: string;
  /** How many may come from the album; the camera takes one. */
  readonly limit?: number;
  /** Called when more were picked than that. An error from it refuses them all. */
  readonly onOverflow?: (() => void) | undefined;
  /** The `origin` of those that were picked before: they are left out, and take no other's place. */
  readonly except?: readonly (string | undefined)[];
  /** Called with each as soon as it is there: several take seconds. */
  readonly onPicked?: (picture: PickedMedia) => void;
}

/**
 * Pictures from the album or the camera, as files of the app's own; none when the person goes back. Call it right after
 * a tap: browsers open the album for nothing else.
 *
 * ```ts
 * const [avatar] = await pickImages(providers, navigator, 'album', { maximumSide: 2400, quality: 95 });
 * if (avatar) await profile.uploadAvatar(avatar.path);
 * ```
 */
export async function pickImages(
  providers: Providers,
  navigator: Navigator,
  source: 'album' | 'camera',
  { cameraPurpose = '', limit, onOverflow, except, onPicked, ...limits }: ImageChoice,
): Promise<readonly PickedMedia[]> {
  if (source === 'album') {
    return adoptChosen(await chooseFromAlbum({ limit, onOverflow, except }), limits, onPicked);
  }
  // It also opens after a refusal for good, when nobody can be asked: its page then says so, and leads to the settings.
  const permission = await providers.read(appPermissionsProvider).request('camera', '相机', cameraPurpose);
  if (permission === 'askable') return [];
  const photo = await openCameraCapture(navigator, { kind: 'photo' });
  if (!photo) return [];
  const picture = await adoptPicture(photo.file, limits);
  onPicked?.(picture);
  await files.remove(photo.path);
  return [picture];
}

/** One that can't be read takes no others with it. */
async function adoptChosen(
  chosen: readonly File[],
  limits: PictureLimits,
  onPicked: ImageChoice['onPicked'],
) {
  const pictures: PickedMedia[] = [];
  const failures: unknown[] = [];
  for (const file of chosen) {
    await adoptPicture(file, limits).then(
      (picture) => {
        pictures.push(picture);
        onPicked?.(picture);
      },
      (error) => failures.push(error),
    );
  }
  if (failures.length === 0) return pictures;
  if (pictures.length === 0) throw failures[0];
  CorvaneToast.show(`${failures.length} 张图片未添加：${errorText(failures[0])}`);
  return pictures;
}

const cropPage = lazyPage(() => import('./image-crop-page.tsx').then((module) => module.ImageCropPage));

/** Lets a person cut a picture to size; returns nothing when they go back. */
export const cropImage = (navigator: Navigator, picture: File, title: string) =>
  navigator.push<PickedMedia>(cropPage({ picture, title }), { name: 'imageCrop' });
