import {
  unstable_cancelCallback as cancelCallback,
  unstable_ImmediatePriority as ImmediatePriority,
  unstable_scheduleCallback as scheduleCallback,
} from 'scheduler';

/**
 * Runs an action before the next picture or in the next task, whichever comes first; returns the way to call it off.
 * It waits in React's own queue, so that it gets its turn between the slices of a long render.
 */
export function runSoon(action: () => void): () => void {
  const cancel = () => {
    cancelCallback(task);
    if (frame !== undefined) cancelAnimationFrame(frame);
  };
  const run = () => {
    cancel();
    action();
  };
  const task = scheduleCallback(ImmediatePriority, run);
  // Not in Node, and never in a hidden page.
  const frame = typeof requestAnimationFrame === 'function' ? requestAnimationFrame(run) : undefined;
  return cancel;
}
