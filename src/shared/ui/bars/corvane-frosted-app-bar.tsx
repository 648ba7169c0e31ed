import { CorvaneAppBar } from './corvane-app-bar.tsx';
import styles from './corvane-frosted-app-bar.module.css';

/** A bar of frosted glass. It lies over the page, whose content scrolls beneath it. */
export function CorvaneFrostedAppBar({ title }: { title: string }) {
  return (
    <CorvaneAppBar title={title} leading={null} backgroundColor="transparent" className={styles.frosted} />
  );
}
