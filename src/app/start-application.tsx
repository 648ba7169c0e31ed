import type { ReactNode } from 'react';
import type { AppConfig } from '#core/config/app-config.ts';
import { Container, DroppedRun, ProviderScope } from '#runtime/providers/index.ts';
import { bindingsFor } from './composition/index.ts';
import { CustomerApp } from './customer-app.tsx';

/** What somebody has begun comes to nothing when they sign out. Where nobody waits for it, nobody needs to know. */
function ignoreDroppedRuns() {
  addEventListener('unhandledrejection', (event) => {
    if (event.reason instanceof DroppedRun) event.preventDefault();
  });
  // A page that moves out may still be scrolled.
  addEventListener('error', (event) => {
    if (event.error instanceof DroppedRun) event.preventDefault();
  });
}

/** Creates the real app. Called once the person has agreed, and again if that failed. */
export async function startApplication(config: AppConfig): Promise<ReactNode> {
  // The browser would fetch them with the first price, which nobody could read until then.
  document.fonts.forEach((font) => void font.load().catch(() => {}));
  ignoreDroppedRuns();
  return (
    <ProviderScope container={new Container(bindingsFor(config))}>
      <CustomerApp />
    </ProviderScope>
  );
}
