import { lifecycle } from '#runtime/lifecycle.ts';
import type { Ref } from '#runtime/providers/index.ts';

const longAbsenceMs = 5 * 60_000;

/**
 * Loads again when the person comes back to the app after some minutes. For what others change without a word to us,
 * such as when a technician is free.
 */
export function refreshAfterAbsence(ref: Ref) {
  let leftAt: number | undefined;
  const follow = (state: string) => {
    if (state !== 'resumed') {
      leftAt ??= Date.now();
      return;
    }
    const isLong = leftAt !== undefined && Date.now() - leftAt >= longAbsenceMs;
    leftAt = undefined;
    if (isLong) ref.invalidateSelf();
  };
  ref.onDispose(lifecycle.listen(follow));
}
