/*
 * Draws the profile page's outline from fixed sizes, with no props and no provider, so it can
 * render before any data exists. The role and label on the outer element are what a screen reader
 * can announce, as the boxes carry no text.
 */
import { CorvaneSkeleton } from '#shared/ui/states/corvane-skeleton.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import styles from './profile-page.module.css';

/** Holds the places of the header and the shortcuts until the profile is there. */
export const ProfileSkeleton = () => (
  <div className={styles.content} role="status" aria-label="个人资料加载中">
    <div className={styles.header}>
      <CorvaneSkeleton width={72} height={72} radius={16} />
      <div className={styles.waitingLines}>
        <CorvaneSkeleton width={112} height={20} />
        <CorvaneSkeleton width={96} height={14} />
      </div>
    </div>
    <div className={styles.cards}>
      <WaitingShortcuts count={5} />
      <WaitingShortcuts count={10} />
    </div>
  </div>
);

/**
 * Gives one picture-and-label pair per slot, so a count of 5 draws five under one heading box.
 * Being a const declared after its user works because it is read only when ProfileSkeleton
 * renders, once the module has run.
 */
const WaitingShortcuts = ({ count }: { count: number }) => (
  <CorvaneSurfaceCard padding={16}>
    <CorvaneSkeleton width={80} height={16} />
    <div className={styles.waitingShortcuts}>
      {Array.from({ length: count }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
        <div key={place} className={styles.waitingShortcut}>
          <CorvaneSkeleton width={32} height={32} />
          <CorvaneSkeleton width={40} height={12} />
        </div>
      ))}
    </div>
  </CorvaneSurfaceCard>
);
