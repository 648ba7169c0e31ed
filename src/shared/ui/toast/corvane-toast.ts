import { Broadcast } from '#runtime/broadcast.ts';

export type CorvaneToastType = 'success' | 'info' | 'error';

export interface Toast {
  /** The same words said again are another toast. */
  readonly id: number;
  readonly message: string;
  readonly type: CorvaneToastType;
  readonly durationMs: number;
}

interface ToastOptions {
  type?: CorvaneToastType;
  durationMs?: number;
}

let count = 0;
let current: Toast | undefined;
const changes = new Broadcast();

function publish(toast: Toast | undefined) {
  current = toast;
  changes.emit();
}

/**
 * A short message above everything, which goes by itself and takes no touch. Only one is seen at a time: a new one takes
 * the place of the last at once.
 *
 *     CorvaneToast.success('已保存');
 */
export const CorvaneToast = {
  /** Says nothing if there is nothing to say. */
  show(message: string, { type = 'info', durationMs = 1800 }: ToastOptions = {}) {
    if (message.trim()) publish({ id: ++count, message, type, durationMs });
  },

  success(message: string) {
    CorvaneToast.show(message, { type: 'success' });
  },

  info(message: string, durationMs = 1800) {
    CorvaneToast.show(message, { durationMs });
  },

  /** Stays a little longer than the others. */
  error(message: string, durationMs = 2400) {
    CorvaneToast.show(message, { type: 'error', durationMs });
  },

  /** Takes the toast away without letting it fade. */
  dismiss() {
    publish(undefined);
  },
};

/** For the view that draws the toast. */
export const shownToast = {
  get: () => current,
  subscribe: changes.listen,
  /** Ends this very toast, if no newer one has taken its place. */
  end(toast: Toast) {
    if (toast === current) publish(undefined);
  },
};
