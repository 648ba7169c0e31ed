import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import type { CorvaneStatusTone } from '../status/status-tone.ts';
import { CorvaneText } from '../text/corvane-text.tsx';
import styles from './corvane-refund-header.module.css';

interface CorvaneRefundHeaderProps {
  title: string;
  /** What is read aloud in place of the title. */
  semanticLabel?: string;
  subtitle?: string;
  tone: CorvaneStatusTone;
  /** A success always shows a check. */
  icon: IconName;
}

/** The state of a refund, at the top of a page. */
export const CorvaneRefundHeader = ({
  title,
  semanticLabel,
  subtitle,
  tone,
  icon,
}: CorvaneRefundHeaderProps) => (
  <header className={styles.header} data-tone={tone}>
    <span className={styles.circle}>
      {tone === 'success' ? (
        <span className={styles.disc}>
          <CorvaneIcon icon="check" />
        </span>
      ) : (
        <CorvaneIcon icon={icon} size={32} />
      )}
    </span>
    <div className={styles.texts}>
      <h2 className={styles.title} aria-label={semanticLabel}>
        <CorvaneText>{title}</CorvaneText>
      </h2>
      {subtitle && (
        <CorvaneText as="p" className={styles.subtitle}>
          {subtitle}
        </CorvaneText>
      )}
    </div>
  </header>
);
