import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { type Color, cssColor } from '../theme/color.ts';
import styles from './corvane-app-bar.module.css';

interface CorvaneAppBarProps {
  title?: ReactNode;
  /** What is shown at the start: the way back on every page but the first; `null` for nothing. */
  leading?: ReactNode;
  actions?: ReactNode;
  /** A second row, such as tabs. */
  bottom?: ReactNode;
  /** `start` gives the title all the room between leading and actions. */
  titleAlignment?: 'center' | 'start';
  backgroundColor?: Color;
  foregroundColor?: Color;
  className?: string;
}

/** The bar at the top of a page: `<CorvaneAppBar title="我的订单" />`. */
export function CorvaneAppBar({
  title,
  leading = <BackButton />,
  actions,
  bottom,
  titleAlignment = 'center',
  backgroundColor,
  foregroundColor,
  className,
}: CorvaneAppBarProps) {
  return (
    <header
      className={clsx(styles.bar, className)}
      style={{ backgroundColor: cssColor(backgroundColor), color: cssColor(foregroundColor) }}
    >
      <div className={clsx(styles.toolbar, titleAlignment === 'start' && styles.titleAtStart)}>
        <div className={styles.leading}>{leading}</div>
        {typeof title === 'string' ? (
          <CorvaneText as="h1" maxLines={1}>
            {title}
          </CorvaneText>
        ) : (
          <div className={styles.title}>{title}</div>
        )}
        <div className={styles.actions}>{actions}</div>
      </div>
      {bottom}
    </header>
  );
}

function BackButton() {
  const route = useRoute();
  if (route.isFirst()) return null;
  return (
    <CorvaneIconButton
      icon="back"
      size="large"
      color="currentColor"
      semanticLabel="返回"
      onPressed={() => void route.back()}
    />
  );
}
