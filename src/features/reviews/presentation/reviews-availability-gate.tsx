/*
 * Puts a page of its own, with a bar and an empty state, in place of its children while reviews
 * are switched off. The children aren't mounted then, so their hooks don't run and start no
 * loading.
 */
import type { ReactNode } from 'react';
import { reviewsEnabledProvider } from '#features/client-features/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';

/** Shows a page about reviews while the backend has them switched on. */
export function ReviewsAvailabilityGate({ children }: { children: ReactNode }) {
  if (useValue(reviewsEnabledProvider)) return children;
  return (
    <CorvanePage appBar={<CorvaneAppBar title="评价" />}>
      <CorvaneEmpty fullPage title="评价暂未开放" />
    </CorvanePage>
  );
}
