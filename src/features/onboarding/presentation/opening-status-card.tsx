/*
 * Shows one status of an account opening as a card, with an optional button for the next step. The
 * card's tone colours the icon and its background and is passed on to the button. The button also
 * works outside the card, and it watches the changes to the worker profile itself, so no caller
 * has to disable it.
 */
import { workerProfileChanges } from '#features/profile/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { thinned } from '#shared/ui/theme/color.ts';
import styles from './opening-status-card.module.css';

interface OpeningStatusCardProps {
  icon: IconName;
  /**
   * The card falls back to info, so its button always has a tone and is expanded. NextButton used
   * alone may go without one; it then isn't expanded and sets no colours.
   */
  tone?: 'info' | 'warning';
  title: string;
  message: string;
  /** What comes next. */
  action?: NextStep;
}

/** How far the opening of an account is, and what comes next. */
export const OpeningStatusCard = ({
  icon,
  tone = 'info',
  title,
  message,
  action,
}: OpeningStatusCardProps) => (
  <CorvaneSurfaceCard className={styles.status}>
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
    {action && <NextButton {...action} tone={tone} />}
  </CorvaneSurfaceCard>
);

interface NextStep {
  label: string;
  onPressed: () => void;
}

/** Leads on, unless something is being changed. */
export function NextButton({ label, onPressed, tone }: NextStep & Pick<OpeningStatusCardProps, 'tone'>) {
  // Any value other than undefined counts as a change under way; the button then gets no onPressed
  // until the value is undefined again.
  const isBusy = useValue(workerProfileChanges()) !== undefined;
  return (
    <CorvaneButton
      type="tonal"
      label={label}
      icon="arrowRight"
      iconAlignment="end"
      expand={tone !== undefined}
      foregroundColor={tone}
      backgroundColor={tone && thinned(tone, 0.12)}
      onPressed={isBusy ? undefined : onPressed}
    />
  );
}
