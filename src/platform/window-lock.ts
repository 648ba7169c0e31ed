import { Broadcast } from '#runtime/broadcast.ts';

/**
 * Whether this window is the one that runs the app. Databases open exclusively and a session has no second
 * copy, so a second window stays `elsewhere` until the first closes or `takeOver` is called.
 */
type WindowLockState = 'waiting' | 'held' | 'elsewhere';

export interface WindowLock {
  readonly state: WindowLockState;
  /** Hears every change until the returned function is called. */
  listen(listener: (state: WindowLockState) => void): () => void;
  /** Makes this window the one. The other reloads, which frees its databases. */
  takeOver(): void;
}

/** A reloaded page may meet the lock of its former self for a moment. */
const timeoutMs = 300;

export function lockWindow(): WindowLock {
  let state: WindowLockState = 'waiting';
  const changes = new Broadcast<WindowLockState>();
  const become = (next: WindowLockState) => {
    state = next;
    changes.emit(next);
  };
  const hold = () => {
    become('held');
    return new Promise<never>(() => {});
  };
  // The lock is held for good, so its request only ever fails: when another window takes it.
  const lost = () => location.reload();

  navigator.locks.request('window', hold).catch(lost);
  setTimeout(() => {
    if (state === 'waiting') become('elsewhere');
  }, timeoutMs);

  return {
    get state() {
      return state;
    },
    listen: changes.listen,
    takeOver: () => {
      // Taking the lock from itself would reload this window, also when it is still on its way here.
      if (state !== 'elsewhere') return;
      become('waiting');
      navigator.locks.request('window', { steal: true }, hold).catch(lost);
    },
  };
}
