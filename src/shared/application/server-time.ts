import { ServerClock } from '#api/client/server-clock.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import { provider } from '#runtime/providers/index.ts';

/**
 * The backend's time, renewed at the turn of each second by one timer for every countdown on the screen. The timer
 * rests while nobody looks: what only covered pages watch isn't rebuilt. A screen that selects renders only when its
 * answer changes.
 *
 *     const isOver = useValue(serverTimeProvider, (now) => now >= deadline);
 */
export const serverTimeProvider = provider('serverTime', (ref) => {
  const renew = () => ref.invalidateSelf();
  const now = ServerClock.instance.now();
  if (lifecycle.state !== 'paused') {
    const turn = setTimeout(renew, 1000 - now.getMilliseconds());
    ref.onDispose(() => clearTimeout(turn));
  }
  ref.onDispose(ServerClock.instance.subscribe(renew));
  ref.onDispose(lifecycle.listen(renew));
  return now;
});
