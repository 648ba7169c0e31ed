import { CorvaneBadge } from '#shared/ui/account/corvane-badge.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { FitWidth } from '#shared/ui/text/fit-width.tsx';
import styles from './shortcut-card.module.css';

/** Leads from 我的 to one of the pages that belong to the person. */
interface Shortcut {
  readonly label: string;
  /** The address of its picture. */
  readonly picture: string;
  /** What waits there. */
  readonly count?: number | undefined;
  /** A shortcut without it isn't shown: its page isn't for this person, or is switched off. */
  readonly onTap: (() => void) | undefined;
  readonly testId?: string;
}

interface ShortcutCardProps {
  title: string;
  shortcuts: readonly Shortcut[];
  /** In a row. */
  columns: number;
  /** Opens all of what the shortcuts show parts of. */
  onViewAll?: () => void;
  viewAllTestId?: string;
  testId?: string;
}

export function ShortcutCard({
  title,
  shortcuts,
  columns,
  onViewAll,
  viewAllTestId,
  testId,
}: ShortcutCardProps) {
  return (
    <CorvaneSurfaceCard className={styles.card} testId={testId}>
      <header className={styles.header}>
        <h2 className={styles.title}>{title}</h2>
        {onViewAll && (
          <CorvanePressable
            className={styles.viewAll}
            onPressed={onViewAll}
            semanticLabel="查看全部订单"
            testId={viewAllTestId}
          >
            全部
            <CorvaneDisclosureArrow size={16} />
          </CorvanePressable>
        )}
      </header>
      <div className={styles.shortcuts} style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
        {shortcuts.map(
          ({ label, picture, count = 0, onTap, testId }) =>
            onTap && (
              <CorvanePressable
                key={label}
                className={styles.shortcut}
                onPressed={onTap}
                semanticLabel={count > 0 ? `${label}，${count}` : label}
                testId={testId}
              >
                <CorvaneBadge count={count}>
                  <span className={styles.picture}>
                    <img src={picture} width={26} height={26} alt="" />
                  </span>
                </CorvaneBadge>
                <span className={styles.label}>
                  <FitWidth align="center">{label}</FitWidth>
                </span>
              </CorvanePressable>
            ),
        )}
      </div>
    </CorvaneSurfaceCard>
  );
}
