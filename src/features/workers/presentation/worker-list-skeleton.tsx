import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import styles from './worker-list-skeleton.module.css';

/** Holds the place of the first technicians. It shows only if they take a moment. */
export const WorkerListSkeleton = () => (
  <div className={styles.list} role="status" aria-label="技师列表加载中">
    {[0, 1, 2].map((card) => (
      <CorvaneSurfaceCard key={card} padding={8}>
        <div className={styles.content}>
          <CorvaneSkeleton width={100} height={112} radius={12} />
          <div className={styles.details}>
            <div className={styles.ends}>
              <CorvaneSkeleton width={72} height={16} />
              <CorvaneSkeleton width={40} height={16} />
            </div>
            <CorvaneSkeleton width={112} height={14} />
            <CorvaneSkeleton width={96} height={14} />
            <CorvaneSkeleton width={128} height={14} />
          </div>
        </div>
        <div className={styles.ends}>
          <CorvaneSkeleton width={112} height={20} />
          <CorvaneSkeleton width={72} height={32} radius={16} />
        </div>
      </CorvaneSurfaceCard>
    ))}
  </div>
);
