import type { ReactNode } from 'react';
import { CorvaneSurfaceCard } from '../surfaces/corvane-surface-card.tsx';
import styles from './corvane-location-panels.module.css';

interface PanelProps {
  children: ReactNode;
}

/** Sets off what it holds by a breath of yellow. */
export const CorvaneLocationPanel = ({ children }: PanelProps) => (
  <div className={styles.tinted}>{children}</div>
);

/** The raised card that holds settings about places. */
export const CorvaneLocationSettingsCard = ({ children }: PanelProps) => (
  <CorvaneSurfaceCard padding={16} radius={20} className={styles.raised}>
    {children}
  </CorvaneSurfaceCard>
);
