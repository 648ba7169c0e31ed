import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import styles from './corvane-login-methods-skeleton.module.css';

/** Holds the place of the sign-in buttons while it is unknown which ones there are. */
export function CorvaneLoginMethodsSkeleton({ count }: { count: number }) {
  return (
    <div
      className={styles.methods}
      role="status"
      aria-label="正在加载登录方式"
      data-testid="loginMethodsSkeleton"
    >
      {Array.from({ length: count }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars never change
        <CorvaneSkeleton key={place} height={48} radius={24} />
      ))}
    </div>
  );
}
