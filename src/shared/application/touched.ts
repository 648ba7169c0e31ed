import { useEffect, useState } from 'react';
import { ApiConnectionException } from '#api/client/errors.ts';
import { errorText } from '#core/errors/error-text.ts';
import {
  type AsyncValue,
  effectOf,
  type Provider,
  useProviders,
  valueKey,
} from '#runtime/providers/index.ts';

/*
 * How a page changes something that is saved as a whole, such as settings: it begins with what the backend has now, and
 * only what somebody touches on it is newer than that. The rest may have been changed meanwhile on another phone.
 *
 *   useLoadedAnew(areaProvider);
 *   const { content, touched, touch } = useTouched(area);
 *
 *   const saveArea = command('saveArea', {
 *     async send(ref, touched: Partial<Area>) {
 *       const areas = ref.read(areaRepository);
 *       return areas.save({ ...(await savedNow(() => areas.get())), ...touched });
 *     },
 *     …
 *   });
 */

/** Loads what an earlier page has left behind, or another one still shows. It is seen until the new value is there. */
export function useLoadedAnew(saved: Provider<AsyncValue<unknown>>) {
  const providers = useProviders();
  const [isKnown] = useState(() => providers.exists(saved));
  useEffect(() => {
    if (isKnown && !providers.read(saved).loading) providers.invalidate(saved);
  }, [providers, saved, isKnown]);
}

/**
 * What is saved, and over it what somebody has touched, which no later answer overwrites. A field that was set back counts
 * as touched: perhaps its other value has been sent, and only the answer got lost.
 */
export function useTouched<Saved extends object>(saved: Saved) {
  const [touched, setTouched] = useState<Partial<Saved>>({});
  return {
    content: { ...saved, ...touched },
    touched,
    touch: (part: Partial<Saved>) => setTouched((known) => ({ ...known, ...part })),
    /** What was saved counts as untouched from then on, but for what was touched again meanwhile. */
    forget: (sent: Partial<Saved>) =>
      setTouched((known) => {
        const newer = Object.entries(known).filter(([name, value]) => value !== sent[name as keyof Saved]);
        return Object.fromEntries(newer) as Partial<Saved>;
      }),
  };
}

/** Whether the backend has it like this already, so that there is nothing to save. */
export const isSaved = <Saved extends object>(saved: Saved, touched: Partial<Saved>) =>
  (Object.keys(touched) as (keyof Saved)[]).every(
    (name) => valueKey(touched[name]) === valueKey(saved[name]),
  );

/**
 * What the backend has at this moment, for the `send` of a command that replaces all of it. What another phone saves
 * between this answer and that request is still lost: the backend takes no revision by which it could refuse.
 */
export async function savedNow<Saved>(read: () => Promise<Saved>): Promise<Saved> {
  try {
    return await read().catch((error) => {
      // Leaving a Wi-Fi breaks a connection, and the next one works. Whoever has waited for a time-out waits no longer.
      if (error instanceof ApiConnectionException) return read();
      throw error;
    });
  } catch (error) {
    if (effectOf(error) !== 'unknown') throw error;
    // Nothing was sent yet, so nobody needs to wonder what became of it.
    throw new ApiConnectionException(errorText(error), { cause: error, effect: 'none' });
  }
}
