import { CustomerWorkerReviewModel } from './customer-workers-models.ts';
import {
  boolean,
  dropped,
  list,
  type ModelOf,
  mapped,
  number,
  oneOf,
  optional,
  record,
  text,
  wholeNumber,
  withDefault,
} from './json/index.ts';

export const WorkerReviewTagCountModel = record({ code: text, label: optional(text), count: wholeNumber });
export type WorkerReviewTagCountModel = ModelOf<typeof WorkerReviewTagCountModel>;

/** Of all reviews of a technician, whatever part of them a page shows. */
export const WorkerReviewSummaryModel = record({
  averageRating: optional(number),
  techniqueAverageRating: optional(number),
  serviceAverageRating: optional(number),
  reviewCount: withDefault(wholeNumber, 0),
  fiveStarCount: withDefault(wholeNumber, 0),
  withContentCount: withDefault(wholeNumber, 0),
  lowScoreCount: withDefault(wholeNumber, 0),
  tagCounts: withDefault(list(WorkerReviewTagCountModel), []),
});
export type WorkerReviewSummaryModel = ModelOf<typeof WorkerReviewSummaryModel>;

export const WorkerReviewPageModel = mapped(
  record({
    summary: WorkerReviewSummaryModel,
    items: list(CustomerWorkerReviewModel),
    meta: record({ page: wholeNumber, pageSize: wholeNumber, total: wholeNumber }),
  }),
  ({ meta, ...page }) => ({ ...page, ...meta }),
);
export type WorkerReviewPageModel = ModelOf<typeof WorkerReviewPageModel>;

/** A tag that a reviewer can choose. */
export const WorkerReviewTagOptionModel = record({
  id: dropped(text),
  code: text,
  label: text,
  sentiment: oneOf({ POSITIVE: 'positive', NEGATIVE: 'negative' }),
  sortOrder: dropped(number),
  enabled: dropped(boolean),
});
export type WorkerReviewTagOptionModel = ModelOf<typeof WorkerReviewTagOptionModel>;

/** For tags of which the backend no longer sends the name. */
const builtInTagLabels = new Map([
  ['GOOD_SERVICE', '服务好'],
  ['PREMIUM_EXPERIENCE', '高大上'],
  ['ARRIVED_ON_TIME', '准时到达'],
  ['PROFESSIONAL', '手法专业'],
  ['FRIENDLY', '礼貌热情'],
  ['WARM_ATTITUDE', '态度热情'],
  ['GREAT_EXPERIENCE', '体验很棒'],
  ['PATIENT', '沟通耐心'],
  ['NEAT', '着装整洁'],
  ['GOOD_VALUE', '物超所值'],
  ['INEXPERIENCED_TECHNIQUE', '手法生疏'],
  ['ARRIVED_LATE', '迟到'],
  ['POOR_ATTITUDE', '态度不好'],
  ['UNCOMFORTABLE_PRESSURE', '力度不适'],
  ['POOR_COMMUNICATION', '沟通不畅'],
]);

export function workerReviewTagLabel({ tags }: Pick<CustomerWorkerReviewModel, 'tags'>, code: string) {
  return tags.find((tag) => tag.code === code)?.label ?? builtInTagLabels.get(code) ?? code;
}
