import { customerReviewRepositoryProvider } from '#features/orders/domain/customer-order-repository.ts';
import { asyncProvider, family } from '#runtime/providers/index.ts';

/** What a customer said about an order; before that, the tags to choose from. */
export const customerOrderReviewProvider = family(
  ({ orderId, reviewed }: { readonly orderId: string; readonly reviewed: boolean }) =>
    asyncProvider(
      'customerOrderReview',
      async (ref) => {
        const reviews = ref.watch(customerReviewRepositoryProvider);
        return reviewed
          ? { review: await reviews.get(orderId), tags: [] }
          : { review: undefined, tags: await reviews.listTags() };
      },
      { retry: false },
    ),
);
