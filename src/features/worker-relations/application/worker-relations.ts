/*
 * Keeps the two paged lists of technicians, followed and viewed, and the actions that remove from
 * them. One controller serves both kinds: fetchPage picks the endpoint and turns its date field
 * into occurredAt, so that the rest works on one entry shape. forgetViews and unfollow first
 * change the backend and then call takeOut, which edits the list in place without loading it
 * again.
 */
import { unlessGone } from '#api/client/errors.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { customerWorkerRepositoryProvider } from '#api/endpoints.ts';
import { setFollowing } from '#features/content/providers.ts';
import { homeServiceLocationProvider, servicePlaceAt } from '#features/service-location/providers.ts';
import { command, family, notifier, type Providers } from '#runtime/providers/index.ts';
import type { ListPage } from '#shared/application/paginated-list.ts';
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

  /**
   * Selecting only queryKey starts the list over when that key changes, not on every change to the
   * location. fetchPage can then read the location without watching it.
   */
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

  /**
   * The same number that take() passes to remove(), so both must go on using workerNo.
   */
  readonly itemKey = ({ worker }: WorkerRelationEntry) => worker.workerNo;

  /** Takes one technician out of the list, or all of them. */
  take(workerNo?: string) {
    // Total and page are set along with the items, so the list doesn't go on counting entries that
    // are gone.
    if (workerNo === undefined) this.showChange({ items: [], total: 0, page: 1 });
    else this.remove(workerNo);
  }
}

/**
 * Each kind has its own list and paging state.
 */
export const workerRelationsProvider = family((kind: WorkerRelationKind) =>
  notifier('workerRelations', () => new WorkerRelationsController(kind), { retry: false }),
);

/** Removes one technician from those whom the customer has looked at, or all of them. */
export const forgetViews = command('forgetViews', {
  // Undefined clears the whole history. Only the single deletion sends its failure through
  // unlessGone; a failed clearing rejects as it is.
  async send(ref, workerNo: string | undefined) {
    const workers = ref.read(customerWorkerRepositoryProvider);
    await (workerNo === undefined
      ? workers.clearViewHistory()
      : workers.deleteViewHistory(workerNo).catch(unlessGone));
  },
  by: (workerNo: string | undefined) => workerNo ?? '',
  find: 'again',
  tellsElsewhere: '浏览记录可能未删除，请返回查看',
  // The row goes only when the command is done; otherwise the list is left as it was.
  renew(ref, workerNo, isDone) {
    if (isDone) takeOut(ref, 'history', workerNo);
  },
});

/**
 * Following is keyed by accountId and the list by workerNo, hence both. If setFollowing rejects,
 * takeOut is never reached and the row stays.
 */
export async function unfollow(providers: Providers, { accountId, workerNo }: CustomerWorkerModel) {
  await setFollowing(providers, { accountId, isFollowing: false });
  takeOut(providers, 'following', workerNo);
}

/** The row stays until the backend has agreed. */
function takeOut(providers: Providers, kind: WorkerRelationKind, workerNo: string | undefined) {
  const relations = workerRelationsProvider(kind);
  // A list that nobody has opened is left alone: reaching for its notifier would create it just to
  // remove a row.
  if (providers.exists(relations)) providers.notifier(relations).take(workerNo);
}
