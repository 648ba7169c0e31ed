import { clsx } from 'clsx';
import { useState } from 'react';
import { CorvaneCachedImage } from './corvane-cached-image.tsx';
import styles from './corvane-row-image.module.css';

interface CorvaneRowImageProps {
  url: string;
  /** Gives it its size and corners. */
  className?: string | undefined;
}

/**
 * A picture in the rows of a long list, of which dozens come and go while somebody scrolls: nothing but an `<img>`, as
 * long as all goes well. One that fails is tried again like any other.
 */
export function CorvaneRowImage({ url, className }: CorvaneRowImageProps) {
  const [failedUrl, setFailedUrl] = useState<string>();
  if (failedUrl === url) return <CorvaneCachedImage url={url} fallbackIcon="image" className={className} />;
  return (
    <img className={clsx(styles.picture, className)} src={url} alt="" onError={() => setFailedUrl(url)} />
  );
}
