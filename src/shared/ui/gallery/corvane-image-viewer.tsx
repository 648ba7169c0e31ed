import type { Navigator } from '#runtime/navigation/index.ts';
import type { ImageSource } from '../images/image-source.ts';
import { CorvaneImageGalleryViewer } from './corvane-image-gallery-viewer.tsx';
import type { ImageLoader } from './gallery-image.tsx';

interface GalleryOptions {
  /** Whatever it opens comes above the pictures, so it gets their navigator. */
  onImageLongPress?: (index: number, navigator: Navigator) => void;
}

function open(
  navigator: Navigator,
  pictures: readonly (ImageSource | ImageLoader)[],
  initialIndex: number,
  options?: GalleryOptions,
): Promise<void> {
  return navigator.push(
    <CorvaneImageGalleryViewer pictures={pictures} initialIndex={initialIndex} {...options} />,
    { kind: 'overlay', name: 'image-viewer' },
  );
}

/**
 * Shows pictures full screen, over the page that it was opened from. The promise settles when it closes.
 *
 *     CorvaneImageViewer.showGallery(navigator, [review.photoUrl]);
 */
export const CorvaneImageViewer = {
  /** Pictures that are at hand: addresses, files, bytes. */
  showGallery(
    navigator: Navigator,
    images: readonly ImageSource[],
    initialIndex = 0,
    options?: GalleryOptions,
  ): Promise<void> {
    return open(navigator, images, initialIndex, options);
  },

  /** Pictures that are brought when their page comes near. */
  showMemoryGallery(
    navigator: Navigator,
    loaders: readonly ImageLoader[],
    initialIndex = 0,
    options?: GalleryOptions,
  ): Promise<void> {
    return open(navigator, loaders, initialIndex, options);
  },

  /** Pictures from addresses that change, kept on the device under the key at the same place of the other list. */
  showNetworkGallery(
    navigator: Navigator,
    cacheKeys: readonly string[],
    urls: readonly string[],
    initialIndex = 0,
  ): Promise<void> {
    const images = urls.map((url, index) => ({ url, cacheKey: cacheKeys[index] }));
    return open(navigator, images, initialIndex);
  },
};
