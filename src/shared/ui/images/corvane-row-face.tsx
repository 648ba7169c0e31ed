import { clsx } from 'clsx';
import { useEffect, useState } from 'react';
import { lifecycle } from '#runtime/lifecycle.ts';
import styles from './corvane-row-face.module.css';
import { LoadRetries } from './load-retries.ts';

interface CorvaneRowFaceProps {
  url: string | null | undefined;
  /** Gives it its size, and the background for somebody without a picture or one that can't be loaded. */
  className?: string | undefined;
}

/**
 * Somebody's small face in the rows of a long list, of which hundreds come and go while somebody scrolls: a background,
 * which costs less than an `<img>`. It says nothing that isn't written beside it.
 */
export function CorvaneRowFace({ url, className }: CorvaneRowFaceProps) {
  const address = useLoadedAddress(url?.trim());
  return (
    <span
      className={clsx(styles.face, className)}
      style={{ '--picture': address && `url(${JSON.stringify(address)})` }}
    />
  );
}

/** Addresses whose pictures have come, so that only the first row with a face asks about it. */
const loaded = new Set<string>();

/**
 * A background neither says that it failed nor tries again. So a picture beside it does both, and the background then
 * gets an address that is new to it.
 */
function useLoadedAddress(url: string | undefined) {
  const [lateUrl, setLateUrl] = useState<string>();
  useEffect(() => {
    if (!url || loaded.has(url)) return;
    const picture = new Image();
    const load = () => {
      picture.src = url;
    };
    const retries = new LoadRetries(lifecycle, load);
    let hasFailed = false;
    picture.onload = () => {
      loaded.add(url);
      if (hasFailed) setLateUrl(url);
    };
    picture.onerror = () => {
      hasFailed = true;
      retries.fail();
    };
    load();
    return () => {
      picture.onload = picture.onerror = null;
      retries.close();
    };
  }, [url]);
  return url && url === lateUrl ? `${url}#late` : url;
}
