import picture from '#assets/images/profile-workbench-background.svg';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneCircularProgress } from '#shared/ui/states/corvane-circular-progress.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './mode-switch-card.module.css';

interface ModeSwitchCardProps {
  title: string;
  subtitle: string;
  isSwitching: boolean;
  onPressed: () => void;
}

/** Leads to the other mode. */
export function ModeSwitchCard({ title, subtitle, isSwitching, onPressed }: ModeSwitchCardProps) {
  return (
    <CorvanePressable
      className={styles.card}
      style={{ backgroundImage: `url("${picture}")` }}
      onPressed={isSwitching ? undefined : onPressed}
      testId="modeSwitch"
    >
      <span className={styles.title}>
        <CorvaneText>{title}</CorvaneText>
        {isSwitching ? (
          <CorvaneCircularProgress size={16} strokeWidth={2} />
        ) : (
          <CorvaneDisclosureArrow size={20} />
        )}
      </span>
      <CorvaneText className={styles.subtitle}>{subtitle}</CorvaneText>
    </CorvanePressable>
  );
}
