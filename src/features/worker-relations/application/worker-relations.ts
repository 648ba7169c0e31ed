import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { unfollowAccount } from '#features/content/providers.ts';
import { homeServiceLocationProvider, servicePlaceAt } from '#features/home/providers.ts';
import { customerWorkerRepositoryProvider } from '#features/workers/providers.ts';
import { family, notifier } from '#runtime/providers/index.ts';
import type { ListPage } from '#shared/application/paginated-list-controller.ts';
import { PaginatedListNotifier } from '#shared/application/paginated-list-notifier.ts';

/** The technicians whom a customer follows, or those whose pages they have opened. */
export type WorkerRelationKind = 'following' | 'history';

export interface WorkerRelationEntry {
  readonly worker: CustomerWorkerModel;
  /** When the customer began to follow them, or looked at them last. */
  readonly occurredAt: Date;
}

export class WorkerRelationsController extends PaginatedListNotifier<WorkerRelationEntry> {
  readonly #kind: WorkerRelationKind;

  constructor(kind: WorkerRelationKind) {
    super();
    this.#kind = kind;
  }

  override build() {
    // Distances are those from there.
    this.ref.watch(homeServiceLocationProvider, (location) => location?.queryKey);
    return super.build();
  }

  protected async fetchPage(page: number): Promise<ListPage<WorkerRelationEntry>> {
    const { ref } = this;
    const repository = ref.read(customerWorkerRepositoryProvider);
    const place = servicePlaceAt(ref.read(homeServiceLocationProvider));
    if (this.#kind === 'following') {
      const { items, total } = await repository.listFollowing(page, place);
      return { items: items.map(({ worker, followedAt }) => ({ worker, occurredAt: followedAt })), total };
    }
    const { items, total } = await repository.listViewHistory(page, place);
    return { items: items.map(({ worker, lastViewedAt }) => ({ worker, occurredAt: lastViewedAt })), total };
  }

  protected itemKey({ worker }: WorkerRelationEntry) {
    return worker.workerNo;
  }

  /** The row stays until the backend has agreed. */
  async end({ accountId, workerNo }: CustomerWorkerModel): Promise<void> {
    const { ref } = this;
    if (this.#kind === 'following') await unfollowAccount(ref, accountId);
    else await ref.read(customerWorkerRepositoryProvider).deleteViewHistory(workerNo);
    if (ref.alive) this.remove(workerNo);
  }

  async clearHistory(): Promise<void> {
    const { ref } = this;
    await ref.read(customerWorkerRepositoryProvider).clearViewHistory();
    if (ref.alive) this.show({ items: [], total: 0, page: 1 });
  }
}

export const workerRelationsProvider = family((kind: WorkerRelationKind) =>
  notifier('workerRelations', () => new WorkerRelationsController(kind), { retry: false }),
);
