import { customerOrderRepositoryProvider } from '#features/orders/providers.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';

/** What the customer has asked of technicians before. */
export class CustomerOrderRemarkController extends AsyncNotifier<readonly string[]> {
  #isBusy = false;
  /** From a change that came in while the list was loading: it is newer. */
  #latest?: readonly string[];

  async build() {
    this.#isBusy = false;
    this.#latest = undefined;
    const loading = this.ref.watch(customerOrderRepositoryProvider).remarkHistory();
    return loading.then(
      (loaded) => this.#latest ?? loaded,
      (error) => {
        if (this.#latest) return this.#latest;
        throw error;
      },
    );
  }

  /** Adds a remark to the list, or removes it. False: another change is running. */
  async editHistory(remark: string, remove: boolean): Promise<boolean> {
    if (this.#isBusy) return false;
    const { ref } = this;
    this.#isBusy = true;
    try {
      const remarks = await ref.read(customerOrderRepositoryProvider).remarkHistory({ remark, remove });
      if (!ref.alive) return false;
      this.#latest = remarks;
      this.state = AsyncValue.of(remarks);
      return true;
    } finally {
      if (ref.alive) this.#isBusy = false;
    }
  }
}

export const customerOrderRemarksProvider = notifier(
  'customerOrderRemarks',
  () => new CustomerOrderRemarkController(),
  { retry: false },
);
