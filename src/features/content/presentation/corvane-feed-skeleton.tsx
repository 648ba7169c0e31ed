/*
 * Draws three placeholder posts with an avatar, lines of text, a picture and a footer, inside one
 * status region whose label tells screen readers that posts are loading.
 */
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import styles from './corvane-feed-skeleton.module.css';

/** The first load of the post feed. */
export function CorvaneFeedSkeleton() {
  // The three numbers are width to height, so the middle picture is flatter. A 40 by 40 block with
  // radius 20 makes the avatar round.
  return (
    <div className={styles.list} role="status" aria-label="动态加载中" data-testid="feedInitialSkeleton">
      {[1.5, 2, 1.5].map((mediaRatio, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change
        <div key={row} className={styles.post}>
          <CorvaneSkeleton width={40} height={40} radius={20} />
          <div className={styles.postTexts}>
            <CorvaneSkeleton width={96} height={16} />
            <CorvaneSkeleton height={14} />
            <CorvaneSkeleton width="70%" height={14} />
            <CorvaneSkeleton aspectRatio={mediaRatio} />
            <div className={styles.ends}>
              <CorvaneSkeleton width={64} height={12} />
              <CorvaneSkeleton width={32} height={16} />
            </div>
          </div>
        </div>
      ))}
    </div>
  );
}
