import styles from './corvane-unseen-text.module.css';

/** Read aloud after what stands before it, and never seen. */
export const CorvaneUnseenText = ({ children }: { children: string }) => (
  <span className={styles.text}>{children}</span>
);
