import { clsx } from 'clsx';
import styles from './corvane-row-face.module.css';

interface CorvaneRowFaceProps {
  url: string | null | undefined;
  /** Gives it its size, and the background for somebody without a picture or one that can't be loaded. */
  className?: string | undefined;
}

/**
 * Somebody's small face in the rows of a long list, of which hundreds come and go while somebody scrolls: a background,
 * which costs less than an `<img>`. It says nothing that isn't written beside it.
 */
export const CorvaneRowFace = ({ url, className }: CorvaneRowFaceProps) => (
  <span
    className={clsx(styles.face, className)}
    style={{ '--picture': url?.trim() && `url(${JSON.stringify(url.trim())})` }}
  />
);
