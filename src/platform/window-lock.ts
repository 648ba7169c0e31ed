/**
 * Lets one window at a time run the app: its databases open exclusively and a session has no second copy.
 *
 * `waiting`: not known yet. `held`: this window is the one. `elsewhere`: another window is; `takeOver` makes it
 * this one. `lost`: another window has taken over, and this one must be loaded anew to run again.
 */
export type WindowLockState = 'waiting' | 'held' | 'elsewhere' | 'lost';

export interface WindowLock {
  readonly state: WindowLockState;
  listen(listener: (state: WindowLockState) => void): () => void;
  takeOver(): void;
}

export function lockWindow(name = 'window'): WindowLock {
  let state: WindowLockState = 'waiting';
  const listeners = new Set<(state: WindowLockState) => void>();
  const become = (next: WindowLockState) => {
    state = next;
    for (const listener of [...listeners]) listener(next);
  };

  const hold = () => {
    become('held');
    return new Promise(() => {});
  };
  const request = (options: LockOptions) => {
    // It ends only when another window steals the lock.
    navigator.locks
      .request(name, options, (lock) => (lock ? hold() : become('elsewhere')))
      .catch(() => become('lost'));
  };
  request({ ifAvailable: true });

  return {
    get state() {
      return state;
    },
    listen(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    takeOver: () => request({ steal: true }),
  };
}
