import type { ReactNode } from 'react';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';

/** The card of the invitation pages. Their warm ground shines through a little. */
export const CorvaneInvitationCard = ({ children, padding }: { children: ReactNode; padding?: number }) => (
  <CorvaneSurfaceCard radius={15} color="rgb(255 255 255 / 95%)" padding={padding}>
    {children}
  </CorvaneSurfaceCard>
);
