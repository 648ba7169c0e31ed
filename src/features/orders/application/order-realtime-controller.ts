import type { OrderRealtimeChangeModel } from '#api/realtime/order-realtime-change-model.ts';
import { workerOrderAlertProvider } from '#core/alerts/worker-order-alert.ts';
import { authProvider } from '#features/auth/providers.ts';
import { Notifier, notifier, type Provider, type Ref } from '#runtime/providers/index.ts';
import {
  customerOrderRealtimeRepositoryProvider,
  type OrderRealtimeRepository,
  workerOrderRealtimeRepositoryProvider,
} from '../domain/order-realtime-repository.ts';

/** The latest update of one role's orders. */
export interface OrderRealtimeState {
  /** What has happened to an order. */
  readonly change?: OrderRealtimeChangeModel;
  /** Orders may have changed unheard, because there was no connection: load again whatever is shown. */
  readonly reconnected: boolean;
  /** Grows with each update, so that two alike still differ. */
  readonly sequence: number;
}

/** Hears of changes as long as somebody listens. A lost connection comes back by itself. */
class OrderRealtimeController extends Notifier<OrderRealtimeState> {
  readonly #port: Provider<OrderRealtimeRepository>;

  constructor(port: Provider<OrderRealtimeRepository>) {
    super();
    this.#port = port;
  }

  override build(): OrderRealtimeState {
    const { ref, repository } = this;
    if (ref.watch(authProvider, ({ session }) => session)) {
      ref.onDispose(repository.changes.listen((change) => this.receive(change)));
      ref.onDispose(repository.ready.listen(() => this.#publish({ reconnected: true })));
      ref.onDispose(() => repository.disconnect());
      this.#connect();
    }
    const earlier: OrderRealtimeState | undefined = this.state;
    return { reconnected: true, sequence: earlier ? earlier.sequence + 1 : 0 };
  }

  /** For the return of the app to the foreground. What happened meanwhile is asked for whether there is a connection or not. */
  resume() {
    this.#connect();
    this.#publish({ reconnected: true });
  }

  protected get repository() {
    return this.ref.read(this.#port);
  }

  protected receive(change: OrderRealtimeChangeModel) {
    this.#publish({ change, reconnected: false });
  }

  #publish(update: Omit<OrderRealtimeState, 'sequence'>) {
    this.state = { ...update, sequence: this.state.sequence + 1 };
  }

  #connect() {
    try {
      this.repository.connect();
    } catch (error) {
      console.warn('Changes of orders do not arrive', error);
    }
  }
}

/** Alerts the technician at once, and confirms that to the server, which then needs no push for it. */
export class WorkerOrderRealtimeController extends OrderRealtimeController {
  protected override receive(change: OrderRealtimeChangeModel) {
    super.receive(change);
    this.#alert(change);
  }

  async #alert(change: OrderRealtimeChangeModel) {
    const { ref, repository } = this;
    const alerted = await ref.read(workerOrderAlertProvider).post(change, repository.serverTimeMs);
    if (alerted && ref.alive) repository.confirmWorkerAlert(change.eventId);
  }
}

export const customerOrderRealtimeProvider = notifier(
  'customerOrderRealtime',
  () => new OrderRealtimeController(customerOrderRealtimeRepositoryProvider),
);

export const workerOrderRealtimeProvider = notifier(
  'workerOrderRealtime',
  () => new WorkerOrderRealtimeController(workerOrderRealtimeRepositoryProvider),
);

/** For numbers that any update may change: counts them once more after those that come while a count is under way. */
export function countedAfterNews<T>(
  ref: Ref,
  news: Provider<OrderRealtimeState>,
  count: Promise<T>,
): Promise<T> {
  const countAgain = () => ref.invalidateSelf();
  ref.listen(news, () => void count.then(countAgain, countAgain));
  return count;
}
