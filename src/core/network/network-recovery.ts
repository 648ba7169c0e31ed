import { host } from '#platform/host/index.ts';
import { provider } from '#runtime/providers/index.ts';

/** Calls the listener whenever the network has come back, until the returned function is called. */
export type NetworkRecoveryEvents = (listener: () => void) => () => void;

/** An error of the host's channel counts as a signal too: one try too many does no harm. */
export const networkRecoveryEventsProvider = provider<NetworkRecoveryEvents>(
  'networkRecoveryEvents',
  () => (listener) =>
    host.events(
      'cn.kestrafe.customer/network_recovery',
      () => listener(),
      () => listener(),
    ),
  { keep: true },
);
