import { AsyncValue } from './async-value.ts';
import type { Build } from './provider.ts';

/** Publishes that a load runs, beside the value so far. */
export function beginLoading<T>(build: Build<AsyncValue<T>>): AsyncValue<T> {
  const state = sofar(build).toLoading();
  build.publish(state);
  return state;
}

/** The value so far beside the error, which may be tried again. */
export function failure<T>(build: Build<AsyncValue<T>>, error: unknown): AsyncValue<T> {
  return sofar(build).toFailed(error, build.retryAfter(error));
}

/** Runs a load and publishes each of its steps. */
export function load<T>(build: Build<AsyncValue<T>>, start: () => T | Promise<T>): AsyncValue<T> {
  beginLoading(build);
  try {
    const result = start();
    if (!(result instanceof Promise)) return AsyncValue.of(result);
    build.finishWith(result.then(AsyncValue.of<T>, (error) => failure(build, error)));
    return sofar(build);
  } catch (error) {
    return failure(build, error);
  }
}

function sofar<T>(build: Build<AsyncValue<T>>): AsyncValue<T> {
  return build.state ?? AsyncValue.loading<T>();
}
