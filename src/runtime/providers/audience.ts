import type { ListenerEvent } from './ref.ts';

const longestRenderMs = 30_000;

/** One listener's place in an audience. */
export interface Seat {
  /** A covered screen keeps its seat, but pauses. */
  pause(): void;
  resume(): void;
  leave(): void;
}

/** Everybody who needs one value, and why. */
export class Audience {
  readonly #notify: (event: ListenerEvent) => void;
  readonly #changed: () => void;
  #listening = 0;
  #active = 0;
  #holding = 0;
  #awaiting = 0;
  #expected?: () => void;

  /** `notify` is called with each event of a listener, `changed` with every change of the need. */
  constructor(notify: (event: ListenerEvent) => void, changed: () => void) {
    this.#notify = notify;
    this.#changed = changed;
  }

  /** Nobody needs the value. */
  get empty() {
    return this.#listening + this.#holding + this.#awaiting === 0;
  }

  /** Somebody wants to see the next value as soon as there can be one. */
  get eager() {
    return this.#active + this.#awaiting > 0;
  }

  /** Nobody listens, or only covered screens do. */
  get paused() {
    return this.#active === 0;
  }

  join(active = true): Seat {
    let isActive = false;
    const resume = () => {
      if (isActive) return;
      isActive = true;
      this.#active += 1;
      if (this.#active === 1) this.#notify('resumed');
      this.#changed();
    };
    const pause = () => {
      if (!isActive) return;
      isActive = false;
      this.#active -= 1;
      if (this.#active === 0) this.#notify('paused');
    };
    const leave = once(() => {
      this.#listening -= 1;
      this.#notify('removed');
      pause();
      this.#changed();
    });
    this.#listening += 1;
    if (active) resume();
    this.#notify('added');
    return { pause, resume, leave };
  }

  /** Keeps the value without listening. */
  hold(): () => void {
    this.#holding += 1;
    return once(() => {
      this.#holding -= 1;
      this.#changed();
    });
  }

  /**
   * Keeps a value that a render has read until its component has mounted: React renders in slices and twice, and
   * drops renders without notice, so that only a time limit finds those that come to nothing.
   */
  expectScreen() {
    this.#expected?.();
    const release = this.hold();
    const timer = setTimeout(release, longestRenderMs);
    this.#expected = () => {
      clearTimeout(timer);
      release();
    };
  }

  /** The component has mounted, and has taken its seat. */
  screenArrived() {
    this.#expected?.();
    this.#expected = undefined;
  }

  /** Keeps the value and has it made. */
  await(): () => void {
    this.#awaiting += 1;
    return once(() => {
      this.#awaiting -= 1;
      this.#changed();
    });
  }
}

function once(action: () => void): () => void {
  let done = false;
  return () => {
    if (done) return;
    done = true;
    action();
  };
}
