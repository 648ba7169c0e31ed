import { use, useRef, useState } from 'react';
import { IsTopContext } from '#runtime/navigation/index.ts';
import { type AttemptOptions, useAttempt } from './use-attempt.ts';

/**
 * What a button does: one run at a time, of which `useAttempt` tells what became. It may ask first: while its question or its
 * sheet lies over the page it is no work yet, so `isBusy` is false and the button stays as it is.
 *
 * ```tsx
 * const remove = useAction(async () => {
 *   await deletePhoto(providers, photo.id);
 *   return { success: '照片已删除' };
 * });
 * <CorvaneButton label="删除" loading={remove.isBusy} onPressed={remove.run} />
 * ```
 */
export function useAction<Parts extends readonly unknown[]>(
  action: (...parts: Parts) => Promise<unknown>,
  showFailure?: (error: unknown) => void,
  options?: AttemptOptions,
) {
  const attempt = useAttempt(showFailure, options);
  const [isRunning, setRunning] = useState(false);
  // The button may not have been drawn as busy yet when a second tap comes.
  const hasBegun = useRef(false);

  /** Resolves to whether the action went through. */
  const run = async (...parts: Parts): Promise<boolean> => {
    if (hasBegun.current) return false;
    hasBegun.current = true;
    setRunning(true);
    try {
      return await attempt(() => action(...parts));
    } finally {
      hasBegun.current = false;
      setRunning(false);
    }
  };
  return {
    run,
    // Asked only while it runs: or each page that opens above would draw every button anew.
    isBusy: isRunning && use(IsTopContext),
    /** From the press on. */
    isRunning,
  };
}
