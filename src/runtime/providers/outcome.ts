import { AsyncValue } from './async-value.ts';
import { ProviderError } from './provider-error.ts';

/** Follows the states of a load and returns the result of its running or last try as a promise. */
export class Outcome {
  /** Rises whenever there is another result to wait for. */
  attempt = 0;
  #running?: { result: Promise<unknown>; settle: (result: Promise<unknown>) => void };

  /** Hears of each new state. */
  follow(next: unknown, previous: unknown) {
    const endsTry = previous instanceof AsyncValue && previous.loading;
    if (!endsTry) this.attempt += 1;
    if (next instanceof AsyncValue && !next.loading) this.#settle(next);
  }

  /** The result of the try that `state` belongs to. */
  of<T>(state: AsyncValue<T>): Promise<T> {
    if (!state.loading) return resultOf(state);
    this.#running ??= pending();
    return this.#running.result as Promise<T>;
  }

  /** Nothing more will come: the value was disposed. */
  abandon(name: string) {
    if (this.#running) this.#settle(AsyncValue.failed(new ProviderError(`${name} was disposed`)));
  }

  #settle(state: AsyncValue<unknown>) {
    this.#running?.settle(resultOf(state));
    this.#running = undefined;
  }
}

function resultOf<T>(state: AsyncValue<T>): Promise<T> {
  return state.hasError ? Promise.reject(state.error) : Promise.resolve(state.value as T);
}

function pending() {
  let settle: (result: Promise<unknown>) => void = () => {};
  const result = new Promise<unknown>((resolve) => {
    settle = resolve;
  });
  return { result: optional(result), settle };
}

/** Nobody has to wait for a result: the state holds a failure too. */
export function optional<T>(result: Promise<T>): Promise<T> {
  result.catch(() => {});
  return result;
}
