/*
 * Turns the backend's policy numbers into the notices that a customer reads about cancelling. Taxi
 * and public transport share one wording function, fed with their own threshold and fees, and its
 * sentences are then set into a fixed list along with the penalty and the waiting time.
 */
import type { CustomerUnreachablePolicyModel } from '#api/booking-settings-models.ts';
import { yuanText } from '#shared/format/money.ts';

/** A heading and what there is to say about it. */
export type NoticeItem = readonly [title: string, text: string];

const money = (cents: number) => yuanText(cents, 'even');
/**
 * Whole numbers go without decimals, others get two: 12.5 becomes `12.50%`, 100 becomes `100%`.
 */
const percent = (value: number) => `${value.toFixed(Number.isInteger(value) ? 0 : 2)}%`;

/** What cancelling a visit costs, by how far it has come. */
export function cancellationRules(policy: CustomerUnreachablePolicyModel): readonly NoticeItem[] {
  // Basis points are hundredths of a percent: 1250 give 12.5, which leaves 87.5 to be refunded.
  const penalty = policy.arrivalPersonalCancellationServiceDeductionRateBasisPoints / 100;
  const taxi = travelCancellationRule(
    policy.taxiCancellationThresholdMinutes,
    policy.taxiCancellationEarlyFeeCents,
    policy.taxiCancellationLateFeeCents,
  );
  const transit = travelCancellationRule(
    policy.transitCancellationThresholdMinutes,
    policy.transitCancellationEarlyFeeCents,
    policy.transitCancellationLateFeeCents,
  );
  // The tests pick rules by their position, so a new or moved entry shifts what they read.
  return [
    ['网约车 / 出租车', `选择网约车或出租车出行时，技师未点击出发前，如您取消订单，费用将全额退还；${taxi}`],
    [
      '到达后因个人原因取消',
      `无论选择公交、地铁、出租车或网约车，技师已到达服务地址后，如因您个人原因（包括对技师容貌不满意、临时有事等）取消订单，将扣除技师接单产生的往返车费，并退还项目服务费用的 ${percent(100 - penalty)}，其余 ${percent(penalty)} 作为违约金扣除。`,
    ],
    [
      '已确认预约并出发',
      '您下单后，技师与您确认了服务时间和服务地址，且技师已点击出发的，如您取消订单，需承担该笔订单的出行费用。',
    ],
    [
      '到达后无法联系',
      `技师到达服务地址后，如无法联系到您，将至少等待 ${policy.customerUnreachableWaitMinutes} 分钟；等待结束后仍无法联系，技师可自行离开，订单自动取消。您需承担相应的出行费用及最高 ${money(policy.customerUnreachableEmptyOrderFeeCents)} 空单费用。`,
    ],
    ['公交 / 地铁', `选择公交或地铁出行时，${transit}`],
    [
      '服务开始后提前结束',
      '技师已到达服务地址且项目服务开始后，如因您个人原因提前终止服务，您需承担 100% 服务费。',
    ],
  ];
}

function travelCancellationRule(thresholdMinutes: number, earlyCents: number, lateCents: number) {
  // Without a full minute of threshold there is no early stage, so `earlyCents` is ignored.
  if (thresholdMinutes < 1) {
    return lateCents < 1
      ? '技师出发后取消不另收空单费，但出行费不退。'
      : `技师出发后取消收取 ${money(lateCents)} 空单费，出行费不退。`;
  }
  return `技师出发后 ${thresholdMinutes} 分钟内取消收取 ${money(earlyCents)} 空单费；出发满 ${thresholdMinutes} 分钟后取消收取 ${money(lateCents)} 空单误时费，出行费不退。`;
}
