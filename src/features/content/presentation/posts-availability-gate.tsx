import type { ReactNode } from 'react';
import { postsEnabledProvider } from '#features/client-features/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';

/** Around every page with posts: the backend may switch them off at any time. */
export function PostsAvailabilityGate({ children }: { children: ReactNode }) {
  if (useValue(postsEnabledProvider)) return children;
  return (
    <CorvanePage appBar={<CorvaneAppBar title="动态" />} backgroundColor="surface">
      <CorvaneEmpty fullPage type="activity" title="动态暂未开放" />
    </CorvanePage>
  );
}
