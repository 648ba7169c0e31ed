import type { ReactNode } from 'react';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { CorvaneDisclosureArrow } from './corvane-disclosure-arrow.tsx';
import styles from './corvane-section-heading.module.css';

export function CorvaneSectionTitle({ title }: { title: ReactNode }) {
  return (
    <CorvaneText as="h2" className={styles.title}>
      {title}
    </CorvaneText>
  );
}

/** "更多" at the end of a section's heading. */
export function CorvaneSectionAction({ onPressed, testId }: { onPressed: () => void; testId?: string }) {
  return (
    <CorvanePressable className={styles.action} onPressed={onPressed} testId={testId}>
      更多
      <CorvaneDisclosureArrow size={14} />
    </CorvanePressable>
  );
}
