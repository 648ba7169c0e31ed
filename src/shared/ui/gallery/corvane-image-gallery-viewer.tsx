import { clsx } from 'clsx';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { trackFingers } from '#runtime/gestures/fingers.ts';
import { type Navigator, useIsTop, useRoute } from '#runtime/navigation/index.ts';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import type { ImageSource } from '../images/image-source.ts';
import { CorvaneImageGallerySurface } from './corvane-image-gallery-surface.tsx';
import styles from './corvane-image-gallery-viewer.module.css';
import { GalleryImage, type ImageLoader, LoadedGalleryImage } from './gallery-image.tsx';
import { GalleryPageDots } from './gallery-page-dots.tsx';
import { Pager } from './pager.ts';
import { useLightSystemBars } from './use-light-system-bars.ts';

const keySteps: Record<string, 1 | -1 | undefined> = { ArrowLeft: -1, ArrowRight: 1 };

interface CorvaneImageGalleryViewerProps {
  pictures: readonly (ImageSource | ImageLoader)[];
  initialIndex: number;
  onImageLongPress?: ((index: number, navigator: Navigator) => void) | undefined;
  /** Removes a picture that isn't sent yet. Which of how many it is then stands in a bar above it. */
  onRemove?: ((index: number) => void) | undefined;
}

/** The page of the full-screen viewer, which `CorvaneImageViewer` opens. */
export function CorvaneImageGalleryViewer({
  pictures,
  initialIndex,
  onImageLongPress,
  onRemove,
}: CorvaneImageGalleryViewerProps) {
  const route = useRoute();
  const isTop = useIsTop();
  const strip = useRef<HTMLDivElement>(null);
  const pages = useRef<HTMLDivElement>(null);
  const count = pictures.length;
  const [pager] = useState(() => new Pager(count, initialIndex));
  const [current, setCurrent] = useState(pager.page);
  const [topInset, bottomInset] = onRemove
    ? ['0px', '0px']
    : ['calc(var(--safe-top) + 48px)', `calc(var(--safe-bottom) + ${count > 1 ? 30 : 0}px)`];
  useLightSystemBars();

  useLayoutEffect(() => {
    const track = pages.current as HTMLElement;
    const ground = strip.current as HTMLElement;
    const draw = () => {
      track.style.transform = `translateX(${-pager.position * 100}%)`;
      ground.style.opacity = Number.isInteger(pager.position) ? '0' : '1';
      setCurrent(pager.page);
    };
    draw();
    return pager.listen(draw);
  }, [pager]);

  useEffect(() => {
    const ground = strip.current as HTMLElement;
    const resizing = new ResizeObserver(() => {
      pager.width = ground.offsetWidth;
    });
    resizing.observe(ground);
    const stopFingers = trackFingers(ground, {
      start: () => pager.catch(),
      regroup: () => undefined,
      move: (touch, before) => pager.drag(touch.focal.x - before.focal.x),
      end: (velocity) => pager.release(velocity.x),
      cancel: () => pager.release(),
    });
    return () => {
      resizing.disconnect();
      stopFingers();
    };
  }, [pager]);

  useEffect(() => {
    if (!isTop) return;
    const turnByKey = ({ key }: KeyboardEvent) => {
      const step = keySteps[key];
      if (step) pager.turn(step);
    };
    window.addEventListener('keydown', turnByKey);
    return () => window.removeEventListener('keydown', turnByKey);
  }, [pager, isTop]);

  return (
    <section
      className={clsx(styles.viewer, onRemove && styles.framed)}
      aria-label="图片预览"
      data-testid="corvaneImageGalleryViewer"
    >
      <div ref={strip} className={styles.strip} />
      <div ref={pages} className={styles.pages} data-testid="corvaneImageGalleryPager">
        {pictures.map((picture, index) => {
          if (Math.abs(index - current) > 1) return null;
          const label = `第 ${index + 1} 张图片，共 ${count} 张`;
          return (
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: the pictures of an open viewer never change
              key={index}
              className={styles.page}
              style={{ left: `${index * 100}%` }}
              aria-hidden={index !== current}
            >
              <CorvaneImageGallerySurface
                pager={pager}
                page={index}
                topInset={topInset}
                bottomInset={bottomInset}
                onLongPress={onImageLongPress && (() => onImageLongPress(index, route))}
              >
                {(photo) =>
                  typeof picture === 'function' ? (
                    <LoadedGalleryImage picture={picture} label={label} photo={photo} />
                  ) : (
                    <GalleryImage picture={picture} label={label} photo={photo} />
                  )
                }
              </CorvaneImageGallerySurface>
            </div>
          );
        })}
      </div>
      <CorvaneIconButton
        icon="back"
        size="large"
        color="#ffffff"
        semanticLabel="返回"
        className={styles.back}
        onPressed={() => route.close()}
      />
      {onRemove ? (
        <>
          <h1 className={styles.place}>{`${current + 1}/${count}`}</h1>
          <CorvaneIconButton
            icon="delete"
            size="large"
            color="#ffffff"
            semanticLabel="删除"
            className={styles.remove}
            onPressed={() => onRemove(current)}
          />
        </>
      ) : (
        count > 1 && <GalleryPageDots current={current} count={count} />
      )}
    </section>
  );
}
