/*
 * Explains a fare estimate in three parts: the total, what it consists of, and the rules behind
 * it. Amounts are taken from the estimate and the policy snapshot inside it; none is calculated
 * here. Two flags steer the page, one for public transport and one for a trip within the free
 * distance, and the start time decides whether the day or the night rules of a taxi are shown
 * first.
 */
import type { ReactNode } from 'react';
import type { FareEstimateModel, FarePolicySnapshotModel } from '#api/customer-workers-models.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { yuanText } from '#shared/format/money.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneCollapse } from '#shared/ui/surfaces/corvane-collapse.tsx';
import { CorvaneDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneTag } from '#shared/ui/text/corvane-tag.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { minuteOfDay, timeOfMinute } from '../domain/booking-time-rules.ts';
import styles from './customer-fare-details-page.module.css';

/**
 * A mode that is not listed gets the word for a taxi where the table is read, which is how TAXI is
 * named.
 */
const travelModes = lookupTable({
  RIDE_HAILING: '网约车',
  TRANSIT: '公交 / 地铁',
});

/** 12340 m are 12.34 km, 12500 m are 12.5 km. */
const kilometers = (meters: number) => String(Number((meters / 1000).toFixed(2)));
/**
 * Meters are kept up to 999: 999 gives 999米 and 1000 gives 1公里. Above that the distance is rounded
 * to two decimals, so 1004 also gives 1公里.
 */
const distanceText = (meters: number) => (meters > 999 ? `${kilometers(meters)}公里` : `${meters}米`);

interface CustomerFareDetailsPageProps {
  estimate: FareEstimateModel;
  /**
   * Shown as it is, and also what decides between day and night; the time at which the page is
   * opened plays no part.
   */
  startTime: string;
}

/** Explains what the technician's way costs, and why. */
export function CustomerFareDetailsPage({ estimate, startTime }: CustomerFareDetailsPageProps) {
  // A free trip is put before the way of travel in the texts, but not in the rules: free public
  // transport still shows its flat price there.
  const { travelMode, withinFreeDistance: isFree, policySnapshot: policy } = estimate;
  const isTransit = travelMode === 'TRANSIT';
  const startMinute = minuteOfDay(startTime);
  // The start belongs to the day and the end to the night. With a day from 360 to 1320, minute
  // 1319 is day and 1320 is night. The day must not run past midnight, as no minute could then
  // pass both tests.
  const isDay = startMinute >= policy.fareDaytimeStartMinute && startMinute < policy.fareDaytimeEndMinute;
  /** The word for a way that costs nothing, for public transport and for a taxi. */
  const word = (free: string, transit: string, taxi: string) => (isFree ? free : isTransit ? transit : taxi);

  // The price one way is left out for public transport and for free trips. For a taxi the rules
  // that fit the start time stand open and the other set is folded away below; on a free trip
  // neither is marked as applied.
  return (
    <CorvanePage appBar={<CorvaneAppBar title="计费说明" />} className={styles.content}>
      <CorvaneSurfaceCard className={styles.card}>
        <div className={styles.heading}>
          <CorvaneText>预计出行费</CorvaneText>
          <CorvaneTag label={travelModes[travelMode] ?? '出租车'} />
        </div>
        <CorvanePriceText
          amountCents={estimate.totalFareCents}
          size="checkout"
          trimTrailingZeros
          testId="fareDetailsTotal"
        />
        <CorvaneText as="p" className={styles.caption}>
          {word('本次享受免费出行', '公交 / 地铁固定费用', '已包含技师往返出行费用')}
        </CorvaneText>
        <CorvaneDivider height={25} />
        <dl className={styles.metrics}>
          <FareMetric label="计费距离">{distanceText(estimate.distanceMeters)}</FareMetric>
          <FareMetric label="预约时间">{startTime}</FareMetric>
        </dl>
      </CorvaneSurfaceCard>

      <CorvaneSectionTitle title="本次费用明细" />
      <CorvaneSurfaceCard className={styles.card}>
        <FareDetailRow label="计费方式">{word('免费出行', '固定费用', '按往返收取')}</FareDetailRow>
        {!isTransit && !isFree && (
          <FareDetailRow label="单程预计费用">{yuanText(estimate.oneWayFareCents, 'trimmed')}</FareDetailRow>
        )}
        {estimate.freeTravelEnabled && (
          <FareDetailRow label="免费出行范围">
            {`${distanceText(estimate.freeTravelDistanceMeters)}内`}
          </FareDetailRow>
        )}
        <CorvaneDivider height={17} />
        <FareDetailRow label={<b>合计</b>}>
          <CorvanePriceText amountCents={estimate.totalFareCents} trimTrailingZeros />
        </FareDetailRow>
      </CorvaneSurfaceCard>

      <CorvaneSectionTitle title="费用怎么算" />
      {isTransit ? (
        <CorvaneSurfaceCard className={styles.card}>
          <FareDetailRow label="公交 / 地铁">
            {`${yuanText(policy.transitFlatFareCents, 'trimmed')}/次`}
          </FareDetailRow>
          <CorvaneText as="p" className={styles.caption}>
            按固定费用收取，不按公里累加。22:00 后不可选择公交 / 地铁。
          </CorvaneText>
        </CorvaneSurfaceCard>
      ) : (
        <>
          <CorvaneSurfaceCard className={styles.card}>
            <FareRuleSection policy={policy} isDay={isDay} isApplied={!isFree} />
          </CorvaneSurfaceCard>
          <CorvaneSurfaceCard>
            <CorvaneCollapse title={isDay ? '查看夜间计费规则' : '查看白天计费规则'}>
              <FareRuleSection policy={policy} isDay={!isDay} />
            </CorvaneCollapse>
          </CorvaneSurfaceCard>
        </>
      )}
      <CorvaneText as="p" className={styles.footnote}>
        {word(
          '本次距离在免费出行范围内，无需支付出行费。',
          '费用由平台统一收取，无需另行向技师支付。',
          '距离按驾车路线与直线距离中的较大值计费。费用由平台计算，无需另行向技师支付。',
        )}
      </CorvaneText>
      <CorvaneText as="p" className={styles.footnote}>
        本次报价保留 10 分钟。修改地址、技师、预约时间或出行方式后，需要重新确认费用。
      </CorvaneText>
    </CorvanePage>
  );
}

const FareMetric = ({ label, children }: { label: string; children: string }) => (
  <div>
    <dt className={styles.caption}>{label}</dt>
    <dd>{children}</dd>
  </div>
);

/**
 * The label can be an element as well as text, which lets the row with the sum set its label in
 * bold.
 */
interface FareDetailRowProps {
  label: ReactNode;
  /**
   * A smaller line under the label. Left out or empty, it adds no element.
   */
  caption?: string;
  children: ReactNode;
}

const FareDetailRow = ({ label, caption, children }: FareDetailRowProps) => (
  <div className={styles.row}>
    <div>
      {label}
      {caption && (
        <CorvaneText as="p" className={styles.caption}>
          {caption}
        </CorvaneText>
      )}
    </div>
    <CorvaneText className={styles.value}>{children}</CorvaneText>
  </div>
);

/**
 * The same section serves both sets of rules: the page renders it once with its own isDay and once
 * with the opposite.
 */
interface FareRuleSectionProps {
  policy: FarePolicySnapshotModel;
  /**
   * Which rules to show, which need not be the ones that hold at the booked time.
   */
  isDay: boolean;
  /** This booking's fare follows these rules. */
  isApplied?: boolean;
}

/** What a taxi costs by day, or by night. */
function FareRuleSection({ policy, isDay, isApplied = false }: FareRuleSectionProps) {
  // The night has no bounds of its own. It is whatever the day leaves, so its heading uses the
  // same two times the other way round: a day of 06:00–22:00 makes a night from 22:00 to 06:00 the
  // next day.
  const dayBegins = timeOfMinute(policy.fareDaytimeStartMinute);
  const dayEnds = timeOfMinute(policy.fareDaytimeEndMinute);
  // The figures come without a unit, since each label adds its own. A base of 3000 m and a first
  // tier ending at 10000 m give the rows 3~10公里 and 超过 10 公里.
  const base = kilometers(policy.fareBaseDistanceMeters);
  // Where the first tier ends and the second begins, counted from the start of the trip and not
  // from the end of the base distance, as the two labels show.
  const tier1 = kilometers(policy.fareTier1EndMeters);
  // Both lists must keep the same order: base price, price per kilometer in the first tier, price
  // per kilometer beyond it. All are plain numbers, so a swap would pass the type check and put a
  // price in the wrong row.
  const [baseCents, tier1Cents, tier2Cents] = isDay
    ? [policy.dayBaseFareCents, policy.dayTier1PerKilometerCents, policy.dayTier2PerKilometerCents]
    : [policy.nightBaseFareCents, policy.nightTier1PerKilometerCents, policy.nightTier2PerKilometerCents];
  return (
    <>
      <div className={styles.heading}>
        <CorvaneText className={styles.period}>
          {isDay ? `白天 ${dayBegins}–${dayEnds}` : `夜间 ${dayEnds}–次日 ${dayBegins}`}
        </CorvaneText>
        {isApplied && <CorvaneTag label="本次适用" tone="success" />}
      </div>
      <FareDetailRow label="起步价" caption={`含 ${base} 公里`}>
        {yuanText(baseCents, 'trimmed')}
      </FareDetailRow>
      <FareDetailRow
        label={`${base}~${tier1}公里`}
      >{`${yuanText(tier1Cents, 'trimmed')}/公里`}</FareDetailRow>
      <FareDetailRow label={`超过 ${tier1} 公里`}>{`${yuanText(tier2Cents, 'trimmed')}/公里`}</FareDetailRow>
    </>
  );
}
