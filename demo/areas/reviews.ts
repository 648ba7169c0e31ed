import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { CustomerWorkerReviewModel, WorkerReviewFeedbackResult } from '#api/customer-workers-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { WorkerReviewPageModel, WorkerReviewTagOptionModel } from '#api/worker-reviews-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import type { Order } from '../orders/order.ts';
import { pageOf } from '../page-of.ts';
import { reviewers, reviewTags, reviewTexts } from '../world/reviews.ts';
import { technicians } from '../world/technicians.ts';
import { orders } from './orders.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';

type ReviewWire = WireOf<typeof CustomerWorkerReviewModel>;
type Feedback = 'USEFUL' | 'NOT_USEFUL';

interface Review {
  readonly id: string;
  readonly workerNo: string;
  readonly orderId?: string;
  readonly rating: number;
  readonly techniqueRating: number;
  readonly serviceRating: number;
  readonly tagCodes: readonly string[];
  readonly content?: string;
  readonly anonymous: boolean;
  readonly reviewerDisplayName: string;
  readonly serviceName: string;
  readonly createdAt: Date;
  viewCount: number;
  /** Votes from before the start. */
  readonly earlierVotes: number;
  /** By account. */
  readonly feedback: Map<string, Feedback>;
}

const day = 86_400_000;

const fiveStars = { rating: 5, techniqueRating: 5, serviceRating: 5, tagCodes: [], anonymous: false };

const filters: Readonly<Record<string, (review: Review) => boolean>> = {
  FIVE_STAR: ({ rating }) => rating === 5,
  WITH_CONTENT: ({ content }) => Boolean(content),
  LOW_SCORE: ({ rating }) => rating < 4,
};

/** What customers say about technicians. */
export const reviews = {
  name: 'reviews',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const { now } = use(timetable);
    const { orderOf, notify } = use(orders);
    const all: Review[] = technicians.flatMap(({ workerNo, services, marks }, person) =>
      marks.has('new') ? [] : earlierReviews(workerNo, services, person, now()),
    );

    const newestFirst = (workerNo: string) =>
      all
        .filter((review) => review.workerNo === workerNo)
        .sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime());

    const describe = (review: Review, viewerId?: string): ReviewWire => {
      const { id, rating, techniqueRating, serviceRating, tagCodes, content, anonymous, serviceName } =
        review;
      return {
        id,
        rating,
        techniqueRating,
        serviceRating,
        tagCodes,
        content,
        anonymous,
        serviceName,
        tags: reviewTags.filter(({ code }) => tagCodes.includes(code)),
        reviewerDisplayName: anonymous ? '匿名用户' : review.reviewerDisplayName,
        createdAt: review.createdAt.toISOString(),
        viewCount: review.viewCount,
        ...votes(review, viewerId),
      };
    };

    const summarize = (list: readonly Review[]): WireOf<typeof WorkerReviewPageModel>['summary'] => ({
      averageRating: average(list.map(({ rating }) => rating)),
      techniqueAverageRating: average(list.map(({ techniqueRating }) => techniqueRating)),
      serviceAverageRating: average(list.map(({ serviceRating }) => serviceRating)),
      reviewCount: list.length,
      fiveStarCount: list.filter((review) => filters.FIVE_STAR?.(review)).length,
      withContentCount: list.filter((review) => filters.WITH_CONTENT?.(review)).length,
      lowScoreCount: list.filter((review) => filters.LOW_SCORE?.(review)).length,
      tagCounts: reviewTags
        .map(({ code, label }) => ({
          code,
          label,
          count: list.filter(({ tagCodes }) => tagCodes.includes(code)).length,
        }))
        .filter(({ count }) => count > 0),
    });

    const answerPage = (c: Context, workerNo: string) => {
      const list = newestFirst(workerNo);
      const isWanted = filters[c.req.query('filter') ?? ''] ?? (() => true);
      return succeed(c, {
        summary: summarize(list),
        ...pageOf(c, list.filter(isWanted), (review) => describe(review, accountOf(c).id)),
      } satisfies WireOf<typeof WorkerReviewPageModel>);
    };

    api.get('/customer/workers/:workerNo/reviews', (c) => answerPage(c, c.req.param('workerNo')));
    api.get('/worker/reviews', (c) => {
      const { id } = accountOf(c);
      return answerPage(c, technicians.find(({ accountId }) => accountId === id)?.workerNo ?? '');
    });

    const named = (c: Context) => {
      const review = all.find(({ id }) => id === c.req.param('reviewId'));
      if (!review) throw new Refusal(404, 'REVIEW_NOT_FOUND', '评价不存在');
      return review;
    };
    api.post('/customer/workers/:workerNo/reviews/:reviewId/view', (c) => {
      const review = named(c);
      review.viewCount += 1;
      return succeed(c, { viewCount: review.viewCount });
    });
    api.put('/customer/workers/:workerNo/reviews/:reviewId/feedback', async (c) => {
      const review = named(c);
      const { id } = accountOf(c);
      const { value } = (await c.req.json()) as { value: Feedback | null };
      if (value) review.feedback.set(id, value);
      else review.feedback.delete(id);
      const { viewerFeedback, ...counts } = votes(review, id);
      return succeed(c, { value: viewerFeedback, ...counts } satisfies WireOf<
        typeof WorkerReviewFeedbackResult
      >);
    });

    api.get('/customer/review-tags', (c) =>
      succeed(c, {
        items: reviewTags.map(
          (tag, index): WireOf<typeof WorkerReviewTagOptionModel> => ({
            ...tag,
            id: tag.code,
            sortOrder: index,
            enabled: true,
          }),
        ),
      }),
    );

    type Draft = Pick<
      Review,
      'rating' | 'techniqueRating' | 'serviceRating' | 'tagCodes' | 'content' | 'anonymous'
    >;
    const write = (order: Order, draft: Draft): Review => {
      if (order.status !== 'COMPLETED') throw new Refusal(409, 'ORDER_NOT_COMPLETED', '服务完成后才能评价');
      if (order.reviewedAt) throw new Refusal(409, 'ORDER_ALREADY_REVIEWED', '订单已评价');
      order.reviewedAt = now();
      const review: Review = {
        ...draft,
        content: draft.content?.trim() || undefined,
        id: randomUUID(),
        orderId: order.id,
        workerNo: order.technician.workerNo,
        reviewerDisplayName: order.customer.name,
        serviceName: order.service.name,
        createdAt: now(),
        viewCount: 0,
        earlierVotes: 0,
        feedback: new Map(),
      };
      all.push(review);
      notify(order, 'STATUS');
      return review;
    };
    api.post('/customer/orders/:orderId/review', async (c) => {
      const order = orderOf(c, 'customer');
      return succeed(c, describe(write(order, await c.req.json())));
    });
    api.get('/customer/orders/:orderId/review', (c) => {
      const { id } = orderOf(c, 'customer');
      const review = all.find(({ orderId }) => orderId === id);
      if (!review) throw new Refusal(404, 'REVIEW_NOT_FOUND', '订单尚未评价');
      return succeed(c, describe(review));
    });

    return {
      write,
      /** What a technician's page shows of them. */
      impressionOf: (workerNo: string) => {
        const list = newestFirst(workerNo);
        return {
          averageRating: average(list.map(({ rating }) => rating)),
          reviewCount: list.length,
          recentReviews: list.slice(0, 3).map((review) => describe(review)),
          featuredReview: list.find(({ rating, content }) => rating === 5 && content)?.content,
        };
      },
      actions: {
        /** The customer of an order says what they think of the visit. */
        review: (orderId: string, draft: Partial<Draft> = {}) =>
          write(use(orders).named(orderId), { ...fiveStars, ...draft }).id,
      },
    };
  },
} satisfies Area;

function votes({ feedback, earlierVotes }: Review, viewerId = '') {
  const count = (value: Feedback) => [...feedback.values()].filter((vote) => vote === value).length;
  return {
    usefulCount: earlierVotes + count('USEFUL'),
    notUsefulCount: count('NOT_USEFUL'),
    viewerFeedback: feedback.get(viewerId),
  };
}

function average(ratings: readonly number[]) {
  if (ratings.length === 0) return undefined;
  return Math.round((ratings.reduce((sum, rating) => sum + rating, 0) / ratings.length) * 10) / 10;
}

/** Another mixture for each person, the same after every start. */
function earlierReviews(
  workerNo: string,
  services: readonly { readonly name: string }[],
  person: number,
  now: Date,
): Review[] {
  const count = 3 + ((person * 11) % 38);
  return Array.from({ length: count }, (_, index) => {
    const pick = person * 13 + index * 7;
    return {
      ...(reviewTexts[pick % reviewTexts.length] as (typeof reviewTexts)[number]),
      id: `review-${workerNo}-${index + 1}`,
      workerNo,
      anonymous: pick % 4 === 0,
      reviewerDisplayName: reviewers[pick % reviewers.length] ?? '',
      serviceName: services[pick % services.length]?.name ?? '',
      createdAt: new Date(now.getTime() - (index * 5 + (pick % 5) + 1) * day - pick * 977_000),
      viewCount: (pick * 17) % 260,
      earlierVotes: pick % 9,
      feedback: new Map(),
    };
  });
}
