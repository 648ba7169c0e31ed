import { type ReactNode, type RefObject, useEffect, useEffectEvent, useRef } from 'react';
import { trackFingers } from '#runtime/gestures/fingers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import styles from './corvane-image-gallery-surface.module.css';
import { DragToClose } from './drag-to-close.ts';
import { GalleryGesture } from './gallery-gesture.ts';
import type { Pager } from './pager.ts';
import { fittedSize } from './photo-zoom.ts';
import { ZoomedPhoto } from './zoomed-photo.ts';

interface CorvaneImageGallerySurfaceProps {
  pager: Pager;
  /** The place of this photo among the pager's pages. */
  page: number;
  /** How far the bars reach over the page, as CSS writes lengths: a zoomed photo fills the band between them. */
  topInset: string;
  bottomInset: string;
  onLongPress?: (() => void) | undefined;
  /** Draws the photo, fitted into the whole page, into an image that carries the given reference. */
  children: (photo: RefObject<HTMLImageElement | null>) => ReactNode;
}

/** One page of the full-screen viewer: a photo that is turned, pinched, pushed about and thrown away. */
export function CorvaneImageGallerySurface({
  pager,
  page,
  topInset,
  bottomInset,
  onLongPress,
  children,
}: CorvaneImageGallerySurfaceProps) {
  const surface = useRef<HTMLDivElement>(null);
  const backdrop = useRef<HTMLDivElement>(null);
  const media = useRef<HTMLDivElement>(null);
  const zoomed = useRef<HTMLDivElement>(null);
  const band = useRef<HTMLDivElement>(null);
  const image = useRef<HTMLImageElement>(null);
  const route = useRoute();
  const takesLongPress = onLongPress !== undefined;
  const pressLong = useEffectEvent(() => onLongPress?.());

  useEffect(() => {
    const touched = surface.current as HTMLElement;
    const free = band.current as HTMLElement;
    const layer = zoomed.current as HTMLElement;

    const photo = new ZoomedPhoto(
      () => {
        const size = { width: touched.offsetWidth, height: touched.offsetHeight };
        const { naturalWidth = 0, naturalHeight = 0 } = image.current ?? {};
        return {
          page: size,
          photo: fittedSize({ width: naturalWidth, height: naturalHeight }, size),
          top: free.offsetTop,
          bottom: free.offsetTop + free.offsetHeight,
        };
      },
      ({ x, y, scale }) => {
        layer.style.transform = `translate(${x}px, ${y}px) scale(${scale})`;
      },
    );
    const closing = new DragToClose({
      media: media.current as HTMLElement,
      backdrop: backdrop.current as HTMLElement,
      leave: () => route.back(),
    });
    const onLongPress = takesLongPress ? pressLong : undefined;
    const gesture = new GalleryGesture({ pager, photo, closing, onLongPress });

    const resizing = new ResizeObserver(() => photo.keepWithin());
    resizing.observe(free);
    const stopFingers = trackFingers(touched, gesture);
    // Who comes back to a photo finds it whole.
    const stopPager = pager.listen(() => Math.abs(pager.position - page) >= 1 && photo.reset());
    return () => {
      resizing.disconnect();
      stopFingers();
      stopPager();
      gesture.cancel();
      photo.reset();
    };
  }, [pager, page, takesLongPress, route]);

  return (
    <div ref={surface} className={styles.surface}>
      <div ref={backdrop} className={styles.backdrop} data-testid="corvaneImageGalleryBackdrop" />
      <div ref={media} className={styles.layer} data-testid="corvaneImageGalleryDrag">
        <div ref={zoomed} className={styles.zoomed}>
          {children(image)}
        </div>
      </div>
      <div ref={band} className={styles.band} style={{ top: topInset, bottom: bottomInset }} />
    </div>
  );
}
