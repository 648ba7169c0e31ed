import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import styles from './corvane-media-button.module.css';

interface CorvaneMediaOverlayButtonProps {
  icon: IconName;
  /** What the button does, for those who can't see the icon. */
  tooltip: string;
  /** Without it the button is disabled. */
  onPressed?: (() => void) | undefined;
  size?: number;
  iconSize?: number;
  testId?: string;
}

/** A round see-through button, to lie over media that fills the screen. */
export function CorvaneMediaOverlayButton({
  icon,
  tooltip,
  onPressed,
  size = 44,
  iconSize = 24,
  testId,
}: CorvaneMediaOverlayButtonProps) {
  return (
    <CorvanePressable
      className={styles.overlayButton}
      style={{ width: size, height: size }}
      semanticLabel={tooltip}
      onPressed={onPressed}
      testId={testId}
    >
      <CorvaneIcon icon={icon} size={iconSize} />
    </CorvanePressable>
  );
}

interface CorvaneMediaCloseButtonProps {
  onPressed?: (() => void) | undefined;
  tooltip?: string;
  testId?: string;
}

export function CorvaneMediaCloseButton({ tooltip = '关闭', ...button }: CorvaneMediaCloseButtonProps) {
  return <CorvaneMediaOverlayButton icon="close" tooltip={tooltip} {...button} />;
}
