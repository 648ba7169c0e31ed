import { type ReactNode, useEffect, useState } from 'react';
import { RouteBoundary } from '#runtime/navigation/index.ts';
import { ListenerActivity } from '#runtime/providers/index.ts';

/** What a tab shows: made when it is first seen, and kept afterwards. Out of view it draws nothing new. */
export function TabContent({ isInView, children }: { isInView: boolean; children: ReactNode }) {
  const [wasSeen, setSeen] = useState(isInView);
  useEffect(() => {
    if (isInView) setSeen(true);
  }, [isInView]);
  return (
    <ListenerActivity active={isInView}>
      {(isInView || wasSeen) && <RouteBoundary>{children}</RouteBoundary>}
    </ListenerActivity>
  );
}
