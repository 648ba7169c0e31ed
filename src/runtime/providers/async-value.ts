/** How a screen answers to each side of an `AsyncValue`. */
interface AsyncCases<T, R> {
  value: (value: T) => R;
  error: (error: unknown) => R;
  loading: () => R;
}

/**
 * What is known of a load: its value, its error and whether it runs, side by side. A reload or a failure keeps
 * the old value, so a screen goes on showing it.
 *
 * ```tsx
 * useValue(ordersProvider).match({
 *   value: (orders) => <OrderList orders={orders} />,
 *   error: (error) => <ErrorView error={error} />,
 *   loading: () => <Loading />,
 * })
 * ```
 */
export class AsyncValue<T> {
  /** The newest value; it outlives a reload and a failure. */
  readonly value: T | undefined;
  /** Distinguishes a value that is itself undefined from none. */
  readonly hasValue: boolean;
  /** Why the last try failed; gone as soon as one succeeds. */
  readonly error: unknown;
  readonly hasError: boolean;
  /** A try is running. */
  readonly loading: boolean;
  /** The error isn't final: another try follows by itself, or runs already. */
  readonly retrying: boolean;

  private constructor(parts: Parts<T>) {
    this.value = parts.value;
    this.hasValue = parts.hasValue;
    this.error = parts.error;
    this.hasError = parts.hasError;
    this.loading = parts.loading;
    this.retrying = parts.retrying;
  }

  static of<T>(value: T): AsyncValue<T> {
    return new AsyncValue({ ...nothing, value, hasValue: true });
  }

  static loading<T>(): AsyncValue<T> {
    return new AsyncValue<T>({ ...nothing, loading: true });
  }

  static failed<T>(error: unknown): AsyncValue<T> {
    return new AsyncValue<T>({ ...nothing, error, hasError: true });
  }

  /** Another value beside what is known of the last try and the next one. */
  withValue(value: T): AsyncValue<T> {
    return new AsyncValue({ ...this, value, hasValue: true });
  }

  /** The same, while a new try runs. */
  toLoading(): AsyncValue<T> {
    return this.loading ? this : new AsyncValue({ ...this, loading: true });
  }

  /** The same value beside the error of the try that just failed. */
  toFailed(error: unknown, retrying = false): AsyncValue<T> {
    return new AsyncValue({ ...this, error, hasError: true, loading: false, retrying });
  }

  /** Picks what to show in the usual order: a value beats an error, an error beats loading. */
  match<R>(cases: AsyncCases<T, R>): R {
    if (this.hasValue) return cases.value(this.value as T);
    return this.hasError ? cases.error(this.error) : cases.loading();
  }
}

type Parts<T> = Pick<AsyncValue<T>, 'value' | 'hasValue' | 'error' | 'hasError' | 'loading' | 'retrying'>;

const nothing = {
  value: undefined,
  hasValue: false,
  error: undefined,
  hasError: false,
  loading: false,
  retrying: false,
};
