/*
 * Lays out pictures as pressable tiles, with one style for a single picture, one for a pair and
 * the plain grid for more. It knows nothing about the media itself: the caller supplies key,
 * picture and what opening does.
 */
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import styles from './corvane-post-media-grid.module.css';

interface CorvanePostMediaGridProps<Media> {
  media: readonly Media[];
  /**
   * Has to be unique within the post, as React tells the tiles apart by it.
   */
  mediaKey: (media: Media) => string;
  /** Fills a square. */
  picture: (media: Media) => ReactNode;
  /**
   * Counts from 0, though the spoken label counts from 1.
   */
  onOpened: (index: number) => void;
  testId?: string;
}

/** The pictures of a post: a large one, two side by side, or rows of three. */
export function CorvanePostMediaGrid<Media>({
  media,
  mediaKey,
  picture,
  onOpened,
  testId,
}: CorvanePostMediaGridProps<Media>) {
  if (media.length === 0) return null;
  return (
    <div
      className={clsx(styles.grid, media.length === 1 && styles.single, media.length === 2 && styles.pair)}
      data-testid={testId}
    >
      {media.map((item, index) => (
        <CorvanePressable
          key={mediaKey(item)}
          className={styles.tile}
          semanticLabel={`查看第 ${index + 1} 张图片，共 ${media.length} 张`}
          onPressed={() => onOpened(index)}
        >
          {picture(item)}
        </CorvanePressable>
      ))}
    </div>
  );
}
