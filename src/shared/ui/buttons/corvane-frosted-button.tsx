import { leadsBack } from '#runtime/navigation/index.ts';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import styles from './corvane-frosted-button.module.css';
import { CorvanePressable } from './corvane-pressable.tsx';

interface CorvaneFrostedButtonProps {
  icon?: IconName;
  semanticLabel?: string;
  onPressed?: (() => void) | undefined;
}

/** A round button on frosted glass, to lie over a photograph. */
export function CorvaneFrostedButton({
  icon = 'back',
  semanticLabel = '返回',
  onPressed,
}: CorvaneFrostedButtonProps) {
  return (
    <CorvanePressable
      {...(icon === 'back' && leadsBack)}
      className={styles.frosted}
      onPressed={onPressed}
      semanticLabel={semanticLabel}
    >
      <CorvaneIcon icon={icon} />
    </CorvanePressable>
  );
}
