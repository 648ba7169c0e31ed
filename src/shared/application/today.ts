import { lifecycle } from '#runtime/lifecycle.ts';
import { provider } from '#runtime/providers/index.ts';
import { dateText } from '#shared/format/dates.ts';

/**
 * The date of today. An app may stay open for days, and what has come at 09:07 is not from today then: whatever writes
 * dates by their distance watches this.
 */
export const todayProvider = provider('today', (ref) => {
  const now = new Date();
  const midnight = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1);
  const turn = setTimeout(() => ref.invalidateSelf(), midnight.getTime() - now.getTime());
  ref.onDispose(() => clearTimeout(turn));
  // No timer runs while the phone sleeps.
  ref.onDispose(lifecycle.listen(() => ref.invalidateSelf()));
  return dateText(now);
});
