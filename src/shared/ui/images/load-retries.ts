import type { lifecycle } from '#runtime/lifecycle.ts';

const delays = [2000, 5000, 10_000];

/**
 * Tries a failed picture again after 2, 5 and 10 seconds, and at once whenever the person comes back to the app,
 * which allows three more tries. Nothing is loaded while the app is out of sight.
 */
export class LoadRetries {
  readonly #lifecycle: Pick<typeof lifecycle, 'state' | 'listen'>;
  readonly #tryAgain: () => void;
  readonly #stopListening: () => void;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #failed = false;
  #used = 0;

  constructor(appLifecycle: Pick<typeof lifecycle, 'state' | 'listen'>, tryAgain: () => void) {
    this.#lifecycle = appLifecycle;
    this.#tryAgain = tryAgain;
    this.#stopListening = appLifecycle.listen((state) => {
      if (state !== 'resumed' || !this.#failed) return;
      this.#used = 0;
      this.#retry();
    });
  }

  fail(): void {
    this.#failed = true;
    const delay = delays[this.#used];
    if (this.#timer !== undefined || delay === undefined) return;
    this.#used += 1;
    this.#timer = setTimeout(() => this.#retry(), delay);
  }

  close(): void {
    clearTimeout(this.#timer);
    this.#stopListening();
  }

  #retry(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    if (this.#lifecycle.state !== 'resumed') return;
    this.#failed = false;
    this.#tryAgain();
  }
}
