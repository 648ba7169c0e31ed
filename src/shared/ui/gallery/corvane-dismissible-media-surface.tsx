import { type ReactNode, useEffect, useRef } from 'react';
import { trackDrag } from '#runtime/gestures/drag.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import styles from './corvane-dismissible-media-surface.module.css';
import { DragToClose, decidingDistance } from './drag-to-close.ts';

interface CorvaneDismissibleMediaSurfaceProps {
  /** The video or the picture. */
  children: ReactNode;
  /** What lies above it: the button that closes, the playback's controls. It goes while the media is dragged. */
  overlay: ReactNode;
}

/** Media that fills a page of its own and closes it when it is dragged down. */
export function CorvaneDismissibleMediaSurface({ children, overlay }: CorvaneDismissibleMediaSurfaceProps) {
  const touched = useRef<HTMLDivElement>(null);
  const backdrop = useRef<HTMLDivElement>(null);
  const media = useRef<HTMLDivElement>(null);
  const above = useRef<HTMLDivElement>(null);
  const route = useRoute();

  useEffect(() => {
    const closing = new DragToClose({
      media: media.current as HTMLElement,
      backdrop: backdrop.current as HTMLElement,
      overlay: above.current as HTMLElement,
      leave: () => route.back(),
    });
    return trackDrag(touched.current as HTMLElement, {
      claims({ x, y }) {
        if (Math.hypot(x, y) <= decidingDistance) return undefined;
        if (y <= Math.abs(x)) return false;
        closing.catch();
        return true;
      },
      move: (movement) => closing.follow(movement),
      end: ({ y }) => void closing.release(y),
      cancel: () => closing.putBack(),
    });
  }, [route]);

  return (
    <div className={styles.surface}>
      <div ref={backdrop} className={styles.backdrop} data-testid="corvaneMediaBackdrop" />
      <div ref={touched} className={styles.touched}>
        <div ref={media} className={styles.layer} data-testid="corvaneMediaDrag">
          {children}
        </div>
      </div>
      <div ref={above} className={styles.overlay}>
        {overlay}
      </div>
    </div>
  );
}
