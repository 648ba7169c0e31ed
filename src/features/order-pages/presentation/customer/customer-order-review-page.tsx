/*
 * Lets a customer rate a visit, or shows the review already given, behind a gate for the reviews
 * feature. The provider is keyed by the order and by whether it was reviewed when the page opened,
 * and its data decides between the form and the published review. The form keeps one draft in
 * state; ratings, tags, text and anonymity all change it through a single function that is missing
 * while the form is locked. Publishing sends that draft, then closes the page and thanks the
 * customer. A failure goes first to the phone-binding gate and then to a toast.
 */
import { type ReactNode, useState } from 'react';
import type { CustomerReviewDraft } from '#api/customer-reviews-api.ts';
import type { CustomerWorkerReviewModel } from '#api/customer-workers-models.ts';
import type { FulfillmentOrderModel } from '#api/fulfillment-order-models.ts';
import { type WorkerReviewTagOptionModel, workerReviewTagLabel } from '#api/worker-reviews-models.ts';
import { customerOrderChanges, publishReview } from '#features/orders/providers.ts';
import { usePhoneBindingGate } from '#features/profile/views.ts';
import { ReviewsAvailabilityGate } from '#features/reviews/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { OvertakenRun, useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { ChoiceTile, ChoiceTiles } from '#shared/ui/forms/choice-tiles.tsx';
import { CorvaneSwitch } from '#shared/ui/forms/corvane-switch.tsx';
import { CorvaneTextarea } from '#shared/ui/forms/corvane-textarea.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneOrderDetailGroup } from '#shared/ui/orders/corvane-order-detail.tsx';
import orderPageStyles from '#shared/ui/orders/order-page.module.css';
import { CorvaneFetchErrorState } from '#shared/ui/states/corvane-fetch-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneFacts } from '#shared/ui/text/corvane-facts.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { requestToast } from '#shared/ui/toast/failure-toast.ts';
import { customerOrderReviewProvider } from '../../application/customer-order-review.ts';
import styles from './customer-order-review-page.module.css';
import { ReviewRatings } from './review-ratings.tsx';

/** Where a customer rates a visit, or reads what they said. */
export const CustomerOrderReviewPage = ({ order }: { order: FulfillmentOrderModel }) => (
  <ReviewsAvailabilityGate>
    <CustomerOrderReview order={order} />
  </ReviewsAvailabilityGate>
);

function CustomerOrderReview({ order }: { order: FulfillmentOrderModel }) {
  const providers = useProviders();
  // The page stays what it was when it opened.
  const [reviewed] = useState(order.reviewedAt !== undefined);
  // The flag is part of the key. Were it read from the order on each render, publishing could
  // change the key under the open page and load it again as the other kind.
  const dataProvider = customerOrderReviewProvider({ orderId: order.id, reviewed });
  const { value: data, error, loading } = useValue(dataProvider);
  // Data comes before loading and error, so a form being filled in isn't replaced by a spinner or
  // an error state. A review found in the data wins over the form, even if the order wasn't marked
  // as reviewed on opening.
  if (data?.review) return <PublishedReview order={order} review={data.review} />;
  // Spreading the data hands the form its tag options.
  if (data) return <ReviewForm order={order} {...data} />;
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={reviewed ? '评价详情' : '评价技师'} />}
      bottomBar={!reviewed && <CorvaneBottomButton label="提交评价" />}
    >
      {loading ? (
        <CorvaneProgress />
      ) : (
        <CorvaneFetchErrorState
          title="评价加载失败"
          error={error}
          onRetry={() => providers.invalidate(dataProvider)}
        />
      )}
    </CorvanePage>
  );
}

/** Less than four stars ask for what went wrong. */
const sentimentOf = (rating: number) => (rating < 4 ? 'negative' : 'positive');

interface ReviewFormProps {
  order: FulfillmentOrderModel;
  tags: readonly WorkerReviewTagOptionModel[];
}

/**
 * A customer who submits without touching anything publishes these values: five stars throughout,
 * no tags, no text and no name. Five stars also mean that the positive tags are offered first.
 */
const blank: CustomerReviewDraft = {
  rating: 5,
  techniqueRating: 5,
  serviceRating: 5,
  tagCodes: [],
  content: '',
  anonymous: true,
};

function ReviewForm({ order, tags }: ReviewFormProps) {
  const providers = useProviders();
  const [review, setReview] = useState(blank);
  const { rating, tagCodes, content, anonymous } = review;
  // The closure is built anew on each render, so it sends the draft as it stands at the press.
  const publication = usePublication(() => publishReview(providers, { orderId: order.id, draft: review }));
  // Two sources lock the form: a change recorded for this order in customerOrderChanges, which
  // outlives this component's own state, and the publication started here.
  const isLocked = useValue(customerOrderChanges({ orderId: order.id })) !== undefined || publication.isBusy;
  // Leaving the function undefined is what locks the form: ratings, tags and the anonymity switch
  // lose their handlers with it, and the text area is disabled by the same flag. New inputs should
  // go through it as well, or the draft could change while it's being sent.
  const change = isLocked
    ? undefined
    : (part: Partial<CustomerReviewDraft>) => setReview((known) => ({ ...known, ...part }));

  // Offered tags follow the overall rating alone; the technique and service ratings have no say in
  // it.
  const offered = tags.filter(({ sentiment }) => sentiment === sentimentOf(rating));
  const rate = (ratings: Partial<CustomerReviewDraft>) => {
    // The change may concern just technique or service, in which case the overall rating already
    // in the draft counts.
    const sentiment = sentimentOf(ratings.rating ?? rating);
    const fitting = tags.filter((tag) => tag.sentiment === sentiment).map(({ code }) => code);
    // Tags that no longer fit are dropped in the same update as the rating, so the draft never
    // holds a tag the customer can't see. Going from 5 to 3 stars turns the sentiment negative and
    // clears the positive tags picked so far; going from 5 to 4 keeps them.
    change?.({ ...ratings, tagCodes: tagCodes.filter((code) => fitting.includes(code)) });
  };
  const toggle = (code: string) => {
    // Removal is tested before the limit, so with three tags chosen a customer can still take one
    // away. Pressing a fourth changes nothing and shows the toast.
    if (tagCodes.includes(code)) change?.({ tagCodes: tagCodes.filter((other) => other !== code) });
    else if (tagCodes.length < 3) change?.({ tagCodes: [...tagCodes, code] });
    else CorvaneToast.show('最多选择 3 个评价标签');
  };
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title="评价技师" />}
      className={orderPageStyles.sections}
      bottomBar={<CorvaneBottomButton label="提交评价" loading={isLocked} onPressed={publication.run} />}
    >
      <ReviewedVisit order={order} />
      <ReviewRatings ratings={review} onChanged={change && rate} />
      <CorvaneOrderDetailGroup title={rating < 4 ? '差评标签' : '好评标签'} note="最多选择 3 项">
        {offered.length > 0 ? (
          <Tags>
            {offered.map(({ code, label }) => (
              <ReviewTag
                key={code}
                label={label}
                selected={tagCodes.includes(code)}
                onPressed={change && (() => toggle(code))}
                testId={`reviewTag:${code}`}
              />
            ))}
          </Tags>
        ) : (
          <CorvaneText as="p" variant="secondary">
            暂无可选标签，可直接填写评价
          </CorvaneText>
        )}
      </CorvaneOrderDetailGroup>
      <CorvaneOrderDetailGroup
        title={
          <>
            评价内容<CorvaneText variant="secondary">（选填）</CorvaneText>
          </>
        }
      >
        <CorvaneTextarea
          value={content}
          onChanged={(content) => change?.({ content })}
          hint="分享一下本次服务的体验吧～"
          backgroundColor="background"
          maxLength={500}
          minLines={3}
          maxLines={8}
          enabled={!isLocked}
        />
      </CorvaneOrderDetailGroup>
      <CorvaneSurfaceCard>
        <CorvaneSwitch
          leading={<CorvaneIcon icon="lock" color="onSurfaceVariant" />}
          title="匿名评价"
          subtitle="技师和其他用户不会看到你的昵称"
          value={anonymous}
          onChanged={change && ((anonymous) => change({ anonymous }))}
        />
      </CorvaneSurfaceCard>
    </CorvanePage>
  );
}

/**
 * Wraps publishing with what follows it, so the form just gets a run function and a busy flag.
 */
function usePublication(publish: () => Promise<unknown>) {
  const route = useRoute();
  const phoneGate = usePhoneBindingGate();
  return useAction(
    async () => {
      await publish();
      // The thanks appear only if close reports that it closed the page; a customer who has
      // already left gets no message from here.
      if (route.close()) CorvaneToast.success('评价已发布，感谢你的反馈');
    },
    async (error) => {
      // A true result means the gate has dealt with the error itself, so the general toast would
      // be one message too many.
      if (await phoneGate.handlePhoneBindingRequired(error)) return;
      showFailure(error);
    },
    {
      onFailure(error) {
        // An OvertakenRun closes the page, as the run this form was waiting for has been
        // superseded. Other errors don't close it here, which leaves the draft in place for
        // another try.
        if (error instanceof OvertakenRun) route.close();
      },
    },
  );
}

const showFailure = requestToast('评价服务暂时不可用，请稍后重试');

interface PublishedReviewProps {
  order: FulfillmentOrderModel;
  review: CustomerWorkerReviewModel;
}

function PublishedReview({ order, review }: PublishedReviewProps) {
  // Labels are resolved from the review itself, so no list of tag options is needed to read an old
  // one.
  const tags = review.tagCodes.map((code) => workerReviewTagLabel(review, code));
  return (
    <CorvanePage appBar={<CorvaneAppBar title="评价详情" />} className={orderPageStyles.sections}>
      <ReviewedVisit order={order} />
      <ReviewRatings ratings={review} />
      {tags.length > 0 && (
        <CorvaneOrderDetailGroup title="评价标签">
          <Tags>
            {tags.map((label) => (
              <ReviewTag key={label} label={label} selected />
            ))}
          </Tags>
        </CorvaneOrderDetailGroup>
      )}
      <CorvaneOrderDetailGroup title="评价内容">
        <CorvaneText as="p" variant="body">
          {review.content?.trim() || '未填写文字评价'}
        </CorvaneText>
        <CorvaneText as="p" variant="secondary" className={styles.publicity}>
          {review.anonymous ? '匿名发布' : '公开发布'}
        </CorvaneText>
      </CorvaneOrderDetailGroup>
    </CorvanePage>
  );
}

/**
 * Shared by the form and the published review, so tags are arranged alike in both.
 */
const Tags = ({ children }: { children: ReactNode }) => (
  <ChoiceTiles columns={[4, 2]} minWidth={300}>
    {children}
  </ChoiceTiles>
);

interface ReviewTagProps {
  label: string;
  selected: boolean;
  /**
   * Left out in the published review, where tags are just read, and undefined while the form is
   * locked.
   */
  onPressed?: (() => void) | undefined;
  testId?: string;
}

/**
 * The remaining props go straight to the tile, among them selected, which is read here once more
 * to draw the tick.
 */
const ReviewTag = ({ label, ...tile }: ReviewTagProps) => (
  <ChoiceTile className={styles.tag} {...tile}>
    {label}
    {tile.selected && (
      <span className={styles.tick}>
        <CorvaneIcon icon="check" size={8} />
      </span>
    )}
  </ChoiceTile>
);

/**
 * Heads both the form and the published review. A 60-minute service booked twice reads as its name
 * followed by "60分钟 ×2".
 */
function ReviewedVisit({ order: { worker, service } }: { order: FulfillmentOrderModel }) {
  return (
    <div className={styles.visit}>
      <CorvaneCachedImage
        url={worker.avatarUrl}
        width={36}
        height={36}
        shape="circle"
        fallbackIcon="person"
      />
      <div>
        <CorvaneText as="div" variant="itemTitle" className={styles.name}>
          {worker.displayName}
        </CorvaneText>
        <CorvaneText as="div" variant="secondary">
          <CorvaneFacts text={`${service.name} · ${service.durationMinutes}分钟 ×${service.quantity}`} />
        </CorvaneText>
      </div>
    </div>
  );
}
