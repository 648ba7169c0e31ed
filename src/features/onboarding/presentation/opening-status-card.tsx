import type { ReactNode } from 'react';
import { workerProfileChanges } from '#features/profile/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { thinned } from '#shared/ui/theme/color.ts';
import styles from './opening-status-card.module.css';

interface OpeningStatusCardProps {
  icon: IconName;
  tone?: 'info' | 'warning';
  title: string;
  message: string;
  children?: ReactNode;
}

/** How far the opening of an account is, and what comes next. */
export const OpeningStatusCard = ({
  icon,
  tone = 'info',
  title,
  message,
  children,
}: OpeningStatusCardProps) => (
  <section className={styles.status}>
    <div className={styles.statusHeader}>
      <span className={styles.statusIcon} style={{ background: thinned(tone, 0.12) }}>
        <CorvaneIcon icon={icon} size={22} color={tone} />
      </span>
      <CorvaneText as="h2" variant="sectionTitle">
        {title}
      </CorvaneText>
    </div>
    <CorvaneText as="p" color="onSurfaceVariant">
      {message}
    </CorvaneText>
    {children}
  </section>
);

/** Leads on, unless something is being changed. */
export function NextButton({ label, onPressed }: { label: string; onPressed: () => void }) {
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  return (
    <CorvaneButton
      expand
      type="tonal"
      size="large"
      label={label}
      icon="arrowRight"
      iconAlignment="end"
      onPressed={isBusy ? undefined : onPressed}
    />
  );
}
