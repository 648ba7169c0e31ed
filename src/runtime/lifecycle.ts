import { host, type LifecycleState } from '#platform/host/index.ts';
import { Broadcast } from './broadcast.ts';

export type { LifecycleState };

let state: LifecycleState = 'resumed';
const changes = new Broadcast<LifecycleState>();

/**
 * Whether the person sees the app: `resumed`, `inactive` (something of the system lies above it) or `paused`.
 * A source for a provider, and for the few long-lived objects outside of one.
 */
export const lifecycle = {
  get state(): LifecycleState {
    return state;
  },

  /** Hears every change until the returned function is called. */
  listen: changes.listen,
};

function become(next: LifecycleState): void {
  if (next === state) return;
  state = next;
  changes.emit(next);
}

host.events('cn.kestrafe.customer/platform/surroundings', ({ lifecycle: next }) => become(next));
// A push can start the app out of sight. A host that doesn't say so has it in the foreground.
host.invoke('cn.kestrafe.customer/platform', 'getSurroundings').then(
  ({ lifecycle: next }) => become(next),
  () => undefined,
);
