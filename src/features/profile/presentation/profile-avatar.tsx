import defaultAvatar from '#assets/images/default-user-avatar.svg';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import styles from './profile-avatar.module.css';

interface ProfileAvatarProps {
  avatarUrl: string | null | undefined;
  size: number;
  /** Of its corners; round without it. */
  radius?: number;
  /** A change of the profile is being saved. */
  isBusy: boolean;
}

/** The person's own picture, with the progress of its change. */
export const ProfileAvatar = ({ avatarUrl, size, radius, isBusy }: ProfileAvatarProps) => (
  <span className={styles.avatar} style={{ borderRadius: radius ?? '50%' }}>
    <CorvaneAvatar
      imageUrl={avatarUrl}
      radius={size / 2}
      borderRadius={radius}
      fallback={<img src={defaultAvatar} width={size} height={size} alt="" />}
    />
    {isBusy && (
      <span className={styles.progress}>
        <CorvaneCircularProgress size={24} strokeWidth={2.5} color="surface" label="正在保存" />
      </span>
    )}
  </span>
);
