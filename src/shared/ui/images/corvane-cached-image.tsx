import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-image.module.css';
import { ImageBox, type ImageBoxProps } from './image-box.tsx';
import type { KeptImage } from './image-source.ts';
import { ImageView } from './image-view.tsx';
import { LoadRetries } from './load-retries.ts';
import { useNearViewport } from './use-near-viewport.ts';

interface CorvaneCachedImageProps extends ImageBoxProps {
  /** Without one the fallback is shown. */
  url: string | null | undefined;
  fit?: CSSProperties['objectFit'];
  borderRadius?: CSSProperties['borderRadius'];
  /** A circle is as round as its box, whatever its `borderRadius`. */
  shape?: 'rectangle' | 'circle';
  /** Keeps the picture on the device under this key, for addresses that change though the picture doesn't. */
  cacheKey?: string | undefined;
  /** The ground while the picture loads, and under the fallback's icon. */
  backgroundColor?: Color;
  /** Shown while the picture loads, in place of the plain ground. */
  placeholder?: ReactNode;
  /** The icon that stands for a missing picture. */
  fallbackIcon?: IconName;
  /** The address of a picture of ours that stands for a missing one. */
  fallbackAsset?: string;
  /** Anything else that stands for a missing picture. */
  errorWidget?: ReactNode;
}

/**
 * Any picture from an address: `<CorvaneCachedImage url={worker.avatarUrl} width={40} height={40} shape="circle" />`.
 * It loads when it comes near the screen, and a picture that failed is tried again by itself.
 */
export function CorvaneCachedImage({
  url,
  fit = 'cover',
  borderRadius,
  shape = 'rectangle',
  cacheKey,
  backgroundColor = 'surfaceContainerHighest',
  placeholder,
  fallbackIcon,
  fallbackAsset,
  errorWidget,
  ...frame
}: CorvaneCachedImageProps) {
  const box = useRef<HTMLDivElement>(null);
  const isNear = useNearViewport(box);
  const address = url?.trim();

  const ground = (icon?: IconName) => (
    <div className={styles.ground} style={{ background: cssColor(backgroundColor) }}>
      {icon && <CorvaneIcon icon={icon} />}
    </div>
  );
  const ownPicture = fallbackAsset && (
    <img className={styles.picture} style={{ objectFit: fit }} src={fallbackAsset} alt="" />
  );
  const loading = placeholder ?? ground();
  const fallback = errorWidget ?? (ownPicture || ground(fallbackIcon));

  return (
    <ImageBox ref={box} borderRadius={shape === 'circle' ? '50%' : borderRadius} {...frame}>
      {!address && fallback}
      {address && !isNear && loading}
      {address && isNear && (
        <RetriedImage
          key={`${address} ${cacheKey}`}
          source={{ url: address, cacheKey }}
          fit={fit}
          loading={loading}
          fallback={fallback}
        />
      )}
    </ImageBox>
  );
}

interface RetriedImageProps {
  source: KeptImage;
  fit: CSSProperties['objectFit'];
  loading: ReactNode;
  fallback: ReactNode;
}

function RetriedImage({ source, fit, loading, fallback }: RetriedImageProps) {
  const [load, setLoad] = useState({ attempt: 0, phase: 'loading' as 'loading' | 'shown' | 'failed' });
  const retries = useRef<LoadRetries>(null);

  useEffect(() => {
    const started = new LoadRetries(lifecycle, () =>
      setLoad(({ attempt }) => ({ attempt: attempt + 1, phase: 'loading' })),
    );
    retries.current = started;
    return () => started.close();
  }, []);

  if (load.phase === 'failed') return fallback;
  return (
    <>
      {load.phase === 'loading' && loading}
      <ImageView
        key={load.attempt}
        className={styles.picture}
        source={source}
        fit={fit}
        onLoaded={() => setLoad({ ...load, phase: 'shown' })}
        onFailed={() => {
          setLoad({ ...load, phase: 'failed' });
          retries.current?.fail();
        }}
      />
    </>
  );
}
