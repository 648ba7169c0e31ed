import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneDisclosureArrow } from '../surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { CorvaneSettingsIcon, type CorvaneSettingsIconTone } from './corvane-settings-icon.tsx';
import styles from './corvane-settings-row.module.css';

interface CorvaneSettingsRowProps {
  title: string;
  subtitle?: string;
  icon?: IconName;
  tone?: CorvaneSettingsIconTone;
  /** The address of a picture in place of the icon. It stands free unless it is filled. */
  iconAsset?: string;
  /** Draws the icon or the picture larger and in white, in a coloured tile. */
  iconFilled?: boolean;
  value?: string;
  trailing?: ReactNode;
  onTap?: () => void;
  /** Whether a row that opens something says so with an arrow. */
  showChevron?: boolean;
  testId?: string;
}

/** One row of a settings page. */
export function CorvaneSettingsRow({
  title,
  subtitle = '',
  icon,
  tone = 'blue',
  iconAsset,
  iconFilled = false,
  value = '',
  trailing,
  onTap,
  showChevron = true,
  testId,
}: CorvaneSettingsRowProps) {
  const hasSubtitle = subtitle.trim() !== '';
  const content = (
    <>
      {iconAsset && !iconFilled ? (
        <CorvaneSettingsIcon asset={iconAsset} glyphSize={28} background="transparent" />
      ) : (
        <CorvaneSettingsIcon icon={icon} asset={iconAsset} tone={tone} filled={iconFilled} />
      )}
      <span className={styles.content}>
        <span className={styles.texts}>
          <CorvaneText className={styles.title}>{title}</CorvaneText>
          {hasSubtitle && <CorvaneText className={styles.subtitle}>{subtitle}</CorvaneText>}
        </span>
        {trailing}
        {value.trim() && (
          <CorvaneText maxLines={1} className={styles.value}>
            {value}
          </CorvaneText>
        )}
      </span>
      {showChevron && onTap && (
        <span className={styles.arrow}>
          <CorvaneDisclosureArrow size={20} />
        </span>
      )}
    </>
  );
  const className = clsx(styles.row, hasSubtitle && styles.tall);
  return onTap ? (
    <CorvanePressable className={className} onPressed={onTap} testId={testId}>
      {content}
    </CorvanePressable>
  ) : (
    <div className={className} data-testid={testId}>
      {content}
    </div>
  );
}
