import {
  AsyncNotifier,
  AsyncValue,
  type NotifierProvider,
  notifier,
  type Providers,
  type Ref,
} from '#runtime/providers/index.ts';

/** Something that is loaded as a whole, and that every change of it is answered with as a whole. */
class AnsweredRecord<T> extends AsyncNotifier<T> {
  readonly #load: (ref: Ref) => Promise<T>;

  constructor(load: (ref: Ref) => Promise<T>) {
    super();
    this.#load = load;
  }

  build() {
    return this.#load(this.ref);
  }

  take(answer: T) {
    const { loading } = this.state;
    this.state = loading ? AsyncValue.of(answer).toLoading() : AsyncValue.of(answer);
    // That load may have read what was there before the change.
    if (loading) this.ref.invalidateSelf();
  }
}

/**
 * Settings that show as the backend has them, as soon as a change is answered: no second request could fail and leave the
 * old ones on the screen.
 *
 * ```ts
 * const areaProvider = answeredRecord('area', (ref) => ref.watch(areaRepository).get());
 * const saveArea = command('saveArea', { …, renew: (ref, _, answer) => showAnswer(ref, areaProvider, answer) });
 * ```
 */
export const answeredRecord = <T>(name: string, load: (ref: Ref) => Promise<T>) =>
  notifier(name, () => new AnsweredRecord(load));

/** Without an answer the record is loaded again. */
export async function showAnswer<T>(
  providers: Providers,
  record: NotifierProvider<AnsweredRecord<T>>,
  answer: T | undefined,
) {
  if (answer === undefined) await providers.refresh(record);
  else if (providers.exists(record)) providers.notifier(record).take(answer);
}
