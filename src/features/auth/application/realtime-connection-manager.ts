import type { RealtimeConnectionManager } from '#api/realtime/realtime-connection-manager.ts';
import { provider } from '#runtime/providers/index.ts';

/** The application's one realtime connection; whoever follows the account binds it to the one that is signed in. */
export const realtimeConnectionManagerProvider = provider<RealtimeConnectionManager | undefined>(
  'realtimeConnectionManager',
  () => undefined,
  { keep: true },
);
