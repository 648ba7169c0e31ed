import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import styles from './corvane-avatar.module.css';

/** Shown for a technician's photograph, both while it loads and when it is missing. */
export const CorvaneAvatarPlaceholder = () => (
  <div className={styles.placeholder}>
    <CorvaneIcon icon="person" size={32} />
  </div>
);
