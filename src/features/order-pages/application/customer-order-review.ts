import { customerReviewRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, family } from '#runtime/providers/index.ts';

/** What a customer said about an order, or the tags to choose from. */
export const customerOrderReviewProvider = family(
  ({ orderId, reviewed }: { readonly orderId: string; readonly reviewed: boolean }) =>
    asyncProvider(
      'customerOrderReview',
      async (ref) => {
        const reviews = ref.watch(customerReviewRepositoryProvider);
        if (reviewed) return { review: await reviews.get(orderId) };
        return { tags: await reviews.listTags() };
      },
      { retry: false },
    ),
);
