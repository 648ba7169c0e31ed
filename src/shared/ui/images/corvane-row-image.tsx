import { clsx } from 'clsx';
import { type ReactNode, useState } from 'react';
import { CorvaneCachedImage } from './corvane-cached-image.tsx';
import styles from './corvane-row-image.module.css';

interface CorvaneRowImageProps {
  url: string | undefined;
  /** Gives it its size and corners. */
  className?: string | undefined;
  /** Stands for a missing picture. */
  fallback?: ReactNode;
}

/**
 * A picture in the rows of a long list, of which dozens come and go while somebody scrolls: nothing but an `<img>`, as
 * long as all goes well. One that fails is tried again like any other.
 */
export function CorvaneRowImage({ url, className, fallback }: CorvaneRowImageProps) {
  const [failedUrl, setFailedUrl] = useState<string>();
  if (!url || failedUrl === url) {
    return (
      <div className={clsx(styles.missing, className)}>
        <CorvaneCachedImage url={url} fallbackIcon="image" errorWidget={fallback} />
      </div>
    );
  }
  return (
    <img className={clsx(styles.picture, className)} src={url} alt="" onError={() => setFailedUrl(url)} />
  );
}
