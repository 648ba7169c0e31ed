import { host } from '#platform/host/index.ts';
import { provider } from '#runtime/providers/index.ts';

/** Calls the listener whenever the network has come back, until the returned function is called. */
export type NetworkRecoveryEvents = (listener: () => void) => () => void;

/** The phone has a network again. An error of the host's channel counts as a signal too: one try too many does no harm. */
export const phoneNetworkEvents: NetworkRecoveryEvents = (listener) =>
  host.events(
    'cn.kestrafe.customer/network_recovery',
    () => listener(),
    () => listener(),
  );

/** Whoever failed for want of an answer tries again then. The app adds the returns of the backend. */
export const networkRecoveryEventsProvider = provider('networkRecoveryEvents', () => phoneNetworkEvents, {
  keep: true,
});
