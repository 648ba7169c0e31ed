import { useEffect, useEffectEvent, useState } from 'react';

interface Loaded<T> {
  readonly value?: T | undefined;
  readonly hasFailed?: true;
}

/**
 * Loads something once, unless it is known already. After a failure the person decides whether to try again, by
 * `retry`.
 */
export function useLoaded<T>(load: () => Promise<T>, known?: () => T | undefined) {
  const [loaded, setLoaded] = useState<Loaded<T>>(() => ({ value: known?.() }));
  const [attempt, setAttempt] = useState(0);
  const start = useEffectEvent(load);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt loads once
  useEffect(() => {
    if (loaded.value !== undefined) return;
    let isWanted = true;
    const show = (outcome: Loaded<T>) => isWanted && setLoaded(outcome);
    start().then(
      (value) => show({ value }),
      () => show({ hasFailed: true }),
    );
    return () => {
      isWanted = false;
    };
  }, [attempt]);

  const retry = () => {
    setLoaded({});
    setAttempt(attempt + 1);
  };
  return { ...loaded, retry };
}
