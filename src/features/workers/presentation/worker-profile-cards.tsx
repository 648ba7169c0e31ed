/*
 * Draws the two cards at the top of a technician's page: name, chat, rating and tags in the first,
 * introduction, personal facts and travel in the second. WorkerProfileCards only shares out its
 * props; the cards read feature switches, chat and layout through hooks of their own. Blocking
 * reaches the chat button through interaction, while the tap on the name depends on whether the
 * parent passes a handler. The only state kept here is whether the introduction is unfolded.
 */
import { clsx } from 'clsx';
import { useState } from 'react';
import type { ServicePlace } from '#api/customer-workers-api.ts';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import wave from '#assets/images/worker-detail-wave.svg';
import { reviewsEnabledProvider } from '#features/client-features/providers.ts';
import type { Interaction } from '#features/content/views.ts';
import { useChatWith } from '#features/messages/views.ts';
import { openCustomerWorkerReviews } from '#features/reviews/routes.ts';
import { RatingStars } from '#features/reviews/views.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import { genderTexts } from '../domain/gender-texts.ts';
import cardStyles from './corvane-worker-detail-style.module.css';
import styles from './worker-profile-cards.module.css';
import { WorkerTravelText } from './worker-travel-text.tsx';

interface WorkerProfileCardsProps {
  worker: CustomerWorkerModel;
  /**
   * Passed through to WorkerTravelText, which gets it only if the technician is within the service
   * area.
   */
  place: ServicePlace;
  interaction: Interaction;
  /** Not while the two are kept apart. */
  onShowQualifications: (() => void) | undefined;
  /**
   * Runs from the travel row whether it shows a travel time or 超出服务范围, so a customer outside the
   * area can still pick another address.
   */
  onChooseAddress: () => void;
}

/** Who the technician is, and how far away. */
export const WorkerProfileCards = ({
  worker,
  place,
  interaction,
  onShowQualifications,
  onChooseAddress,
}: WorkerProfileCardsProps) => (
  <div className={styles.cards}>
    <img src={wave} className={styles.wave} alt="" />
    <Overview worker={worker} interaction={interaction} onShowQualifications={onShowQualifications} />
    <Introduction worker={worker} place={place} onChooseAddress={onChooseAddress} />
  </div>
);

function Overview({
  worker,
  interaction,
  onShowQualifications,
}: Pick<WorkerProfileCardsProps, 'worker' | 'interaction' | 'onShowQualifications'>) {
  // The ref and the flag belong together: the ref sits on the row with the name and the chat
  // button, and the flag stacks that same row. The text scale limit works out at 1.375.
  const [row, isCompact] = useCompactLayout({ minWidth: 300, maxTextScale: 22 / 16 });
  // With reviews switched off Rating isn't mounted at all, which also takes away its way to the
  // list of reviews.
  const areReviewsEnabled = useValue(reviewsEnabledProvider);
  return (
    <section className={clsx(cardStyles.card, styles.overview)}>
      <div ref={row} className={clsx(styles.nameRow, isCompact && styles.stacked)}>
        <div className={styles.name}>
          <CorvaneText as="h1" maxLines={1}>
            {worker.displayName}
          </CorvaneText>
          <CorvaneIcon icon="certified" size={20} />
          <CorvanePressable covers onPressed={onShowQualifications} semanticLabel="技师简介" />
        </div>
        <ChatButton accountId={worker.accountId} interaction={interaction} />
      </div>
      {areReviewsEnabled && <Rating worker={worker} />}
      <ul className={styles.tags}>
        {tagsOf(worker).map((tag) => (
          <li key={tag} className={styles.tag}>
            {tag}
          </li>
        ))}
      </ul>
    </section>
  );
}

/**
 * Draws nothing when useChatWith gives no chat for this account, so the name has the row to
 * itself.
 */
function ChatButton({ accountId, interaction }: { accountId: string; interaction: Interaction }) {
  const chat = useChatWith(accountId);
  if (!chat) return null;
  // The label asks for isBlockedByMe first, because isBlocked alone would give the general wording
  // and hide that the customer did the blocking. Whether the button works hangs on isBlocked only:
  // without a handler the label stays readable, but chat.open can't be reached from here.
  const { isBlocked, isBlockedByMe } = interaction;
  return (
    <CorvaneButton
      size="medium"
      icon="comment"
      label={isBlockedByMe ? '已拉黑' : isBlocked ? '暂不可互动' : '咨询'}
      loading={chat.isOpening}
      onPressed={isBlocked ? undefined : chat.open}
    />
  );
}

/**
 * A missing average becomes 0 and so reads the same as a real 0: 暂无评分. Above 0 the stars get the
 * exact number and the text one decimal, so 4.66 is written 4.7. An average without reviews is
 * marked 默认评分, so that it doesn't pass for the opinion of customers.
 */
function Rating({ worker: { workerNo, averageRating = 0, reviewCount } }: { worker: CustomerWorkerModel }) {
  const route = useRoute();
  return (
    <CorvanePressable
      className={styles.rating}
      onPressed={() => void openCustomerWorkerReviews(route, workerNo)}
    >
      {averageRating > 0 ? (
        <>
          <RatingStars rating={averageRating} />
          <strong>{averageRating.toFixed(1)}</strong>
          {reviewCount > 0 ? `| 评价${reviewCount}条` : '| 默认评分'}
        </>
      ) : (
        '暂无评分 | 评价不足'
      )}
    </CorvanePressable>
  );
}

/**
 * Badges, if there are any, replace the other tags altogether, and only the first four are used.
 * Without them the list is built from what is known and ends with 平台认证, so it is never empty: 5
 * years and no height give 5年经验 and 平台认证. Only undefined counts as unknown, so 0 years would still
 * be shown.
 */
function tagsOf({ badges, yearsExperience, heightCm }: CustomerWorkerModel): readonly string[] {
  if (badges.length > 0) return badges.slice(0, 4).map(({ label }) => label);
  return [
    ...(yearsExperience === undefined ? [] : [`${yearsExperience}年经验`]),
    ...(heightCm === undefined ? [] : [`${heightCm}cm`]),
    '平台认证',
  ];
}

function Introduction({
  worker,
  place,
  onChooseAddress,
}: Pick<WorkerProfileCardsProps, 'worker' | 'place' | 'onChooseAddress'>) {
  // Folded, the text is cut at four lines; unfolded, maxLines is undefined, which lifts the limit.
  // The state lives in this card and is lost when it unmounts.
  const [isExpanded, setExpanded] = useState(false);
  // The keys are the labels on screen, and Object.entries keeps them in the order written here. A
  // fact without a value keeps its row and reads 未填写, so the grid has the same four rows for each
  // technician.
  const facts = {
    性别: genderTexts[worker.gender ?? ''],
    民族: worker.ethnicityName,
    生肖: worker.chineseZodiacName,
    星座: worker.constellationName,
  };
  return (
    <section className={clsx(cardStyles.card, styles.introduction)}>
      <header className={styles.heading}>
        <h2>个人介绍</h2>
        <CorvanePressable
          className={styles.toggle}
          aria-expanded={isExpanded}
          onPressed={() => setExpanded(!isExpanded)}
        >
          {isExpanded ? '收起' : '展开'}
          <CorvaneIcon icon="chevronDown" size={16} />
        </CorvanePressable>
      </header>
      <CorvaneText as="p" className={styles.text} maxLines={isExpanded ? undefined : 4}>
        {worker.introduction?.trim() || '暂未填写个人介绍'}
      </CorvaneText>
      <dl className={styles.facts}>
        {Object.entries(facts).map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd>
              <CorvaneText maxLines={1}>{value ?? '未填写'}</CorvaneText>
            </dd>
          </div>
        ))}
      </dl>
      <CorvanePressable className={styles.route} onPressed={onChooseAddress} testId="workerDetailRouteButton">
        <CorvaneIcon icon="car" />
        <span className={styles.travel}>
          {worker.withinServiceArea ? (
            <WorkerTravelText
              worker={worker}
              place={place}
              describe={(distance, minutes) => `${minutes}分钟上门 · ${distance}`}
            />
          ) : (
            '超出服务范围'
          )}
        </span>
        <CorvaneDisclosureArrow />
      </CorvanePressable>
    </section>
  );
}
