import type { ReactNode } from 'react';
import { CorvaneDividedRows } from '../surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '../surfaces/corvane-surface-card.tsx';

/** Rows of settings that belong together, with a line between each two that starts beneath their titles. */
export function CorvaneSettingsGroup({ children }: { children: ReactNode }) {
  return (
    <CorvaneSurfaceCard radius={0}>
      <CorvaneDividedRows indent={60}>{children}</CorvaneDividedRows>
    </CorvaneSurfaceCard>
  );
}
