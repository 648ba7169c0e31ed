import { customerWorkerRepositoryProvider, workerReviewsRepositoryProvider } from '#api/endpoints.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';

/**
 * Reports to the backend that a technician's page was opened, and which reviews were seen on it, each once for a page.
 * A failure shows nowhere. Its state is the new numbers of views, by review.
 */
export class CustomerWorkerVisitController extends Notifier<ReadonlyMap<string, number>> {
  #isWorkerRecorded = false;
  readonly #reportedReviewIds = new Set<string>();

  build(): ReadonlyMap<string, number> {
    return new Map();
  }

  workerVisible(workerNo: string) {
    if (this.#isWorkerRecorded) return;
    this.#isWorkerRecorded = true;
    this.ref
      .read(customerWorkerRepositoryProvider)
      .recordView(workerNo)
      .catch(() => undefined);
  }

  async reviewVisible(workerNo: string, reviewId: string): Promise<void> {
    if (this.#reportedReviewIds.has(reviewId)) return;
    this.#reportedReviewIds.add(reviewId);
    const { ref } = this;
    try {
      const reviews = ref.read(workerReviewsRepositoryProvider);
      const viewCount = await reviews.recordCustomerReviewView(workerNo, reviewId);
      if (ref.alive) this.state = new Map(this.state).set(reviewId, viewCount);
    } catch {
      this.#reportedReviewIds.delete(reviewId);
    }
  }
}

/** The visit of one opened page. */
export const customerWorkerVisit = () =>
  notifier('customerWorkerVisit', () => new CustomerWorkerVisitController());
