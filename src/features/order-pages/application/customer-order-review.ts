import type { CustomerReviewDraft } from '#api/customer-reviews-api.ts';
import { customerReviewRepositoryProvider } from '#api/endpoints.ts';
import { asyncProvider, family } from '#runtime/providers/index.ts';
import { draftProvider } from '#shared/application/drafts.ts';

const blank: CustomerReviewDraft = {
  rating: 5,
  techniqueRating: 5,
  serviceRating: 5,
  tagCodes: [],
  content: '',
  anonymous: true,
};

/** What a customer said about an order; before that, the tags to choose from and what they began to say. */
export const customerOrderReviewProvider = family(
  ({ orderId, reviewed }: { readonly orderId: string; readonly reviewed: boolean }) =>
    asyncProvider(
      'customerOrderReview',
      async (ref) => {
        const reviews = ref.watch(customerReviewRepositoryProvider);
        if (reviewed) return { review: await reviews.get(orderId) };
        const tags = await reviews.listTags();
        return { tags, draft: await ref.need(draftProvider('review', orderId, blank)) };
      },
      { retry: false },
    ),
);
