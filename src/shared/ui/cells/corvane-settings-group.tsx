import { Children, Fragment, type ReactNode } from 'react';
import { CorvaneInsetDivider } from '../surfaces/corvane-divider.tsx';
import { CorvaneSurfaceCard } from '../surfaces/corvane-surface-card.tsx';

/** Rows of settings that belong together, with a line between each two that starts beneath their titles. */
export function CorvaneSettingsGroup({ children }: { children: ReactNode }) {
  return (
    <CorvaneSurfaceCard flat>
      {Children.toArray(children).map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows carry keys of their own
        <Fragment key={place}>
          {place > 0 && <CorvaneInsetDivider indent={60} endIndent={16} />}
          {row}
        </Fragment>
      ))}
    </CorvaneSurfaceCard>
  );
}
