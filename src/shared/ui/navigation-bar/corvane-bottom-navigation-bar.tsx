import { clsx } from 'clsx';
import { CorvaneBadge } from '../account/corvane-badge.tsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import styles from './corvane-bottom-navigation-bar.module.css';
import {
  CorvaneAnimatedNavigationIcon,
  CorvaneBottomNavigationIcon,
} from './corvane-bottom-navigation-icon.tsx';
import type { NavigationIcon } from './navigation-icons.ts';

interface Destination {
  readonly label: string;
  readonly icon: NavigationIcon;
  readonly badgeCount?: number;
}

interface CorvaneBottomNavigationBarProps {
  destinations: readonly Destination[];
  /** -1 for none. */
  selectedIndex: number;
  /** Also when it is selected already. */
  onDestinationSelected: (index: number) => void;
  className?: string;
}

/** The frosted tab bar at the lower edge of the app. */
export function CorvaneBottomNavigationBar({
  destinations,
  selectedIndex,
  onDestinationSelected,
  className,
}: CorvaneBottomNavigationBarProps) {
  return (
    <nav className={clsx(styles.bar, className)} data-testid="bottomNavigationBar">
      {destinations.map(({ label, icon, badgeCount = 0 }, index) => {
        const selected = index === selectedIndex;
        const Icon = selected ? CorvaneAnimatedNavigationIcon : CorvaneBottomNavigationIcon;
        return (
          <CorvanePressable
            key={label}
            className={clsx(styles.item, selected && styles.selected)}
            onPressed={() => onDestinationSelected(index)}
            aria-current={selected ? 'page' : undefined}
          >
            <span className={styles.icon}>
              <CorvaneBadge count={badgeCount}>
                <Icon icon={icon} />
              </CorvaneBadge>
            </span>
            <span className={styles.label}>{label}</span>
          </CorvanePressable>
        );
      })}
    </nav>
  );
}
